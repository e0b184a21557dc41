// A sub-caster plays one cast of an effect action (gfx_action.h), from the casting unit to one receiver: a flight, an
// area effect or only a wait, and then the hit.
#pragma once

#include "battle/gfx/gfx.h"
#include "battle/units/unit.h"
#include "config/tables/GFXCastTemplate.h"
#include "framework/finite_state_machine.h"

namespace Client::GFXProcessor::GFXCaster {

using Battle::Unit::GFXCastReceiver, Battle::Unit::GFXCasts;
using Battle::Unit::UnitBase;
using GameConfiguration::GFXCastTemplate;

enum class FSMStateType { Born, Cast, Dead, Disapper };

class FSM;

struct Pose {
    base::Vector3 position;
    base::Quaternion rotation;

    Pose operator*(const Pose& inner) const {
        return {position + rotation * inner.position, rotation * inner.rotation};
    }
};
engine::Transform* BoneOf(const UnitBase* unit, const std::string& name);  // null without such a bone
// The world pose of the unit's bone or, if it has no bone of that name, of its body. Without a unit, the world's
// origin.
Pose PoseOf(const UnitBase* unit, const std::string& bone);

// The sub-caster itself moves along the flight, and carries the flying effect as its child.
class GFXSubCaster final : public Framework::TransformObject {
public:
    static std::shared_ptr<GFXSubCaster> Make(base::Shared<GFXCastTemplate> gfxCastTemplate,
                                              std::shared_ptr<UnitBase> gfxCaster, GFXCastReceiver gfxReceiver,
                                              std::shared_ptr<const GFXCasts> casts);
    ~GFXSubCaster() override;
    // Sets where the flight starts: at the effect's bone on the caster or, without such a bone, at the given pose.
    void FixRelativeTransform(const base::Vector3& pos, const base::Quaternion& rot);
    void CastGFX(float gfxSpeed);
    void Tick(float deltaTime) override;
    void Destroy() override;

    float GFXSpeed = 1;
    // The number of hits in the action, and the index of this cast's hit among them; -1 if the cast has no HitEffect.
    int MultiStepAttackCount = 0;
    int MultiStepAttackIndex = -1;

    FSMStateType GetFSMState() const;
    bool IsDead() const { return GetFSMState() == FSMStateType::Dead; }
    bool IsDisapper() const { return GetFSMState() == FSMStateType::Disapper; }
    bool IsActive() const { return !IsDestroyed() && !IsDead() && !IsDisapper(); }

    const GFXCastTemplate& CastTemplate() const { return *gfxCastTemplate_; }
    const std::shared_ptr<UnitBase>& GetUnitCaster() const { return gfxCaster_; }
    const GFXCastReceiver& GetUnitReceiver() const { return gfxReceiver_; }
    const std::shared_ptr<const GFXCasts>& Casts() const { return casts_; }  // shared by all casts of the action
    bool HasFlyEffect() const;
    bool HasMomentAOEEffect() const;  // false if there is a fly effect
    float GFXTime() const;            // seconds; the hit comes within this time
    float MomentAOEFirstGFXTime() const;
    float DisapperTime() const;
    std::string GFXAttachPoint() const;
    base::Vector3 InitPosition{0, 0, 0};
    base::Vector3 InitDirection = base::FORWARD;
    base::Vector3 RelativePosition{0, 0, 0};  // from the fly effect's record, relative to the bone or caster
    base::Vector3 RelativeDirection = base::FORWARD;

    // The fly effect or area effect; null if the cast has neither.
    const GFXRef& GetGFX() const { return gfx_; }
    bool IsLoadedGFX() const { return gfx_ && gfx_->IsLoaded; }
    void PlayGFX();
    void StopGFX() const;
    void DisapperGFX() const;

private:
    GFXSubCaster(base::Shared<GFXCastTemplate> gfxCastTemplate, std::shared_ptr<UnitBase> gfxCaster,
                 GFXCastReceiver gfxReceiver, std::shared_ptr<const GFXCasts> casts);
    void LoadGFX();
    void UnloadGFX();

    base::Shared<GFXCastTemplate> gfxCastTemplate_;
    std::shared_ptr<UnitBase> gfxCaster_;
    GFXCastReceiver gfxReceiver_;
    std::shared_ptr<const GFXCasts> casts_;
    std::unique_ptr<FSM> fsm_;
    GFXRef gfx_;
};

class GFXSubCasterManager final : public Framework::IModule {
public:
    static GFXSubCasterManager& Instance() { return engine::Current().Service<GFXSubCasterManager>(); }

    float Speed = 1;  // 0 while the battle is paused
    // Plays the cutscene that the GFXCastTemplate names for the start of the cast or, unless `isCast`, for the hit.
    base::Callback<void(int gfxCastID, bool isCast)> PlayPostProcessingCinema;

    std::shared_ptr<GFXSubCaster> CreateCaster(base::Shared<GFXCastTemplate> gfxCastTemplate,
                                               std::shared_ptr<UnitBase> gfxCaster, GFXCastReceiver gfxReceiver,
                                               std::shared_ptr<const GFXCasts> casts);
    void DestroyCaster(const std::shared_ptr<GFXSubCaster>& subCaster);
    void DestroyAllCaster();

    void Fini() override { DestroyAllCaster(); }
    void Update() override;

private:
    std::vector<std::shared_ptr<GFXSubCaster>> casters_;
};

}  // namespace Client::GFXProcessor::GFXCaster
