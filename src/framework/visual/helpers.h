// Small helper components: spawning copies, following a bone, adapting a camera to the screen's orientation, changing
// the skybox.
#pragma once

#include <deque>

#include "engine/canvas/text.h"
#include "engine/graphics/camera.h"
#include "engine/scene_object.h"
#include "framework/pool.h"

namespace Framework {

// Spawns copies of a prefab at regular intervals where this object is, and returns each to a pool after its lifetime.
class GameObjectCreator final : public engine::Component {
public:
    base::Ref<engine::SceneObject> Prefab;
    float StartTime = 0;  // seconds from enabling
    float StopTime = std::numeric_limits<float>::max();
    float Lifetime = 2;
    int CountPerGeneration = 1;
    float GenerationInterval = 1;
    int MaxCount = 2;           // copies alive at once
    bool FollowParent = false;  // copies become children of this object

    bool RandomPosition = false;
    bool RandomRotation = false;
    bool RandomScale = false;
    bool UniformScale = true;  // one factor for all axes, from the x range
    base::Vector3 PositionRangeMinimum{0, 0, 0}, PositionRangeMaximum{0, 0, 0};
    base::Vector3 RotationRangeMinimum{0, 0, 0}, RotationRangeMaximum{0, 0, 0};
    base::Vector3 ScaleRangeMinimum{1, 1, 1}, ScaleRangeMaximum{1, 1, 1};

protected:
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    using Copy = base::Ref<engine::SceneObject>;
    void Spawn();
    void Place(engine::Transform& copy);
    void TakeBackOldest();

    struct Alive {
        Copy copy;
        double end;
    };
    std::deque<Alive> alive_;  // oldest first
    std::optional<Pool<Copy>> idle_;
    double enableTime_ = 0;
    double generationTime_ = 0;
};

// When the screen changes its orientation, the horizontal field of view of the object's camera becomes the vertical
// one.
class CameraRotationAdapter final : public engine::Component {
public:
    float PortraitFovOffset = 0;
    float LandscapeFovOffset = 0;

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    base::Ref<engine::Camera> camera_;
    bool portrait_ = true;
    float portraitFov_ = 0;
    float landscapeFov_ = 0;
};

// Which axes follow the target, and their offsets from it.
struct XYZBool {
    bool linkX = false;
    float xOffset = 0;
    bool linkY = false;
    float yOffset = 0;
    bool linkZ = false;
    float zOffset = 0;
};

// Follows another object, such as a model's bone, in each LateUpdate. Position offsets are along the target's axes.
class BoneLinker final : public engine::Component {
public:
    base::Ref<engine::Transform> targetObject;
    XYZBool linkPosition;
    XYZBool linkRotation;
    bool smooth = false;
    float smoothFactor = 0;  // fraction of the remaining distance covered per frame, starting from the world's origin

    static BoneLinker& LinkToBone(engine::SceneObject& object, engine::Transform* bone, const XYZBool& linkPosition,
                                  const XYZBool& linkRotation, bool smooth, float smoothFactor);

protected:
    void OnLateUpdate() override;

private:
    base::Vector3 lastPosition_{0, 0, 0};
    base::Vector3 lastRotation_{0, 0, 0};
};

// Changes to the next skybox at each press of "Fire1" or "Jump". "escape" releases the mouse pointer, which is hidden
// and locked at the start.
class Logic : public engine::Component {
public:
    std::vector<base::Ref<engine::Material>> skies;
    int currentMaterial = 0;
    base::Ref<engine::Text> skyNameGuiText;

    virtual void ToggleMaterial();

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    void Show();
};

}  // namespace Framework
