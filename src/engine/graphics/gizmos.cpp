/*
 * Turns helper lines into one mesh of line segments that is drawn once per frame. The shapes all
 * break down into calls of Gizmos::Line, which adds to the Lines service of the current engine. In
 * the engine's Layout step, Lines passes what has gathered to Graphics::DrawMesh and starts again
 * empty.
 */
#include "engine/graphics/gizmos.h"

#include "engine/device.h"
#include "engine/graphics/drawing.h"

namespace engine {

using base::Color, base::Vector3;

namespace {

// Collects the gizmos' lines and draws them once per frame, as one mesh.
class Lines {
public:
    explicit Lines(Engine& engine) {
        engine.AddStep(Engine::Stage::Layout, [this] { Draw(); });
    }
    void Add(const Vector3& from, const Vector3& to, const Color& color) {
        for (const Vector3& end : {from, to}) {
            // Taken before the vertex is added, so it is that vertex's index. Lines share no
            // vertices: the first uses 0 and 1, the second 2 and 3.
            indices_.push_back(uint32_t(lines_.vertices.size()));
            lines_.vertices.push_back(end);
            lines_.colors.push_back(base::ToColor32(color));
        }
    }

private:
    void Draw() {
        if (indices_.empty()) return;
        if (!mesh_) {
            mesh_ = &Asset::Make<Mesh>();
            material_ = &Asset::Make<Material>(*Shader::Find("Unlit Transparent"));
        }
        // The indices must move into the mesh data before the data is given away below. Both
        // exchanges leave empty containers, so no line lasts into the next frame.
        lines_.subMeshes = {{Topology::Lines, std::exchange(indices_, {})}};
        mesh_->Set(std::exchange(lines_, {}));
        Graphics::DrawMesh({.mesh = mesh_, .material = material_, .castsShadows = false, .receivesShadows = false});
    }

    MeshData lines_;
    std::vector<uint32_t> indices_;
    base::Ref<Mesh> mesh_;
    base::Ref<Material> material_;
};

}  // namespace

void Gizmos::Line(const Vector3& from, const Vector3& to, const Color& color) {
    if (!Device::Get().isPlaying) Current().Service<Lines>().Add(from, to, color);
}

void Gizmos::Outline(const Vector3& center, std::span<const Vector3> corners, const Color& color, float scale) {
    // The remainder closes the outline: with 4 corners, the last line runs from 3 to 0.
    for (size_t i = 0; i < corners.size(); ++i)
        Line(center + corners[i] * scale, center + corners[(i + 1) % corners.size()] * scale, color);
}

void Gizmos::WireBox(const base::Bounds& box, const Color& color) {
    for (int axis = 0; axis < 3; ++axis)
        for (float side : {-1.0f, 1.0f})
            for (float otherSide : {-1.0f, 1.0f}) {
                // Each axis has four parallel edges, 12 in all. For axis 0 with sides -1 and 1,
                // the edge runs from (-1, -1, 1) to (1, -1, 1), scaled by the extents.
                Vector3 end(1);
                end[(axis + 1) % 3] = side;
                end[(axis + 2) % 3] = otherSide;
                Vector3 start = end;
                start[axis] = -1;
                Line(box.center + start * box.extents, box.center + end * box.extents, color);
            }
}

void Gizmos::WireSphere(const Vector3& center, float radius, const Color& color) {
    constexpr int CORNERS = 24;
    for (int axis = 0; axis < 3; ++axis) {
        std::array<Vector3, CORNERS> circle{};
        for (int i = 0; i < CORNERS; ++i) {
            const float angle = glm::radians(360.0f * float(i) / CORNERS);
            // The coordinate along the axis stays 0, which gives a unit circle across it with a
            // corner every 15 degrees. Outline scales it by the radius.
            circle[size_t(i)][(axis + 1) % 3] = std::cos(angle);
            circle[size_t(i)][(axis + 2) % 3] = std::sin(angle);
        }
        Outline(center, circle, color, radius);
    }
}

}  // namespace engine
