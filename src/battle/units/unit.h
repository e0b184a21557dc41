// Everything that stands on the battle scene: heroes, soldiers, souls, and the army as a whole.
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

// Whom the cast of an effect flies to or lands on.
struct GFXCastReceiver {
    std::shared_ptr<UnitBase> UnitReceiver;
    int ClientEffectGroupKey = -1;  // the group of the skill's hits that this one answers
    int CerIndex = -1;              // the effect in that group
    bool IsFake = false;            // only a place: the hit changes nothing
};

// What an effect action's casts are to do, and what whoever plays it is told. Without receivers nothing is cast.
struct GFXCasts {
    std::vector<GFXCastReceiver> Receivers;
    bool ReachAll = false;  // otherwise only the first
    std::function<void(const GFXCastReceiver&, int count, int index)> OnHit = [](auto&, int, int) {};
    std::function<void(const GFXRef&)> OnCastEffect = [](auto&) {};  // once it is loaded
    std::function<void(const GFXRef&)> OnHitEffect = [](auto&) {};   // the same, on whom it reaches
    std::function<void(const GFXRef&)> OnEffect = [](auto&) {};      // that one and every other
};

// What effects know of a unit.
class UnitBase : public Framework::TransformObject {
public:
    virtual bool HasBone(const std::string& /*bone*/) const { return false; }
    virtual Transform* GetBoneTransform(const std::string& /*bone*/) const { return nullptr; }
    // Where its body is now, which may be ahead of its own place.
    virtual Vector3 GetDynamicPosition(Space relativeTo) const { return GetPosition(relativeTo); }
    virtual Quaternion GetDynamicRotation(Space relativeTo) const { return GetRotation(relativeTo); }

    // What effects do to it.
    virtual void FrameChange(float /*timeScale*/, float /*lastTime*/) {}
    virtual void SetBlackScreenLayer(int /*layer*/, bool /*alsoChangeArmyLayer*/) {}
    virtual void ResetBlackScreenLayer() {}
    virtual void HideBattleUnit(bool /*alsoHideSoldiers*/) {}
    virtual void ShowBattleUnit() {}
};

// A unit with a model, whose clips play by the kind of action.
class Unit : public UnitBase {
public:
    using ActionType = Constant::ModelActionType;
    using LoadCallback = std::function<void(Unit&)>;

    static constexpr const char* HEAD = "hh_head";  // the node above which boards and numbers stand

    int64_t ID = 0;
    bool IsMoving = false;
    base::Event<Unit&> Destroying, Destroyed;

    void Tick(float deltaTime) override;
    void Destroy() override;

    // The callback comes with the model in place: at once when it is the one that the unit has.
    void LoadModel(const std::string& path, const Framework::ResourceGroupRef& group, LoadCallback onLoad = nullptr);
    void UnloadModel();
    const std::shared_ptr<Framework::Model>& Model() const { return model_; }
    bool HasBone(const std::string& bone) const override;
    Transform* GetBoneTransform(const std::string& bone) const override;
    base::Ref<engine::SceneObject> GetUnitNode(const std::string& nodeName) const;  // itself without such a bone

    virtual void PlayAnimation(ActionType /*actionType*/) {}
    virtual void PlayAnimationEnd();
    virtual void SetAnimationSpeed(float speed);
    float GetAnimationLength(ActionType actionType) const;  // 0 without a clip
    bool CheckAnimationPlaying(ActionType actionType) const;
    void AnimationTick(float deltaTime);

    GFXActionRef TryPlayGFXAction(int gfxActionID, GFXCasts casts);  // none when there is no such one
    GFXActionRef PlayGFXAction(int gfxActionID, GFXCasts casts);     // the same, with a line in the log

    void SetBattlePosition(const Vector3& pos);      // on the ground there, when there is any
    void DebugDraw(const Vector3& screenPos) const;  // its id and place; inside OnGui

protected:
    virtual void OnModelLoad();
    virtual void SetActionMap();  // names the clips
    virtual void SetStateMap();   // finds them in the model
    engine::AnimationState* StateOf(ActionType actionType) const;

    using Weapons = base::List<base::Shared<GameConfiguration::ModelWeaponData>>;
    void ShowWeapons(const Weapons& weapons, std::optional<Constant::ModelWeaponType> inHand) const;
    using IntervalTimes = base::List<base::Shared<GameConfiguration::ModelActionIntervalTime>>;
    static float IntervalOf(const IntervalTimes& times, ActionType action, int index = 0);  // 0 when there is none

    std::map<ActionType, std::string> actionsMap_;
    std::map<ActionType, std::shared_ptr<engine::AnimationState>>
        statesMap_;  // of named clips; none where one is missing
    base::Ref<engine::Animation> animation_;
    Framework::Counter animationCounter_;  // until the end of the clip

private:
    void StopLoading();
    void SetModel(std::shared_ptr<Framework::Model> model);

    std::shared_ptr<Framework::Model> model_;
    std::shared_ptr<Framework::Model> loading_;  // its next one
    float curSpeed_ = 1;
};

}  // namespace Client::Battle::Unit
