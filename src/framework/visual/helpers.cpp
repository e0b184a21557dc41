/*
 * Keeps copies, the camera, followers and the skybox in step with time, the screen, a bone and
 * input. GameObjectCreator moves copies between a pool and the queue of those alive: each update
 * first takes back expired ones and then may spawn, and disabling returns them all before the pool
 * is cleared. CameraRotationAdapter works out both fields of view at the start and switches
 * between them on a turn. BoneLinker computes its pose in each late update, and Logic shows the
 * sky at its current index.
 */
#include "framework/visual/helpers.h"

#include "engine/engine.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/time.h"

namespace Framework {

using namespace base;
using engine::SceneObject;
using engine::Transform;
namespace Time = engine::Time;

// Spawning copies

DESCRIBE(GameObjectCreator, "Framework.GameObjectCreator") {
    type.base<engine::Component>();
    MEMBERS(Prefab, StartTime, StopTime, Lifetime, CountPerGeneration, GenerationInterval, MaxCount, FollowParent,
            RandomPosition, RandomRotation, RandomScale, UniformScale, PositionRangeMinimum, PositionRangeMaximum,
            RotationRangeMinimum, RotationRangeMaximum, ScaleRangeMinimum, ScaleRangeMaximum);
}

void GameObjectCreator::OnEnable() {
    idle_.emplace(
        MaxCount, [this] { return Prefab ? Copy(&Prefab->Clone()) : Copy(); }, [](Copy copy) { copy->Destroy(); });
    enableTime_ = generationTime_ = Time::Now();
    if (!Prefab || !GetTransform().IsChildOf(Prefab->GetTransform())) return;
    log::Error(GetTransform().Path() + " would copy itself without end");
    Prefab = nullptr;
}

void GameObjectCreator::OnUpdate() {
    // Expired copies go first, even outside the spawning period, to make room under MaxCount.
    // Looking at the front is enough as long as Lifetime stays the same, since the ends are then
    // in spawning order.
    const double now = Time::Now();
    while (!alive_.empty() && alive_.front().end <= now) TakeBackOldest();
    if (!Prefab || now < enableTime_ + StartTime || now >= enableTime_ + StopTime) return;
    // The clock runs from enabling, not from StartTime. With StartTime 0 and an interval of 1, the
    // first generation comes after 1 second; with StartTime 3, three come in successive frames, as
    // far as MaxCount allows.
    if (now < generationTime_ + GenerationInterval) return;
    generationTime_ += GenerationInterval;  // not `now`, so that missed generations follow in the next frames
    for (int i = 0; i < CountPerGeneration; ++i) Spawn();
}

void GameObjectCreator::Spawn() {
    if (int(alive_.size()) >= MaxCount) return;
    Copy copy = idle_->Spawn();
    if (!copy) return;
    Place(copy->GetTransform());
    alive_.push_back({copy, Time::Now() + Lifetime});
    copy->SetActive(true);
}

void GameObjectCreator::Place(Transform& copy) {
    auto between = [](const Vector3& min, const Vector3& max) {
        Random& random = engine::Current().GetRandom();
        // Drawn before the constructor call, because C++ doesn't fix the order in which arguments
        // are evaluated. So the axes take their random numbers in the order x, y, z.
        const float x = random.Float(min.x, max.x), y = random.Float(min.y, max.y);
        return Vector3(x, y, random.Float(min.z, max.z));
    };
    Vector3 position = GetTransform().Position();
    Quaternion rotation = GetTransform().Rotation();
    Vector3 scale = GetTransform().Scale();
    if (RandomPosition) position += between(PositionRangeMinimum, PositionRangeMaximum);
    // Multiplying on the right turns the copy about the creator's own axes, while the position
    // offset above is along the world's.
    if (RandomRotation) rotation = rotation * FromEuler(between(RotationRangeMinimum, RotationRangeMaximum));
    if (RandomScale && UniformScale)
        scale *= engine::Current().GetRandom().Float(ScaleRangeMinimum.x, ScaleRangeMaximum.x);
    else if (RandomScale)
        scale *= between(ScaleRangeMinimum, ScaleRangeMaximum);

    // A recycled copy may still be a child of this object. Without a parent, its local scale is
    // its world scale, so the parent is set only after the pose.
    copy.SetParent(nullptr);
    copy.SetPosition(position);
    copy.SetRotation(rotation);
    copy.SetLocalScale(scale);
    if (FollowParent) copy.SetParent(&GetTransform());
}

void GameObjectCreator::TakeBackOldest() {
    Copy copy = std::move(alive_.front().copy);
    alive_.pop_front();
    if (!copy) return;
    copy->SetActive(false);
    idle_->Recycle(std::move(copy));
}

void GameObjectCreator::OnDisable() {
    while (!alive_.empty()) TakeBackOldest();
    idle_->Clear();
}

// Adapting the camera to the screen's orientation

DESCRIBE(CameraRotationAdapter, "Framework.CameraRotationAdapter") {
    type.base<engine::Component>();
    MEMBERS(PortraitFovOffset, LandscapeFovOffset);
}

void CameraRotationAdapter::OnStart() {
    camera_ = GetObject().Get<engine::Camera>();
    if (!camera_) return;
    const float upright = camera_->fieldOfView;
    // The aspect scales the tangent of half the angle: 90 degrees upright at an aspect of 0.5
    // gives 2 * atan(0.5 * 1), about 53 degrees across.
    const float across = 2 * glm::degrees(std::atan(camera_->Aspect() * std::tan(glm::radians(upright) / 2)));
    portrait_ = engine::Screen::Get().width < engine::Screen::Get().height;
    portraitFov_ = portrait_ ? upright : across;
    landscapeFov_ = portrait_ ? across : upright;
}

void CameraRotationAdapter::OnUpdate() {
    const bool portrait = engine::Screen::Get().width <= engine::Screen::Get().height;
    // Writes only on a turn, so a camera that starts in portrait keeps its field of view without
    // PortraitFovOffset until the screen has turned and come back.
    if (!camera_ || portrait == portrait_) return;
    portrait_ = portrait;
    camera_->fieldOfView = portrait ? portraitFov_ + PortraitFovOffset : landscapeFov_ + LandscapeFovOffset;
}

// Following a bone

DESCRIBE(XYZBool, "XYZBool") {
    MEMBERS(linkX, xOffset, linkY, yOffset, linkZ, zOffset);
}
DESCRIBE(BoneLinker, "BoneLinker") {
    type.base<engine::Component>();
    MEMBERS(targetObject, linkPosition, linkRotation, smooth, smoothFactor);
}

BoneLinker& BoneLinker::LinkToBone(SceneObject& object, Transform* bone, const XYZBool& linkPosition,
                                   const XYZBool& linkRotation, bool smooth, float smoothFactor) {
    auto& linker = object.GetOrAdd<BoneLinker>();
    linker.linkPosition = linkPosition;
    linker.linkRotation = linkRotation;
    linker.targetObject = bone;
    linker.smooth = smooth;
    linker.smoothFactor = smoothFactor;
    // The object is placed now, because this frame's OnLateUpdate may be over already.
    if (!smooth) linker.OnLateUpdate();
    return linker;
}

namespace {

Vector3 OffsetOf(const XYZBool& link) {
    return {link.xOffset, link.yOffset, link.zOffset};
}

Vector3 Linked(const XYZBool& link, const Vector3& own, const Vector3& target) {
    return {link.linkX ? target.x : own.x, link.linkY ? target.y : own.y, link.linkZ ? target.z : own.z};
}

}  // namespace

void BoneLinker::OnLateUpdate() {
    if (!targetObject) return;
    // The offset is turned with the target before the axes are chosen: if the target is turned by
    // 90 degrees about z, an xOffset of 1 points along the world's y and shows only with linkY.
    const Vector3 offset = targetObject->Rotation() * OffsetOf(linkPosition);
    Vector3 position = Linked(linkPosition, GetTransform().Position(), targetObject->Position() + offset);
    Vector3 angles = Linked(linkRotation, GetTransform().Euler(), targetObject->Euler() + OffsetOf(linkRotation));
    if (smooth) {
        position = lastPosition_ = Lerp(lastPosition_, position, smoothFactor);
        angles = lastRotation_ = Lerp(lastRotation_, angles, smoothFactor);
    }
    GetTransform().SetPosition(position);
    GetTransform().SetEuler(angles);
}

// Skies

DESCRIBE(Logic, "Logic") {
    type.base<engine::Component>();
    MEMBERS(skies, currentMaterial, skyNameGuiText, ToggleMaterial);
}

void Logic::OnStart() {
    currentMaterial = 0;
    Show();
    engine::Input::SetCursorVisible(false);
    engine::Input::SetCursorLocked(true);
}

void Logic::OnUpdate() {
    for (const char* button : {"Fire1", "Jump"})
        if (engine::Input::WentDown(button)) ToggleMaterial();
    if (!engine::Input::WentDown("escape")) return;
    engine::Input::SetCursorLocked(false);
    engine::Input::SetCursorVisible(true);
}

void Logic::ToggleMaterial() {
    // The size is converted before 1 is subtracted, so an empty list gives -1 and not a huge
    // unsigned number; the index then becomes 0, which Show rejects.
    currentMaterial = currentMaterial < int(skies.size()) - 1 ? currentMaterial + 1 : 0;
    Show();
}

void Logic::Show() {
    if (currentMaterial < 0 || currentMaterial >= int(skies.size())) return;
    const auto& sky = skies[size_t(currentMaterial)];
    engine::RenderSettings::Get().skybox = sky;
    if (skyNameGuiText) skyNameGuiText->SetText(sky ? sky->Name() : "");
}

}  // namespace Framework
