#pragma once

#include "base/color.h"
#include "base/geometry.h"
#include "engine/graphics/texture.h"
#include "engine/listed.h"

namespace engine {

// What a camera's picture is cleared to before it draws. Depth clears only the depth buffer.
enum class ClearFlags { Skybox = 1, SolidColor = 2, Depth = 3, Nothing = 4 };

class Camera : public Listed<Camera> {
public:
    // The first active camera on an object with the tag "MainCamera"; nullptr if there is none.
    static Camera* Main();

    bool orthographic = false;
    float fieldOfView = 60;      // from bottom to top, in degrees
    float orthographicSize = 5;  // half the height of what it sees
    float nearClipPlane = 0.3f;
    float farClipPlane = 1000;
    int cullingMask = -1;  // a bit for each layer that it sees
    float depth = 0;       // cameras of higher depth draw over the others
    ClearFlags clearFlags = ClearFlags::Skybox;
    base::Color backgroundColor{0.19f, 0.3f, 0.47f};
    base::Ref<RenderTexture> targetTexture;  // nullptr: the camera draws to the screen

    int PixelWidth() const;
    int PixelHeight() const;
    // Width / height. It is that of the camera's picture unless another one is set.
    float Aspect() const;
    void SetAspect(float aspect) { aspect_ = aspect; }
    void ResetAspect() { aspect_ = 0; }

    // In camera space, the camera looks along -z. A matrix that is set stays until it is reset.
    base::Matrix4 WorldToCamera() const;
    void SetWorldToCamera(const base::Matrix4& matrix) { worldToCamera_ = matrix; }
    void ResetWorldToCamera() { worldToCamera_.reset(); }
    base::Matrix4 Projection() const;
    std::array<base::Plane, 6> FrustumPlanes() const;

    // Screen points are in pixels from the lower left corner, viewport points go from 0 to 1; the z of both is the
    // distance in front of the camera.
    base::Vector3 WorldToViewport(const base::Vector3& world) const;
    base::Vector3 WorldToScreen(const base::Vector3& world) const;
    base::Vector3 ViewportToWorld(const base::Vector3& viewport) const;
    base::Vector3 ScreenToWorld(const base::Vector3& screen) const;
    base::Vector3 ViewportToScreen(const base::Vector3& viewport) const;
    base::Vector3 ScreenToViewport(const base::Vector3& screen) const;
    // The ray starts at the near clip plane. Its direction is zero if the camera can't see anything, as with a field of
    // view of 0.
    base::Ray ScreenRay(const base::Vector3& screen) const;
    base::Ray ViewportRay(const base::Vector3& viewport) const;

private:
    float aspect_ = 0;
    std::optional<base::Matrix4> worldToCamera_;
};

// Interfaces for components that change the picture of the camera on the same object.

// An image effect on the finished picture. Several effects run in the order of the components, each on the result of
// the one before. The last one draws to the camera's target texture or, if the destination is nullptr, to the screen.
class ImagePass {
public:
    virtual ~ImagePass() = default;
    virtual void OnImage(RenderTexture& source, RenderTexture* destination) = 0;
};

// Draws over the finished picture.
class PostRender {
public:
    virtual ~PostRender() = default;
    virtual void OnPostRender() = 0;
};

}  // namespace engine
