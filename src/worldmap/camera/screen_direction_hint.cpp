/*
 * Shows an arrow at the edge of a panel that points to a map cell out of view, with the distance
 * to it. Each Update projects the cell onto the panel and follows the line from the panel's
 * position to that point. The arrow goes where the line first meets the panel's edge or a
 * registered border, and is hidden if the line doesn't reach the panel's edge. Borders enter and
 * leave one shared list as their components are enabled and disabled.
 */
#include "worldmap/camera/screen_direction_hint.h"

#include "engine/scene_object.h"
#include "worldmap/camera/world_map_camera.h"
#include "worldmap/data/utility.h"

using namespace base;
using Client::WorldMapCameraTools;
using engine::RectTransform;

// The list belongs to the current engine and is shared by all hints. Callers get a reference and
// change it in place.
std::vector<Ref<RectTransform>>& ScreenDirectionHint::Borders() {
    struct All {
        std::vector<Ref<RectTransform>> borders;
    };
    return engine::Current().Service<All>().borders;
}

void ScreenDirectionHint::AddBorder(RectTransform* border) {
    if (!border) return;
    auto& borders = Borders();
    // A border is listed at most once; a repeated call only logs a warning.
    if (std::find(borders.begin(), borders.end(), border) != borders.end())
        return log::Warning("重复添加！border已存在！ bordername = " + border->Name());
    borders.push_back(border);
}

void ScreenDirectionHint::RemoveBorder(RectTransform* border) {
    std::erase(Borders(), border);
}

engine::Camera* ScreenDirectionHint::WorldCamera() {
    auto camera = WorldMapCameraTools::GetInstance();
    return camera ? camera->GetCamera() : nullptr;
}

void ScreenDirectionHint::Show(bool visible) {
    if (mover) mover->GetObject().SetActive(visible);
}

bool ScreenDirectionHint::IsReady() const {
    const auto camera = WorldMapCameraTools::GetInstance();
    // An index of -1 means that there is no cell to point to. Update relies on this check, because
    // GetTargetUIPosition uses the camera without testing it.
    return hostPointIndex != -1 && camera && camera->IsInited() && camera->GetCamera();
}

void ScreenDirectionHint::Update() {
    // FindEdge and GetTargetUIPosition dereference the mover and the panel, so both must exist
    // from here on. The rotater and the text are optional.
    if (!IsReady() || !mover || !uiHintParentPanel) return Show(false);
    const Vector3 cell = Worldmap::Utility::GetCellPosition(Point(hostPointIndex));
    const auto edge = FindEdge(cell);
    Show(edge.has_value());
    if (!edge) return;

    // Only x and y come from the edge; the arrow keeps its depth.
    mover->SetPosition({*edge, mover->Position().z});
    const Vector2 way = *edge - Vector2(uiHintParentPanel->Position());
    // atan2 measures from the right, while the arrow points up when unrotated, hence the 90
    // degrees: a way of (0, 5) gives 0, and (5, 0) gives -90.
    if (rotater) rotater->SetEuler({0, 0, glm::degrees(std::atan2(way.y, way.x)) - 90});
    Vector3 seen(0);
    // Fills in only x and z; y stays 0.
    WorldMapCameraTools::GetInstance()->GetCameraLogicPos(seen.x, seen.z);
    if (distanceText) distanceText->SetText(std::to_string(RoundToInt(distance(cell, seen) / DISTANCE_RATE)));
}

namespace {

struct Corners {
    Vector2 min, max;

    // In world space; ignores rotation.
    explicit Corners(const RectTransform& rect) {
        const Rect local = rect.GetRect();
        const Vector2 position(rect.Position()), scale(rect.Scale());
        // With position 100, scale 2 and a local range of -10 to 10, the corners lie at 80 and
        // 120.
        min = position + local.Position() * scale;
        max = position + Vector2(local.Right(), local.Top()) * scale;
    }
    bool IsFlat() const { return Approximately(min.x, max.x) || Approximately(min.y, max.y); }
};

}  // namespace

// A point behind the camera is moved in front of it, so that it appears on the side on which it lies.
Vector2 ScreenDirectionHint::GetTargetUIPosition(const Vector3& worldPosition) const {
    const engine::Camera& camera = *WorldCamera();
    const engine::Transform& eye = camera.GetTransform();
    Vector3 seen = eye.InverseTransformPoint(worldPosition);
    // A depth of -4 becomes 5 and 0 becomes 1, so the result is at least 1 for the points moved. x
    // and y stay as they are, which keeps the side.
    if (seen.z <= 0) seen.z = 1 - seen.z;
    const Vector2 viewport(camera.WorldToViewport(eye.TransformPoint(seen)));
    const Corners panel(*uiHintParentPanel);
    // The viewport's range of 0 to 1 is stretched over the panel without clamping. On a panel from
    // 0 to 200, a viewport x of 1.5 gives 300; lying outside is what makes the line cross the
    // edge.
    return panel.min + (panel.max - panel.min) * viewport;
}

