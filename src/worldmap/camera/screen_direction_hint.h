// An arrow at the edge of the screen that shows where a cell of the map lies while it is out of sight.
#pragma once

#include "engine/canvas/text.h"
#include "engine/graphics/camera.h"

// All places are those of the interface's objects in the world, without their depth.
class ScreenDirectionHint final : public engine::Component {
public:
    using Vector2 = base::Vector2;
    using Vector3 = base::Vector3;
    using RectTransform = engine::RectTransform;
    static constexpr float DISTANCE_RATE = 0.8660254f;  // from one cell to the next

    base::Ref<RectTransform> uiHintParentPanel;  // the arrow moves along its edges
    base::Ref<RectTransform> mover;              // the arrow with its text
    base::Ref<RectTransform> rotater;            // the part that turns; it points up at first
    base::Ref<engine::Text> distanceText;        // in cells
    int hostPointIndex = -1;                     // the cell, packed; -1 for none

    // Rectangles that the arrow stays clear of, for all hints.
    static std::vector<base::Ref<RectTransform>>& Borders();
    static void AddBorder(RectTransform* border);
    static void RemoveBorder(RectTransform* border);

    static engine::Camera* WorldCamera();
    bool IsReady() const;  // there is a cell to point to, and a camera over the map
    void Update();         // every frame

    // Where the line from a to b first meets the edges; false, and zero, when it doesn't.
    static bool TryGetRectIntersect(Vector2& value, const Vector2& a, const Vector2& b, const Vector2& rectMin,
                                    const Vector2& rectMax);
    // Where the lines from a to b and from c to d cross. Touching with an end is not enough.
    static bool TryGetLineIntersect(Vector2& value, const Vector2& a, const Vector2& b, const Vector2& c,
                                    const Vector2& d);

protected:
    void OnEnable() override { Show(false); }
    void OnUpdate() override { Update(); }
    void OnDisable() override { Show(false); }

private:
    void Show(bool visible);
    Vector2 GetTargetUIPosition(const Vector3& worldPosition) const;
    std::optional<Vector2> FindEdge(const Vector3& worldPosition) const;
};

// Makes its rectangle one of the borders.
class ScreenDirectionBorder final : public engine::Component {
public:
    bool isAdded = false;

protected:
    void OnEnable() override;
    void OnDisable() override;
};
