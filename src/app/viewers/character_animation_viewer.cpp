/*
 * Moves a unit node towards a target and changes the animation of the model on it. StartMove turns
 * a key or button press into a clip name, an end position and two timers; Run counts both timers
 * down, moves the node and starts the clip near the end of the way. The model is cloned onto the
 * node, so loading another one keeps the place. LoadModel, Reset and StartMove rely on the nodes
 * that OnStart finds. CamFly and CameraHelper act only on their own objects and share no state
 * with the viewer.
 */
#include "app/viewers/character_animation_viewer.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/text.h"
#include "battle/config.h"
#include "config/versioned_data.h"
#include "engine/assets/assets.h"
#include "engine/files.h"
#include "engine/graphics/screen.h"
#include "engine/gui/gui.h"
#include "engine/input.h"
#include "engine/physics.h"
#include "engine/scene.h"
#include "engine/time.h"
#include "resources/resource_modules.h"

namespace Client {

using namespace base;
using Battle::Config;
namespace Input = engine::Input;

std::vector<Framework::IModule*> CharacterAnimationViewer::Modules() const {
    return {&ResourceAgent::Instance(), &VersionedDataModule::Instance()};
}

// A missing node throws here, with its name in the message, before anything uses it. The unit's
// position at this moment is the one that Reset restores.
void CharacterAnimationViewer::OnStart() {
    Viewer::OnStart();
    auto find = [](const char* name) {
        auto* object = engine::Scene::Find(name);
        if (!object) throw std::runtime_error(Format("The scene has no object {0}", name));
        return &object->GetTransform();
    };
    unitNode_ = find("UnitNode");
    targetNode_ = find("TargetNode");
    originPos_ = unitNode_->Position();
}

std::vector<std::string> CharacterAnimationViewer::ModelFileNames() {
    const std::string folder = engine::Current().GetHost().DataFolder() + "/Resources/" + MODEL_FOLDER;
    std::vector<std::string> names;
    for (const char* ending : {".template.json", ".glb"})
        for (auto& name : engine::Files::List(folder, ending, true)) names.push_back(name);
    return names;
}

void CharacterAnimationViewer::LoadModel(const std::string& name) {
    if (model_) model_->Destroy();
    // The asset's path has no ending, so the name is cut at its first dot: "knight.template.json"
    // and "knight.glb" both load "knight".
    auto& asset = engine::Assets::Load(MODEL_FOLDER + name.substr(0, name.find('.')));
    model_ = &dynamic_cast<engine::SceneObject&>(asset).Clone(unitNode_.Get());
    animation_ = model_->GetBelow<engine::Animation>(true);
    PlayAnimation("run", 0);
}

// `part` must be in lower case, as only the clip's name is converted: "run" finds "Hero_Run", but
// "Run" would find nothing. Without a matching clip or an animation component, the call does
// nothing.
void CharacterAnimationViewer::PlayAnimation(const std::string& part, float crossFadeTime) {
    if (!animation_) return;
    for (const std::string& clip : animation_->ClipNames())
        if (ToLower(clip).find(part) != std::string::npos) return void(animation_->CrossFade(clip, crossFadeTime));
}

void CharacterAnimationViewer::Reset() {
    PlayAnimation("run", 0);
    unitNode_->SetPosition(originPos_);
}

// The clip starts CrossFadeTime before the run ends.
void CharacterAnimationViewer::StartMove(const std::string& clip) {
    const Vector3 unit = unitNode_->Position(), target = targetNode_->Position();
    // For equal positions, normalize would divide by zero, and without a positive speed the run
    // would have no usable duration. The timers stay as they were.
    if (unit == target || Config().MeleeSkillMoveSpeed <= 0) return;
    clip_ = clip;
    targetDir_ = glm::normalize(target - unit);
    // The run ends short of the target. With the unit at z = 0, the target at z = 10, a cast
    // distance of 2 and a speed of 4, it ends at z = 8 after 2 seconds; a CrossFadeTime of 0.25
    // starts the clip after 1.75.
    endPos_ = target - targetDir_ * Config().MeleeSkillCastDistance;
    const float seconds = glm::distance(endPos_, unit) / Config().MeleeSkillMoveSpeed;
    moveTimer_.emplace(seconds);
    playTimer_.emplace(std::max(0.0f, seconds - CrossFadeTime));
}

void CharacterAnimationViewer::Begin() {
    modelFileNames_ = ModelFileNames();
    if (!model.empty()) LoadModel(model);
}

void CharacterAnimationViewer::Run() {
    if (Input::WentUp("r")) Reset();
    if (Input::WentUp("a")) PlayAttack();
    if (Input::WentUp("s")) PlaySkill();
    const float delta = engine::Time::Delta();
    if (playTimer_ && playTimer_->Increase(delta)) {
        playTimer_.reset();
        PlayAnimation(clip_, CrossFadeTime);
    }
    // Before the first run targetDir_ is zero, so the step adds nothing and SetPos only corrects
    // the height. After an arrival the timer is empty and the node is left alone.
    if (!moveTimer_ || !unitNode_) return;
    const bool hasArrived = moveTimer_->Increase(delta);
    SetPos(hasArrived ? endPos_ : unitNode_->Position() + targetDir_ * (Config().MeleeSkillMoveSpeed * delta));
    if (hasArrived) moveTimer_.reset();
}

void CharacterAnimationViewer::OnDestroy() {
    if (model_) model_->Destroy();
    Viewer::OnDestroy();
}

void CharacterAnimationViewer::OnGui() {
    constexpr float WIDTH = 220, ROW = 30, GAP = 4;
    if (!IsRunning()) return;
    // The 4 stands for the fixed buttons below the models, so it must grow with them: three models
    // give 7 rows, 210 high.
    const engine::Gui::Group panel({16, 16, WIDTH, float(modelFileNames_.size() + 4) * ROW});
    float y = 0;
    auto button = [&](const std::string& text) {
        return engine::Gui::Button({0, std::exchange(y, y + ROW), WIDTH, ROW - GAP}, text);
    };
    for (auto& name : modelFileNames_)
        if (button(name.substr(0, name.find('.')))) LoadModel(name);
    if (button("Reset (R)")) Reset();
    if (button("Attack (A)")) PlayAttack();
    if (button("Skill (S)")) PlaySkill();
    if (button("On the spot")) PlayAnim();
}

// The ray starts 20 above the position and is 50 long, so it finds ground down to 30 below it. The
// node is put 0.1 above the hit. Without a hit the position is used unchanged, and without the
// layer no ray is cast, since a negative shift is undefined.
void CharacterAnimationViewer::SetPos(const Vector3& position) {
    const int layer = engine::SceneObject::LayerByName("BattleCollider");
    auto hit = layer < 0 ? std::nullopt : engine::Physics::Raycast({position + Vector3(0, 20, 0), -UP}, 50, 1 << layer);
    unitNode_->SetPosition(hit ? hit->point + Vector3(0, 0.1f, 0) : position);
}

void CamFly::OnUpdate() {
    if (!Input::IsDown(Input::SECOND_BUTTON)) return drag_.reset();
    auto& transform = GetTransform();
    if (!drag_) drag_ = {Input::PointerPosition(), transform.LocalEuler()};
    const Vector2 moved = Input::PointerPosition() - drag_->from;
    const auto& screen = engine::Screen::Get();
    // The angles are computed from the start of the drag, not from the last frame, so no errors
    // add up. A drag over a quarter of the screen's width turns the object by 45 degrees.
    transform.SetLocalEuler(drag_->euler +
                            Vector3(-90 * moved.y / float(screen.height), 180 * moved.x / float(screen.width), 0));
    static const std::pair<const char*, Vector3> WAYS[] = {{"w", FORWARD}, {"s", -FORWARD}, {"d", RIGHT},
                                                           {"a", -RIGHT},  {"e", UP},       {"q", -UP}};
    for (auto& [key, way] : WAYS)
        if (Input::IsDown(key))
            transform.SetPosition(transform.Position() +
                                  transform.Rotation() * way * (MoveSpeed * engine::Time::Delta()));
}

void CameraHelper::OnLateUpdate() {
    // At the same position there is no direction to look in, so the rotation is kept.
    if (!target || target->Position() == GetTransform().Position()) return;
    GetTransform().SetRotation(LookRotation(target->Position() - GetTransform().Position()));
}

DESCRIBE(CharacterAnimationViewer, "Client.CharacterAnimationViewer") {
    MEMBERS(model, CrossFadeTime, ModelFileNames, LoadModel, Reset, PlayAttack, PlaySkill, PlayAnimation, PlayAnim);
    type.base<engine::Component>();
}

DESCRIBE(CamFly, "CamFly") {
    MEMBERS(MoveSpeed);
    type.base<engine::Component>();
}

DESCRIBE(PBSDebugger, "PBSDebugger") {
    type.base<engine::Component>();
}

DESCRIBE(CameraHelper, "CameraHelper") {
    MEMBERS(target);
    type.base<engine::Component>();
}

}  // namespace Client
