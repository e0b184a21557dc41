// What several rooms ask of scene objects and planes beyond what the engine and the ground have.
#pragma once

#include "base/geometry.h"
#include "engine/scene_object.h"

namespace Framework {

// These take a missing object, too: it has nothing, and nothing happens to it.
namespace ExtendedGameObject {

using engine::SceneObject;

inline void SetGameObjectLayer(SceneObject& go, int layer) {
    go.SetLayer(layer, true);
}
void GetAllChildGameObjects(SceneObject& go, std::vector<SceneObject*>& result);  // itself first

template <class T>
T* GetComponentEx(const SceneObject* go) {
    return go ? go->Get<T>() : nullptr;
}
template <class T>
T* GetComponentInChildrenEx(const SceneObject* go) {
    return go ? go->GetBelow<T>(true) : nullptr;
}
template <class T>
T* GetComponentInParentEx(const SceneObject* go) {
    return go ? go->GetAbove<T>() : nullptr;
}
template <class T>
T* SetDefaultComponentEx(SceneObject* go) {
    return go ? &go->GetOrAdd<T>() : nullptr;
}
// Of the class with that name; of what is switched off only when it is wanted.
void GetComponentsInChildrenEx(const SceneObject* go, std::string_view type, bool includeInactive,
                               std::vector<engine::Component*>& results);

inline void SetActiveEx(SceneObject* go, bool active) {
    if (go) go->SetActive(active);
}
// For these, a missing object is an error in the log.
bool GetActiveInHierarchyEx(const SceneObject* go);
bool GetActiveSelfEx(const SceneObject* go);

SceneObject* CloneEx(const SceneObject* go, bool reserveName = true);

}  // namespace ExtendedGameObject

// The same for the object on which a component stands.
namespace ExtendedComponent {

template <class T>
T* GetComponentEx(const engine::Component* component) {
    return component ? component->GetObject().Get<T>() : nullptr;
}
template <class T>
T* GetComponentInChildrenEx(const engine::Component* component) {  // of what is active
    return component ? component->GetObject().GetBelow<T>(false) : nullptr;
}
template <class T>
T* GetComponentInParentEx(const engine::Component* component) {
    return component ? component->GetObject().GetAbove<T>() : nullptr;
}
inline void SetActiveEx(const engine::Component* component, bool isActive) {
    if (component) component->GetObject().SetActive(isActive);
}

}  // namespace ExtendedComponent

namespace ExtendedTransform {

// The father itself or a descendant of that name, or none. At every level the children come before their own.
engine::Transform* DeepFindEx(engine::Transform* father, std::string_view name);
// The names from below its root down to it: "Body/Head".
std::string GetFindPathEx(const engine::Transform* transform);

}  // namespace ExtendedTransform

namespace MathUtility {

// Exact for matrices that move and turn. Under a scale the distance comes out scaled twice; those who cull with such
// planes rely on it.
base::Plane TransformPlane(const base::Plane& plane, const base::Matrix4& matrix);

}  // namespace MathUtility

}  // namespace Framework
