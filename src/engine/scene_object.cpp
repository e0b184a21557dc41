/*
 * Creates, copies, activates and destroys the objects of the scene tree. A new object starts as a
 * template; EnterScene attaches it, and FollowTree then brings the cached activeInTree_ in line
 * with the object's own switch, its parent and the scene. SetActive and Destroy go through
 * FollowTree too, so flags change first and callbacks follow. Callbacks may change the tree or add
 * components, hence the loops by index, the ending_ flag and the memory that FrameLoop frees
 * later. World holds the shared state: the tag lists, the last id and the clones in progress.
 */
#include "engine/scene_object.h"

#include "base/json.h"
#include "engine/files.h"
#include "engine/frame_loop.h"
#include "engine/scene.h"
#include "engine/world.h"

namespace engine {

using namespace base;

DESCRIBE(SceneObject, "SceneObject") {
    type.property("name", &SceneObject::Name, &SceneObject::SetName);
    type.property("id", &SceneObject::Id);
    type.property("active", &SceneObject::IsActive, &SceneObject::SetActive);
    type.property("activeInTree", &SceneObject::IsActiveInTree);
    type.property("tag", &SceneObject::Tag, &SceneObject::SetTag);
    // The setter passes no second argument, so setting the property leaves the descendants' layers
    // alone.
    type.property("layer", &SceneObject::Layer, [](SceneObject& self, int layer) { self.SetLayer(layer); });
    type.method("SetLayer", &SceneObject::SetLayer, false);
    type.property("transform", &SceneObject::GetTransform);
    type.constructor([](std::string name) { return &SceneObject::Create(std::move(name)); });
    MEMBERS(Destroy, SetActive, KeepAcrossScenes);
    type.function("Find", &Scene::Find);
    type.method("Clone", &SceneObject::Clone, static_cast<Transform*>(nullptr));
    type.method("GetComponent", [](SceneObject& self, std::string_view name) { return self.Get(name); });
    type.method("AddComponent", [](SceneObject& self, std::string_view name) { return &self.Add(name); });
    type.method("Send", [](SceneObject& self, std::string_view method) { self.Send(method); });
}

// Creation and destruction

SceneObject::SceneObject(std::string name, std::unique_ptr<Transform> transform, const Type& type, size_t components)
    : name_(std::move(name)), id_(++World::Get().lastId), isTemplate_(true), transform_(transform.get()) {
    // A copy passes the number of its original's components, so the list needn't grow while they
    // are added. Own then puts the transform first, a place it keeps for good.
    components_.reserve(components);
    Own(std::move(transform), type);
}

SceneObject& SceneObject::Create(std::string name, Transform* parent, bool active) {
    SceneObject& object = CreateTemplate(std::move(name));
    object.active_ = active;
    object.EnterScene(parent);
    return object;
}

SceneObject& SceneObject::CreateTemplate(std::string name) {
    auto* object = new SceneObject(std::move(name), std::make_unique<Transform>(), Type::Of<Transform>());
    object->transform_->Attach(nullptr);
    return *object;
}

bool SceneObject::IsTemplate() const {
    // Descendants made by Clone keep their own flag set even after the root has entered the scene,
    // so the root has to be asked.
    return transform_->Root().GetObject().isTemplate_;
}

// Takes a template into the scene. If the parent is refused, the object is destroyed before the
// exception goes on, so the caller must not use it afterwards.
void SceneObject::EnterScene(Transform* parent) {
    if (!isTemplate_) throw std::logic_error(name_ + " is in the scene already");
    try {
        transform_->RefuseBelow(parent);
    } catch (...) {
        Destroy();
        throw;
    }
    transform_->Detach();
    isTemplate_ = false;
    transform_->Attach(parent);
    transform_->FollowParent(false);
    transform_->MarkMoved();
    // This comes last because ShouldBeActive reads isTemplate_ and the parent. Below an inactive
    // parent, or one in a template, the object stays inactive.
    FollowTree();
}

// The parts of a copy, with their originals. All of them are created before any data is copied, so that references
// between them can be redirected into the copy.
struct SceneObject::Copying {
    CopyMap copies;
    std::vector<std::pair<const Component*, Component*>> components;

