/*
 * Runs one cast of an effect against one receiver as a chain of states, each of which creates its
 * successor. The CastGFX event leads from Born to Cast, which plays the cast effect and ticks
 * until the flight or area effect is due to hit. The hit is reported and its effects are played on
 * leaving Cast, and two more states let the effect fade and then remove it. Effects load
 * asynchronously, so their placement is prepared at once and completed in a callback just before
 * they play.
 */
#include "battle/gfx/caster/states.h"

#include "battle/gfx/cast_template.h"
#include "battle/gfx/caster/flight.h"
#include "battle/gfx/gfx_action.h"
#include "config/config_data_manager.h"
#include "framework/visual/helpers.h"

namespace Client::GFXProcessor::GFXCaster {

using namespace base;
using Framework::Space;
using GameConfiguration::GFXEffectData;
using UnitRef = std::shared_ptr<UnitBase>;

namespace {

class FSMState : public FSM::State {
public:
    FSMState(GFXSubCaster* content, FSMStateType stateType) : State(content), StateType(stateType) {}
    // Lets FSM::CurrentStateType tell the state without knowing the concrete classes, which are
    // local to this namespace.
    const FSMStateType StateType;

protected:
    using Event = Framework::FSM::Event;
    using Next = std::shared_ptr<State>;
};

// Each state creates the next one, so the last state is defined first.

class DisapperState final : public FSMState {
public:
    explicit DisapperState(GFXSubCaster* content) : FSMState(content, FSMStateType::Disapper) {}

protected:
    void OnEnter(const Event&, State*) override { Content()->DisapperGFX(); }
};

class DeadState final : public FSMState {
public:
    explicit DeadState(GFXSubCaster* content) : FSMState(content, FSMStateType::Dead) {}

protected:
    // The fade-out time starts on entry, and DoTick goes on to DisapperState once it is over.
    void OnEnter(const Event&, State*) override { RedefineTimer(Content()->DisapperTime()); }
    Next DoTick(float) override {
        if (!IsTimeOut()) return Stay();
        return std::make_shared<DisapperState>(Content());
    }
};

// Effects of the cast and the hit

using OnLoad = std::function<void(const GFXRef&)>;

// Calls onLoad before Play, so that links to bones and the listeners' changes are in place when
// the effect starts.
void LoadAndPlay(const GFXRef& gfx, const GFXEffectData& effect, OnLoad onLoad) {
    gfx->Load(effect.GFXPath, nullptr, [onLoad](std::shared_ptr<Framework::ResourceGameObject> loaded) {
        auto gfx = std::static_pointer_cast<GFX>(loaded);
        onLoad(gfx);
        gfx->Play();
    });
}

// With Space::Self the pose is relative to the parent, so the parent has to be set before this
// call.
void Place(GFX& gfx, const Pose& pose, Space space) {
    gfx.SetPosition(pose.position, space);
    gfx.SetRotation(pose.rotation, space);
}

Pose OffsetOf(const GFXEffectData& effect) {
    return {effect.EPosition(), FromEuler(effect.EEulerAngles())};
}

// Returns false and leaves the effect untouched if the unit has no such bone; the callers then
// choose another place for it.
bool PutOnBone(GFX& gfx, const UnitBase* unit, const std::string& name) {
    auto* bone = BoneOf(unit, name);
    if (!bone) return false;
    gfx.SetParent(bone);
    gfx.QarnGameObject()->SetLayer(bone->GetObject().Layer(), true);
    return true;
}

// An effect whose asset contains a BoneLinker follows the bone through a link instead of being its child.
void FollowBone(const GFX& gfx, const UnitBase* unit, const std::string& name) {
    // The linker is part of the asset, so it can be found only after loading. Until then, and for
    // assets without a linker, the effect stays a child of the bone as PutOnBone left it.
    auto* instance = gfx.ResourceObject();
    auto* linker = instance ? instance->GetBelow<Framework::BoneLinker>(true) : nullptr;
    auto* bone = BoneOf(unit, name);
    if (!linker || !bone) return;
    auto& object = *gfx.QarnGameObject();
    auto& place = object.GetTransform();
    // Undoes the parent and offset set before loading, so that the link alone decides where the
    // effect is.
    place.SetParent(nullptr);
    place.SetPosition({});
    place.SetEuler({});
    place.SetLocalScale(Vector3(1));
    object.SetLayer(bone->GetObject().Layer(), true);
    Framework::BoneLinker::LinkToBone(object, bone, linker->linkPosition, linker->linkRotation, false, 0);
}

void PlayCinema(const GFXSubCaster& caster, bool isCast) {
    if (auto& play = GFXSubCasterManager::Instance().PlayPostProcessingCinema) play(caster.CastTemplate().Id, isCast);
}

void PlayCastGFX(const GFXSubCaster& caster) {
    // Without a cast effect the cinema of the cast is skipped too, whereas Hit plays its cinema in
    // either case.
    if (!IsPresent(caster.CastTemplate().CastEffect)) return;
    const GFXEffectData& effect = *caster.CastTemplate().CastEffect;
    const UnitRef unit = caster.GetUnitCaster();
    const std::string bone = effect.GFXAttachPoint;
    const GFXRef gfx = GFXManager::Instance().CreateGFX(&effect, caster.GFXSpeed);
    const bool isOnBone = PutOnBone(*gfx, unit.get(), bone);
    // On a bone the effect moves along with it. Otherwise it is put at the unit's current pose
    // plus the offset and stays there, even if the unit moves on.
    if (isOnBone)
        Place(*gfx, OffsetOf(effect), Space::Self);
    else
        Place(*gfx, PoseOf(unit.get(), "") * OffsetOf(effect), Space::World);

    PlayCinema(caster, true);
    // The callback holds its own copies of the unit pointer and the bone name, and the callbacks
    // from Casts(), but not the sub-caster, because loading may end later than this call.
    LoadAndPlay(gfx, effect, [=, casts = caster.Casts()](const GFXRef& loaded) {
        if (isOnBone) FollowBone(*loaded, unit.get(), bone);
        casts->OnCastEffect(loaded);
        casts->OnEffect(loaded);
    });
}

void PlayHitGFX(const GFXSubCaster& caster) {
    const GFXEffectData& effect = *caster.CastTemplate().HitEffect;
    const UnitRef receiver = caster.GetUnitReceiver().UnitReceiver;
    const std::string bone = effect.GFXAttachPoint;
    const GFXRef gfx = GFXManager::Instance().CreateGFX(&effect, caster.GFXSpeed);
    const bool isOnBone = PutOnBone(*gfx, receiver.get(), bone);
    // The fallback without a bone: the effect becomes a child of the receiver and its offset is
    // local. With no receiver at all, the offset is used as a world pose.
    if (!isOnBone && receiver) receiver->AttachChild(gfx.get());
    Place(*gfx, OffsetOf(effect), receiver ? Space::Self : Space::World);

    LoadAndPlay(gfx, effect, [=, casts = caster.Casts()](const GFXRef& loaded) {
        if (isOnBone) FollowBone(*loaded, receiver.get(), bone);
        casts->OnHitEffect(loaded);
        casts->OnEffect(loaded);
    });
}

void PlayHitAttachGFX(const GFXSubCaster& caster) {
    if (!IsPresent(caster.CastTemplate().HitAttachEffect)) return;
    const GFXEffectData& effect = *caster.CastTemplate().HitAttachEffect;
    const UnitRef receiver = caster.GetUnitReceiver().UnitReceiver;
    const GFXRef gfx = GFXManager::Instance().CreateGFX(&effect, caster.GFXSpeed);
    if (receiver) receiver->AttachChild(gfx.get());
    // Attached to the receiver as a whole, not to the bone. The attach point only determines the
    // pose at this moment, so later the effect follows the unit but not the animation of that
    // bone.
    Place(*gfx, PoseOf(receiver.get(), effect.GFXAttachPoint) * OffsetOf(effect), Space::World);
    LoadAndPlay(gfx, effect, caster.Casts()->OnEffect);
}

// Plays the effect action HitGFXActionId on the unit that was hit. This action gets no receivers, so it plays its key
// frames (sounds, camera shakes and so on) but casts nothing.
void PlayHitAction(const GFXSubCaster& caster) {
    const int id = caster.CastTemplate().HitGFXActionId;
    const UnitRef& receiver = caster.GetUnitReceiver().UnitReceiver;
    if (!receiver || !ConfigDataManager::Instance().GetGFXActionTemplate(id)) return;
    GFXAction::GFXActionManager::Instance().CreateGFXAction(id, receiver, {})->Play();
}

// The order matters: listeners hear of the hit before its effects are created, and may destroy the
// sub-caster while they do. OnHit is called only for templates with a hit effect, but the attached
// effect is played without one as well.
void Hit(const GFXSubCaster& caster) {
    const bool hasHitEffect = IsPresent(caster.CastTemplate().HitEffect);
    PlayCinema(caster, false);
    if (hasHitEffect)
        caster.Casts()->OnHit(caster.GetUnitReceiver(), caster.MultiStepAttackCount, caster.MultiStepAttackIndex);
    if (caster.IsDestroyed()) return;  // a script that heard of the hit has left the battle
    if (hasHitEffect) PlayHitGFX(caster);
    PlayHitAttachGFX(caster);
    if (hasHitEffect) PlayHitAction(caster);
}

// Moves the sub-caster and turns it into the direction `course`, but keeps it upright.
void Move(GFXSubCaster& caster, const Vector3& position, Vector3 course) {
    course.y = 0;
    // A course without a horizontal part gives no heading, so the old rotation is kept. For
    // example, (3, 4, 0) turns the caster towards (1, 0, 0), while (0, 5, 0) only moves it.
    if (SquaredLength(course) > 1e-6f) caster.SetRotation(LookRotation(Normalized(course)), Space::World);
    caster.SetPosition(position);
}

// Plays the cast effect, waits for the flying effect to arrive or the area effect to strike, if there is one, and then
// hits the receiver.
class CastState final : public FSMState {
public:
    explicit CastState(GFXSubCaster* content) : FSMState(content, FSMStateType::Cast) {}

protected:
    void OnEnter(const Event&, State*) override {
        PlayCastGFX(*Content());
        // This timer limits the whole state, and TickFly also reads it as the time since the start
        // of the flight.
        RedefineTimer(Content()->GFXTime());
        beginPlayFlyOrAOEGFX_ = Content()->GetGFX() != nullptr;
        momentAOEFirstGFXTimer_.Redefine(Content()->MomentAOEFirstGFXTime());
    }
    Next DoTick(float deltaTime) override {
        if (!IsHitDue(deltaTime)) return Stay();
        Hit(*Content());
        return std::make_shared<DeadState>(Content());
    }
    void OnExit(const Event&, State*) override { Content()->StopGFX(); }

private:
    // Without a flying or area effect the hit falls at the timeout. A flight hits on arrival or at
    // the timeout, whichever is first. An area effect hits when its own timer runs out, which
    // counts from entry even while the effect is loading.
    bool IsHitDue(float deltaTime) {
        if (!Content()->GetGFX()) return IsTimeOut();
        if (Content()->HasFlyEffect()) {
            // The timeout is needed for flights that never report an arrival: those with trail
            // None, without a target, or slowed down to a stop before reaching it.
            if (IsTimeOut() || TickFly(deltaTime)) return true;
            // Comes after TickFly, so the effect has already been moved to its current place when
            // it becomes visible.
            PlayWhenLoaded();
            return false;
        }
        PlayWhenLoaded();
        return momentAOEFirstGFXTimer_.Increase(deltaTime);
    }
    void PlayWhenLoaded() {
        // Polled on each tick, because loading may take several. The flag makes sure that PlayGFX
        // is called once.
        if (!beginPlayFlyOrAOEGFX_ || !Content()->IsLoadedGFX()) return;
        Content()->PlayGFX();
        beginPlayFlyOrAOEGFX_ = false;
    }
    bool TickFly(float deltaTime);

