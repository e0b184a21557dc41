// Plays a battle report back: its rounds, the units' turns in each round, the events of each turn, and the effects of
// each event. Turns, events and effects are coroutines; each waits for those that it contains.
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
    void Hurry() { isHurried_ = true; }         // the current event stops waiting for animations and effects
    void Stop() { isStopped_ = true; }          // for good; may be called during Update
    int RoundNum() const { return roundNum_; }  // -1 before the first round

    // For skills, which run further coroutines beside the current event.
    void PlayBeside(engine::Routine part);
    engine::Routine PlayHit(const Report::BaseEffect& effect, Skill& skill) { return PlayEffect(effect, &skill); }
    double Now() const { return now_; }

    // Each of these waits, or ends at once if its condition already holds. Seconds and UntilShown wait for animations
    // and effects, which may never end, so Hurry ends the wait. Hurry doesn't end Until, which waits for other parts of
    // the playback, cut-ins and the tutorial.
    engine::Routine Seconds(float seconds);
    engine::Routine UntilShown(std::function<bool()> condition);
    engine::Routine Until(std::function<bool()> condition);

    int ComboSkillCastCount = 0;  // casts of the current combo skill that are still to come
    // Whether the caster runs back to its place after a melee skill, or stays for the next one.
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
    // Plays the effect and the nested effects that come before it. PlayAfter plays those that come after it.
    engine::Routine PlayUpTo(const Report::BaseEffect& effect, Skill* skill);
    engine::Routine PlayAround(Effects effects, Places places, Skill* skill);
    engine::Routine PlayAfter(Effects effects, Skill* skill);
    engine::Routine PlayWithArea(const Report::BaseEffect& effect);
    engine::Routine PlayTriggeredSkills(const Report::BaseEffect& effect, Skill* answered);
    engine::Routine Together(std::vector<engine::Routine> parts);
    engine::Routine Pause(float seconds);

    std::shared_ptr<Report::BattleReport> report_;
    std::vector<std::shared_ptr<Unit::BattleUnit>> units_;  // keeps destroyed units in memory until playback ends
    std::list<engine::Routine> playing_;
    bool isStopped_ = false;
    bool isHurried_ = false;
    // Seconds of the engine's scaled time. Animations and effects are timed by now_, the pauses between events by
    // reportTime_, which the battle's speed level makes faster once more.
    double now_ = 0, reportTime_ = 0;
    int roundNum_ = -1;
    const Report::UnitReport* turn_ = nullptr;
    size_t event_ = 0;  // index in the turn's events
};

Playback& Battle();  // the playback of the current battle

// Applies an effect to its target and shows it (effects.cpp).
engine::Routine ShowEffect(const Report::BaseEffect& effect);

}  // namespace Client::Battle
