/*
 * Shows one character at a time, either as a cutscene started from a path or as a model that the
 * caller has loaded, optionally with a stage around it. Both routes look up the node to turn,
 * collect the renderers to tint and then hand the character's root to the callback given to
 * CreateCharacter. Character and stage nodes turn together, so the two keep facing each other as
 * set up. The tint is written in each Update, so a style chosen before or after loading takes
 * effect in the next one.
 */
#include "preview/preview_stage.h"

#include "base/describe.h"
#include "base/log.h"
#include "engine/animation/animation.h"
#include "engine/animation/skinned_mesh_renderer.h"
#include "framework/helpers/extensions.h"
#include "preview/soul_model_shell.h"

namespace Client {

using namespace base;
using engine::SceneObject, engine::Transform;

// Adds to the list instead of replacing it, because the renderers of the character and of the
// stage share it.
void CharacterRenderStyle::FetchRenderers(const SceneObject& root) {
    std::erase_if(renderers_, [](auto& renderer) { return !renderer; });  // destroyed with earlier characters
    for (auto* renderer : root.GetAllBelow<engine::Renderer>(false))
        if (dynamic_cast<engine::MeshRenderer*>(renderer) || dynamic_cast<engine::SkinnedMeshRenderer*>(renderer))
            renderers_.emplace_back(renderer);
}

void CharacterRenderStyle::Update() {
    static const engine::PropertyId TINT("_TintColor");
    for (auto& renderer : renderers_) {
        if (!renderer) continue;
        // The block is read, changed and written back, so that the renderer's other properties are
        // kept.
        auto block = renderer->PropertyBlock();
        block.SetColor(TINT, dark_ ? DARK_COLOR : DEFAULT_TINT_COLOR);
        renderer->SetPropertyBlock(std::move(block));
    }
}

static constexpr Vector3 PREVIEW_POS(0, 0, 0);

// Also resets the soul (the hero's companion) that scripts chose for the previous character.
void CharacterPreviewStatus::CreateCharacter(const std::string& path, LoadCallback onLoaded) {
    constexpr const char* BUILT_IN = "hero_selection/c_0071_archer.bytes";
    if (path.empty()) log::Error("Invalid Prefab Path!!");
    RemoveCharacter();
    onModelLoaded_ = std::move(onLoaded);
    unit_ = Cinema::LuaCinemaUnit::Create();
    // Registered before PlayCinema, so that the event isn't missed if it is raised while that call
    // runs.
    unit_->evtNotify.Register("PrePlayFinish", {this, &CharacterPreviewStatus::OnSceneUnitLoaded});
    auto& soul = SoulModelCurveShellContext::Get();
    // The listener goes first: SetSoulModelPath calls it when the path changes, which would still
    // reach the placeholder of the previous character.
    soul.OnSoulModelChaged = nullptr;
    soul.SetSoulModelPath("");
    unit_->PlayCinema(Cinema::CinemaManager::Instance().IsValid(path) ? path : BUILT_IN);
}

void CharacterPreviewStatus::OnSceneUnitLoaded() {
    // The unit may have been removed, or may lack the actor. In that case nothing is looked up and
    // the callback isn't run.
    Transform* character = unit_ && unit_->IsDone() ? unit_->GetActor("act") : nullptr;
    if (!character) return;
    auto& root = character->GetObject();
    FindTurned(root);
    // The angle that the cutscene gave the character takes precedence over the one FindTurned may
    // have read from the configuration, so ResetCharacterRotate returns to the pose of the
    // cutscene.
    if (innerTransform_) initRotateAngle_ = innerTransform_->LocalEuler().y;
    Transform* machine = unit_->GetActor("jitai1");
    // Searches the children of the actor's first child. If several names contain "stage", the last
    // one is used.
    if (machine && machine->ChildCount() > 0)
        for (Transform* child : machine->Child(0).Children())
            if (child->Name().find("stage") != std::string::npos) stageTransform_ = child;
    renderStyle_.FetchRenderers(root);
    if (onModelLoaded_) onModelLoaded_(root);
    ResetCharacterRotate();
}

// The node with the animation is turned, not the character's root. Without an animation the
// pointer becomes null and Turn skips it.
void CharacterPreviewStatus::FindTurned(SceneObject& character) {
    auto* animation = character.GetBelow<engine::Animation>(false);
    innerTransform_ = animation ? &animation->GetTransform() : nullptr;
    if (auto* config = character.GetBelow<CharacterPreviewCameraConfig>(true)) initRotateAngle_ = config->InitRotate;
}

void CharacterPreviewStatus::OnLoad(const ModelRef& model) {
    if (!model || model->IsDestroyed()) return;
    // Passing the current model again must not destroy it, so only a different one replaces the
    // character, including one that a cutscene shows.
    if (model != characterModel_) RemoveCharacter();
    characterModel_ = model;
    model->SetPosition(PREVIEW_POS);
    SceneObject& root = *model->QarnGameObject();
    FindTurned(root);
    renderStyle_.FetchRenderers(root);
    if (onModelLoaded_) onModelLoaded_(root);
}

void CharacterPreviewStatus::OnLoadStage(const ModelRef& model) {
    if (!model || model->IsDestroyed()) return;
    if (model != stageModel_) Framework::ModelManager::Instance().Destroy(stageModel_);
    stageModel_ = model;
    model->SetPosition(PREVIEW_POS);
    SceneObject& root = *model->QarnGameObject();
    auto find = [&](const char* name) { return Framework::ExtendedTransform::DeepFindEx(&root.GetTransform(), name); };
    backgroundNode_ = {find("Background_Plane_a"), find("Background_Plane_b")};
    stageObject_ = find("stage_01");
    // The view may have been chosen before the stage was loaded, so the new backgrounds are
    // brought in line with it here.
    ChangeStage();
    renderStyle_.FetchRenderers(root);
}

void CharacterPreviewStatus::ChangeStage() {
    // Index 1 is the background for the half view. With usingHalfPos_ true, index 0 gives false ==
    // true and is hidden, and index 1 gives true == true and is shown; with false it is the other
    // way round.
    for (size_t i = 0; i < backgroundNode_.size(); ++i)
        if (backgroundNode_[i]) backgroundNode_[i]->GetObject().SetActive((i == 1) == usingHalfPos_);
}

void CharacterPreviewStatus::SwitchCharacterStatus(CameraType type) {
    static constexpr const char* TAGS[] = {"s1", "s2", "s3"};
    // The tags follow the order of CameraType, so Half goes to "s1" and StarFull to "s3". The size
    // check keeps a number outside the enum from reading past the array.
    if (unit_ && unit_->IsDone() && size_t(type) < std::size(TAGS))
        unit_->cmdParse.ExeCmd("GotoTag", {std::string(TAGS[size_t(type)])});
    usingHalfPos_ = type == CameraType::Half;
    ChangeStage();
    ResetCharacterRotate();
}

void CharacterPreviewStatus::Turn(const std::function<Vector3(const Vector3&)>& turned) {
    for (auto* node : {&innerTransform_, &stageTransform_, &stageObject_})
        if (*node) (*node)->SetLocalEuler(turned((*node)->LocalEuler()));
}

// Sets absolute angles, so x and z become 0 and the stage ends up at the same angle as the
// character.
void CharacterPreviewStatus::ResetCharacterRotate() {
    Turn([&](const Vector3&) { return Vector3(0, initRotateAngle_, 0); });
}

// Relative to each node's present angles: a node at y = 30 turned by 10 ends at y = 20.
void CharacterPreviewStatus::RotateCharacter(float angle) {
    Turn([&](const Vector3& euler) { return euler - Vector3(0, angle, 0); });
}

void CharacterPreviewStatus::RemoveCharacter() {
    // The member is emptied before Destroy runs, so code called during the destruction finds no
    // unit. The stage's own nodes stay set below, because the stage outlives the character.
    if (unit_) std::exchange(unit_, nullptr)->Destroy();
    Framework::ModelManager::Instance().Destroy(std::exchange(characterModel_, nullptr));
    innerTransform_ = stageTransform_ = nullptr;
}

// The destructor calls this too, so it may run twice; by then the members are empty and nothing is
// destroyed again.
void CharacterPreviewStatus::Dispose() {
    RemoveCharacter();
    Framework::ModelManager::Instance().Destroy(std::exchange(stageModel_, nullptr));
    renderStyle_.Dispose();
}

DESCRIBE(CharacterPreviewCameraConfig, "CharacterPreviewCameraConfig") {
    type.base<engine::Component>();
    MEMBERS(InitFov, FarPos, FarRotation, NearPos, NearRotation, MoveTime, InitRotate);
}

}  // namespace Client
