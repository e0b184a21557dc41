/*
 * Owns the models of the world map, decides which of them the camera shows, and answers ray
 * queries. Add enters a model in models_ under a new number, and Place later puts its box into the
 * ground index. LateUpdate turns the index's changes into calls of SetInternalVisible and then has
 * the projectors drawn. Init creates the root object and starts loading the projector materials.
 * Fini removes the models first and gives up the materials and the root after them.
 */
#include "worldmap/scene/model_manager.h"

#include "base/describe.h"
#include "base/format.h"
#include "engine/graphics/camera.h"
#include "framework/timer.h"
#include "worldmap/camera/world_map_camera.h"

using Framework::ResourceManager, Framework::Timer;

namespace Worldmap {

// If two entries share a name, the first one wins. The pointer leads into Resources, so it holds
// only as long as that vector isn't changed.
const ModelProjectorResource* ModelProjectorConfig::GetResource(std::string_view name) const {
    for (const ModelProjectorResource& resource : Resources)
        if (resource.name == name) return &resource;
    return nullptr;
}

void ModelManager::Init() {
    root_ = &engine::SceneObject::Create(std::string(ROOT_NAME));
    root_->KeepAcrossScenes();
    resource_ = ResourceManager::Instance().LoadAsync(RESOURCE_PATH, {this, &ModelManager::OnLoaded});
}

void ModelManager::OnLoaded(Framework::ResourceRef resource) {
    config_ = dynamic_cast<ModelProjectorConfig*>(resource->Asset());
    // An asset of another type leaves config_ null, so IsInited keeps returning false. The
    // resource is held until Fini all the same.
    if (!config_) base::log::Error(base::Format("无效的大地图投影器资源: {0}", RESOURCE_PATH));
}

void ModelManager::Fini() {
    if (auto view = Client::WorldMapCameraTools::GetInstance()) view->Dispose();  // scripts may have left it undisposed
    while (!models_.empty()) Remove(models_.begin()->second);
    config_ = nullptr;
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
    if (root_) root_->Destroy();
}

std::shared_ptr<Model> ModelManager::Add(const std::string& path) {
    auto model = std::make_shared<Model>(path);
    model->number_ = ++lastNumber_;
    models_[model->number_] = model;
    return model;
}

std::shared_ptr<Model> ModelManager::DelayedAdd(const std::string& path, float time) {
    auto model = Add(path);
    model->SetDelayedVisible(false);
    // The timer's function shares ownership of the model, so the object still exists when the time
    // is up, even if Remove came first.
    Timer::Create(time, [model](const std::any&) { model->SetDelayedVisible(true); })->Start();
    return model;
}

// The parameter is a copy. It keeps the model alive to the end of the method even if the caller
// passes the entry of models_ itself, as Fini does.
void ModelManager::Remove(std::shared_ptr<Model> model) {
    if (!model) return;
    model->ClearProjectors();
    model->Unload();
    index_.Remove(*model);
    std::erase(neverCulled_, model);
    models_.erase(model->number_);
}

void ModelManager::DelayedRemove(const std::shared_ptr<Model>& model, float time) {
    Timer::Create(time, [this, model](const std::any&) { Remove(model); })->Start();
}

void ModelManager::Place(Model& model) {
    if (!model.disableCulling_ && index_.Put(model, model.aabb_)) index_.CountAsSeen(model);
}

void ModelManager::LateUpdate() {
    engine::Camera* camera = engine::Camera::Main();
    // Without a main camera the models stay shown or hidden as they were.
    if (!camera) return;
    const auto& seen = index_.Look(camera->FrustumPlanes(), [](GroundIndex::Item&) { return true; });
    auto modelOf = [](GroundIndex::Item* item) { return static_cast<Model*>(item); };
    for (auto* item : seen.left) modelOf(item)->SetInternalVisible(false);
    for (auto* item : seen.came) modelOf(item)->SetInternalVisible(true);
    // Models that have just left the view need no projectors. The index doesn't know about
    // SetVisible, hence the check of visible_.
    for (auto* items : {&seen.came, &seen.stayed})
        for (auto* item : *items)
            if (modelOf(item)->visible_) modelOf(item)->DrawProjectors();
    for (auto& model : neverCulled_)
        if (model->visible_) model->DrawProjectors();
}

std::shared_ptr<Model> ModelManager::Intersect(const base::Ray& ray) const {
    std::shared_ptr<Model> nearest;
    float limit = std::numeric_limits<float>::max();
    for (auto& [number, model] : models_) {
        auto distance = model->visible_ ? model->Intersect(ray) : std::nullopt;
        // The map runs by ascending number and an equal distance is skipped: with hits at 5, 3 and
        // 3, the second model wins.
        if (!distance || *distance >= limit) continue;
        limit = *distance;
        nearest = model;
    }
    return nearest;
}

DESCRIBE(ModelProjectorResource, "Worldmap.ModelProjectorResource") {
    type.constructor<>();
    MEMBERS(name, Material);
}
DESCRIBE(ModelProjectorConfig, "Worldmap.ModelProjectorConfig") {
    type.base<engine::Asset>();
    MEMBERS(Resources);
}
DESCRIBE(ModelManager, "Worldmap.ModelManager") {
    using Manager = ModelManager;
    MEMBERS(Add, DelayedAdd, Remove, DelayedRemove, Intersect);
    PROPERTIES(Instance, Root, ProjectorConfig);
    // A script that constructs a manager gets the running one.
    type.constructor([] { return std::shared_ptr<Manager>(std::shared_ptr<void>(), &Manager::Instance()); });
    type.constant("RESOURCE_PATH", Manager::RESOURCE_PATH).constant("ROOT_NAME", Manager::ROOT_NAME);
}

}  // namespace Worldmap
