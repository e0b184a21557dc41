// Meshes: vertices, and the triangles or lines between them.
#pragma once

#include "base/color.h"
#include "base/geometry.h"
#include "engine/graphics/asset.h"

namespace engine {

enum class Topology { Triangles, Lines };

struct SubMesh {
    Topology topology = Topology::Triangles;
    std::vector<uint32_t> indices;  // three to a triangle, clockwise as seen from its front; two to a line
};

struct MeshData {
    std::vector<base::Vector3> vertices;
    // Each of these is empty or as long as the vertices.
    std::vector<base::Vector3> normals;
    std::vector<base::Vector2> uvs;
    std::vector<base::Color32> colors;
    // Skinning: the bones that each vertex follows, and their weights.
    std::vector<std::array<uint8_t, 4>> bones;
    std::vector<base::Vector4> boneWeights;
    // Billboards: an offset for each vertex, in units of the world. It is added when a camera draws the mesh, so that
    // flat things face every camera. If w is 0, the vertex moves by x to the right and by y up in the camera's picture.
    // Otherwise the vertex lies on a line with the direction xyz, and moves by w to the side of that line.
    std::vector<base::Vector4> billboardOffsets;
    std::vector<SubMesh> subMeshes;
    std::vector<base::Matrix4> bindPoses;  // from the mesh in its original pose to each bone

    void AddTriangles(std::initializer_list<uint32_t> indices, size_t subMesh = 0);
};

class Mesh : public Asset {
public:
    Mesh() = default;
    explicit Mesh(MeshData data) { Set(std::move(data)); }

    // Fails, and leaves the mesh as it was, when an index is out of range or a list has another length than the
    // vertices.
    void Set(MeshData data);
    const MeshData& Data() const { return data_; }
    int SubMeshCount() const { return subMeshCount_; }

    const base::Bounds& Bounds() const { return bounds_; }  // of the vertices, without their billboard offsets
    // Of all that is drawn when the matrix places the mesh in the world.
    base::Bounds WorldBounds(const base::Matrix4& matrix) const;

    static constexpr size_t MOST_BONES = 256;
    const std::vector<base::Matrix4>& BindPoses() const { return bindPoses_; }
    float BoneReach() const { return boneReach_; }  // greatest distance of a vertex from a bone that clearly moves it

    // For meshes whose data is needed for drawing only: it is dropped as soon as the graphics device has a copy.
    void DropAfterUpload() { kept_ = false; }
    void Uploaded() const;

    uint32_t Version() const { return version_; }  // grows with every change

private:
    mutable MeshData data_;
    base::Bounds bounds_;
    float billboardReach_ = 0;  // the longest billboard offset
    int subMeshCount_ = 0;
    std::vector<base::Matrix4> bindPoses_;
    float boneReach_ = 0;
    bool kept_ = true;
    uint32_t version_ = 0;
};

// Simple shapes of size 1 around the origin, with normals and texture coordinates.
MeshData MakeQuad();   // in the x-y plane, seen from -z
MeshData MakePlane();  // in the x-z plane, seen from above
MeshData MakeBox();
MeshData MakeSphere(int segments = 24);
// Upright. `top` is the width of its upper end: 1 for a cylinder, 0 for a cone.
MeshData MakeColumn(float top = 1, int segments = 24);

}  // namespace engine
