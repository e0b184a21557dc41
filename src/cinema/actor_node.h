// The actors of a loaded cinema. Each is a node in the scene. Its child is a copy of the actor's template, or an object
// that replaces it.
#pragma once

#include "cinema/file/cinema_data.h"
#include "engine/scene_object.h"

namespace Cinema {

// A component for actors that load further assets by themselves. The cinema waits for them before it begins.
class CinemaAssetLoader : public engine::Component {
public:
    float progress = 0;

    bool IsDone() const { return isDone_; }
    void SetDone(bool done);
    // Calls back at once if the actor is done already, and again at each SetDone(true).
    void SetLoadFinishCallBack(base::Callback<void()> callback);
    const base::Callback<void()>& LoadFinishCallBack() const { return onLoadFinish_; }

private:
    bool isDone_ = false;
    base::Callback<void()> onLoadFinish_;
};

class ActorNode {
public:
    ActorNode(std::shared_ptr<ActorData> data, engine::Transform* root);

    const std::string& Name() const { return data_->mName; }
    void SetName(const std::string& name);  // the actor's tracks keep the old name until TrackNode::RenameActor()
    engine::Transform* GetTransform() const { return node_.Get(); }

    // Adds a copy of the actor's template, if it has one. Calls back at once, unless the copy has a CinemaAssetLoader
    // that isn't done.
    void Load(base::Callback<void()> loaded);
    // Replaces the actor's object with another one, which is destroyed with the cinema.
    void AttachActor(engine::Transform* actor);
    void DetachActor();  // the object stays in the scene
    void Destroy();

private:
    // Destroys the actor's object. Returns the callback of its CinemaAssetLoader, if any.
    base::Callback<void()> ClearAsset();

    std::shared_ptr<ActorData> data_;
    base::Ref<engine::Transform> node_;
    base::Ref<engine::Transform> actor_;
};

}  // namespace Cinema
