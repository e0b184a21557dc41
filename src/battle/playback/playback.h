// Plays a report back, and reads like it: round after round, in each the turns of the units, in each turn the events,
// in each event the effects. Whatever takes its time is a routine that the others wait for.
#pragma once

#include <list>

#include "battle/report/battle_report.h"
#include "engine/routine.h"

namespace Client::Battle::Unit {
class BattleUnit;
}

namespace Client::Battle {

namespace Report = Server::Battle::Report;
class Skill;

class Playback {
public:
    static constexpr float WAIT_BETWEEN_ROUNDS = 0.5f;

    explicit Playback(std::shared_ptr<Report::BattleReport> report) : report_(std::move(report)) {}
    ~Playback();
    void Start();
    void Update(float deltaTime, float speed);
    void Hurry() { isHurried_ = true; }         // the event that plays waits no more for what it shows
    void Stop() { isStopped_ = true; }          // for good, also in the middle of an update
    int RoundNum() const { return roundNum_; }  // -1 before the first

    // For what plays in it: skills and the runs of their casters.
    void PlayBeside(engine::Routine part);
    engine::Routine PlayHit(const Report::BaseEffect& effect, Skill& skill) { return PlayEffect(effect, &skill); }
    double Now() const { return now_; }

    // Each is over at once when it holds already. What is shown may never come to its end, so a hurried event goes on
    // without it; other parts of the play always do, and are waited for.
    engine::Routine Seconds(float seconds);
    engine::Routine UntilShown(std::function<bool()> condition);
    engine::Routine Until(std::function<bool()> condition);

    int ComboSkillCastCount = 0;  // of the event that plays: casts still to come
    // Whether a unit walks home after a melee skill, or stays for the next one.
    bool CheckMeleeSkillFinishIsNeedMoveBack(const Unit::BattleUnit& caster, bool isTriggerSkill) const;

private:
    Unit::BattleUnit* CasterOf(const Report::SkillReleaseEvent& release) const;
    engine::Routine PlayBattle();
    engine::Routine PlayTurn(const Report::UnitReport& turn);
    engine::Routine PlayEvent(const Report::IBattleEvent& event);
    engine::Routine PlayUnguarded(const Report::IBattleEvent& event);
    engine::Routine PlayRelease(const Report::SkillReleaseEvent& release, Skill* answered, bool isTriggerSkill);
    engine::Routine PlayBuffs(const Report::BuffEvent& event);
    engine::Routine PlayEffect(const Report::BaseEffect& effect, Skill* skill);
    using Effects = std::vector<const Report::BaseEffect*>;
    using Places = std::array<int, 2>;
    engine::Routine PlayUpTo(const Report::BaseEffect& effect, Skill* skill);  // all but what follows it
    engine::Routine PlayAround(Effects effects, Places places, Skill* skill);
    engine::Routine PlayAfter(Effects effects, Skill* skill);
    engine::Routine PlayAlone(const Report::BaseEffect& effect);
    engine::Routine PlayAnswers(const Report::BaseEffect& effect, Skill* answered);
    engine::Routine Together(std::vector<engine::Routine> parts);
    engine::Routine Pause(float seconds);

    std::shared_ptr<Report::BattleReport> report_;
    std::vector<std::shared_ptr<Unit::BattleUnit>> units_;  // stay until it is over, also those that are destroyed
    std::list<engine::Routine> playing_;
    bool isStopped_ = false;
    bool isHurried_ = false;
    // Seconds. What is shown takes the first; the pauses between it take the second, which the speed drives.
    double now_ = 0, reportTime_ = 0;
    int roundNum_ = -1;
    const Report::UnitReport* turn_ = nullptr;
    size_t event_ = 0;  // of the turn
};

Playback& Battle();  // the one that is shown

// What an effect does to its target (effects.cpp).
engine::Routine ShowEffect(const Report::BaseEffect& effect);

}  // namespace Client::Battle
