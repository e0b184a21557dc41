// Tells which areas of the scene the main camera sees.
#pragma once

#include "framework/module.h"
#include "framework/scene/scene_viewer.h"

namespace Framework {

// Listeners register for SceneNodeVisible and SceneNodeInvisible on its own message bus.
class SceneManager : public IModule {
public:
    using IsObject = void;
    static SceneManager& Instance();

    void SetVisible(bool visible);                      // without it, nothing counts as seen
    void Freeze(bool freeze) { freeze_ = freeze; }      // while frozen, what is seen stays as it is
    void Defered(bool defered) { defered_ = defered; }  // one message of each kind in a frame; it begins so

    // Whether somebody has taken the main camera away from the scene: that freezes it, too. The client fills it in.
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
