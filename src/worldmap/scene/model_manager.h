// All models of the world map. Late in each frame those that the main camera sees are shown, and no others.
#pragma once

#include "framework/module.h"
#include "worldmap/scene/model.h"

namespace Worldmap {

// The materials that projectors are made of, by name: a data asset.
struct ModelProjectorResource {
    std::string name;
    base::Ref<engine::Material> Material;
};
class ModelProjectorConfig final : public engine::Asset {
public:
    std::vector<ModelProjectorResource> Resources;
    const ModelProjectorResource* GetResource(std::string_view name) const;  // nullptr when there is none
};

class ModelManager final : public Framework::IModule {
public:
    static constexpr std::string_view RESOURCE_PATH = "Worldmap/Projector/Config";
    static constexpr std::string_view ROOT_NAME = "Worldmap";
    static ModelManager& Instance() { return engine::Current().Service<ModelManager>(); }

    std::shared_ptr<Model> Add(const std::string& path);
    std::shared_ptr<Model> DelayedAdd(const std::string& path, float time);  // shown after so many seconds
    void Remove(std::shared_ptr<Model> model);
    void DelayedRemove(const std::shared_ptr<Model>& model, float time);

    // The nearest that the ray hits, seen or not; of several as near, the one added first.
    std::shared_ptr<Model> Intersect(const base::Ray& ray) const;

    engine::SceneObject* Root() const { return root_.Get(); }  // all models stand below it
    ModelProjectorConfig* ProjectorConfig() const { return config_.Get(); }

    void Init() override;
    bool IsInited() override { return bool(config_); }
    void Fini() override;
    void LateUpdate() override;

private:
    friend class Model;
    void Place(Model& model);  // it has loaded or moved
    void OnLoaded(Framework::ResourceRef resource);

    base::Ref<engine::SceneObject> root_;
    Framework::ResourceRef resource_;
    base::Ref<ModelProjectorConfig> config_;

    std::map<int, std::shared_ptr<Model>> models_;  // in the order of adding
    int lastNumber_ = 0;
    GroundIndex index_;                           // of those that are culled
    std::vector<std::shared_ptr<Model>> always_;  // the others, once they have loaded
};

}  // namespace Worldmap
