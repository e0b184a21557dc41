// The view of the world map, as scripts drive it. A place (x, y) of the map is the point (x, 0, y) of the world.
#pragma once

#include "core/game_state.h"
#include "core/net_data_manager.h"
#include "scene/input/input_manager.h"
#include "scene/world_scene_render_param.h"
#include "worldmap/camera/zooming.h"

namespace Client {

class WorldMapCameraFeature;

class WorldMapCamera : public std::enable_shared_from_this<WorldMapCamera> {
public:
    using Vector3 = base::Vector3;
    using OnFinish = base::Callback<void()>;
    static constexpr const char* ConfigPath = "Camera/WorldmapCameraTarget";

    ~WorldMapCamera() { SetLayerMaskEnable(true); }

    // Loads the camera's target, and begins with it.
    static void Load(WorldMapCamera& camera);
    void Init(WorldMapCameraZooming& config);  // fails without a main camera
    void Dispose();
    bool IsInited() const { return isInited_; }

    float CameraValue() const { return context_ ? context_->CurValue() : 0; }  // the zoom
    engine::Camera* GetCamera() const { return context_ ? context_->worldCamera.Get() : nullptr; }
    engine::Component* GetCameraComponent(const std::string& componentName) const;
    void GetCameraLogicPos(float& x, float& z) const;     // of the target
    Vector3 GetScreenOffsetDir(const Vector3& v3) const;  // from the camera to a point, as the camera sees it
    void SyncToCameraTrans(engine::Transform& syncTransform) const;

    void MoveTo(float x, float y, OnFinish onFinish = nullptr);  // at once
    void MoveAnim(float x, float y, float time, OnFinish onFinish = nullptr);
    void MoveAnimTo(float x, float y, float beginSpeed, float targetSpeed, float accelerate,
                    OnFinish onFinish = nullptr);
    // Shows a point closely, at a place of the screen, until UnFeature goes back to where the camera was.
    void Feature();
    void Feature(const Vector3& featurePosition, const Vector3& viewPortOffset);
    void UnFeature();
    void ToNewBieValue();
    void FixScreenView(int targetPointIndex);  // brings a cell nearer to the middle unless it is there

    void LockFinger(bool lockfinger);
    // Disabled, or while something hides the world, it sees nothing and follows no finger.
    void SetEnable(bool enable);
    bool GetEnable() const;
    void SetOnValueMaxCallback(base::Callback<void()> callback) { onValueMax_ = std::move(callback); }
    void SetQuickChange(int round);

private:
    template <class State, class... Args>
    void Move(OnFinish onFinish, const Args&... args);
    template <class Gesture>
    void Listen(Input::GestureEventHandler<Gesture>& handler, bool RuntimeCameraData::*isWanted,
                void (WorldMapCameraZooming::*take)(const Gesture&));
    void SetLayerMaskEnable(bool enable);
    void OnPictureChanged();

    base::Ref<WorldMapCameraZooming> context_;
    Framework::ResourceRef resource_;  // of the target
    Input::GestureEventHandler<engine::DragGesture> onDrag_;
    Input::GestureEventHandler<engine::TapGesture> onTap_;
    Input::GestureEventHandler<engine::PinchGesture> onPinch_;
    base::Callback<void()> onPictureChanged_;
    std::shared_ptr<WorldSceneRenderParam> param_;
    base::Callback<void()> onValueMax_;
    std::shared_ptr<WorldMapCameraFeature> feature_;  // the last one, until the camera has gone back
    int recordLayerMask_ = 0;                         // while it sees nothing
    bool isInited_ = false;
    bool enable_ = false;
    bool disposed_ = false;
};

// The camera of the moment, for the rest of the client: it stays until it is disposed of.
struct WorldMapCameraTools {
    static std::shared_ptr<WorldMapCamera> GetInstance();  // or none
    static void SetInstance(const std::shared_ptr<WorldMapCamera>& camera);
    static void SetEnable(bool enable);
    static bool GetEnable();
};

// Values for the scripts.
class WorldMapCameraConfig final : public engine::Asset {
public:
    float MoveAnimTime = 0;
    base::Vector3 CameraRelativePos{0, 0, 0};
    float ZoomSpeed = 1;
    float ZoomInThreshold = 1;
    float ZoomOutThreshold = 10;
    float InitFov = 40;
};

// The game while it shows the world map.
class WorldState final : public GameState {
public:
    WorldState() : GameState("WorldState") {}
    void SetRenderState() { EnableWorldmapBackground(true); }
    void RestoreRenderState() { EnableWorldmapBackground(false); }

private:
    static void EnableWorldmapBackground(bool enable);
};

}  // namespace Client
