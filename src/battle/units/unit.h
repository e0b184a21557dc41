// Base classes of everything that stands on the battle scene: heroes, soldiers, souls, and the army as a whole.
#pragma once

#include "config/tables/Constant.h"
#include "config/tables/ModelActionIntervalTime.h"
#include "config/tables/ModelWeaponData.h"
#include "engine/animation/animation.h"
#include "resources/model.h"

namespace Client::GFXProcessor {
class GFX;
}
namespace Client::GFXProcessor::GFXAction {
class GFXAction;
}

namespace Client::Battle::Unit {

using Framework::Space;
using GameConfiguration::Constant;
using GFXRef = std::shared_ptr<GFXProcessor::GFX>;
using GFXActionRef = std::shared_ptr<GFXProcessor::GFXAction::GFXAction>;

class UnitBase;

// A target for the casts of an effect action (GFXAction): flying or area effects, followed by the hit.
struct GFXCastReceiver {
    std::shared_ptr<UnitBase> UnitReceiver;
    int ClientEffectGroupKey = -1;  // index of the target's hit group in the skill that plays the action
    int CerIndex = -1;              // index of the effect in that group
    bool IsFake = false;            // only marks a place, and isn't itself hit
};

// What the caller of PlayGFXAction passes: the targets of the action's casts, and callbacks. Without targets, the
// action plays without its casts.
struct GFXCasts {
    std::vector<GFXCastReceiver> Receivers;
    bool ReachAll = false;  // otherwise only the first receiver is reached
    std::function<void(const GFXCastReceiver&, int count, int index)> OnHit = [](auto&, int, int) {};
    std::function<void(const GFXRef&)> OnCastEffect = [](auto&) {};  // when a cast's effect is loaded
    std::function<void(const GFXRef&)> OnHitEffect = [](auto&) {};   // when a hit's effect is loaded
    std::function<void(const GFXRef&)> OnEffect = [](auto&) {};      // when any effect is loaded, including these
};

// What visual effects can read and change of a unit.
class UnitBase : public Framework::TransformObject {
public:
    virtual bool HasBone(const std::string& /*bone*/) const { return false; }
    virtual Transform* GetBoneTransform(const std::string& /*bone*/) const { return nullptr; }
    // The pose that effects use: the unit's own or, for an army, that of its first soldier.
    virtual Vector3 GetDynamicPosition(Space relativeTo) const { return GetPosition(relativeTo); }
    virtual Quaternion GetDynamicRotation(Space relativeTo) const { return GetRotation(relativeTo); }

    // Called by effect actions to change the speed of the battle, and the layer and visibility of the unit.
    virtual void FrameChange(float /*timeScale*/, float /*lastTime*/) {}
    virtual void SetBlackScreenLayer(int /*layer*/, bool /*alsoChangeArmyLayer*/) {}
    virtual void ResetBlackScreenLayer() {}
    virtual void HideBattleUnit(bool /*alsoHideSoldiers*/) {}
    virtual void ShowBattleUnit() {}
};

// A unit with a model, which plays an animation clip for each type of action.
class Unit : public UnitBase {
public:
    using ActionType = Constant::ModelActionType;
    using LoadCallback = std::function<void(Unit&)>;

    static constexpr const char* HEAD = "hh_head";  // the node at which its panel and damage numbers are shown

    int64_t ID = 0;
    bool IsMoving = false;
    base::Event<Unit&> Destroying, Destroyed;

    void Tick(float deltaTime) override;
    void Destroy() override;

    // Calls `onLoad` when the model is in place: at once if the unit has this model already.
    void LoadModel(const std::string& path, const Framework::ResourceGroupRef& group, LoadCallback onLoad = nullptr);
    void UnloadModel();
    const std::shared_ptr<Framework::Model>& Model() const { return model_; }
    bool HasBone(const std::string& bone) const override;
    Transform* GetBoneTransform(const std::string& bone) const override;
    // The object of the model's bone `nodeName`, or the unit's own object if there is no such bone.
    base::Ref<engine::SceneObject> GetUnitNode(const std::string& nodeName) const;

    virtual void PlayAnimation(ActionType /*actionType*/) {}
    virtual void PlayAnimationEnd();
    virtual void SetAnimationSpeed(float speed);
    float GetAnimationLength(ActionType actionType) const;  // 0 without a clip
    bool CheckAnimationPlaying(ActionType actionType) const;
    void AnimationTick(float deltaTime);

    GFXActionRef TryPlayGFXAction(int gfxActionID, GFXCasts casts);  // null if the id is unknown, or the unit destroyed
    GFXActionRef PlayGFXAction(int gfxActionID, GFXCasts casts);     // the same, but logs an unknown id

    void SetBattlePosition(const Vector3& pos);      // puts it on the ground, if there is any at `pos`
    void DebugDraw(const Vector3& screenPos) const;  // shows its id and position; to be called in OnGui

protected:
    virtual void OnModelLoad();
    virtual void SetActionMap();  // sets the name of each action's clip
    virtual void SetStateMap();   // finds these clips in the model
    engine::AnimationState* StateOf(ActionType actionType) const;

    using Weapons = base::List<base::Shared<GameConfiguration::ModelWeaponData>>;
    void ShowWeapons(const Weapons& weapons, std::optional<Constant::ModelWeaponType> inHand) const;
    using IntervalTimes = base::List<base::Shared<GameConfiguration::ModelActionIntervalTime>>;
    static float IntervalOf(const IntervalTimes& times, ActionType action, int index = 0);  // 0 when there is none

    // The name of each action's clip, and the clip itself, which is null if the model doesn't have it.
    std::map<ActionType, std::string> actionsMap_;
    std::map<ActionType, std::shared_ptr<engine::AnimationState>> statesMap_;
    base::Ref<engine::Animation> animation_;
    Framework::Counter animationCounter_;  // until the end of the clip

private:
    void StopLoading();
    void SetModel(std::shared_ptr<Framework::Model> model);

    std::shared_ptr<Framework::Model> model_;
    std::shared_ptr<Framework::Model> loading_;  // the next model
    float curSpeed_ = 1;
};

}  // namespace Client::Battle::Unit
