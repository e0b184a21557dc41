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
    void Update(float deltaTime, float speed);  // the pauses of the report pass faster by the speed than what is shown
    void Stop() { isStopped_ = true; }          // for good, also in the middle of an update
    int RoundNum() const { return roundNum_; }  // -1 before the first

    // For what plays in it: skills and the runs of their casters.
    void PlayBeside(engine::Routine part);
    engine::Routine PlayHit(const Report::BaseEffect& effect, Skill& skill) { return PlayEffect(effect, &skill, HIT); }
    engine::Routine Until(std::function<bool()> condition);  // over at once when it holds already
    engine::Routine Seconds(float seconds);
    double Now() const { return now_; }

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
    enum Place { EVENT, HIT, EFFECT };  // in which an effect stands
    engine::Routine PlayEffect(const Report::BaseEffect& effect, Skill* skill, Place place = EFFECT);
    engine::Routine PlayAnswers(std::vector<const Report::SkillReleaseEvent*> answers, Skill* answered, size_t& left,
                                Place place);
    engine::Routine PlayAnswer(const Report::SkillReleaseEvent& answer, Skill* answered, size_t& left);
    engine::Routine Pause(float seconds);

    std::shared_ptr<Report::BattleReport> report_;
    std::vector<std::shared_ptr<Unit::BattleUnit>> units_;  // stay until it is over, also those that are destroyed
    std::list<engine::Routine> playing_;
    bool isStopped_ = false;
    double now_ = 0, reportTime_ = 0;  // seconds
    int roundNum_ = -1;
    const Report::UnitReport* turn_ = nullptr;
    size_t event_ = 0;  // of the turn
};

Playback& Battle();  // the one that is shown

// What an effect does to its target (effects.cpp).
engine::Routine ShowEffect(const Report::BaseEffect& effect);

}  // namespace Client::Battle
