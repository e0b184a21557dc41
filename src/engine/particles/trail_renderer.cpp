/*
 * Keeps the recent world positions of an object and turns them into a ribbon. While the trail
 * emits, OnFollow adds or moves the newest point at the back; in any case it drops expired points
 * at the front and marks the mesh as outdated. MakeMesh then places two vertices at each point and
 * lets their billboard offsets spread them to the width.
 */
#include "engine/particles/trail_renderer.h"

#include "engine/scene_object.h"
#include "engine/time.h"

namespace engine {

using namespace base;

void TrailRenderer::Clear() {
    points_.clear();
    Outdate();
}

void TrailRenderer::OnDisable() {
    ChangingMeshRenderer::OnDisable();
    // Otherwise a trail that is enabled again elsewhere would be joined to its old points.
    Clear();
}

void TrailRenderer::OnFollow() {
    const double now = Time::Now();
    if (isEmitting) {
        const Vector3& place = GetTransform().Position();
        const size_t count = points_.size();
        // The last point moves with the object until it is far enough from the one before it.
        if (count < 2 || distance(points_[count - 2].place, points_[count - 1].place) >= minVertexDistance)
            points_.push_back({place, now});
        else
            points_.back() = {place, now};
    }
    while (!points_.empty() && points_.front().moment + time <= now) points_.pop_front();
    Outdate();
}

MeshData TrailRenderer::MakeMesh() const {
    MeshData data;
    if (points_.size() < 2) return data;
    float whole = 0;
    for (size_t i = 1; i < points_.size(); ++i) whole += distance(points_[i - 1].place, points_[i].place);
    // Points that all share one place leave no length to divide by.
    if (whole == 0) return data;

    float run = 0;
    for (size_t i = 0; i < points_.size(); ++i) {
        const Vector3& place = points_[i].place;
        const Vector3& last = points_[i > 0 ? i - 1 : 0].place;
        const Vector3& next = points_[std::min(i + 1, points_.size() - 1)].place;
        run += distance(last, place);
        // The oldest point comes first but is the trail's end: points at 0, 1 and 4 get the parts
        // 1, 0.75 and 0.
        const float part = 1 - run / whole;
        const Vector3 course = Normalized(next - last);
        for (float side : {-0.5f, 0.5f}) {
            data.vertices.push_back(place);
            // All of the offset shrinks with the width: if only w were 0, x and y would move the vertex in the picture.
            data.billboardOffsets.push_back(Vector4(course, side) * width.Evaluate(part));
            data.uvs.push_back({part, side + 0.5f});
            data.colors.push_back(ToColor32(ColorAt(colors, part)));
        }
        // Point i owns the vertices 2i and 2i + 1, so point 1 adds the triangles 0, 1, 3 and 3, 2,
        // 0.
        if (const auto at = uint32_t(2 * i); i > 0) data.AddTriangles({at - 2, at - 1, at + 1, at + 1, at, at - 2});
    }
    return data;
}

DESCRIBE(TrailRenderer, "TrailRenderer") {
    type.base<Renderer>();
    MEMBERS(time, width, colors, minVertexDistance);
    type.field("emitting", &TrailRenderer::isEmitting);
    MEMBERS(Clear);
}

}  // namespace engine
