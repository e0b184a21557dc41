/*
 * Checks and stores the data of meshes, derives what drawing needs from it, and builds simple
 * shapes. Mesh::Set is the one way in: it validates first, then computes bounds and reaches, and
 * raises the version by which the graphics device's copy sees that it is out of date. Derived
 * values are held apart from the vertex data, because Uploaded may drop that data. The shape
 * builders only return MeshData, which still has to go through Set.
 */
#include "engine/graphics/mesh.h"

#include "base/describe.h"

namespace engine {

using namespace base;

void MeshData::AddTriangles(std::initializer_list<uint32_t> indices, size_t subMesh) {
    // Sub-meshes skipped on the way are made empty: with none so far, adding to number 2 makes
    // three.
    if (subMeshes.size() <= subMesh) subMeshes.resize(subMesh + 1);
    auto& all = subMeshes[subMesh].indices;
    all.insert(all.end(), indices);
}

// Returns what is wrong, or an empty string if the data can be used. It changes nothing, so Set
// can refuse data and keep the old mesh.
static std::string FaultOf(const MeshData& data) {
    size_t count = data.vertices.size();
    auto fits = [&](const auto& list) { return list.empty() || list.size() == count; };
    if (!fits(data.normals) || !fits(data.uvs) || !fits(data.colors) || !fits(data.billboardOffsets))
        return "its normals, texture coordinates, colours or billboard offsets don't number as many as its " +
               std::to_string(count) + " vertices";
    if (!fits(data.bones) || data.bones.size() != data.boneWeights.size()) return "its bones don't fit its vertices";
    if (data.bindPoses.size() > Mesh::MOST_BONES)
        return "it has " + std::to_string(data.bindPoses.size()) + " bones, of " + std::to_string(Mesh::MOST_BONES) +
               " at most";
    // Without bind poses, bone 0 is still allowed, hence the minimum of 1.
    for (auto& bones : data.bones)
        for (uint8_t bone : bones)
            if (bone >= std::max<size_t>(data.bindPoses.size(), 1)) return "a vertex follows a bone that isn't there";
    for (const SubMesh& part : data.subMeshes) {
        if (part.indices.size() % (part.topology == Topology::Lines ? 2 : 3)) return "its last face is not complete";
        for (uint32_t index : part.indices)
            if (index >= count)
                return "index " + std::to_string(index) + " leads past its " + std::to_string(count) + " vertices";
    }
    return "";
}

// A bind pose takes a vertex into the space of its bone, where its length is its distance from
// that bone. Weights up to 0.3 are ignored, so that a faint influence of a distant bone doesn't
// inflate the reach. Without bones the result is 0.
static float ReachOf(const MeshData& data) {
    float reach = 0;
    for (size_t i = 0; i < data.bones.size() && !data.bindPoses.empty(); ++i)
        for (int j = 0; j < 4; ++j)
            if (data.boneWeights[i][j] > 0.3f)
                reach = std::max(reach, length(TransformPoint(data.bindPoses[data.bones[i][j]], data.vertices[i])));
    return reach;
}

void Mesh::Set(MeshData data) {
    if (std::string fault = FaultOf(data); !fault.empty()) throw std::invalid_argument("Mesh " + Name() + ": " + fault);
    // Needs the vertices and bind poses together, so it comes before both are moved away.
    boneReach_ = ReachOf(data);
    data_ = std::move(data);
    subMeshCount_ = int(data_.subMeshes.size());
    // Moved out of the data so that they outlive Uploaded. From here on they are found in
    // BindPoses(), and those in Data() are empty.
    bindPoses_ = std::move(data_.bindPoses);
    bounds_ = {};
    if (!data_.vertices.empty()) {
        Vector3 low = data_.vertices[0], high = low;
        for (const Vector3& vertex : data_.vertices) {
            low = min(low, vertex);
            high = max(high, vertex);
        }
        bounds_ = Bounds::FromMinMax(low, high);
    }
    billboardReach_ = 0;
    // An offset of (3, 4, 0, 0) reaches 5. With w = -2 the reach is 2, because xyz is then only a
    // direction.
    for (const Vector4& each : data_.billboardOffsets)
        billboardReach_ = std::max(billboardReach_, each.w == 0 ? length(each) : std::abs(each.w));
    ++version_;
}

Bounds Mesh::WorldBounds(const Matrix4& matrix) const {
    base::Bounds bounds = bounds_.Transformed(matrix);
    // Added after the transformation, because the offsets are in units of the world and the matrix
    // doesn't scale them. It goes to every axis, since the direction of an offset depends on the
    // camera.
    bounds.extents += billboardReach_;
    return bounds;
}

void Mesh::Uploaded() const {
    if (!kept_) data_ = {};
}

MeshData MakeQuad() {
    MeshData quad;
    quad.vertices = {{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}};
    quad.normals.assign(4, -FORWARD);
    quad.uvs = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    quad.AddTriangles({0, 1, 2, 2, 3, 0});
    return quad;
}

// Moves the quad first and turns it afterwards, so the offset is turned along with it. Vertices
// aren't shared between faces, which gives each face its own flat normals.
static void AddFace(MeshData& mesh, const Quaternion& turn, const Vector3& offset) {
    MeshData quad = MakeQuad();
    uint32_t first = uint32_t(mesh.vertices.size());
    for (int i = 0; i < 4; ++i) {
        mesh.vertices.push_back(turn * (quad.vertices[i] + offset));
        mesh.normals.push_back(turn * quad.normals[i]);
        mesh.uvs.push_back(quad.uvs[i]);
    }
    mesh.AddTriangles({first, first + 1, first + 2, first + 2, first + 3, first});
}

MeshData MakePlane() {
    MeshData plane;
    AddFace(plane, FromEuler(90, 0, 0), {});
    return plane;
}

MeshData MakeBox() {
    MeshData box;
    // Each quad is pushed out by half a unit along its normal, then turned to one of the six
    // sides: 24 vertices and 36 indices in all.
    for (const Vector3& turn : {Vector3{0, 0, 0}, {0, 90, 0}, {0, 180, 0}, {0, 270, 0}, {90, 0, 0}, {-90, 0, 0}})
        AddFace(box, FromEuler(turn), {0, 0, -0.5f});
    return box;
}

MeshData MakeSphere(int segments) {
    MeshData sphere;
    int rings = std::max(segments / 2, 2);
    for (int ring = 0; ring <= rings; ++ring)
        for (int i = 0; i <= segments; ++i) {
            float u = float(i) / segments, v = float(ring) / rings;
            Vector3 normal = FromEuler(90 - v * 180, -u * 360, 0) * FORWARD;
            sphere.vertices.push_back(normal * 0.5f);
            sphere.normals.push_back(normal);
            sphere.uvs.push_back({u, v});
        }
    uint32_t row = segments + 1;
    for (uint32_t ring = 0; ring < uint32_t(rings); ++ring)
        for (uint32_t i = 0; i < uint32_t(segments); ++i) {
            uint32_t at = ring * row + i;
            // At the poles a whole row lies on one point, so one of the two triangles there has no
            // area.
            sphere.AddTriangles({at, at + row, at + row + 1, at + row + 1, at + 1, at});
        }
    return sphere;
}

MeshData MakeColumn(float top, int segments) {
    MeshData column;
    auto add = [&](const Vector3& vertex, const Vector3& normal, const Vector2& uv) {
        column.vertices.push_back(vertex);
        column.normals.push_back(normal);
        column.uvs.push_back(uv);
        return uint32_t(column.vertices.size() - 1);
    };
    for (int i = 0; i < segments; ++i) {
        auto edge = [&](float turn) { return FromEuler(0, -360 * turn / float(segments), 0) * FORWARD; };
        // Tilts the normals to fit the slope. The radius shrinks by (1 - top) / 2 over a height of
        // 1, so a cone's normals rise by 0.5 for each 1 outwards, and a cylinder's not at all.
        Vector3 from = edge(float(i)), to = edge(float(i + 1)), rise = UP * ((1 - top) / 2);
        float u = float(i) / float(segments), next = float(i + 1) / float(segments);
        // The next three calls must follow in this order, because the triangles count on from this
        // index: up at `from`, across to `to`, and down.
        uint32_t side = add(from * 0.5f - UP * 0.5f, Normalized(from + rise), {u, 0});
        add(from * (0.5f * top) + UP * 0.5f, Normalized(from + rise), {u, 1});
        add(to * (0.5f * top) + UP * 0.5f, Normalized(to + rise), {next, 1});
        add(to * 0.5f - UP * 0.5f, Normalized(to + rise), {next, 0});
        column.AddTriangles({side, side + 1, side + 2, side + 2, side + 3, side});
        for (float end : {-1.0f, 1.0f}) {
            float radius = end < 0 ? 0.5f : 0.5f * top;
            // The tip of a cone has no end face.
            if (radius == 0) continue;
            auto corner = [&](const Vector3& at) {
                return add(at * radius + UP * (end / 2), UP * end, Vector2(at.x, at.z) * radius + 0.5f);
            };
            uint32_t middle = corner({}), a = corner(from), b = corner(to);
            // The two ends are seen from opposite sides, so the order is swapped to keep both
            // clockwise from outside.
            column.AddTriangles({middle, end < 0 ? a : b, end < 0 ? b : a});
        }
    }
    return column;
}

DESCRIBE(Mesh, "Mesh") {
    type.base<Asset>();
    // Becomes 0 once the data has been dropped after the upload; the count of sub-meshes stays.
    type.property("vertexCount", [](const Mesh& mesh) { return int(mesh.Data().vertices.size()); });
    type.property("subMeshCount", &Mesh::SubMeshCount);
}

}  // namespace engine
