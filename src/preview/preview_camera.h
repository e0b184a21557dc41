// Shows one character in 3D on a page of the UI. From Load to Dispose, it takes over shadow settings and the scene's
// light, and the world is hidden.
#pragma once

#include "core/world_picture.h"
#include "preview/preview_stage.h"
#include "scene/camera/camera_action.h"
#include "scene/input/input_manager.h"
#include "scene/scene_render_manager.h"

namespace Client {

class CharacterPreviewCamera {
public:
    using IsObject = void;
    using CameraType = CharacterPreviewStatus::CameraType;
    static constexpr const char* CHARACTER_LAYER = "Character";
    static constexpr const char* Animation01_LAYER = "Animation01";
    ~CharacterPreviewCamera() { Dispose(); }

    float CHARACTER_PREVIEW_SHADOW_DISTANCE = 10;
    engine::ShadowProjection CHARACTER_PREVIEW_SHADOW_PROJECTION_MODE = engine::ShadowProjection::CloseFit;
    base::Ref<engine::Camera> PreviewCamera;  // if it isn't set, the first Load creates it and takes over gestures

    void Load(const std::string& path);  // path of the character's cutscene
    void Set(CameraType type, bool doCameraAction);
    void SetOnChangeCharacterView(base::Callback<void(bool isHalf)> callback) { onChangeCharacterView_ = callback; }
    void SetCharacterDarkStyle(bool dark) { characterStatus_.SetCharacterRenderStyle(dark); }
    void Init(engine::Camera* camera, CharacterPreviewCameraConfig* config);  // called when the character has loaded
    void Update();                                                            // must be called every frame
    void Dispose();                                                           // the last preview to close restores all

private:
    void CreatePreviewCamera();
    void OnModelLoaded(engine::SceneObject& root);
    void TakeShadows();
    void TakeGestures();
    void OnDrag(const engine::DragGesture& gesture);
    void OnTap(const engine::TapGesture& gesture);
    bool Hears() const { return taken_ && !taken_->hearing.empty() && taken_->hearing.back() == this; }

    template <class T>
    using Listeners = std::vector<Input::GestureEventHandler<T>>;

    // The game's shadow settings and gesture listeners, which previews replace. All open previews share this object,
    // because a page may open a new preview before the old one closes. The last one to close restores everything.
    struct Taken {
        Taken() { shadows.GetData(); }
        ~Taken();
        ShadowParam shadows;
        bool hasGestures = false;
        std::vector<const CharacterPreviewCamera*> hearing;  // only the last one gets gestures
        Listeners<engine::DragGesture> drags;                // the game's listeners, to be restored
        Listeners<engine::TapGesture> taps;
    };

    CharacterPreviewStatus characterStatus_;
    std::string path_;
    CameraType setType_ = CameraType::Half;
    std::shared_ptr<XCamera> camera_;
    base::Ref<CharacterPreviewCameraConfig> config_;
    CameraAction::ActionMngr actionMngr_;
    std::shared_ptr<CharViewSceneRenderParam> param_;
    base::Callback<void(bool)> onChangeCharacterView_;
    WorldPicture::Hold worldHidden_;
    std::shared_ptr<Taken> taken_;
    std::optional<int> draggingFinger_;
    bool disposed_ = false;
};

}  // namespace Client
