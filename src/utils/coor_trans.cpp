/*
 * Maps a fresh pointer press from the screen through the main camera into the world, then through
 * the inverse of a named object's transform into its local space.
 */
#include "utils/coor_trans.h"

#include "engine/graphics/camera.h"
#include "engine/input.h"
#include "engine/scene.h"

namespace Framework {

using base::Vector3;

base::Matrix4 CoorTrans::GetWorldToLocalMatrix(const Vector3& position, const base::Quaternion& rotation,
                                               const Vector3& scale) const {
    return base::InverseTRS(position, rotation, scale);
}

Vector3 CoorTrans::WorldToObject(const std::string& obj) const {
    // This test comes first, so a missing object or camera throws only in a frame with a press.
    if (!engine::Input::WentDown(engine::Input::POINTER)) return {};
    engine::SceneObject* object = engine::Scene::Find(obj);
    engine::Camera* camera = engine::Camera::Main();
    if (!object) throw std::runtime_error("There is no object " + obj);
    if (!camera) throw std::runtime_error("There is no main camera");
    auto& transform = object->GetTransform();
    auto matrix = GetWorldToLocalMatrix(transform.Position(), transform.Rotation(), transform.LocalScale());
    // For an unrotated object at x = 10 with scale 2, a press at world x = 14 gives local x = 2.
    return base::ProjectPoint(matrix, camera->ScreenToWorld(Vector3(engine::Input::PointerPosition(), 0)));
}

DESCRIBE(CoorTrans, "Framework.CoorTrans") {
    type.base<engine::Component>();
    MEMBERS(GetWorldToLocalMatrix, WorldToObject);
}

}  // namespace Framework
