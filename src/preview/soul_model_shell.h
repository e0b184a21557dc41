// Places in cinemas and scenes that get their model at run time.
#pragma once

#include "cinema/actor_node.h"
#include "engine/animation/animation.h"
#include "engine/engine.h"
#include "resources/resource_manager.h"

// The soul that a character's cinema shows; scripts set it.
class SoulModelCurveShellContext {
public:
    static SoulModelCurveShellContext& Get() { return engine::Current().Service<SoulModelCurveShellContext>(); }

    const std::string& SoulModelPath() const { return path_; }
    void SetSoulModelPath(const std::string& path);
    base::Callback<void()> OnSoulModelChaged;

private:
    std::string path_ = "Resources/prefabs/character/pet/0001_pet.prefab";
};

// An actor that becomes that soul. It idles, and now and then shows how it was chosen.
class SoulModelCurveShell final : public engine::Component {
public:
    base::Ref<Cinema::CinemaAssetLoader> cinemaLoader;  // the cinema waits for it; found beside it
    double changeTime = 0;                              // when the model shows itself again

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

// Attaches the effect of that path to its object.
class BOSSEffectLoader final : public engine::Component {
public:
    static BOSSEffectContext& SingleContext() { return engine::Current().Service<BOSSEffectContext>(); }

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    Framework::ResourceRef resource_;
};
