// One soldier of a hero's army. The living stand in their places beside the hero, or run back there after a hit; the
// dead lie where they fell.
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
    Vector3 initPos{0, 0, 0};  // from the hero
    Vector3 randPos{0, 0, 0};  // so that ranks aren't straight
    float animSpeedScale = 1;  // and steps not even
    bool IsClamor = false;     // it will cheer, each soldier a little later than the other

    void Tick(float deltaTime) override;

    void ResetState(bool isAlive = true);  // to its place
    void Die();                            // and disappears a moment later
    void Revive();
    bool IsDead() const { return state_ == State::Die || state_ == State::Disappear; }
    void TakePlace();  // beside the hero, or on the way back there

    void PlayAnimation(ActionType actionType) override;
    void SetAnimationSpeed(float speed) override { Unit::SetAnimationSpeed(speed * animSpeedScale); }
    void SetHitAnim(engine::Animation& animation) { hitAnim_ = &animation; }
    void OnHit(int gethitEffectId);
    void DoAttack(const std::shared_ptr<Unit>& target);

    void SetIsMelee(bool isMelee);  // shows its weapons, and moves with them
    void SetSoldierHiding(bool hidden);

    // The wait before an attack, drawn anew each time, and the time from one attack to the next.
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

    // A hit throws the model by a clip; when that is over, the soldier is where the model was.
    base::Ref<engine::Animation> hitAnim_;
    std::optional<Framework::Counter> offsetCounter_;
    Vector3 hitOffset_{0, 0, 0};   // from its place
    float soldierGethitBackTime_;  // units a second

    std::weak_ptr<Unit> gfxTarget_;
    std::optional<Framework::Counter> intervalTimer_;  // until the attack's effect
};

}  // namespace Client::Battle::Unit