    bool beginPlayFlyOrAOEGFX_ = false;
    Framework::Counter momentAOEFirstGFXTimer_;
};

// Moves the flying effect. Returns whether it has arrived.
bool CastState::TickFly(float deltaTime) {
    GFXSubCaster& caster = *Content();
    const auto& effect = *caster.CastTemplate().FlyEffect;
    if (effect.TrailType == GameConfiguration::Constant::FlyTrailType::None) {
        if (!caster.GetUnitCaster()) return false;
        const Pose unit = PoseOf(caster.GetUnitCaster().get(), "");
        // Position and direction are kept in the unit's frame. With the unit at (10, 0, 5), turned
        // by 180 degrees about the vertical axis, a RelativePosition of (0, 1, 2) gives (10, 1,
        // 3).
        Move(caster, unit.position + unit.rotation * caster.RelativePosition, unit.rotation * caster.RelativeDirection);
        return false;
    }

    std::optional<Vector3> target;
    // Determined anew on each tick, so the flight follows a moving receiver. It aims at the attach
    // point of the hit effect. Without a receiver the target stays empty and the effect flies
    // straight on.
    if (auto* receiver = caster.GetUnitReceiver().UnitReceiver.get()) {
        const auto& hit = caster.CastTemplate().HitEffect;
        target = PoseOf(receiver, hit ? std::string(hit->GFXAttachPoint) : "").position;
    }
    const Vector3 position = caster.GetPosition();
    // The arguments follow the order of the fields in Flight, so FlyArgA is the turn and FlyArgB
    // the height. With speed 10 and acceleration 2, the distance covered after 2 seconds is 2 *
    // (14 + 10) / 2 = 24, so a target 20 away has been reached.
    const FlightStep step =
        Fly({effect.TrailType, effect.FlySpeed, effect.FlyAcceleration, effect.FlyArgA, effect.FlyArgB,
             caster.InitPosition, Timer().Current(), deltaTime, position, caster.GetForward(), target});
    // On arrival Fly returns the old position, so there is nothing to move.
    if (!step.hasArrived) Move(caster, step.position, step.position - position);
    return step.hasArrived;
}

class BornState final : public FSMState {
public:
    explicit BornState(GFXSubCaster* content) : FSMState(content, FSMStateType::Born) {}

protected:
    Next DoEvent(const Event& event) override {
        if (event.ID != int(FSMEventType::CastGFX)) return Stay();
        return std::make_shared<CastState>(Content());
    }
};

}  // namespace

FSM::FSM(GFXSubCaster* content) : FiniteStateMachine(content) {
    // The machine gets a way to create its first state, not the state itself. BornState then
    // waits, ignoring all events except CastGFX.
    SetEnterStateConstructor([content] { return std::make_shared<BornState>(content); });
}

FSMStateType FSM::CurrentStateType() const {
    auto* state = dynamic_cast<FSMState*>(CurrentState().get());
    return state ? state->StateType : FSMStateType::Cast;
}

}  // namespace Client::GFXProcessor::GFXCaster
