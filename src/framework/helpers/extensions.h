// Additional operations on scene objects, components, transforms and planes.
#pragma once

#include "base/geometry.h"
#include "engine/scene_object.h"

namespace Framework {

// Functions that take a pointer accept nullptr: they find nothing then, or do nothing.
namespace ExtendedGameObject {

using engine::SceneObject;

inline void SetGameObjectLayer(SceneObject& go, int layer) {
    go.SetLayer(layer, true);
}
void GetAllChildGameObjects(SceneObject& go, std::vector<SceneObject*>& result);  // the object itself first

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
// Finds components by the name of their class, at most one on each object. Searches inactive objects only with
// includeInactive.
void GetComponentsInChildrenEx(const SceneObject* go, std::string_view type, bool includeInactive,
                               std::vector<engine::Component*>& results);

inline void SetActiveEx(SceneObject* go, bool active) {
    if (go) go->SetActive(active);
}
// These log an error for nullptr.
bool GetActiveInHierarchyEx(const SceneObject* go);
bool GetActiveSelfEx(const SceneObject* go);

SceneObject* CloneEx(const SceneObject* go, bool reserveName = true);

}  // namespace ExtendedGameObject

// The same operations on the object that a component belongs to.
namespace ExtendedComponent {

template <class T>
T* GetComponentEx(const engine::Component* component) {
    return component ? component->GetObject().Get<T>() : nullptr;
}
template <class T>
T* GetComponentInChildrenEx(const engine::Component* component) {  // on active objects only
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

// Returns the father itself or a descendant with that name, or nullptr. Children are checked before grandchildren.
engine::Transform* DeepFindEx(engine::Transform* father, std::string_view name);
// Returns the path below the root object: "Body/Head".
std::string GetFindPathEx(const engine::Transform* transform);

}  // namespace ExtendedTransform

namespace MathUtility {

// Exact only for matrices that move and rotate: a scale is applied to the plane's distance twice.
base::Plane TransformPlane(const base::Plane& plane, const base::Matrix4& matrix);

}  // namespace MathUtility

}  // namespace Framework
