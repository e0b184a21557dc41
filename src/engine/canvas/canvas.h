// Canvases show graphics (images and texts) in front of the scene or in it. A canvas draws all graphics that are below
// it in the tree, later siblings over earlier ones.
#pragma once

#include "engine/canvas/canvas_draws.h"
#include "engine/canvas/raycast_filter.h"
#include "engine/canvas/rect_transform.h"
#include "engine/graphics/drawing.h"
#include "engine/listed.h"

namespace engine {

class CanvasGroup;
class CanvasMask;

enum class CanvasPlace {
    Overlay,  // over the finished picture, as large as the screen
    Camera,   // in front of one camera, as large as its picture
    World     // at its own place in the scene, seen by all cameras
};

// A canvas that is below another one in the tree is a part of that one, and its own settings have no effect.
class Canvas : public Listed<Canvas> {
public:
    CanvasPlace place = CanvasPlace::Overlay;
    // With CanvasPlace::Camera, the camera that the canvas stands in front of; without one, it is an overlay. With
    // CanvasPlace::World, the camera through which pointers hit it; the main camera unless it is set.
    base::Ref<Camera> worldCamera;
    float planeDistance = 100;  // from that camera
    int sortingOrder = 0;       // canvases with a higher one are drawn over the others

    bool IsRoot() const;
    // Pixels for each unit of the canvas. Always 1 for a canvas in the world.
    float ScaleFactor() const { return scaleFactor_; }

    // Brings the layout and the meshes of all canvases up to date. Each frame does this before it draws.
    static void UpdateAll();

    // Makes canvases collect their parts again. To be called when a renderer begins or ceases to draw, and when a group
    // or a mask is switched on or off.
    static void MarkTree();

    // The root canvases by sortingOrder, the lowest first.
    static std::vector<Canvas*> InOrder();
    // The graphics that the canvas had at the last UpdateAll, in the order of drawing.
    std::vector<Graphic*> Graphics() const;
    // The camera through which pointers hit the canvas; nullptr for an overlay, or if there is none.
    Camera* EventCamera() const;

    static constexpr float OVERLAY_DEPTH = 10000;  // how far tilted graphics may reach before and behind an overlay

    static void DrawFor(const Camera& camera, DrawList& list);
    static void DrawOverlays(DrawList& list);

protected:
    void OnAttach() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    Camera* CameraBefore() const;
    void Update();
    bool IsOverlay() const { return place != CanvasPlace::World && !CameraBefore(); }
    void Fit();
    void FitTo(const base::Vector2& pixels, const base::Vector3& center, const base::Quaternion& rotation,
               float unitsPerPixel);
    void Collect(const SceneObject& object, size_t setting);
    void Set();
    std::optional<ClipArea> Within(const CanvasMask& mask, const ClipArea* outer) const;
    void Draw(DrawList& list, int cullingMask);

    float scaleFactor_ = 1;
    struct Fitted {
        base::Vector3 center;
        base::Quaternion rotation;
        float scale;
        uint32_t version;  // Transform::Version after FitTo(); a different one means that the canvas was moved since
        bool operator==(const Fitted&) const = default;
    };
    std::optional<Fitted> fitted_;
    // What a group or a mask, together with those around it, does to everything below it.
    struct Setting {
        size_t above;
        base::Ref<const CanvasGroup> group;
        base::Ref<const CanvasMask> mask;
        float alpha;
        std::optional<ClipArea> clipArea;
        const ClipArea* clip;  // clipArea or that of a setting above; nullptr: not clipped
    };
    uint64_t treeVersion_ = 0;              // World::treeVersion when the parts and settings were collected
    std::vector<CanvasDraws::Part> parts_;  // in the order of drawing
    std::vector<Setting> settings_;         // the outer ones first
    CanvasDraws draws_;
};

// Scales the canvas on the same object so that a layout made for the reference resolution always fits into the picture.
// It has no effect on a canvas in the world.
class CanvasScaler : public Component {
public:
    base::Vector2 referenceResolution{1280, 720};

    float ScaleFor(const base::Vector2& pixels) const;
};

// Applies to everything on its object and below it in the tree.
class CanvasGroup : public Component, public RaycastFilter {
public:
    float alpha = 1;
    bool interactable = true;    // whether controls react
    bool blocksRaycasts = true;  // whether pointers hit what is in it, or go through to what is behind

    bool AllowsHit(const base::Ray&) const override { return blocksRaycasts; }
    static bool AllowsInteraction(const SceneObject& object);  // false if a group on it or above it forbids it

protected:
    void OnEnable() override { Canvas::MarkTree(); }
    void OnDisable() override { Canvas::MarkTree(); }
};

}  // namespace engine
