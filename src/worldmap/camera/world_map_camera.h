// The world map's camera, as scripts control it. The position (x, y) on the map is (x, 0, y) in the world.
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

    // Loads the template of the camera's target, which is the object that the camera looks at. Then calls Init with the
    // WorldMapCameraZooming component of a copy.
    static void Load(WorldMapCamera& camera);
    void Init(WorldMapCameraZooming& config);  // throws if there is no main camera
    void Dispose();
    bool IsInited() const { return isInited_; }

    float CameraValue() const { return context_ ? context_->CurValue() : 0; }  // the zoom value
    engine::Camera* GetCamera() const { return context_ ? context_->worldCamera.Get() : nullptr; }
    engine::Component* GetCameraComponent(const std::string& componentName) const;
    void GetCameraLogicPos(float& x, float& z) const;     // the position of the target on the map
    Vector3 GetScreenOffsetDir(const Vector3& v3) const;  // the direction from the camera to a point, in camera space
    void SyncToCameraTrans(engine::Transform& syncTransform) const;

    void MoveTo(float x, float y, OnFinish onFinish = nullptr);  // at once
    void MoveAnim(float x, float y, float time, OnFinish onFinish = nullptr);
    void MoveAnimTo(float x, float y, float beginSpeed, float targetSpeed, float accelerate,
                    OnFinish onFinish = nullptr);
    // Zooms in and shows a point at a given place of the viewport, until a gesture or another move ends this. UnFeature
    // returns the camera to where it was.
    void Feature();
    void Feature(const Vector3& featurePosition, const Vector3& viewPortOffset);
    void UnFeature();
    void ToNewBieValue();
    void FixScreenView(int targetPointIndex);  // moves towards this cell, unless it is already near the screen's middle

    void LockFinger(bool lockfinger);
    // While it is disabled, or something hides the world, the camera draws nothing and ignores gestures.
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
    Framework::ResourceRef resource_;  // the target's template
    Input::GestureEventHandler<engine::DragGesture> onDrag_;
    Input::GestureEventHandler<engine::TapGesture> onTap_;
    Input::GestureEventHandler<engine::PinchGesture> onPinch_;
    base::Callback<void()> onPictureChanged_;
    std::shared_ptr<WorldSceneRenderParam> param_;
    base::Callback<void()> onValueMax_;
    std::shared_ptr<WorldMapCameraFeature> feature_;  // the last Feature, until UnFeature is called
    int recordLayerMask_ = 0;                         // the camera's culling mask, kept while it draws nothing
    bool isInited_ = false;
    bool enable_ = false;
    bool disposed_ = false;
};

// Gives the rest of the client access to the current camera, which stays until it is disposed of or replaced.
struct WorldMapCameraTools {
    static std::shared_ptr<WorldMapCamera> GetInstance();  // may be null
    static void SetInstance(const std::shared_ptr<WorldMapCamera>& camera);
    static void SetEnable(bool enable);
    static bool GetEnable();
};

// Settings that only scripts use.
class WorldMapCameraConfig final : public engine::Asset {
public:
    float MoveAnimTime = 0;
    base::Vector3 CameraRelativePos{0, 0, 0};
    float ZoomSpeed = 1;
    float ZoomInThreshold = 1;
    float ZoomOutThreshold = 10;
    float InitFov = 40;
};

// The game's state while it shows the world map.
class WorldState final : public GameState {
public:
    WorldState() : GameState("WorldState") {}
    void SetRenderState() { EnableWorldmapBackground(true); }
    void RestoreRenderState() { EnableWorldmapBackground(false); }

private:
    static void EnableWorldmapBackground(bool enable);
};

}  // namespace Client
