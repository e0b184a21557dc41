/*
 * Puts an actor below a node of its own and reports when the actor has loaded. Load clones the
 * template and leaves the callback with the clone's CinemaAssetLoader, or calls it at once if
 * there is none. ClearAsset hands back a callback that is still set, which AttachActor then calls
 * and Destroy drops.
 */
#include "cinema/actor_node.h"

namespace Cinema {

using engine::SceneObject, engine::Transform;

void CinemaAssetLoader::SetDone(bool done) {
    isDone_ = done;
    if (auto callback = onLoadFinish_; done && callback) callback();
}

void CinemaAssetLoader::SetLoadFinishCallBack(base::Callback<void()> callback) {
    onLoadFinish_ = callback;
    // An object that finished loading before the callback was set still reports it.
    if (isDone_ && callback) callback();
}

// The name is read from data_, as `data` has been moved from; data_ must therefore be declared
// before node_.
ActorNode::ActorNode(std::shared_ptr<ActorData> data, Transform* root)
    : data_(std::move(data)), node_(&SceneObject::Create(data_->mName, root).GetTransform()) {}

void ActorNode::SetName(const std::string& name) {
    data_->mName = name;
    if (node_) node_->GetObject().SetName(name);
}

// The template is cloned outside of the cinema, whose objects are inactive while it loads: below an inactive object,
// the clone's components wouldn't begin to load what they need.
void ActorNode::Load(base::Callback<void()> loaded) {
    if (auto* prefab = dynamic_cast<SceneObject*>(data_->mResData->prefab.Get())) {
        actor_ = &prefab->Clone().GetTransform();
        actor_->SetParent(node_.Get(), false);
    }
    auto* loader = actor_ ? actor_->GetObject().Get<CinemaAssetLoader>() : nullptr;
    if (loader)
        loader->SetLoadFinishCallBack(std::move(loaded));
    else
        loaded();
}

base::Callback<void()> ActorNode::ClearAsset() {
    if (!actor_) return nullptr;
    base::Callback<void()> waiting;
    if (auto* loader = actor_->GetObject().Get<CinemaAssetLoader>()) {
        waiting = loader->LoadFinishCallBack();
        // Otherwise the old loader could call it as well.
        loader->SetLoadFinishCallBack(nullptr);
    }
    actor_->GetObject().Destroy();
    return waiting;
}

void ActorNode::AttachActor(Transform* actor) {
    // Also refuses a part of the present actor, which ClearAsset would destroy, and an ancestor of
    // the node, which would form a cycle.
    if (!actor || !node_ || (actor_ && actor->IsChildOf(*actor_)) || node_->IsChildOf(*actor)) return;
    const auto waiting = ClearAsset();
    actor_ = actor;
    actor->SetParent(node_.Get(), false);
    if (waiting) waiting();  // otherwise the cinema would wait for the destroyed object to load
}

void ActorNode::DetachActor() {
    // The actor lives on without a parent, out of reach of Destroy.
    if (actor_) actor_->SetParent(nullptr);
    actor_ = nullptr;
}

void ActorNode::Destroy() {
    ClearAsset();
    if (node_) node_->GetObject().Destroy();
}

DESCRIBE(CinemaAssetLoader, "Cinema.CinemaAssetLoader") {
    type.base<engine::Component>();
    type.stored("isDone", &CinemaAssetLoader::IsDone, &CinemaAssetLoader::SetDone);
    MEMBERS(progress);
}

}  // namespace Cinema
