// Where a character shows itself: the cinema that it plays, how far it is turned, and its tint.
#pragma once

#include "cinema/cinema_manager.h"
#include "engine/graphics/renderer.h"
#include "resources/model.h"

namespace Client {

// Carried by the characters' assets: from where each view sees them.
class CharacterPreviewCameraConfig final : public engine::Component {
public:
    static constexpr float DEFAULT_FOV = 30;

    float InitFov = 0;  // 0: the default
    base::Vector3 FarPos{0, 0, 0}, FarRotation{0, 0, 0};
    base::Vector3 NearPos{0, 0, 0}, NearRotation{0, 0, 0};
    float MoveTime = 0;    // from one view to the other
    float InitRotate = 0;  // about the upright axis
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

    void CreateCharacter(const std::string& path, LoadCallback onLoaded);  // in place of the one that is there
    // Models that others have loaded. The stage may have a background for each kind of view.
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
    base::Ref<engine::Transform> innerTransform_, stageTransform_, stageObject_;  // these turn
    std::array<base::Ref<engine::Transform>, 2> backgroundNode_;                  // of the full views and the half one
    bool usingHalfPos_ = false;
    float initRotateAngle_ = 0;
    CharacterRenderStyle renderStyle_;
};

}  // namespace Client
