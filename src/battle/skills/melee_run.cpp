/*
 * Moves a hero between its own place and the target of a melee skill. RunToTarget lets Run go on
 * beside it and returns early, whereas RunHome waits for Run to finish. MeleeSkillTarget records
 * whom the hero has run to, from the start of the run until RunHome clears it.
 */
#include "battle/skills/melee_run.h"

#include "battle/battle_manager.h"
#include "battle/config.h"

namespace Client::Battle {

using namespace base;
using engine::Routine;
using Unit::BattleUnit;

static float SecondsTo(const Vector3& way) {
    // A way of 6 at speed 3 takes 2 seconds. Without a positive speed the hero arrives at once.
    return Config().MeleeSkillMoveSpeed > 0 ? glm::length(way) / Config().MeleeSkillMoveSpeed : 0;
}

// Moves the hero by `way`, which is horizontal. A hero who dies on the way stays there.
static Routine Run(BattleUnit& hero, Vector3 way) {
    using enum GameConfiguration::Constant::ModelActionType;
    const Vector3 from = hero.GetPosition();
    const double start = Battle().Now();
    const float seconds = SecondsTo(way);
    // A zero vector can't be normalized.
    if (way != Vector3(0)) hero.SetRotation(glm::normalize(way), UP);
    hero.IsMoving = true;
    hero.SetArmyMoveAndRotateFlag(true);
    hero.PlayAnimation(Run);
    for (float passed = 0; passed < seconds && !hero.IsDead(); passed = float(Battle().Now() - start)) {
        hero.SetBattlePosition(from + way * (passed / seconds));
        bool isPlaying = false;
        // Run is restarted only if none of these clips plays, so a cast that begins before arrival
        // isn't interrupted.
        for (auto action : {Run, Attack, Skill, Attack01, Attack02, Skill01, Skill02})
            isPlaying |= hero.CheckAnimationPlaying(action);
        if (!isPlaying) hero.PlayAnimation(Run);
        co_await engine::NextFrame();
    }
    hero.IsMoving = false;
    if (!hero.IsDead()) {
        // The loop's last step falls short of the end, so the exact place is set here.
        hero.SetBattlePosition(from + way);
        hero.ResetRotation();
        hero.TryPlayIdle();
    }
    hero.SetArmyMoveAndRotateFlag(false);
}

static Vector3 WayTo(const BattleUnit& hero, const Vector3& place) {
    return (place - hero.GetPosition()) * Vector3(1, 0, 1);
}

Routine RunToTarget(BattleUnit& hero, BattleUnit& target, BattleUnit::ActionType cast) {
    // Must be read before the next line overwrites the target.
    const bool isThere = hero.MeleeSkillTarget.lock().get() == &target;
    hero.MeleeSkillTarget = target.Reference();
    if (isThere) co_return;
    const Vector3 way =
        WayTo(hero, target.GetPosition() + target.GetOriginDirection() * Config().MeleeSkillCastDistance);
    Battle().PlayBeside(Run(hero, way));
    // With a run of 2 seconds and a cross-fade of 0.25, the wait is 1.75 seconds.
    co_await Battle().Seconds(SecondsTo(way) - hero.CrossFadeTime(cast));
}

Routine RunHome(BattleUnit& hero) {
    if (!hero.IsDead()) co_await Run(hero, WayTo(hero, hero.OriginPose().position));
    hero.MeleeSkillTarget.reset();
}

}  // namespace Client::Battle
