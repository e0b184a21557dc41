// An arrow at the edge of the screen that shows where a cell of the map lies while it is out of sight.
#pragma once

#include "engine/canvas/text.h"
#include "engine/graphics/camera.h"

// A Vector2 is the position of an interface object: x and y in world space.
class ScreenDirectionHint final : public engine::Component {
public:
    using Vector2 = base::Vector2;
    using Vector3 = base::Vector3;
    using RectTransform = engine::RectTransform;
    static constexpr float DISTANCE_RATE = 0.8660254f;  // world units from one cell to the next

    base::Ref<RectTransform> uiHintParentPanel;  // the arrow moves along its edges
    base::Ref<RectTransform> mover;              // the arrow with its text
    base::Ref<RectTransform> rotater;            // the part that turns; points up without a rotation
    base::Ref<engine::Text> distanceText;        // shows the distance in cells
    int hostPointIndex = -1;                     // index of the cell to point to; -1 for none

    // Rectangles that the arrows of all hints stay clear of.
    static std::vector<base::Ref<RectTransform>>& Borders();
    static void AddBorder(RectTransform* border);
    static void RemoveBorder(RectTransform* border);

    static engine::Camera* WorldCamera();
    bool IsReady() const;  // whether there is a cell to point to, and a camera over the map
    void Update();         // every frame

    // Both functions set `value` to the crossing, or return false and set it to zero. This one finds the point where
    // the line from a to b first meets the rectangle's edges.
    static bool TryGetRectIntersect(Vector2& value, const Vector2& a, const Vector2& b, const Vector2& rectMin,
                                    const Vector2& rectMax);
    // Finds the point where the lines from a to b and from c to d cross. Touching with an end is not enough.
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

// While it is enabled, its rectangle is one of ScreenDirectionHint::Borders.
class ScreenDirectionBorder final : public engine::Component {
public:
    bool isAdded = false;

protected:
    void OnEnable() override;
    void OnDisable() override;
};
