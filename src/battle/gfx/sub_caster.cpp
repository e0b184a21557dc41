/*
 * Carries out one cast for one receiver: it creates, places and plays the flight or area effect,
 * while a state machine tracks the progress of the cast. Make begins to load the effect,
 * FixRelativeTransform sets the start, and CastGFX then gives the machine the event that sets it
 * going. GFXSubCasterManager ticks the casters and destroys those that reach the state Disapper.
 * The effect is also in GFXManager's list and is ticked from there.
 */
#include "battle/gfx/sub_caster.h"

#include "battle/gfx/cast_template.h"
#include "battle/gfx/caster/states.h"
#include "engine/time.h"

namespace Client::GFXProcessor::GFXCaster {

using namespace base;
using Framework::Space;

engine::Transform* BoneOf(const UnitBase* unit, const std::string& name) {
    return unit && !name.empty() ? unit->GetBoneTransform(name) : nullptr;
}

Pose PoseOf(const UnitBase* unit, const std::string& bone) {
    if (auto* transform = BoneOf(unit, bone)) return {transform->Position(), transform->Rotation()};
    if (!unit) return {};
    return {unit->GetDynamicPosition(Space::World), unit->GetDynamicRotation(Space::World)};
}

std::shared_ptr<GFXSubCaster> GFXSubCaster::Make(Shared<GFXCastTemplate> gfxCastTemplate,
                                                 std::shared_ptr<UnitBase> gfxCaster, GFXCastReceiver gfxReceiver,
                                                 std::shared_ptr<const GFXCasts> casts) {
    std::shared_ptr<GFXSubCaster> made(
        new GFXSubCaster(std::move(gfxCastTemplate), std::move(gfxCaster), std::move(gfxReceiver), std::move(casts)));
    // CastGFX, Tick and Destroy use fsm_ without a check, so it must exist before the caster is
    // handed out.
    made->fsm_ = std::make_unique<FSM>(made.get());
    made->fsm_->Reset();
    made->LoadGFX();
    return made;
}

GFXSubCaster::GFXSubCaster(Shared<GFXCastTemplate> gfxCastTemplate, std::shared_ptr<UnitBase> gfxCaster,
                           GFXCastReceiver gfxReceiver, std::shared_ptr<const GFXCasts> casts)
    : gfxCastTemplate_(std::move(gfxCastTemplate)),
      gfxCaster_(std::move(gfxCaster)),
      gfxReceiver_(std::move(gfxReceiver)),
      casts_(std::move(casts)) {
    // Without a flight, the defaults from the class stay: no offset, facing FORWARD.
    if (!HasFlyEffect()) return;
    InitPosition = RelativePosition = gfxCastTemplate_->FlyEffect->EPosition();
    InitDirection = RelativeDirection = gfxCastTemplate_->FlyEffect->EDirection();
}

// Defaulted here because the header only declares FSM, and unique_ptr needs the complete type to
// delete it.
GFXSubCaster::~GFXSubCaster() = default;

void GFXSubCaster::FixRelativeTransform(const Vector3& pos, const Quaternion& rot) {
    auto* bone = BoneOf(gfxCaster_.get(), GFXAttachPoint());
    const Pose base = bone ? Pose{bone->Position(), bone->Rotation()} : Pose{pos, rot};
    // The offset is rotated with the base and added to its position, while the direction is only
    // rotated. For a base at (10, 0, 5) without rotation, an offset of (0, 1, 2) starts the flight
    // at (10, 1, 7). RelativePosition stays as it was, so the start can be fixed again.
    InitPosition = base.position + base.rotation * RelativePosition;
    InitDirection = base.rotation * RelativeDirection;
    SetPosition(InitPosition);
    SetRotationH(InitDirection);
}

void GFXSubCaster::CastGFX(float gfxSpeed) {
    GFXSpeed = gfxSpeed;
    // GFXManager ticks the effect apart from this caster, so the effect needs the speed as well to
    // keep pace. It is set before the event, because GFX::Play passes it on to animators and
    // particles.
    if (gfx_) gfx_->GFXSpeed = gfxSpeed;
    fsm_->Input(CastGFXEvent());
}

void GFXSubCaster::Tick(float deltaTime) {
    if (IsDestroyed()) return;
    fsm_->Tick(GFXSpeed * deltaTime);
    TransformObject::Tick(GFXSpeed * deltaTime);
}

void GFXSubCaster::Destroy() {
    if (IsDestroyed()) return;
    // The machine stops first, while the effect and the units are still there. fsm_ itself is
    // kept, so GetFSMState can still be called afterwards.
    fsm_->Stop();
    UnloadGFX();
    gfxCaster_ = nullptr;
    gfxReceiver_ = {};
    TransformObject::Destroy();
}

FSMStateType GFXSubCaster::GetFSMState() const {
    return fsm_->CurrentStateType();
}

// Queries on the template

bool GFXSubCaster::HasFlyEffect() const {
    // The qualifier picks the free function; without it, the name would mean this method.
    return GFXProcessor::HasFlyEffect(*gfxCastTemplate_);
}

bool GFXSubCaster::HasMomentAOEEffect() const {
    return GFXProcessor::HasMomentAOEEffect(*gfxCastTemplate_);
}

float GFXSubCaster::GFXTime() const {
    return FlightOrAreaTime(*gfxCastTemplate_);
}

float GFXSubCaster::MomentAOEFirstGFXTime() const {
    const auto& area = gfxCastTemplate_->MomentAOEEffect;
    return area && !area->GFXPath.empty() ? area->EffectiveTime1 : 0;
}

float GFXSubCaster::DisapperTime() const {
    if (HasFlyEffect()) return gfxCastTemplate_->FlyEffect->DisapperTime;
    return HasMomentAOEEffect() ? gfxCastTemplate_->MomentAOEEffect->DisapperTime : 0;
}

std::string GFXSubCaster::GFXAttachPoint() const {
    if (HasFlyEffect()) return gfxCastTemplate_->FlyEffect->FlyAttachPoint;
    return HasMomentAOEEffect() ? gfxCastTemplate_->MomentAOEEffect->GFXAttachPoint : "";
}

// The flight or area effect

void GFXSubCaster::LoadGFX() {
    const bool isFlight = HasFlyEffect();
    if (gfx_ || (!isFlight && !HasMomentAOEEffect())) return;
    gfx_ = GFXManager::Instance().CreateGFX();
    gfx_->SetLifeTime(GFXTime());  // for a flight, the longest time that it may take
    gfx_->SetDisapperTime(DisapperTime());
    // A flying effect moves with this caster; an area effect is attached to the receiver, if there
    // is one.
    if (isFlight)
        AttachChild(gfx_.get());
    else if (gfxReceiver_.UnitReceiver)
        gfxReceiver_.UnitReceiver->AttachChild(gfx_.get());

    const std::string path =
        isFlight ? gfxCastTemplate_->FlyEffect->FlyPath : gfxCastTemplate_->MomentAOEEffect->GFXPath;
    // The callback holds casts and not this, since loading may finish after the caster is gone.
    gfx_->Load(path, nullptr,
               [casts = casts_](auto loaded) { casts->OnEffect(std::static_pointer_cast<GFX>(loaded)); });
}

void GFXSubCaster::UnloadGFX() {
    if (!gfx_) return;
    DetachChild(gfx_.get());
    GFXManager::Instance().DestroyGFX(std::exchange(gfx_, nullptr));
}

void GFXSubCaster::PlayGFX() {
    if (!gfx_ || gfx_->IsDestroyed()) return;
    if (!HasFlyEffect()) {
        // LoadGFX creates gfx_ only for a flight or an area effect, so without a flight the area
        // record is present.
        const auto& area = *gfxCastTemplate_->MomentAOEEffect;
        // The record's offset turns with the bone. Without a receiver, PoseOf gives the origin,
        // and the record's position is then a world position.
        const Pose place = PoseOf(gfxReceiver_.UnitReceiver.get(), area.GFXAttachPoint) *
                           Pose{area.EPosition(), FromEuler(area.EEulerAngles())};
        gfx_->SetPosition(place.position);
        gfx_->SetRotation(place.rotation, Space::World);
    }
    // Does nothing while the effect is still loading, so the caller has to wait for IsLoadedGFX.
    gfx_->Play();
}

void GFXSubCaster::StopGFX() const {
    if (gfx_) gfx_->Stop();
}

void GFXSubCaster::DisapperGFX() const {
    if (gfx_) gfx_->Disapper();
}

// GFXSubCasterManager

std::shared_ptr<GFXSubCaster> GFXSubCasterManager::CreateCaster(Shared<GFXCastTemplate> gfxCastTemplate,
                                                                std::shared_ptr<UnitBase> gfxCaster,
                                                                GFXCastReceiver gfxReceiver,
                                                                std::shared_ptr<const GFXCasts> casts) {
    return casters_.emplace_back(
        GFXSubCaster::Make(std::move(gfxCastTemplate), std::move(gfxCaster), std::move(gfxReceiver), std::move(casts)));
}

void GFXSubCasterManager::DestroyCaster(const std::shared_ptr<GFXSubCaster>& subCaster) {
    if (!subCaster) return;
    subCaster->Destroy();
    std::erase(casters_, std::shared_ptr(subCaster));
}

void GFXSubCasterManager::DestroyAllCaster() {
    for (auto& caster : std::exchange(casters_, {})) caster->Destroy();
}

void GFXSubCasterManager::Update() {
    const float step = engine::Time::Delta() * Speed;
    // A hit may create further casters, which take part in this frame.
    for (size_t i = 0; i < casters_.size(); ++i) {
        // Holds the caster, because its Tick may lead to a call that drops it from the list.
        const auto caster = casters_[i];
        caster->Tick(step);
        if (caster->IsDisapper()) caster->Destroy();
    }
    std::erase_if(casters_, [](auto& caster) { return caster->IsDestroyed(); });
}

}  // namespace Client::GFXProcessor::GFXCaster
