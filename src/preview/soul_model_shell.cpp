/*
 * Fills placeholders with models that are picked at run time. The soul's context holds a path and
 * a single listener; a new path calls the listener, whereupon the shell drops its model, loads the
 * new one and clones it below itself. Meanwhile the shell keeps the cutscene's loader marked as
 * not done, and it lifts that mark whether or not the model turned out usable. The effect loader
 * reads its path just once, on creation, so the path has to be set before.
 */
#include "preview/soul_model_shell.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "cinema/client/proxies.h"
#include "engine/time.h"
#include "resources/model.h"

using namespace base;
using Framework::ResourceManager, Framework::ResourceRef;

void SoulModelCurveShellContext::SetSoulModelPath(const std::string& path) {
    if (path == path_) return;
    // Stored before the call, because the listener reads the path back from the context.
    path_ = path;
    if (OnSoulModelChaged) OnSoulModelChaged();
}

void SoulModelCurveShell::OnCreate() {
    SoulModelCurveShellContext::Get().OnSoulModelChaged = {Ref(this), &SoulModelCurveShell::OnSoulModelChaged};
    if (!cinemaLoader) cinemaLoader = GetObject().Get<Cinema::CinemaAssetLoader>();
    // The path may have been set before this shell existed, in which case no change would be
    // announced for it.
    OnSoulModelChaged();
}

void SoulModelCurveShell::OnSoulModelChaged() {
    Unload();
    const std::string& path = SoulModelCurveShellContext::Get().SoulModelPath();
    // Has to come before LoadAsync: if OnLoaded ran within that call, its result would otherwise
    // be overwritten and the cutscene would go on waiting.
    SetLoaded(false);
    if (!path.empty())
        resource_ =
            Cinema::IClientProxy::Get().ResLoader().LoadAsync(path, {Ref(this), &SoulModelCurveShell::OnLoaded});
    // Without a resource OnLoaded won't be called, so the wait has to end here.
    if (!resource_) SetLoaded(true);
}

void SoulModelCurveShell::OnLoaded(const ResourceRef& resource) {
    if (auto* model = dynamic_cast<engine::SceneObject*>(resource->Asset())) {
        object_ = &model->Clone(&GetTransform());
        auto& transform = object_->GetTransform();
        // Places the clone at the placeholder, whatever position and scale the prefab was saved
        // with.
        transform.SetLocalPosition({0, 0, 0});
        transform.SetLocalScale(Vector3(1));
        transform.SetRotation({});
        animation_ = object_->GetBelow<engine::Animation>(true);
    } else {
        log::Error(Format("无效的魔灵模型资源: {0}", resource->Path()));
    }
    // Also reached after an error, so that the cutscene goes on without the model.
    SetLoaded(true);
}

void SoulModelCurveShell::SetLoaded(bool isLoaded) {
    if (cinemaLoader) cinemaLoader->SetDone(isLoaded);
}

void SoulModelCurveShell::OnFixedUpdate() {
    constexpr const char* IDLE = "idle_01";
    constexpr const char* SELECTION = "selection_01";
    constexpr float FADE = 0.2f;
    constexpr int IDLE_TIMES_MIN = 3, IDLE_TIMES_MAX = 6;
    // changeTime starts at 0, so the first selection clip plays as soon as a model with an
    // animation is there.
    if (!animation_ || engine::Time::Now() <= changeTime) return;
    animation_->CrossFade(SELECTION, FADE);
    animation_->CrossFadeQueued(IDLE, FADE);
    auto lengthOf = [&](const char* clip) {
        // A clip that the model lacks counts as 0 seconds.
        auto state = animation_->State(clip);
        return state ? state->Length() : 0;
    };
    const int idles = engine::Current().GetRandom().Int(IDLE_TIMES_MIN, IDLE_TIMES_MAX);
    // Leaves time for the selection clip and a random number of idle lengths. With a selection of
    // 2 s, an idle of 4 s and idles = 3, the next change comes after 2 + 3 * 4 = 14 s.
    changeTime = engine::Time::Now() + lengthOf(SELECTION) + float(idles) * lengthOf(IDLE);
}

void SoulModelCurveShell::Unload() {
    // The clone goes before the resource it was made from. Each member is emptied, so a repeated
    // call does nothing.
    if (object_) object_->Destroy();
    object_ = nullptr;
    animation_ = nullptr;
    if (resource_) Cinema::IClientProxy::Get().ResLoader().Unload(std::exchange(resource_, nullptr));
}

// Only the shell that was created last listens for changes, so the listener may belong to another one.
void SoulModelCurveShell::OnDestroy() {
    auto& listener = SoulModelCurveShellContext::Get().OnSoulModelChaged;
    if (listener == Callback<void()>(Ref(this), &SoulModelCurveShell::OnSoulModelChaged)) listener = nullptr;
    Unload();
}

void BOSSEffectLoader::OnCreate() {
    const std::string& path = SingleContext().Path;
    if (path.empty()) return;
    // The component may be destroyed before the load ends, so the callback holds a Ref and tests
    // it before attaching the effect.
    resource_ = ResourceManager::Instance().LoadAsync(path, [self = Ref(this)](const ResourceRef& resource) {
        auto* effect = dynamic_cast<engine::SceneObject*>(resource->Asset());
        if (self && effect) Framework::GameObjectUtility::SetGameObjectParent(&effect->Clone(), &self->GetObject());
    });
}

void BOSSEffectLoader::OnDestroy() {
    if (resource_) ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
}

DESCRIBE(SoulModelCurveShellContext, "SoulModelCurveShellContext") {
    using T = SoulModelCurveShellContext;
    // Assignments from outside go through SetSoulModelPath, so that they notify the listener as
    // well.
    type.staticProperty(
        "SoulModelPath", [] { return T::Get().SoulModelPath(); },
        [](const std::string& path) { T::Get().SetSoulModelPath(path); });
    // There is one slot, so a callback assigned here takes the place of the shell's own.
    type.staticProperty(
        "OnSoulModelChaged", [] { return T::Get().OnSoulModelChaged; },
        [](Callback<void()> callback) { T::Get().OnSoulModelChaged = std::move(callback); });
}

DESCRIBE(SoulModelCurveShell, "SoulModelCurveShell") {
    MEMBERS(cinemaLoader, changeTime);
    type.base<engine::Component>();
}

DESCRIBE(BOSSEffectContext, "BOSSEffectContext") {
    MEMBERS(Path);
    type.constructor<>();
}

DESCRIBE(BOSSEffectLoader, "BOSSEffectLoader") {
    type.base<engine::Component>();
    PROPERTIES(SingleContext);
}
