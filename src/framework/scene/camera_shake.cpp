/*
 * Shakes cameras by giving each of them a routine that recomputes an offset every frame. The
 * routines of one camera share a list in offsets_, and the mean of that list goes into the view
 * matrix, so simultaneous shakes don't overwrite each other. Enabling the component schedules
 * DoShake, which reaches the routines through Start. A shake that runs out removes its own offset
 * and raises the events. A cancelled one is stopped from outside, so Rest or Calm has to empty the
 * list in its place before Release resets the flags and the view matrices.
 */
#include "framework/scene/camera_shake.h"

#include "base/log.h"
#include "engine/engine.h"
#include "engine/scene_object.h"
#include "engine/time.h"

namespace Framework {

using namespace base;
using engine::Camera;
using engine::Routine;
namespace Time = engine::Time;

DESCRIBE(MBCameraShake, "MBCameraShake") {
    type.base<engine::Component>();
    MEMBERS(cameras, startTime, numberOfShakes, shakeAmount, rotationAmount, distance, speed, decay, ignoreTimeScale,
            cameraShakeStarted, allCameraShakesCompleted, cameraShakeCompleteCallback, IsShaking, IsCancelling);
    // DoShake and DoCancelShake are overloaded, so lambdas pick the variants to register.
    type.method("DoShake", [](MBCameraShake& self) { self.DoShake(); });
    type.method("DoCancelShake", [](MBCameraShake& self) { self.DoCancelShake(); });
    type.method("DoCancelShake", [](MBCameraShake& self, float time) { self.DoCancelShake(time); });
}

namespace {

constexpr float MINIMUM_STRENGTH = 0.001f;  // a weaker shake is invisible, so it ends
// One period of sine and cosine: at a speed of 50, a cycle takes about 0.126 seconds.
constexpr float FULL_CYCLE = 6.2831855f;

// OnEnable schedules this callback and Begin cancels it, so both must build it the same way. The
// cast picks the overload without parameters.
Callback<void()> Starting(MBCameraShake& shake) {
    return {&shake, static_cast<void (MBCameraShake::*)()>(&MBCameraShake::DoShake)};
}

}  // namespace

// Starting

MBCameraShake& MBCameraShake::Begin(engine::SceneObject& object, float startTime, const ShakeSettings& settings,
                                    Callback<void()> callback) {
    auto* shake = object.Get<MBCameraShake>();
    if (!shake) {
        shake = &object.Add<MBCameraShake>();
        shake->CancelLater(Starting(*shake));  // the shake that enabling a new component schedules
    }
    // Switching the component off and on runs OnEnable again, which schedules the shake. The
    // fields are set in between because OnEnable reads startTime, and DoShake reads the rest
    // later.
    shake->SetEnabled(false);
    shake->startTime = startTime;
    static_cast<ShakeSettings&>(*shake) = settings;
    shake->cameraShakeCompleteCallback.Clear();
    shake->cameraShakeCompleteCallback.Add(std::move(callback));
    shake->SetEnabled(true);
    return *shake;
}

void MBCameraShake::OnEnable() {
    // A camera found here stays in the list, so the next enabling doesn't search again unless the
    // list has been emptied.
    if (cameras.empty())
        if (auto* beside = GetObject().Get<Camera>()) cameras.push_back(beside);
    if (cameras.empty())
        if (auto* main = Camera::Main()) cameras.push_back(main);
    if (cameras.empty()) log::Error("Camera Shake: No cameras assigned in the inspector!");
    instance() = this;
    // Scheduled even without cameras: if there are still none by then, Start launches no routine
    // and no event is raised.
    CallLater(startTime, Starting(*this));
}

// The component is itself a ShakeSettings. Shake takes settings and event by value, so changing
// the fields later doesn't affect a running shake.
void MBCameraShake::DoShake() {
    Start(*this, cameraShakeCompleteCallback);
}

// The local event may end with this call because each routine has its own copy. With several
// cameras, the callback therefore runs once for each.
void MBCameraShake::DoShake(const ShakeSettings& settings, Callback<void()> callback) {
    Event<> completed;
    completed.Add(std::move(callback));
    Start(settings, completed);
}

void MBCameraShake::Start(const ShakeSettings& settings, const Event<>& completed) {
    // One draw serves all cameras, so they shake in the same directions: a seed of (0.7, 0.2,
    // -0.4) gives the signs (1, -1, -1).
    const Vector3 seed = engine::Current().GetRandom().InsideUnitSphere();
    const Vector3 signs(seed.x > 0.5f ? 1 : -1, seed.y > 0.5f ? 1 : -1, seed.z > 0.5f ? 1 : -1);
    // Loops over a copy, so the list may change while routines are being started.
    for (auto& camera : std::vector(cameras))
        if (camera) StartRoutine(Shake(camera, signs, settings, completed));
}

// Shaking

Routine MBCameraShake::Shake(Ref<Camera> camera, Vector3 signs, ShakeSettings settings, Event<> completed) {
    if (cancelling_) co_await engine::NextFrame();
    if (!shaking_) {
        shaking_ = true;
        cameraShakeStarted();
        // A listener may just have cancelled the shake, which clears the flag. Going on would
        // register an offset after everything was reset.
        if (!shaking_) co_return;
    }
    // Kept as a plain pointer, because the map entry must still be found and erased once the Ref
    // has become null.
    Camera* const key = camera.Get();
    Offsets& offsets = offsets_[key];
    // List iterators and map references survive changes to other elements, so both stay valid
    // across frames while other shakes come and go.
    const auto own = offsets.emplace(offsets.end());

    const float scale = settings.ignoreTimeScale ? 1 : Time::Scale();
    // With the default decay of 0.2 and distance of 0.1, the first cycle has strength 0.1 and the
    // second 0.08.
    const float kept = 1 - Clamp01(settings.decay);
    float distance = settings.distance;
    float turn = 1;
    double cycleStart = Time::Now();
    // A kind of motion that isn't used must not end the shake through the strength test below: a
    // pure rotation with distance 0 still runs its cycles.
    const bool moves = settings.shakeAmount != Vector3(0) && distance != 0;
    const bool turns = settings.rotationAmount != Vector3(0);

    for (int cycles = settings.numberOfShakes; cycles > 0 && camera;) {
        if ((moves && distance <= MINIMUM_STRENGTH) || (turns && turn <= MINIMUM_STRENGTH)) break;
        const float phase = float(Time::Now() - cycleStart) * settings.speed;
        const float sine = std::sin(phase), cosine = std::cos(phase);
        // The y axis follows the cosine, so the default shake begins at its full deflection of 0.1
        // up or down, while x and z would begin at 0.
        own->position = signs * Vector3(sine, cosine, sine) * settings.shakeAmount * (distance * scale);
        own->rotation = FromEuler(signs * Vector3(cosine, sine, cosine) * settings.rotationAmount * (turn * scale));
        Apply(*camera, Mean(offsets));
        // A cycle ends with the first frame beyond the period, and the next one starts from that
        // frame. At speed 50 and 60 frames per second, that is 8 frames instead of 7.5.
        if (phase > FULL_CYCLE) {
            cycleStart = Time::Now();
            distance *= kept;
            turn *= kept;
            --cycles;
        }
        co_await engine::NextFrame();
    }

    offsets.erase(own);
    if (offsets.empty()) {
        shaking_ = false;
        if (camera) camera->ResetWorldToCamera();
        // Erased before the events are raised, so that a listener who starts a new shake finds no
        // old entry. The reference `offsets` is invalid from here on.
        offsets_.erase(key);
        allCameraShakesCompleted();
    }
    // Also reached if numberOfShakes is 0 or the camera is gone.
    completed();
}

// The list must not be empty, because its size is a divisor. Shake has added its own offset by
// then, and emptied lists are erased from the map. Heights of 0.1 and -0.06 give a mean of -0.02.
MBCameraShake::Offset MBCameraShake::Mean(const Offsets& offsets) {
    Offset mean;
    // Starts from zero, not from the identity, which would count as one more shake and weaken the
    // mean.
    Quaternion sum(0, 0, 0, 0);
    for (const Offset& offset : offsets) {
        mean.position -= offset.position;  // the view matrix moves the world, not the camera
        // A quaternion and its negative are the same rotation: the one closer to the sum is added.
        sum += glm::dot(sum, offset.rotation) > 0 ? offset.rotation : -offset.rotation;
    }
    mean.position /= float(offsets.size());
    mean.rotation = glm::length(sum) > 0.0001f ? glm::normalize(sum) : offsets.front().rotation;
    return mean;
}

// Read from right to left: world to camera space, mirror z, turn, shift. The matrix is built anew
// from the transform each time, so offsets don't add up and the camera can move while it shakes.
void MBCameraShake::Apply(Camera& camera, const Offset& offset) {
    camera.SetWorldToCamera(TRS(offset.position, offset.rotation, {1, 1, -1}) * camera.GetTransform().WorldToLocal());
}

// Ending

void MBCameraShake::DoCancelShake() {
    if (shaking_ && !cancelling_) Rest();
}

void MBCameraShake::DoCancelShake(float time) {
    if (!shaking_ || cancelling_) return;
    // Must come first, or it would stop the fade-out as well.
    StopRoutines();
    StartRoutine(Calm(time));
}

Routine MBCameraShake::Calm(float time) {
    cancelling_ = true;
    std::vector<std::pair<Ref<Camera>, Offset>> from;
    // Empties the map, since the stopped routines can't remove their offsets and a later shake
    // would be averaged with them. The plain pointers are exchanged for Refs, which can be checked
    // for null in later frames.
    for (auto& [camera, offsets] : std::exchange(offsets_, {}))
        for (auto& shaken : cameras)
            if (shaken == camera) from.emplace_back(shaken, Mean(offsets));

    // With a time of 0.5, three quarters of the offset are left after 0.125 seconds. A time of 0
    // skips the loop, and with it the division.
    for (float passed = 0; passed < time; passed += Time::Delta()) {
        for (auto& [camera, offset] : from) {
            if (!camera) continue;
            Apply(*camera, {Lerp(offset.position, Vector3(0), passed / time),
                            Slerp(offset.rotation, Quaternion(1, 0, 0, 0), passed / time)});
        }
        co_await engine::NextFrame();
    }
    Release();
}

// Deactivating the object ends the component's routines: without this, the cameras would keep their last offsets.
void MBCameraShake::OnDisable() {
    // If only the component is disabled, as Begin does, running shakes are not ended here.
    if (!GetObject().IsActiveInTree()) Rest();
}

void MBCameraShake::Rest() {
    StopRoutines();
    offsets_.clear();
    Release();
}

void MBCameraShake::Release() {
    shaking_ = cancelling_ = false;
    for (auto& camera : cameras)
        if (camera) camera->ResetWorldToCamera();
}

}  // namespace Framework
