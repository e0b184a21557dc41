// Scene objects. The engine owns them; everything else holds a Ref, which reads as missing once the object is
// destroyed.
#pragma once

#include "engine/transform.h"

namespace engine {

class SceneObject : public base::Living {
public:
    // Creates an object at the scene's root or below `parent`, with the neutral placement (no offset, no rotation,
    // scale 1).
    static SceneObject& Create(std::string name, Transform* parent = nullptr, bool active = true);
    // Creates an object outside the scene. Scene::Find and the like find neither it nor anything created below it, and
    // no component there runs. It serves to be cloned, or enters the scene itself once it is complete.
    static SceneObject& CreateTemplate(std::string name);
    bool IsTemplate() const;  // whether its tree is outside the scene
    void EnterScene(Transform* parent = nullptr);
    // Copies the tree with its names, components and their data; references inside the tree lead into the copy.
    // OnCreate and OnEnable of an active copy run before this returns. They can't clone the same tree again: that would
    // never end.
    SceneObject& Clone(Transform* parent = nullptr) const;
    // Disables the components of the tree, then calls their OnDestroy, children first. After that, all references to
    // the objects and components read as missing.
    void Destroy();

    const std::string& Name() const { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }
    int Id() const { return id_; }  // never 0, never used twice

    bool IsActive() const { return active_; }  // the object's own switch
    bool IsActiveInTree() const { return activeInTree_; }
    void SetActive(bool active);

    const std::string& Tag() const { return tag_; }
    void SetTag(std::string tag);
    int Layer() const { return layer_; }
    void SetLayer(int layer, bool withDescendants = false);
    static int LayerByName(std::string_view name);  // -1 when there is none
    static const std::string& LayerName(int layer);
    static void NameLayer(int layer, std::string name);

    Transform& GetTransform() const { return *transform_; }

    // Components, in the order in which they were added, the transform first. Adding one to an active object runs its
    // OnCreate and OnEnable before Add returns. A component that derives from Transform replaces the object's
    // transform.
    template <class T>
    T& Add() {
        auto component = std::make_unique<T>();
        T& added = *component;
        Attach(std::move(component), base::Type::Of<T>());
        return added;
    }
    Component& Add(const base::Type& type);  // fails when the type is no component
    Component& Add(std::string_view typeName);
    template <class T>
    T* Get() const {
        for (auto& component : components_)
            if (T* wanted = As<T>(*component); wanted && component->IsAlive()) return wanted;
        return nullptr;
    }
    template <class T>
    T& GetOrAdd() {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }
    Component* Get(const base::Type& type) const;
    Component* Get(std::string_view typeName) const;  // full or short name of its class or of a base class
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> all;
        Collect(all);
        return all;
    }
    // Searches this object and its descendants, depth first. An object counts as inactive if its own switch, or that of
    // an object above it up to this one, is off. Switches above this object don't matter.
    template <class T>
    std::vector<T*> GetAllBelow(bool withInactive) const {
        std::vector<T*> all;
        Walk(withInactive, [&](const SceneObject& object) {
            object.Collect(all);
            return true;
        });
        return all;
    }
    template <class T>
    T* GetBelow(bool withInactive) const {
        T* found = nullptr;
        Walk(withInactive, [&](const SceneObject& object) { return !(found = object.Get<T>()); });
        return found;
    }
    template <class T>
    T* GetAbove() const {  // searches this object, then its ancestors upwards
        for (Transform* at = transform_; at; at = at->Parent())
            if (T* found = at->GetObject().Get<T>()) return found;
        return nullptr;
    }

    // Visits this object and its descendants, depth first, until `visit` returns false. The tree must not change
    // meanwhile.
    bool Walk(bool withInactive, const std::function<bool(SceneObject&)>& visit) const;

    // Calls the method of that name on every component whose class description has one. The argument is left out for
    // methods without parameters. Does nothing when no component has such a method, or when the object is inactive.
    void Send(std::string_view method, const base::Object& argument = {});

    // Keeps the object's whole tree, from the root on, when another scene is loaded.
    void KeepAcrossScenes();
    bool IsKept() const { return kept_; }

private:
    template <class T>
    void Collect(std::vector<T*>& all) const {
        for (auto& component : components_)
            if (T* wanted = As<T>(*component); wanted && component->IsAlive()) all.push_back(wanted);
    }
    void Attach(std::unique_ptr<Component> component, const base::Type& type);

    friend class Component;
    friend class FrameLoop;
    friend class Transform;
    struct Copying;
    SceneObject(std::string name, std::unique_ptr<Transform> transform, const base::Type& type, size_t components = 1);
    Component& Own(std::unique_ptr<Component> component, const base::Type& type);
    SceneObject& CopyEmpty(Transform* parent) const;
    void CopyParts(const SceneObject& from, Copying& copying);
    void End();
    bool ShouldBeActive() const;
    void FollowTree();
    void SwitchTree(std::vector<SceneObject*>& switched);
    void ListByTag();
    void DropDeadComponents();

    std::string name_;
    std::string tag_;
    int id_ = 0;
    int layer_ = 0;
    bool active_ = true;
    bool activeInTree_ = false;
    bool isTemplate_ = false;  // only the value of a tree's root counts
    bool kept_ = false;
    bool ending_ = false;
    Transform* transform_ = nullptr;
    std::vector<std::unique_ptr<Component>> components_;  // destroyed ones stay until the end of the frame
};

}  // namespace engine
