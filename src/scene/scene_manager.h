// The current scene, such as a battlefield: a model that the configuration names. There is one at a time.
#pragma once

#include "resources/model.h"

namespace GameConfiguration {
struct SceneTemplate;
}

namespace Client::Scene {

class BaseScene : public std::enable_shared_from_this<BaseScene> {
public:
    virtual ~BaseScene() = default;

    int ID() const { return id_; }
    const std::shared_ptr<Framework::Model>& SceneModel() const { return sceneModel_; }

    virtual void Init(int id);
    virtual void LoadModel(const Framework::ResourceGroupRef& group, Framework::ModelManager::LoadCallback onLoad);
    virtual void LoadModelFinish() {}  // called after onLoad
    virtual void Destroy();

private:
    int id_ = 0;
    std::string modelPath_;
    std::shared_ptr<Framework::Model> sceneModel_;
};

class SceneManager {
public:
    static SceneManager& Instance() { return engine::Current().Service<SceneManager>(); }

    bool highQuality = true;  // battles show more soldiers

    // Replaces the current scene.
    void CreateScene(std::shared_ptr<BaseScene> scene, int id, const Framework::ResourceGroupRef& group = nullptr,
                     Framework::ModelManager::LoadCallback onLoad = nullptr);
    void DestroyScene();
    template <class T = BaseScene>
    std::shared_ptr<T> GetCurScene() const {
        return std::dynamic_pointer_cast<T>(current_);
    }

private:
    std::shared_ptr<BaseScene> current_;
};

}  // namespace Client::Scene
