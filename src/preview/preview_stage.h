// The character that a page of the UI shows in 3D: its cutscene, rotation and tint.
#pragma once

#include "cinema/cinema_manager.h"
#include "engine/graphics/renderer.h"
#include "resources/model.h"

namespace Client {

// Component of a character's asset: the camera's near and far pose, and how it moves between them.
class CharacterPreviewCameraConfig final : public engine::Component {
public:
    static constexpr float DEFAULT_FOV = 30;

    float InitFov = 0;  // 0: the default
    base::Vector3 FarPos{0, 0, 0}, FarRotation{0, 0, 0};
    base::Vector3 NearPos{0, 0, 0}, NearRotation{0, 0, 0};
    float MoveTime = 0;    // seconds from one view to the other
    float InitRotate = 0;  // about the vertical axis, in degrees
};

class CharacterRenderStyle {
public:
    static constexpr base::Color DEFAULT_TINT_COLOR{1, 1, 1, 0.1f}, DARK_COLOR{0.1f, 0.1f, 0.1f, 0.1f};

    void FetchRenderers(const engine::SceneObject& root);
    void SetRenderStyle(bool dark) { dark_ = dark; }
    void Update();
    void Dispose() { renderers_.clear(); }  // the style stays for the next character

private:
    bool dark_ = false;
    std::vector<base::Ref<engine::Renderer>> renderers_;
};

class CharacterPreviewStatus {
public:
    enum class CameraType { Half, Full, StarFull };
    using LoadCallback = base::Callback<void(engine::SceneObject&)>;
    ~CharacterPreviewStatus() { Dispose(); }

    void CreateCharacter(const std::string& path, LoadCallback onLoaded);  // replaces the current character
    // OnLoad takes the character's model, and OnLoadStage that of its surroundings, both loaded by the caller. A stage
    // may have one background for the half view and another for the full views.
    using ModelRef = std::shared_ptr<Framework::Model>;
    void OnLoad(const ModelRef& model);
    void OnLoadStage(const ModelRef& model);
    void SwitchCharacterStatus(CameraType type);
    void RotateCharacter(float angle);
    void SetCharacterRenderStyle(bool dark) { renderStyle_.SetRenderStyle(dark); }
    void Update() { renderStyle_.Update(); }
    void Dispose();

private:
    void OnSceneUnitLoaded();
    void RemoveCharacter();
    void FindTurned(engine::SceneObject& character);
    void ChangeStage();
    void Turn(const std::function<base::Vector3(const base::Vector3&)>& turned);
    void ResetCharacterRotate();

    std::shared_ptr<Cinema::LuaCinemaUnit> unit_;
    LoadCallback onModelLoaded_;
    ModelRef characterModel_, stageModel_;
    base::Ref<engine::Transform> innerTransform_, stageTransform_, stageObject_;  // rotated together
    std::array<base::Ref<engine::Transform>, 2> backgroundNode_;  // for the full views, and for the half view
    bool usingHalfPos_ = false;
    float initRotateAngle_ = 0;
    CharacterRenderStyle renderStyle_;
};

}  // namespace Client
