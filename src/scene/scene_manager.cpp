/*
 * Swaps the current scene and loads its model. CreateScene destroys the old scene, lets Init look
 * up the model's path, and has LoadModel request the model, so Init must come first. Once the
 * model has loaded, a callback places it and reports it. The callback holds only a weak reference,
 * which requires the scene to be owned by a shared_ptr.
 */
#include "scene/scene_manager.h"

#include "base/class_name.h"
#include "base/format.h"
#include "base/log.h"
#include "config/config_data_manager.h"
#include "config/tables/SceneTemplate.h"

namespace Client::Scene {

using namespace base;
using Framework::Model, Framework::ModelManager;

void BaseScene::Init(int id) {
    id_ = id;
    const auto* record = ConfigDataManager::Instance().GetSceneTemplate(id);
    modelPath_ = record ? record->ModelPath : Text();
    if (!record) log::Error(Format("Scene Template ID : {0}is invalid !!!", id));
}

void BaseScene::LoadModel(const Framework::ResourceGroupRef& group, ModelManager::LoadCallback onLoad) {
    ModelManager::Instance().Destroy(std::exchange(sceneModel_, nullptr));
    if (modelPath_.empty()) return;  // Init logs a missing record
    std::weak_ptr<BaseScene> weak = weak_from_this();
    sceneModel_ = ModelManager::Instance().CreateModel(modelPath_, group, [=](std::shared_ptr<Model> model) {
        auto self = weak.lock();
        // Drops the result if the scene is gone, or if its model was destroyed or replaced
        // meanwhile. This relies on the callback running after CreateModel has returned, since
        // sceneModel_ is null until then.
        if (!self || self->sceneModel_ != model) return;
        if (const auto* asset = dynamic_cast<engine::SceneObject*>(model->Resource()->Asset())) {
            const engine::Transform& place = asset->GetTransform();
            model->ResetTransform(place.LocalPosition(), place.LocalRotation(), place.LocalScale());
        } else {
            log::Error(Format("_sceneTemplate.ModelPath : {0} is invalid !!!", self->modelPath_));
        }
        if (onLoad) onLoad(model);
        self->LoadModelFinish();
    });
    // typeid gives the class of the actual object, so a subclass names the model after itself. The
    // loop turns A::B into A.B.
    std::string name = ClassName(typeid(*this));
    for (size_t at; (at = name.find("::")) != std::string::npos;) name.replace(at, 2, ".");
    sceneModel_->QarnGameObject()->SetName(name);
}

void BaseScene::Destroy() {
    ModelManager::Instance().Destroy(std::exchange(sceneModel_, nullptr));
}

void SceneManager::CreateScene(std::shared_ptr<BaseScene> scene, int id, const Framework::ResourceGroupRef& group,
                               ModelManager::LoadCallback onLoad) {
    DestroyScene();
    scene->Init(id);
    // Set before the loading starts, so that onLoad already gets this scene from GetCurScene.
    current_ = scene;
    scene->LoadModel(group, std::move(onLoad));
}

void SceneManager::DestroyScene() {
    if (auto scene = std::exchange(current_, nullptr)) scene->Destroy();
}

}  // namespace Client::Scene
