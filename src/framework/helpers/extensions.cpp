#include "framework/helpers/extensions.h"

#include "framework/console_text.h"

namespace Framework {

using engine::Component, engine::SceneObject, engine::Transform;

void ExtendedGameObject::GetAllChildGameObjects(SceneObject& go, std::vector<SceneObject*>& result) {
    go.Walk(true, [&](SceneObject& object) {
        result.push_back(&object);
        return true;
    });
}

void ExtendedGameObject::GetComponentsInChildrenEx(const SceneObject* go, std::string_view type, bool includeInactive,
                                                   std::vector<Component*>& results) {
    if (!go || type.empty() || !(includeInactive || go->IsActive())) return;
    if (Component* found = go->Get(type)) results.push_back(found);
    for (const Transform* child : go->GetTransform().Children())
        GetComponentsInChildrenEx(&child->GetObject(), type, includeInactive, results);
}

static bool Tell(const SceneObject* go, const char* question, bool (SceneObject::*answer)() const) {
    if (go) return (go->*answer)();
    base::log::Error(ConsoleText::FormatMessage("[GameObject:{0}()] go is null", question));
    return false;
}

bool ExtendedGameObject::GetActiveInHierarchyEx(const SceneObject* go) {
    return Tell(go, "GetActiveInHierarchyEx", &SceneObject::IsActiveInTree);
}
bool ExtendedGameObject::GetActiveSelfEx(const SceneObject* go) {
    return Tell(go, "GetActiveSelfEx", &SceneObject::IsActive);
}

SceneObject* ExtendedGameObject::CloneEx(const SceneObject* go, bool reserveName) {
    if (!go) return nullptr;
    SceneObject& copy = go->Clone();
    if (!reserveName) copy.SetName(go->Name() + "(Clone)");
    return &copy;
}

std::string ExtendedTransform::GetFindPathEx(const Transform* transform) {
    if (!transform || !transform->Parent()) return "";
    const std::string path = transform->Path();
    return path.substr(path.find('/') + 1);
}

engine::Transform* ExtendedTransform::DeepFindEx(engine::Transform* father, std::string_view name) {
    if (!father || father->Name() == name) return father;
    if (engine::Transform* child = father->Find(name)) return child;
    for (engine::Transform* child : father->Children())
        if (engine::Transform* found = DeepFindEx(child, name)) return found;
    return nullptr;
}

base::Plane MathUtility::TransformPlane(const base::Plane& plane, const base::Matrix4& matrix) {
    base::Vector3 normal = base::TransformDirection(matrix, plane.normal);
    base::Vector3 point = base::ProjectPoint(matrix, -plane.normal * plane.distance);
    return {base::Normalized(normal), -glm::dot(normal, point)};
}

}  // namespace Framework
