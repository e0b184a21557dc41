// Flat pictures and texts in front of the scene or in it. What stands below a canvas is drawn in the order of the tree,
// later siblings over earlier ones.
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
    Camera,   // before one camera, as large as its picture
    World     // where it stands, seen by all cameras
};

// One below another canvas is a part of that one.
class Canvas : public Listed<Canvas> {
public:
    CanvasPlace place = CanvasPlace::Overlay;
    base::Ref<Camera> worldCamera;  // the one that it stands before; without it, it is an overlay
    float planeDistance = 100;      // from that camera
    int sortingOrder = 0;           // higher ones are drawn over lower ones

    bool IsRoot() const;
    // How many pixels a unit takes. 1 in the world.
    float ScaleFactor() const { return scaleFactor_; }

    // Sizes, positions and meshes as they are to be drawn. Each frame does this before it draws.
    static void UpdateAll();

    // Something has begun or ceased to be seen, or to count for what stands below it.
    static void MarkTree();

    // The roots in the order of drawing.
    static std::vector<Canvas*> InOrder();
    // Those that were drawn last, in that order.
    std::vector<Graphic*> Graphics() const;
    // Through which the player points at it; none for an overlay.
    Camera* EventCamera() const;

    static constexpr float OVERLAY_DEPTH = 10000;  // for what is turned out of an overlay's plane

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
        uint32_t version;  // of its placement then
        bool operator==(const Fitted&) const = default;
    };
    std::optional<Fitted> fitted_;
    // What groups and masks do to all below them.
    struct Setting {
        size_t above;
        base::Ref<const CanvasGroup> group;
        base::Ref<const CanvasMask> mask;
        float alpha;
        std::optional<ClipArea> clipArea;
        const ClipArea* clip;  // that one, or one above
    };
    uint64_t treeVersion_ = 0;              // that the rest was collected from
    std::vector<CanvasDraws::Part> parts_;  // in the order of drawing
    std::vector<Setting> settings_;         // the outer ones first
    CanvasDraws draws_;
};

// Beside a canvas that fills a picture: makes its units so large that the size for which everything was laid out fits.
class CanvasScaler : public Component {
public:
    base::Vector2 referenceResolution{1280, 720};

    float ScaleFor(const base::Vector2& pixels) const;
};

// Counts for all that stands on its object and below it.
class CanvasGroup : public Component, public RaycastFilter {
public:
    float alpha = 1;
    bool interactable = true;    // whether controls do anything
    bool blocksRaycasts = true;  // whether the pointer meets it, or goes through to what is behind

    bool LetsThrough(const base::Ray&) const override { return blocksRaycasts; }
    static bool AllowsInteraction(const SceneObject& object);  // the groups on it and above it

protected:
    void OnEnable() override { Canvas::MarkTree(); }
    void OnDisable() override { Canvas::MarkTree(); }
};

}  // namespace engine
