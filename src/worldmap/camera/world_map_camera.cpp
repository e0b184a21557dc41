/*
 * Ties scripts and gestures to the target object of the world map's camera. Load leads to Init,
 * which makes this object the current camera and subscribes to gestures and picture changes;
 * Dispose undoes that. Move requests become states that the WorldMapCameraZooming in context_
 * runs, and without context_ they do nothing. Whether the camera draws follows from enable_ and
 * WorldPicture together and is applied through the culling mask. The subscribed callbacks hold
 * weak pointers, so they don't keep this object alive.
 */
#include "worldmap/camera/world_map_camera.h"

#include "core/world_picture.h"
#include "engine/scene.h"
#include "scene/camera/x_camera.h"
#include "worldmap/camera/move_states.h"
#include "worldmap/data/utility.h"

namespace Client {

using namespace base;
using engine::Camera, engine::SceneObject, engine::Transform;
using Framework::ResourceManager, Framework::ResourceRef;

// The camera must be owned by a shared_ptr, or the weak pointer is empty and the callback does
// nothing. IsInited() is false from here until Init has finished, and stays so if the asset isn't
// found. An earlier target goes on working until Init replaces it.
void WorldMapCamera::Load(WorldMapCamera& camera) {
    camera.isInited_ = false;
    ResourceManager::Instance().Unload(std::exchange(camera.resource_, nullptr));
    std::weak_ptr<WorldMapCamera> weak = camera.weak_from_this();
    camera.resource_ = ResourceManager::Instance().LoadAsync(ConfigPath, [weak](ResourceRef resource) {
        auto self = weak.lock();
        // Loading may end after Dispose. Init would then put a target into the scene and subscribe
        // to input again for a camera that is no longer wanted.
        if (!self || self->disposed_) return;
        const auto* target = dynamic_cast<SceneObject*>(resource->Asset());
        if (!target) return log::Warning(std::string("Failed to Find Resource at: ") + ConfigPath);
        if (auto* zooming = target->Clone().Get<WorldMapCameraZooming>()) self->Init(*zooming);
    });
}

void WorldMapCamera::Init(WorldMapCameraZooming& config) {
    // Checked before anything changes, so that a throw leaves the previous camera current.
    if (!Camera::Main()) throw std::runtime_error("Create worldmapCamera Failed. Can't find Camera.main.");
    enable_ = true;
    // Only one WorldMapCameraZooming may move the main camera, so the previous one is destroyed. `last` is another
    // WorldMapCamera, or this one if it is loaded again.
    Event<> endOfMove;
    if (auto last = WorldMapCameraTools::GetInstance(); last && last->context_ && last->context_ != &config) {
        // The callbacks of a move in progress are taken out before its component is destroyed, so
        // that whoever waits for that move still hears of its end.
        if (auto move = last->context_->CameraMoveState()) endOfMove = std::exchange(move->OnFinish, {});
        // Done while context_ still leads to the camera. Otherwise the mask could stay 0, and a
        // new WorldMapCamera would have no recorded mask to restore.
        last->SetLayerMaskEnable(true);
        last->context_->GetObject().Destroy();
    }
    WorldMapCameraTools::SetInstance(shared_from_this());
    context_ = &config;
    config.SetCameraTargetPos({0, 0, 0});
    config.OnValueMax.Add([weak = weak_from_this()] {
        if (auto self = weak.lock(); self && self->onValueMax_) self->onValueMax_();
    });
    Listen(onDrag_, &RuntimeCameraData::WorldCameraDragEnable, &WorldMapCameraZooming::OnDrag);
    Listen(onTap_, &RuntimeCameraData::WorldCameraTapEnable, &WorldMapCameraZooming::OnTap);
    Listen(onPinch_, &RuntimeCameraData::WorldCameraPinchEnable, &WorldMapCameraZooming::OnPinch);
    SyncSceneUICamera();
    auto& picture = WorldPicture::Instance();
    // If Init runs again on the same object, the earlier handler goes first, so that one change
    // isn't handled twice.
    picture.Changed().Remove(onPictureChanged_);
    picture.Changed().Add(onPictureChanged_ = [weak = weak_from_this()] {
        if (auto self = weak.lock()) self->OnPictureChanged();
    });
    // Although enable_ was just set, GetEnable() is false while something hides the world, and
    // then the camera starts without drawing.
    SetLayerMaskEnable(GetEnable());
    if (!param_) {
        param_ = std::make_shared<WorldSceneRenderParam>();
        param_->Prepare();
    }
    isInited_ = true;
    // Comes last because these callbacks may begin a new move, which needs the new context_ and
    // the new current camera.
    endOfMove.CallEach();
}

// Replaces the handler of one kind of gesture, so a repeated Init doesn't add a second one. The
// conditions are tested at each gesture and not here, so LockFinger, SetEnable and the switch for
// this kind of gesture take effect at once. The gesture goes to the context_ of that moment, even
// if the target has been replaced since.
template <class Gesture>
void WorldMapCamera::Listen(Input::GestureEventHandler<Gesture>& handler, bool RuntimeCameraData::*isWanted,
                            void (WorldMapCameraZooming::*take)(const Gesture&)) {
    auto& input = Input::InputManager::Instance();
    input.RemoveListener(handler);
    handler = [weak = weak_from_this(), isWanted, take](const Gesture& gesture) {
        const auto self = weak.lock();
        const RuntimeCameraData& switches = NetDataManager::Instance().RuntimeCameraDt;
        const bool isMine = self && self->GetEnable() && WorldPicture::Instance().IsCameraFree();
        if (isMine && self->context_ && switches.WorldCameraInputEnable && switches.*isWanted)
            ((*self->context_).*take)(gesture);
    };
    input.AddListener(handler);
}

// The mask is restored first because GetCamera goes through context_, which is cleared below. The
// current camera is reset only if it is this one, so disposing of a replaced camera leaves its
// successor in place.
void WorldMapCamera::Dispose() {
    WorldPicture::Instance().Changed().Remove(std::exchange(onPictureChanged_, nullptr));
    enable_ = true;
    SetLayerMaskEnable(true);  // the mask belongs to the scene's camera, which stays
    if (WorldMapCameraTools::GetInstance().get() == this) WorldMapCameraTools::SetInstance(nullptr);
    // A second call ends here. The flag also makes the callback in Load drop a template that
    // arrives later.
    if (std::exchange(disposed_, true)) return;
    param_ = nullptr;  // its lighting stays until another WorldSceneRenderParam is set
    if (context_) context_->GetObject().Destroy();
    context_ = nullptr;
    feature_ = nullptr;
    onValueMax_ = nullptr;
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
    auto& input = Input::InputManager::Instance();
    input.RemoveListener(onDrag_);
    input.RemoveListener(onTap_);
    input.RemoveListener(onPinch_);
}

engine::Component* WorldMapCamera::GetCameraComponent(const std::string& componentName) const {
    const Camera* camera = GetCamera();
    return camera ? camera->GetObject().Get(componentName) : nullptr;
}

// Gives (0, 0) while there is no target, which can't be told from a target at the map's origin.
void WorldMapCamera::GetCameraLogicPos(float& x, float& z) const {
    const Vector3 position = context_ ? context_->GetTransform().Position() : Vector3(0);
    x = position.x;
    z = position.z;
}

// The result has length 1 whatever the distance. Without a camera it is the zero vector, so
// callers can't rely on the length.
Vector3 WorldMapCamera::GetScreenOffsetDir(const Vector3& v3) const {
    const Camera* camera = GetCamera();
    if (!camera) return Vector3(0);
    const Transform& place = camera->GetTransform();
    return place.InverseTransformDirection(Normalized(v3 - place.Position()));
}

// Copies position and rotation but not scale. Without a camera, the given transform keeps its
// values.
void WorldMapCamera::SyncToCameraTrans(Transform& syncTransform) const {
    const Camera* camera = GetCamera();
    if (!camera) return;
    syncTransform.SetPosition(camera->GetTransform().Position());
    syncTransform.SetRotation(camera->GetTransform().Rotation());
}

// The running move is stopped first, so its callbacks run before the new position is set, and this
// position wins over one that they set. MoveTo(3, 5) puts the target at (3, 0, 5). If there is no
// target, onFinish isn't called.
void WorldMapCamera::MoveTo(float x, float y, OnFinish onFinish) {
    if (!context_) return;
    context_->SetCameraToNormalState();
    if (!context_) return;  // the end of the last move has disposed of this camera
    context_->SetCameraTargetPos({x, 0, y});
    if (onFinish) onFinish();
}

// Builds a state from the target's component and the given arguments, and makes it the current
// one. The callback is added before the state starts, so it is in place however soon the move
// ends. Without a target the callback is dropped, not called.
template <class State, class... Args>
void WorldMapCamera::Move(OnFinish onFinish, const Args&... args) {
    if (!context_) return;
    auto state = std::make_shared<State>(*context_, args...);
    state->OnFinish.Add(std::move(onFinish));
    context_->SetCameraMoveState(std::move(state));
}

void WorldMapCamera::MoveAnim(float x, float y, float time, OnFinish onFinish) {
    Move<WorldMapCameraMoveLerp>(std::move(onFinish), Vector3(x, 0, y), time);
}

void WorldMapCamera::MoveAnimTo(float x, float y, float beginSpeed, float targetSpeed, float accelerate,
                                OnFinish onFinish) {
    Move<WorldMapCameraMoveAccelerate>(std::move(onFinish), Vector3(x, 0, y), beginSpeed, targetSpeed, accelerate);
}

// Features the point that the target is at now, halfway across the viewport and at 65% of its
// height.
void WorldMapCamera::Feature() {
    if (context_) Feature(context_->GetTransform().Position(), {0.5f, 0.65f, 0});
}

void WorldMapCamera::Feature(const Vector3& featurePosition, const Vector3& viewPortOffset) {
    // Repeating the call during a feature changes nothing, so UnFeature still gets the return
    // values of the first one. Once another state has taken over, a new feature replaces the old
    // one.
    if (!context_ || (feature_ && context_->CameraMoveState() == feature_)) return;
    feature_ = std::make_shared<WorldMapCameraFeature>(*context_, featurePosition, viewPortOffset);
    context_->SetCameraMoveState(feature_);
}

// Works even after a gesture has ended the feature, because feature_ keeps the state and its
// return values. Taking it out of feature_ makes a second call do nothing.
void WorldMapCamera::UnFeature() {
    if (auto feature = std::exchange(feature_, nullptr))
        Move<WorldMapCameraUnFeature>(nullptr, feature->ReturnValue(), feature->ReturnPosition());
}

// A state that zooms is stopped first, as it could overwrite the value; other moves go on.
// SetCurValue only stores the number, so AdjustCamera is needed to show it.
void WorldMapCamera::ToNewBieValue() {
    if (!context_) return;
    if (auto state = context_->CameraMoveState(); state && state->Zooms()) context_->SetCameraToNormalState();
    context_->SetCurValue(context_->newbieValue);
    context_->AdjustCamera();
}

void WorldMapCamera::FixScreenView(int targetPointIndex) {
    const Camera* camera = GetCamera();
    if (!camera) return;
    const Vector3 cell = Worldmap::Utility::GetCellPosition(Point(targetPointIndex));
    const Vector3 seen = camera->WorldToViewport(cell);
    // Nothing moves if the cell is within the middle half of the viewport's width and the middle
    // 30% of its height.
    if (seen.x >= 0.25f && seen.x <= 0.75f && seen.y >= 0.35f && seen.y <= 0.65f) return;

    // The camera moves by half of the distance to the cell sideways, but by more of the distance ahead, which looks
    // shorter because the camera is tilted.
    const Quaternion heading = FromEuler(0, camera->GetTransform().Euler().y, 0);
    Vector3 target(0);
    GetCameraLogicPos(target.x, target.z);
    // The inverse heading turns the offset into the camera's own sideways and ahead axes, where
    // the factors apply, and the next line turns it back. With a heading of 0, a cell 10 to the
    // side and 10 ahead moves the target by (5, 0, 7). The factor 0 drops any difference in
    // height.
    const Vector3 way = glm::inverse(heading) * (cell - target) * Vector3(0.5f, 0, 0.7f);
    target += heading * way;
    MoveAnim(target.x, target.z, 0.4f);
}

// The switch lies in the shared RuntimeCameraData, so it outlasts this object and holds for a
// later camera, too. Moves started by scripts go on.
void WorldMapCamera::LockFinger(bool lockfinger) {
    NetDataManager::Instance().RuntimeCameraDt.WorldCameraInputEnable = !lockfinger;
}

void WorldMapCamera::SetEnable(bool enable) {
    enable_ = enable;
    // Uses GetEnable() instead of the argument, because an enabled camera must still draw nothing
    // while the world is hidden.
    SetLayerMaskEnable(GetEnable());
}

void WorldMapCamera::OnPictureChanged() {
    SetLayerMaskEnable(GetEnable());
    if (context_) context_->AdjustCamera();  // a battle, for example, may have moved the camera
}

bool WorldMapCamera::GetEnable() const {
    return enable_ && WorldPicture::Instance().IsSeen();
}

// Repeated calls are harmless. With a mask of 5, disabling records 5 and sets 0; disabling again
// finds 0 and keeps the record; enabling puts 5 back and clears the record.
void WorldMapCamera::SetLayerMaskEnable(bool enable) {
    Camera* camera = GetCamera();
    if (!camera) return;
    if (!enable && camera->cullingMask != 0) recordLayerMask_ = std::exchange(camera->cullingMask, 0);
    if (enable && recordLayerMask_ != 0) camera->cullingMask = std::exchange(recordLayerMask_, 0);
}

// The argument is ignored. Before Init there is no param_, and the call does nothing.
void WorldMapCamera::SetQuickChange(int) {
    if (param_) param_->SetQuickChange();
}

namespace {
// Held as a service of the current engine. The shared_ptr keeps the camera alive until SetInstance
// stores another one or null.
struct CurrentCamera {
    std::shared_ptr<WorldMapCamera> camera;
};
}  // namespace

std::shared_ptr<WorldMapCamera> WorldMapCameraTools::GetInstance() {
    return engine::Current().Service<CurrentCamera>().camera;
}

void WorldMapCameraTools::SetInstance(const std::shared_ptr<WorldMapCamera>& camera) {
    engine::Current().Service<CurrentCamera>().camera = camera;
}

void WorldMapCameraTools::SetEnable(bool enable) {
    if (auto camera = GetInstance()) camera->SetEnable(enable);
}

// Also false if there is no current camera.
bool WorldMapCameraTools::GetEnable() {
    auto camera = GetInstance();
    return camera && camera->GetEnable();
}

// Without a main camera, or without an object of this name under it, nothing happens.
void WorldState::EnableWorldmapBackground(bool enable) {
    const Camera* camera = Camera::Main();
    Transform* background = camera ? camera->GetTransform().Find("WorldmapBackground") : nullptr;
    if (background) background->GetObject().SetActive(enable);
}

DESCRIBE(WorldMapCamera, "Client.WorldMapCamera") {
    using Self = WorldMapCamera;
    type.constructor<>();
    MEMBERS(Load, Init, Dispose, GetCamera, GetCameraComponent, GetCameraLogicPos, GetScreenOffsetDir,
            SyncToCameraTrans, UnFeature, ToNewBieValue, FixScreenView, LockFinger, SetEnable, GetEnable,
            SetOnValueMaxCallback, SetQuickChange);
    PROPERTIES(IsInited, CameraValue);
    type.method("Update", [](Self&) {});  // scripts may call it every frame; there is nothing to do
    // A pointer to a method doesn't carry its default arguments, so the null onFinish is given
    // again here.
    type.method("MoveTo", &Self::MoveTo, nullptr).method("MoveAnim", &Self::MoveAnim, nullptr);
    type.method("MoveAnimTo", &Self::MoveAnimTo, nullptr);
    // Feature has two overloads, so each is wrapped in a lambda that selects one.
    type.method("Feature", [](Self& self) { self.Feature(); });
    type.method("Feature",
                [](Self& self, const Vector3& position, const Vector3& offset) { self.Feature(position, offset); });
}

DESCRIBE(WorldMapCameraConfig, "Client.WorldMapCameraConfig") {
    using Self = WorldMapCameraConfig;
    type.base<engine::Asset>().constructor<>();
    type.function("CreatNew", [] { return std::make_shared<Self>(); });
    type.method("SetCameraRelativePos", [](Self& self, float x, float y, float z) {
        self.CameraRelativePos = {x, y, z};
    });
    MEMBERS(MoveAnimTime, CameraRelativePos, ZoomSpeed, ZoomInThreshold, ZoomOutThreshold, InitFov);
}

DESCRIBE(WorldState, "Client.WorldState") {
    type.base<GameState>().constructor<>();
    MEMBERS(SetRenderState, RestoreRenderState);
}

}  // namespace Client
