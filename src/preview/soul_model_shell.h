// Placeholders in cutscenes and scenes whose model is chosen at run time.
#pragma once

#include "cinema/actor_node.h"
#include "engine/animation/animation.h"
#include "engine/engine.h"
#include "resources/resource_manager.h"

// The soul, a hero's companion, that is shown in a character's cutscene. Scripts set it.
class SoulModelCurveShellContext {
public:
    static SoulModelCurveShellContext& Get() { return engine::Current().Service<SoulModelCurveShellContext>(); }

    const std::string& SoulModelPath() const { return path_; }
    void SetSoulModelPath(const std::string& path);
    base::Callback<void()> OnSoulModelChaged;

private:
    std::string path_ = "Resources/prefabs/character/pet/0001_pet.prefab";
};

// A placeholder in a cutscene that loads the model at SoulModelPath. The model plays its idle clip, and now and then
// its selection clip.
class SoulModelCurveShell final : public engine::Component {
public:
    // Makes the cutscene wait for the model. If unset, it is taken from the same object.
    base::Ref<Cinema::CinemaAssetLoader> cinemaLoader;
    double changeTime = 0;  // time of the next selection clip

protected:
    void OnCreate() override;
    void OnFixedUpdate() override;
    void OnDestroy() override;

private:
    void OnSoulModelChaged();
    void OnLoaded(const Framework::ResourceRef& resource);
    void Unload();
    void SetLoaded(bool isLoaded);

    Framework::ResourceRef resource_;
    base::Ref<engine::SceneObject> object_;
    base::Ref<engine::Animation> animation_;
};

struct BOSSEffectContext {
    using IsObject = void;
    std::string Path;
};

// Loads the effect named by BOSSEffectContext and attaches it to this component's object.
class BOSSEffectLoader final : public engine::Component {
public:
    static BOSSEffectContext& SingleContext() { return engine::Current().Service<BOSSEffectContext>(); }

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    Framework::ResourceRef resource_;
};