std::optional<Vector2> ScreenDirectionHint::FindEdge(const Vector3& worldPosition) const {
    const Vector2 from(uiHintParentPanel->Position());
    const Vector2 to = GetTargetUIPosition(worldPosition);
    // The line would have no direction.
    if (distance(from, to) < 0.00001f) return std::nullopt;

    // The whole arrow stays within the panel, and clear of the borders.
    const Corners panel(*uiHintParentPanel), arrow(*mover);
    const Vector2 place(mover->Position());
    // Offsets from the arrow's position to its corners. For an arrow reaching 20 to each side they
    // are -20 and 20: a panel from 0 to 200 shrinks to 20 to 180, and a border from 50 to 80 grows
    // to 30 to 100. The arrow can then be treated as a point.
    const Vector2 below = arrow.min - place, above = arrow.max - place;
    Vector2 edge;
    // A target within the shrunken panel gives no crossing, so the hint is hidden whatever the
    // borders are.
    if (!TryGetRectIntersect(edge, from, to, panel.min - below, panel.max - above)) return std::nullopt;
    for (const auto& border : Borders()) {
        if (!border) {
            log::Warning("borders is null");
            continue;
        }
        const Corners corners(*border);
        Vector2 crossing;
        // Inactive borders and those without area don't block. Of the rest, the crossing nearest
        // to the start wins, so the arrow stops at the first obstacle.
        if (border->GetObject().IsActiveInTree() && !corners.IsFlat() &&
            TryGetRectIntersect(crossing, from, to, corners.min - above, corners.max - below) &&
            distance(from, crossing) < distance(from, edge))
            edge = crossing;
    }
    return edge;
}

bool ScreenDirectionHint::TryGetRectIntersect(Vector2& value, const Vector2& a, const Vector2& b,
                                              const Vector2& rectMin, const Vector2& rectMax) {
    value = {0, 0};
    bool isCrossed = false;
    const Vector2 upperLeft(rectMin.x, rectMax.y), lowerRight(rectMax.x, rectMin.y);
    for (auto [c, d] :
         {std::pair{rectMin, upperLeft}, {lowerRight, rectMax}, {upperLeft, rectMax}, {rectMin, lowerRight}}) {
        Vector2 crossing;
        if (!TryGetLineIntersect(crossing, a, b, c, d)) continue;
        // The first crossing is taken without comparing, since the initial (0, 0) is no real
        // crossing. From outside, the line can cross two sides; the nearer one is where it enters.
        if (!isCrossed || distance(a, crossing) < distance(a, value)) value = crossing;
        isCrossed = true;
    }
    return isCrossed;
}

bool ScreenDirectionHint::TryGetLineIntersect(Vector2& value, const Vector2& a, const Vector2& b, const Vector2& c,
                                              const Vector2& d) {
    value = {0, 0};
    // Twice the signed area of a triangle: the sign says on which side of the line p-q the point r lies.
    auto area = [](const Vector2& p, const Vector2& q, const Vector2& r) {
        return (p.x - r.x) * (q.y - r.y) - (p.y - r.y) * (q.x - r.x);
    };
    const float abc = area(a, b, c), abd = area(a, b, d);
    // Both ends must lie strictly on different sides. Parallel lines and mere touching count as no
    // crossing, and the divisor below can't be 0, as abc and abd have opposite signs.
    if (abc * abd >= 0) return false;
    // The fourth area follows from the other three, which saves a calculation.
    const float cda = area(c, d, a), cdb = cda + abc - abd;
    if (cda * cdb >= 0) return false;
    // For a (0, 0), b (4, 0), c (1, -2) and d (1, 2), abc is -8, abd 8 and cda 4, so the fraction
    // is 4 / 16 and the crossing is (1, 0).
    value = a + (b - a) * (cda / (abd - abc));
    return true;
}

void ScreenDirectionBorder::OnEnable() {
    // The cast gives null if the object's transform is not a RectTransform; AddBorder ignores
    // that.
    ScreenDirectionHint::AddBorder(dynamic_cast<RectTransform*>(&GetTransform()));
    isAdded = true;
}

void ScreenDirectionBorder::OnDisable() {
    ScreenDirectionHint::RemoveBorder(dynamic_cast<RectTransform*>(&GetTransform()));
    isAdded = false;
}

DESCRIBE(ScreenDirectionHint, "ScreenDirectionHint") {
    using Self = ScreenDirectionHint;
    type.base<engine::Component>();
    type.constant("DISTANCE_RATE", Self::DISTANCE_RATE);
    MEMBERS(AddBorder, RemoveBorder, TryGetLineIntersect, TryGetRectIntersect, Update, uiHintParentPanel, mover,
            rotater, distanceText, hostPointIndex);
    PROPERTIES(WorldCamera);
    type.property("WorldCamera", [](const Self&) { return Self::WorldCamera(); });
    type.staticProperty("borders", &Self::Borders,
                        [](std::vector<Ref<RectTransform>> borders) { Self::Borders() = std::move(borders); });
    // Scripts may leave out the output parameter `value`.
    using Point = const Vector2&;
    type.function("TryGetLineIntersect", [](Point a, Point b, Point c, Point d) {
        Vector2 value;
        const bool isCrossed = Self::TryGetLineIntersect(value, a, b, c, d);
        // Scripts get both results; the point is (0, 0) if the lines don't cross.
        return std::pair(isCrossed, value);
    });
    type.function("TryGetRectIntersect", [](Point a, Point b, Point rectMin, Point rectMax) {
        Vector2 value;
        const bool isCrossed = Self::TryGetRectIntersect(value, a, b, rectMin, rectMax);
        return std::pair(isCrossed, value);
    });
}

DESCRIBE(ScreenDirectionBorder, "ScreenDirectionBorder") {
    type.base<engine::Component>();
    MEMBERS(isAdded);
}