    void Add(const Component& from, Component& to) {
        copies.Add(from, to);
        components.emplace_back(&from, &to);
    }
};

SceneObject& SceneObject::Clone(Transform* parent) const {
    // Holds the originals and copies whose EnterScene is running at the moment. If one of them
    // counts as a child of this tree, a callback is cloning the tree that it came from, and this
    // is refused before anything is made.
    auto& copied = World::Get().copied;
    if (std::any_of(copied.begin(), copied.end(), [&](auto* each) { return each->IsChildOf(*transform_); }))
        throw std::logic_error(transform_->Path() + " copies itself without end");
    SceneObject& copy = CopyEmpty(nullptr);
    try {
        // The lists are kept for the next copy, because allocating large ones each time is slow.
        Copying& kept = Current().Service<Copying>();
        // Taking the lists out leaves empty ones in the service, so a clone that starts in the
        // meantime can't write into these. After an exception they aren't put back, and the next
        // copy allocates new ones.
        Copying copying = std::exchange(kept, {});
        copying.copies.Clear();
        copying.components.clear();
        copy.CopyParts(*this, copying);
        // The casts to void* give the address of the complete object, whatever its class, which is
        // what belongs with the type from GetType.
        for (auto [from, to] : copying.components)
            from->GetType().Copy(dynamic_cast<const void*>(from), dynamic_cast<void*>(to), copying.copies);
        kept = std::move(copying);
    } catch (...) {
        copy.Destroy();
        throw;
    }
    // Both sides are listed, since callbacks in the copy could clone either tree. The entries are
    // needed only while EnterScene runs, because that is where the copy's components become
    // active.
    copied.push_back(transform_);
    copied.push_back(copy.transform_);
    try {
        copy.EnterScene(parent);
    } catch (...) {
        // EnterScene has already destroyed the copy if it refused the parent, so only the entries
        // are taken back here.
        copied.resize(copied.size() - 2);
        throw;
    }
    // Clones nested in EnterScene have removed their own pairs by now, so the last two entries are
    // those of this call.
    copied.resize(copied.size() - 2);
    return copy;
}

// Makes an object with the same name and the same class of transform, but without the other
// components. CopyParts adds those.
SceneObject& SceneObject::CopyEmpty(Transform* parent) const {
    auto transform = transform_->MakeSame();
    auto* copy = new SceneObject(name_, std::unique_ptr<Transform>(static_cast<Transform*>(transform.release())),
                                 transform_->GetType(), components_.size());
    copy->transform_->Attach(parent);
    return *copy;
}

// The fields are set directly, not through SetTag or SetActive, because the copy is still outside
// the scene. SwitchTree lists its tag once it becomes active. kept_ isn't copied, so a clone of a
// kept object doesn't survive the next Load by itself.
void SceneObject::CopyParts(const SceneObject& from, Copying& copying) {
    active_ = from.active_;
    tag_ = from.tag_;
    layer_ = from.layer_;
    copying.copies.Add(from, *this);
    copying.Add(*from.transform_, *transform_);
    transform_->children_.reserve(from.transform_->children_.size());
    for (auto& component : from.components_) {
        // Destroyed components stay in the list until the end of the frame and mustn't come back
        // to life in the copy. The transform was made by CopyEmpty.
        if (!component->IsAlive() || component.get() == from.transform_) continue;
        Component& copy = Own(component->MakeSame(), component->GetType());
        copy.enabled_ = component->enabled_;
        copying.Add(*component, copy);
    }
    for (Transform* child : from.transform_->Children())
        child->GetObject().CopyEmpty(transform_).CopyParts(child->GetObject(), copying);
}

void SceneObject::Destroy() {
    // A callback below may call Destroy on this object again; ending_ turns that call into
    // nothing.
    if (ending_ || !IsAlive()) return;
    ending_ = true;
    // With ending_ set, ShouldBeActive is false, so this disables the components of the whole tree
    // before the first Finish.
    FollowTree();

    std::vector<SceneObject*> childrenFirst;
    Walk(true, [&](SceneObject& object) {
        childrenFirst.push_back(&object);
        return true;
    });
    // Walk lists parents before children. A parent A with children B and C gives A, B, C, which is
    // finished as C, B, A.
    std::reverse(childrenFirst.begin(), childrenFirst.end());
    for (SceneObject* object : childrenFirst) object->ending_ = true;
    // The size is read anew in each round, so a component that a callback adds is finished too,
    // and a growing list does no harm.
    for (SceneObject* object : childrenFirst)
        for (size_t i = 0; i < object->components_.size(); ++i) object->components_[i]->Finish();
    if (!IsAlive()) return;  // a callback has destroyed an ancestor, and this object with it

    transform_->Detach();
    Walk(true, [](SceneObject& object) {  // including objects that the callbacks have created below this one
        object.ending_ = true;
        object.End();
        return true;
    });
}

// Ends the lives but keeps the memory, because callers further up the stack, such as Destroy,
// still ask IsAlive after their callbacks.
void SceneObject::End() {
    for (auto& component : components_) component->EndLife();
    EndLife();
    FrameLoop::Get().FreeLater(*this);
}

// Activity

bool SceneObject::ShouldBeActive() const {
    if (!active_ || ending_) return false;
    // Below a parent, the parent's cached flag stands for everything above it. That is why
    // SwitchTree goes from the top down. The template flag and the closing of the world are
    // checked at the root alone.
    if (transform_->Parent()) return transform_->Parent()->GetObject().activeInTree_;
    return !isTemplate_ && !World::Get().isClosing;
}

void SceneObject::SetActive(bool active) {
    active_ = active;
    FollowTree();
}

void SceneObject::FollowTree() {
    // Returns at once if nothing changes, for example when an object is switched on below an
    // inactive parent.
    if (ShouldBeActive() == activeInTree_) return;
    // All flags are switched before the first callback, so that callbacks see the final state of the tree. If a
    // callback changes the tree again, the nested call of this function notifies the components.
    std::vector<SceneObject*> switched;
    SwitchTree(switched);
    for (SceneObject* object : switched)
        for (size_t i = 0; i < object->components_.size(); ++i) object->components_[i]->FollowObject();
}

void SceneObject::SwitchTree(std::vector<SceneObject*>& switched) {
    // The flag must change first: ListByTag reads it to choose between adding and removing, and
    // ShouldBeActive of the children reads it as their parent's state. A child whose own switch is
    // off is false before and after, so its branch is left out.
    activeInTree_ = !activeInTree_;
    if (!tag_.empty()) ListByTag();
    switched.push_back(this);
    for (Transform* child : transform_->Children())
        if (child->GetObject().ShouldBeActive() != child->GetObject().activeInTree_)
            child->GetObject().SwitchTree(switched);
}

// Components

Component& SceneObject::Own(std::unique_ptr<Component> component, const Type& type) {
    // Unlike Attach, this runs no callbacks. It serves the constructor and CopyParts, where the
    // object is still incomplete.
    component->object_ = this;
    component->type_ = &type;
    return *components_.emplace_back(std::move(component));
}

void SceneObject::Attach(std::unique_ptr<Component> component, const Type& type) {
    Component& added = *component;
    added.object_ = this;
    added.type_ = &type;
    // OnAttach adds the components that this one needs, so they come before it in the list.
    added.OnAttach();
    if (auto* transform = dynamic_cast<Transform*>(&added)) {
        transform->TakeOver(*transform_);
        // The transform must stay at the front of the list. After the swap, `component` holds the
        // old transform, which is ended here but freed later, since pointers to it may still be in
        // use during this frame.
        std::swap(components_.front(), component);
        transform_ = transform;
        component->Finish();
        component->EndLife();
        FrameLoop::Get().FreeLater(std::move(component));
    } else {
        components_.push_back(std::move(component));
    }
    // Comes last, so that the callbacks of an active object find the component in the list and,
    // for a transform, already in place.
    added.FollowObject();
}

Component& SceneObject::Add(const Type& type) {
    // An undescribed type has no reliable name for the message. The check also protects the
    // static_cast below, which is valid only for a Component.
    if (!type.make || !type.Is(Type::Of<Component>()))
        throw ValueError((type.IsDescribed() ? type.Name() : "An undescribed class") +
                         " is no component that can be made");
    // An object has one transform. Adding a plain one doesn't replace a RectTransform, which is a Transform already.
    if (transform_->GetType().Is(type)) return *transform_;
    std::unique_ptr<Component> component(static_cast<Component*>(type.make()));
    Component& added = *component;
    Attach(std::move(component), type);
    return added;
}

Component& SceneObject::Add(std::string_view typeName) {
    const Type* type = Type::Find(typeName);
    if (!type) throw ValueError("There is no component " + std::string(typeName));
    return Add(*type);
}

Component* SceneObject::Get(const Type& type) const {
    for (auto& component : components_)
        if (component->IsAlive() && component->GetType().Is(type)) return component.get();
    return nullptr;
}

Component* SceneObject::Get(std::string_view typeName) const {
    // The order of the list decides, not how closely a class fits: an earlier component with a
    // matching base class wins over a later one of exactly that name. Only first bases are
    // followed.
    for (auto& component : components_)
        for (const Type* type = &component->GetType(); type && component->IsAlive(); type = type->FirstBase())
            if (type->Name() == typeName || type->ShortName() == typeName) return component.get();
    return nullptr;
}

void SceneObject::DropDeadComponents() {
    // Moves later components forward, so it must not run while a loop by index is going through
    // the list.
    std::erase_if(components_, [](auto& component) { return !component->IsAlive(); });
}

bool SceneObject::Walk(bool withInactive, const std::function<bool(SceneObject&)>& visit) const {
    // Tests the object's own switch, not activeInTree_, so a walk also works inside a template.
    // True means that the walk goes on with the next sibling; false ends it at every level.
    if (!withInactive && !active_) return true;
    if (!visit(const_cast<SceneObject&>(*this))) return false;
    for (Transform* child : transform_->Children())
        if (!child->GetObject().Walk(withInactive, visit)) return false;
    return true;
}

void SceneObject::Send(std::string_view method, const Object& argument) {
    if (!activeInTree_) return;
    // The argument travels as a reference in JSON, for which the resolver below returns the object
    // itself. A missing argument becomes a JSON null.
    const Json reference = argument.IsMissing() ? Json() : Json{{"$argument", nullptr}};
    for (size_t i = 0; i < components_.size(); ++i) {
        Component& component = *components_[i];
        const Member* member = component.IsAlive() ? component.GetType().FindMember(method) : nullptr;
        if (!member || !member->call) continue;
        JsonValues values([&](const Json&, const Type*) { return argument; });
        const int first = values.Add(reference);
        // The last value is 0 for a method without parameters, which leaves the argument out, and
        // 1 otherwise.
        component.GetType().Call(dynamic_cast<void*>(&component), method, values, first, !member->parameters.empty());
    }
}

// Tags and layers

void SceneObject::SetTag(std::string tag) {
    // Must happen while tag_ still has the old text, since that is the key of the list. Inactive
    // objects are in no list.
    if (activeInTree_ && !tag_.empty()) std::erase(World::Get().tagged[tag_], this);
    tag_ = std::move(tag);
    // The object goes to the end of the new list, even if the tag is the same as before.
    if (activeInTree_ && !tag_.empty()) ListByTag();
}

void SceneObject::ListByTag() {
    auto& same = World::Get().tagged[tag_];
    activeInTree_ ? same.push_back(this) : void(std::erase(same, this));
}

namespace {

// The names of the layers, from a file of the game's data.
struct Layers {
    static constexpr const char* FILE = "/scenes/layers.json";
    std::array<std::string, 32> names{"Default"};

