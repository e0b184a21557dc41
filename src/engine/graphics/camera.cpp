/*
 * Computes a camera's matrices and converts points between the world, the viewport and the screen.
 * The view matrix comes from the transform unless one was set, the projection from the camera's
 * fields. Conversions between world and screen go through the viewport, and SightLine inverts both
 * matrices for the way back into the world. The results aren't stored, so a changed field takes
 * effect with the next call.
 */
#include "engine/graphics/camera.h"

#include "engine/graphics/screen.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

Camera* Camera::Main() {
    for (Camera* camera : All())
        if (camera->GetObject().Tag() == "MainCamera") return camera;
    return nullptr;
}

int Camera::PixelWidth() const {
    return targetTexture ? targetTexture->Width() : Screen::Get().width;
}

int Camera::PixelHeight() const {
    return targetTexture ? targetTexture->Height() : Screen::Get().height;
}

float Camera::Aspect() const {
    // An aspect of 0 or less counts as not set. The sizes are converted before the division, since
    // 600 / 800 in whole numbers would be 0.
    return aspect_ > 0 ? aspect_ : float(PixelWidth()) / float(PixelHeight());
}

Matrix4 Camera::WorldToCamera() const {
    return worldToCamera_ ? *worldToCamera_ : ViewMatrix(GetTransform().Position(), GetTransform().Rotation());
}

Matrix4 Camera::Projection() const {
    if (!orthographic) return Perspective(fieldOfView, Aspect(), nearClipPlane, farClipPlane);
    // A size of 5 with an aspect of 2 shows 10 units to either side and 5 up and down.
    float width = orthographicSize * Aspect();
    return Orthographic(-width, width, -orthographicSize, orthographicSize, nearClipPlane, farClipPlane);
}

std::array<Plane, 6> Camera::FrustumPlanes() const {
    // The product leads from the world straight to clip space, so the planes come out in world
    // space.
    return base::FrustumPlanes(Projection() * WorldToCamera());
}

Vector3 Camera::WorldToViewport(const Vector3& world) const {
    Vector3 seen = base::TransformPoint(WorldToCamera(), world);
    Vector3 clip = ProjectPoint(Projection(), seen);
    // Clip coordinates run from -1 to 1 across the picture: -1 becomes 0, 0 becomes 0.5 and 1
    // stays 1. The sign of z is turned because the camera looks along -z: a point 10 units ahead
    // has a z of -10 there and gets 10, and points behind the camera get a negative distance.
    return {clip.x * 0.5f + 0.5f, clip.y * 0.5f + 0.5f, -seen.z};
}

Vector3 Camera::WorldToScreen(const Vector3& world) const {
    return ViewportToScreen(WorldToViewport(world));
}

namespace {

// The line of sight through a viewport point, in camera space, and the matrix from there to the world.
struct SightLine {
    Vector3 near, far;  // where it meets the clip planes
    Matrix4 toWorld;

    // None for a camera that sees nothing, as with an angle or a size of 0.
    static std::optional<SightLine> Through(const Vector3& viewport, const Camera& camera) {
        const auto unproject = Inverse(camera.Projection()), toWorld = Inverse(camera.WorldToCamera());
        // A matrix without an inverse has no way back to the world, and the callers then fall back
        // to the camera's position.
        if (!unproject || !toWorld) return std::nullopt;
        const float x = viewport.x * 2 - 1, y = viewport.y * 2 - 1;
        // Undoes the scaling of WorldToViewport, so the middle at 0.5 becomes 0 again. The depths
        // -1 and 1 are those of the near and the far clip plane.
        return SightLine{ProjectPoint(*unproject, {x, y, -1}), ProjectPoint(*unproject, {x, y, 1}), *toWorld};
    }
};

}  // namespace

Vector3 Camera::ViewportToWorld(const Vector3& viewport) const {
    const auto line = SightLine::Through(viewport, *this);
    if (!line) return GetTransform().Position();
    const auto& [near, far, toWorld] = *line;
    // Finds the point of the line at the wanted distance by its z in camera space. With clip
    // planes at 0.3 and 1000, a distance of 10 gives (-10 + 0.3) / (-1000 + 0.3), about 0.0097 of
    // the way. The factor isn't clamped, so distances outside the clip planes work, too.
    return base::TransformPoint(toWorld, LerpUnclamped(near, far, (-viewport.z - near.z) / (far.z - near.z)));
}

Vector3 Camera::ScreenToWorld(const Vector3& screen) const {
    return ViewportToWorld(ScreenToViewport(screen));
}

Vector3 Camera::ViewportToScreen(const Vector3& viewport) const {
    // The factor 1 leaves z as it is, since both kinds of points hold the same distance there.
    return viewport * Vector3(PixelWidth(), PixelHeight(), 1);
}

Vector3 Camera::ScreenToViewport(const Vector3& screen) const {
    return screen / Vector3(PixelWidth(), PixelHeight(), 1);
}

Ray Camera::ViewportRay(const Vector3& viewport) const {
    const auto line = SightLine::Through(viewport, *this);
    if (!line) return {GetTransform().Position(), Vector3(0)};
    const auto& [near, far, toWorld] = *line;
    // The far point only gives the direction; normalizing removes the distance between the planes,
    // so lengths along the ray are in world units.
    return {base::TransformPoint(toWorld, near), Normalized(base::TransformDirection(toWorld, far - near))};
}

Ray Camera::ScreenRay(const Vector3& screen) const {
    return ViewportRay(ScreenToViewport(screen));
}

DESCRIBE(ClearFlags, "ClearFlags") {
    VALUES(Skybox, SolidColor, Depth, Nothing);
}

DESCRIBE(Camera, "Camera") {
    type.base<Component>();
    MEMBERS(orthographic, orthographicSize, fieldOfView, nearClipPlane, farClipPlane, cullingMask, depth, clearFlags,
            backgroundColor, targetTexture, ResetAspect);
    type.staticProperty("main", &Camera::Main);
    type.property("aspect", &Camera::Aspect, &Camera::SetAspect);
    type.property("pixelWidth", &Camera::PixelWidth).property("pixelHeight", &Camera::PixelHeight);
    type.property("worldToCameraMatrix", &Camera::WorldToCamera, &Camera::SetWorldToCamera);
    type.method("ResetWorldToCameraMatrix", &Camera::ResetWorldToCamera);
    // Described without a setter, as the matrix is computed from the fields at each call.
    type.property("projectionMatrix", &Camera::Projection);
    type.method("WorldToScreenPoint", &Camera::WorldToScreen).method("ScreenToWorldPoint", &Camera::ScreenToWorld);
    type.method("WorldToViewportPoint", &Camera::WorldToViewport);
    type.method("ViewportToWorldPoint", &Camera::ViewportToWorld);
    type.method("ViewportToScreenPoint", &Camera::ViewportToScreen);
    type.method("ScreenToViewportPoint", &Camera::ScreenToViewport);
    type.method("ScreenPointToRay", &Camera::ScreenRay).method("ViewportPointToRay", &Camera::ViewportRay);
}

}  // namespace engine
