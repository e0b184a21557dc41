// Reports which areas of the scene the main camera sees.
#pragma once

#include "framework/module.h"
#include "framework/scene/scene_viewer.h"

namespace Framework {

// Listeners register for SceneNodeVisible and SceneNodeInvisible with Messager().
class SceneManager : public IModule {
public:
    using IsObject = void;
    static SceneManager& Instance();

    void SetVisible(bool visible);                      // while false, no area counts as visible
    void Freeze(bool freeze) { freeze_ = freeze; }      // while frozen, the visible areas don't change
    void Defered(bool defered) { defered_ = defered; }  // at most one message of each kind per frame; the default

    // Returns whether something else, such as a battle, is using the main camera. The visible areas don't change then,
    // either. Set by the client at startup.
    static std::function<bool()> IsCameraTaken;

    // Both exist between Init and Fini.
    const std::shared_ptr<MessageManager>& Messager() const { return messager_; }
    const std::shared_ptr<SceneViewer>& Viewer() const { return viewer_; }

    void Init() override;
    void Fini() override;
    void LateUpdate() override;

private:
    bool visible_ = false;
    bool freeze_ = false;
    bool defered_ = true;
    std::shared_ptr<MessageManager> messager_;
    std::shared_ptr<SceneViewer> viewer_;
};

}  // namespace Framework
