// All models of the world map. LateUpdate shows those that the main camera sees and hides the others, except for models
// that disable culling.
#pragma once

#include "framework/module.h"
#include "worldmap/scene/model.h"

namespace Worldmap {

// A data asset: the materials for ModelProjectors, by name.
struct ModelProjectorResource {
    std::string name;
    base::Ref<engine::Material> Material;
};
class ModelProjectorConfig final : public engine::Asset {
public:
    std::vector<ModelProjectorResource> Resources;
    const ModelProjectorResource* GetResource(std::string_view name) const;  // null if there is none
};

class ModelManager final : public Framework::IModule {
public:
    static constexpr std::string_view RESOURCE_PATH = "Worldmap/Projector/Config";
    static constexpr std::string_view ROOT_NAME = "Worldmap";
    static ModelManager& Instance() { return engine::Current().Service<ModelManager>(); }

    std::shared_ptr<Model> Add(const std::string& path);
    std::shared_ptr<Model> DelayedAdd(const std::string& path, float time);  // shown after `time` seconds
    void Remove(std::shared_ptr<Model> model);
    void DelayedRemove(const std::shared_ptr<Model>& model, float time);

    // The nearest model that the ray hits, even outside of the camera's view. Models that SetVisible has hidden don't
    // count. Of equally near ones, the one that was added first.
    std::shared_ptr<Model> Intersect(const base::Ray& ray) const;

    engine::SceneObject* Root() const { return root_.Get(); }  // the parent of all models
    ModelProjectorConfig* ProjectorConfig() const { return config_.Get(); }

    void Init() override;
    bool IsInited() override { return bool(config_); }
    void Fini() override;
    void LateUpdate() override;

private:
    friend class Model;
    void Place(Model& model);  // updates the index after the model has loaded or moved
    void OnLoaded(Framework::ResourceRef resource);

    base::Ref<engine::SceneObject> root_;
    Framework::ResourceRef resource_;
    base::Ref<ModelProjectorConfig> config_;

    std::map<int, std::shared_ptr<Model>> models_;  // by number, which is the order of adding
    int lastNumber_ = 0;
    GroundIndex index_;                                // loaded models that can be culled
    std::vector<std::shared_ptr<Model>> neverCulled_;  // models that disable culling, once they have loaded
};

}  // namespace Worldmap
