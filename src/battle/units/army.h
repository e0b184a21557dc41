// The soldiers around a hero. Losses fall in a random order, and those who fell last are the first to come back.
#pragma once

#include "battle/units/soldier.h"

namespace Client::Battle::Unit {

class Army final : public UnitBase {
public:
    explicit Army(BattleUnit& hero) : hero_(hero) {}

    void LoadSoldier(int soldierId, const Framework::ResourceGroupRef& group);
    void Tick(float deltaTime) override;
    void Destroy() override;

    const std::vector<std::shared_ptr<Soldier>>& Soldiers() const { return soldierList_; }
    std::shared_ptr<Soldier> GetSoldierByPosType(int place) const;  // none when he has fallen
    Vector3 GetArmyCenterPos() const;                               // of those that live

    void SetIsMoving(bool isMoving);
    void SetIsClamor(bool isClamor);
    void SetAnimationSpeed(float speed);
    void SetArmyLayer(int layer);
    void SetArmyHiding(bool hidden);
    void TakePlaces();                    // those that live
    void ResetStates();                   // all to their places, those who have fallen unseen
    void ResetSoldierCount(float ratio);  // so many of them live
    void OnHit(int gethitEffectId);
    void DoAttack(const std::shared_ptr<Unit>& target);

    // The first soldier stands for them all.
    bool HasBone(const std::string& bone) const override;
    Transform* GetBoneTransform(const std::string& bone) const override;
    Vector3 GetDynamicPosition(Space relativeTo) const override;
    Quaternion GetDynamicRotation(Space relativeTo) const override;

private:
    void MakeSoldier(GameConfiguration::SoldierTemplate& soldierTemplate, const std::string& modelPath, int place,
                     const Framework::ResourceGroupRef& group);
    const Soldier* First() const;

    BattleUnit& hero_;
    std::vector<std::shared_ptr<Soldier>> soldierList_;  // in the order in which they stay alive
    std::vector<base::Ref<engine::SceneObject>> allSoildersGOList_;
    int liveSoldierCount_ = 0;
};

}  // namespace Client::Battle::Unit
