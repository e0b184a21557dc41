// Things in the scene. The engine owns them; everybody else holds a Ref, which reads as missing once they are
// destroyed.
#pragma once

#include "engine/transform.h"

namespace engine {

class SceneObject : public base::Living {
public:
    // Stands at the scene's root, or below `parent` with a neutral placement. Active unless said otherwise.
    static SceneObject& Create(std::string name, Transform* parent = nullptr, bool active = true);
    // Stands apart from the scene with all that is made below it: no callbacks come, and no look-up finds it. It serves
    // to be cloned, or enters the scene itself once it is complete.
    static SceneObject& CreateTemplate(std::string name);
    bool IsTemplate() const;  // it or its root
    void EnterScene(Transform* parent = nullptr);
    // Copies the tree with its name, its components and their data; references inside it lead into the copy. Creation
    // and enable callbacks of the copy run before this returns. They can't copy it again: that would never end.
    SceneObject& Clone(Transform* parent = nullptr) const;
    // Disables the components of the tree and tells them, children first; then all references to it read as missing.
    void Destroy();

    const std::string& Name() const { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }
    int Id() const { return id_; }  // never 0, never used twice

    bool IsActive() const { return active_; }  // its own switch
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

    // Components, in the order in which they were added, the transform first. Adding to an active object runs the
    // creation and enable callbacks before it returns. A component that derives from Transform replaces the object's.
    template <class T>
    T& Add() {
        auto component = std::make_unique<T>();
        T& added = *component;
        Attach(std::move(component), base::Type::Of<T>());
        return added;
    }
    Component& Add(const base::Type& type);  // fails for what is no component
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
    Component* Get(std::string_view typeName) const;  // its full or short name, or that of a base
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> all;
        Collect(all);
        return all;
    }
    // In it and its descendants, depth first. Without the inactive ones, an object counts by its own switch and those
    // between it and this object.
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
    T* GetAbove() const {  // in it or its nearest ancestor
        for (Transform* at = transform_; at; at = at->Parent())
            if (T* found = at->GetObject().Get<T>()) return found;
        return nullptr;
    }

    // Visits it and its descendants, depth first, until `visit` says false. The tree must not change meanwhile.
    bool Walk(bool withInactive, const std::function<bool(SceneObject&)>& visit) const;

    // Calls the method of that name on every component that has one, with or without the argument as it takes it.
    // Nobody listening is no error, and inactive objects don't listen.
    void Send(std::string_view method, const base::Object& argument = {});

    // Its whole tree, from the root on, stays when another scene is loaded.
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
    bool isTemplate_ = false;  // only a root's counts
    bool kept_ = false;
    bool ending_ = false;
    Transform* transform_ = nullptr;
    std::vector<std::unique_ptr<Component>> components_;  // dead ones stay to the end of the frame
};

}  // namespace engine
