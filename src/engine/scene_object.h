// Things in the scene. The engine owns them; everybody else holds a Ref, which reads as missing once they are
// destroyed.
#pragma once

#include "engine/transform.h"

namespace engine {

class SceneObject : public base::Living {
public:
    // Stands at the scene's root, or below `parent` with a neutral placement. Active unless said otherwise.
    static SceneObject& Create(std::string name, Transform* parent = nullptr, bool active = true);
    // Copies the tree with its components and their data; references inside it lead into the copy. Creation and enable
    // callbacks of the copy run before this returns. A template asset's copy is named after it.
    SceneObject& Clone(Transform* parent = nullptr) const;
    // Disables, then tells the components, children first. All references read as missing at once.
    void Destroy();
    static void Destroy(Component& component);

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

    // Components, in the order in which they were added. Adding to an active object runs the creation and enable
    // callbacks before it returns.
    template <class T>
    T& Add() {
        auto component = std::make_unique<T>();
        T& added = *component;
        Attach(std::move(component));
        return added;
    }
    Component& Add(const base::Type& type);  // fails for what is no component
    template <class T>
    T* Get() const {
        for (auto& component : components_)
            if (auto* wanted = dynamic_cast<T*>(component.get()); wanted && component->IsAlive()) return wanted;
        return nullptr;
    }
    template <class T>
    T& GetOrAdd() {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }
    Component* Get(const base::Type& type) const;
    Component* Get(std::string_view typeName) const;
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
    const std::vector<std::unique_ptr<Component>>& Components() const { return components_; }

    // Visits it and its descendants, depth first, until `visit` says false.
    bool Walk(bool withInactive, const std::function<bool(SceneObject&)>& visit) const;

    // Calls the method of that name on every component that has one. Nobody listening is no error.
    void Send(std::string_view method);
    void Send(std::string_view method, base::Object argument);

    // Stays when the scene is changed, with its tree.
    void KeepAcrossScenes();

private:
    template <class T>
    void Collect(std::vector<T*>& all) const {
        for (auto& component : components_)
            if (auto* wanted = dynamic_cast<T*>(component.get()); wanted && component->IsAlive()) all.push_back(wanted);
    }
    void Attach(std::unique_ptr<Component> component);

    std::string name_;
    std::string tag_;
    int id_ = 0;
    int layer_ = 0;
    bool active_ = true;
    bool activeInTree_ = false;
    bool kept_ = false;
    Transform* transform_ = nullptr;
    std::vector<std::unique_ptr<Component>> components_;
};

}  // namespace engine