    Layers() {
        const std::string file = Current().GetHost().DataFolder() + FILE;
        if (!Files::Exists(file)) return;
        try {
            const Json layers = ParseJson(Files::Read(file), FILE);
            // A negative number becomes a huge size_t, so at() throws for it just as for 32. The
            // names read before the faulty entry remain, and the rest are skipped.
            for (auto& [name, number] : layers.items()) names.at(size_t(FromJson<int>(number))) = name;
        } catch (const std::exception& error) {
            log::Error(error.what());
        }
    }
    static std::array<std::string, 32>& Names() { return Current().Service<Layers>().names; }
};

}  // namespace

void SceneObject::SetLayer(int layer, bool withDescendants) {
    if (layer < 0 || layer >= int(Layers::Names().size()))
        throw std::out_of_range("There is no layer " + std::to_string(layer));
    layer_ = layer;
    if (withDescendants)
        for (Transform* child : transform_->Children()) child->GetObject().SetLayer(layer, true);
}

int SceneObject::LayerByName(std::string_view name) {
    auto& names = Layers::Names();
    auto found = std::find(names.begin(), names.end(), name);
    // Unused layers have empty names, so an empty name would otherwise find the first unused one.
    return found == names.end() || name.empty() ? -1 : int(found - names.begin());
}
const std::string& SceneObject::LayerName(int layer) {
    // Throws for a number outside 0 to 31, including the -1 that LayerByName returns for an
    // unknown name.
    return Layers::Names().at(layer);
}
void SceneObject::NameLayer(int layer, std::string name) {
    Layers::Names().at(layer) = std::move(name);
}

void SceneObject::KeepAcrossScenes() {
    // Load asks only the roots whether they are kept, so the flag would have no effect on an
    // object further down.
    transform_->Root().GetObject().kept_ = true;
}

}  // namespace engine
