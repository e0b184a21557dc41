// The soldiers around a hero. They die in a random order, and those who died last are the first to be revived.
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
    std::shared_ptr<Soldier> GetSoldierByPosType(int place) const;  // null if that soldier is dead
    Vector3 GetArmyCenterPos() const;                               // the mean position of the living

    void SetIsMoving(bool isMoving);
    void SetIsClamor(bool isClamor);
    void SetAnimationSpeed(float speed);
    void SetArmyLayer(int layer);
    void SetArmyHiding(bool hidden);
    void TakePlaces();                    // moves the living to their places
    void ResetStates();                   // moves all to their places, and hides the dead
    void ResetSoldierCount(float ratio);  // kills or revives soldiers until this share of them is alive
    void OnHit(int gethitEffectId);
    void DoAttack(const std::shared_ptr<Unit>& target);

    // The first soldier represents the army.
    bool HasBone(const std::string& bone) const override;
    Transform* GetBoneTransform(const std::string& bone) const override;
    Vector3 GetDynamicPosition(Space relativeTo) const override;
    Quaternion GetDynamicRotation(Space relativeTo) const override;

private:
    void MakeSoldier(GameConfiguration::SoldierTemplate& soldierTemplate, const std::string& modelPath, int place,
                     const Framework::ResourceGroupRef& group);
    const Soldier* First() const;

    BattleUnit& hero_;
    std::vector<std::shared_ptr<Soldier>> soldierList_;  // in random order; those at the end die first
    std::vector<base::Ref<engine::SceneObject>> allSoildersGOList_;
    int liveSoldierCount_ = 0;
};

}  // namespace Client::Battle::Unit
