// Those who play: each has a node in the cinema, and on it what the node stands for.
#pragma once

#include "cinema/file/cinema_data.h"
#include "engine/scene_object.h"

namespace Cinema {

// On an actor that has more to load than the cinema knows of. The cinema begins when it is done.
class CinemaAssetLoader : public engine::Component {
public:
    float progress = 0;

    bool IsDone() const { return isDone_; }
    void SetDone(bool done);
    // At once when it is done already, and whenever it is said to be.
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
    void SetName(const std::string& name);  // tracks follow by TrackNode::RenameActor
    engine::Transform* GetTransform() const { return node_.Get(); }

    // A copy of the actor's template, when it has one. The callback comes at once unless the copy has more to load.
    void Load(base::Callback<void()> loaded);
    // Another object takes the place of the one that is there, and goes with the cinema.
    void AttachActor(engine::Transform* actor);
    void DetachActor();  // the object stays in the scene
    void Destroy();

private:
    base::Callback<void()> ClearAsset();  // returns who may still wait for it

    std::shared_ptr<ActorData> data_;
    base::Ref<engine::Transform> node_;
    base::Ref<engine::Transform> actor_;
};

}  // namespace Cinema
