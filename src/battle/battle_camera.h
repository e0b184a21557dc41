// Moves the main camera to the battle's viewpoint. Dispose restores its lens and gives it back to the world map.
#pragma once

#include "core/world_picture.h"
#include "engine/graphics/asset.h"
#include "resources/resource_group.h"
#include "scene/camera/camera_action.h"

namespace Client {

class BattleCameraConfig final : public engine::Asset {
public:
    base::Vector3 Center{0, 0, 0};  // the point that the camera looks at
    base::Vector3 InitPos{0, 0, 0};
    float InitFov = 60;
    float ZFar = 1000;
    // Only read by scripts, which may let the player rotate the camera.
    float DragDamp = 0;
    float BattleRotateAngleMin = 0, BattleRotateAngleMax = 0;
};

// Camera settings for scripts that place the camera themselves. The C++ code doesn't read them.
class CameraConfigParam final : public engine::Asset {
public:
    using Vector3 = base::Vector3;
    Vector3 WorldMapPosition{0, 0, 0}, WorldMapRotation{0, 0, 0}, WorldMapScale{0, 0, 0};
    float WorldMapFieldOfView = 0, WorldMapZoomSpeed = 0;
    Vector3 BattlePosition{0, 0, 0}, BattleRotation{0, 0, 0}, BattleScale{0, 0, 0};
    float BattleFieldOfView = 0, BattleRotateSpeed = 0, BattleRotateAngleMin = 0, BattleRotateAngleMax = 0;
    Vector3 BattleAnimPosition{0, 0, 0}, BattleAnimRotation{0, 0, 0};
    float BattleAnimTime = 0, ZoomInThreshold = 0, ZoomOutThreshold = 0;
};

class BattleCamera {
public:
    using IsObject = void;
    static constexpr const char* CONFIG_PATH = "Camera/BattleCameraConfig";
    ~BattleCamera() { Dispose(); }

    static void Load(const std::shared_ptr<BattleCamera>& camera, const Framework::ResourceGroupRef& group);
    void Init(const BattleCameraConfig& config);
    const std::shared_ptr<Client::XCamera>& XCamera() const { return camera_; }  // null before Init and after Dispose
    CameraAction::ActionMngr& Actions() { return actions_; }
    void Update();  // every frame; refits the lens if the phone was turned
    void Dispose();

private:
    void FitScreen(engine::Camera& camera);

    std::shared_ptr<Client::XCamera> camera_;
    WorldPicture::Hold taken_;
    CameraAction::ActionMngr actions_;
    float fieldOfView_ = 0, aspect_ = 0;
    float fieldOfViewBefore_ = 0, farClipPlaneBefore_ = 0;
    // The CameraRotationAdapters on the main camera and below it that the battle has switched off.
    std::vector<base::Ref<engine::Component>> adapters_;
};

}  // namespace Client
