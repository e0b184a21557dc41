// One soldier of a hero's army. Living soldiers stand in their places beside the hero, or run back there after a hit;
// dead ones lie where they fell until they disappear.
#pragma once

#include "battle/units/unit.h"
#include "config/tables/SoldierTemplate.h"

namespace Client::Battle::Unit {

class BattleUnit;

class Soldier : public Unit {
public:
    enum class State { None, Normal, Die, Disappear };

    Soldier(BattleUnit& hero, GameConfiguration::SoldierTemplate& soldierTemplate, int indexType);

    const int IndexType;       // its place in the formation
    Vector3 initPos{0, 0, 0};  // its place relative to the hero
    Vector3 randPos{0, 0, 0};  // random offset, so that ranks aren't straight
    float animSpeedScale = 1;  // random, so that soldiers don't move in step
    bool IsClamor = false;     // it will cheer after a random delay

    void Tick(float deltaTime) override;

    void ResetState(bool isAlive = true);  // puts it in its place; a dead soldier is hidden
    void Die();                            // the body disappears a moment later
    void Revive();
    bool IsDead() const { return state_ == State::Die || state_ == State::Disappear; }
    void TakePlace();  // moves it to its place beside the hero, displaced by hitOffset_ after a hit

    void PlayAnimation(ActionType actionType) override;
    void SetAnimationSpeed(float speed) override { Unit::SetAnimationSpeed(speed * animSpeedScale); }
    void SetHitAnim(engine::Animation& animation) { hitAnim_ = &animation; }
    void OnHit(int gethitEffectId);
    void DoAttack(const std::shared_ptr<Unit>& target);

    void SetIsMelee(bool isMelee);  // switches its weapons and clips
    void SetSoldierHiding(bool hidden);

    // Not used in battles, where soldiers attack when their hero does: the delay before an attack, which is random each
    // time, and the time from one attack to the next.
    Framework::Counter attackLazy, attackRound;
    void ResetAttackLazy();
    void ResetAttackRound();

protected:
    void OnModelLoad() override;
    void SetActionMap() override;

private:
    void SetActionMap(bool isMelee);
    void Enter(State state);
    void PlayWhatIsDue();
    void ReturnToPlace();
    void Land();
    void RunBack(float deltaTime);
    void PlayAttackGFX();

    BattleUnit& hero_;
    base::Shared<GameConfiguration::SoldierTemplate> template_;
    bool isMelee_ = true;
    State state_ = State::None;
    Framework::Counter dieCounter_;
    Framework::Counter clamorRandomCounter_;

    // When a hit throws the soldier back, a clip moves the model only. At its end, the soldier is put where the model
    // is.
    base::Ref<engine::Animation> hitAnim_;
    std::optional<Framework::Counter> offsetCounter_;
    Vector3 hitOffset_{0, 0, 0};   // from its place to where it is
    float soldierGethitBackTime_;  // speed of the run back, in world units per second

    std::weak_ptr<Unit> gfxTarget_;
    std::optional<Framework::Counter> intervalTimer_;  // delays the attack's effect action
};

}  // namespace Client::Battle::Unit
