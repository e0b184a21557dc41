/*
 * Keeps a stack of lighting owners and updates the top one on each LateUpdate. Joining the stack
 * also creates lerping_, the set that blends are written to; before that, Start stores its sets
 * but shows nothing. Start chooses the two ends of a blend, Update advances it, and Show computes
 * and applies it. Dispose removes the owner, and the one then on top applies its lighting again.
 */
#include "scene/scene_render_manager.h"

#include "engine/scene.h"
#include "engine/time.h"

using namespace base;

void SceneRenderManager::SetParam(Owner param) {
    if (!isInited_) return;
    // The new stack is in place before the old owners release their assets. The owner that stays
    // is skipped, as it still needs its own.
    for (auto& replaced : std::exchange(paramStack_, {param}))
        if (replaced != param) replaced->ReleaseAssets();
}

void SceneRenderManager::Push(Owner param) {
    if (isInited_) paramStack_.push_back(std::move(param));
}

void SceneRenderManager::Pop(const BaseSceneRenderParam& param) {
    std::erase_if(paramStack_, [&](auto& owner) { return owner.get() == &param; });
    ShowAgain();
}

void SceneRenderManager::ShowAgain() const {
    if (auto param = Param()) param->ShowAgain();
}

void SceneRenderManager::Fini() {
    for (auto& param : std::exchange(paramStack_, {})) param->ReleaseAssets();
}

void SceneRenderManager::LateUpdate() {
    if (auto param = Param(); param && active_) param->Update();
}

void BaseSceneRenderParam::Prepare() {
    SceneRenderManager::Instance().SetParam(shared_from_this());
    lerping_ = std::make_unique<LightParam>();
}

void BaseSceneRenderParam::Push() {
    auto& manager = SceneRenderManager::Instance();
    if (manager.Param().get() != this) manager.Push(shared_from_this());
    lerping_ = std::make_unique<LightParam>();
}

void BaseSceneRenderParam::Start(Ref<LightParam> param, bool immediately) {
    if (!immediately && current_) {
        // If A is blending to B when C arrives, the new blend runs from B to C, however far the
        // old one had got.
        current_ = std::exchange(expect_, param);
        ChangeProcess = 0;
        return;
    }
    current_ = expect_ = param;
    ChangeProcess = 1;
    Show(1);
}

void BaseSceneRenderParam::Show(float rate) {
    if (!lerping_ || !current_) return;
    LightParam::Lerp(*lerping_, *current_, expect_.Get(), rate);
    lerping_->Apply();
}

void BaseSceneRenderParam::ShowAgain() const {
    if (lerping_ && current_) lerping_->ApplyLight();
}

void BaseSceneRenderParam::Update() {
    if (!current_ || !expect_ || ChangeProcess >= 1) return;
    // With a Speed of 2 and a ChangeTotalTime of 1, a frame of 0.1 seconds adds 0.2. The limit of
    // 1 makes the last step show the target exactly, and then ends the blend.
    ChangeProcess = std::min(ChangeProcess + engine::Time::Delta() * Speed / ChangeTotalTime, 1.0f);
    Show(ChangeProcess);
}

void BaseSceneRenderParam::Dispose() {
    if (std::exchange(disposed_, true)) return;
    SceneRenderManager::Instance().Pop(*this);
    current_ = expect_ = nullptr;
    lerping_ = nullptr;
    ChangeProcess = 0;
}

void BattleSceneRenderParam::Prepare() {
    const engine::SceneObject* object = engine::Scene::Find("LightParam");
    if (!object) return log::Error("Failed to Find GameObject name \"LightParam\".");
    const auto* container = object->Get<LightParamBehaviour>();
    if (!container || container->param.empty())
        return log::Error("Failed to Find LightParam data on GameObject LightParam.");
    paramList_ = container->param;
    next_ = 0;
    Push();
    log::Info("Scene Render Prepare");
}

void BattleSceneRenderParam::SwitchToNext() {
    // Also keeps the modulo below from dividing by zero. With three sets, successive calls choose
    // 0, 1, 2 and then 0 again.
    if (paramList_.empty()) return;
    Start(paramList_[next_], false);
    next_ = (next_ + 1) % paramList_.size();
    log::Info("Scene Render switch");
}

void BattleSceneRenderParam::Dispose() {
    paramList_.clear();
    BaseSceneRenderParam::Dispose();
}

void CharViewSceneRenderParam::SetRenderParam(const LightParamBehaviour& container) {
    if (container.param.empty() || !container.param[0]) return;
    Start(container.param[0], true);
    SetActive(isActive_);
}

// Deactivating only stores the flag; the lighting that was applied stays.
void CharViewSceneRenderParam::SetActive(bool active) {
    isActive_ = active;
    if (active && current_) current_->Apply();
}
