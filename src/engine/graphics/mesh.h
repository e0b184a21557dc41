// Surfaces: corners, and the triangles or lines between them.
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
    // The bones that each vertex follows, and how much.
    std::vector<std::array<uint8_t, 4>> bones;
    std::vector<base::Vector4> boneWeights;
    // How far each vertex is moved once a camera looks at it: with a w of 0, by x to the right and y up in its picture;
    // otherwise by w to the side of a course along xyz. So flat things face everybody.
    std::vector<base::Vector4> reaches;
    std::vector<SubMesh> subMeshes;
    std::vector<base::Matrix4> bindPoses;  // from the mesh as it was made to each bone

    void AddTriangles(std::initializer_list<uint32_t> indices, size_t subMesh = 0);
};

class Mesh : public Asset {
public:
    Mesh() = default;
    explicit Mesh(MeshData data) { Set(std::move(data)); }

    // Fails, and leaves the mesh as it was, when an index leads nowhere or a list is too short.
    void Set(MeshData data);
    const MeshData& Data() const { return data_; }
    int SubMeshCount() const { return subMeshCount_; }

    const base::Bounds& Bounds() const { return bounds_; }

    static constexpr size_t MOST_BONES = 256;
    const std::vector<base::Matrix4>& BindPoses() const { return bindPoses_; }
    float BoneReach() const { return boneReach_; }  // how far from its bone the farthest vertex is

    // The data is needed for drawing only: it is dropped as soon as the graphics device has a copy.
    void DropAfterUpload() { kept_ = false; }
    void Uploaded() const;

    uint32_t Version() const { return version_; }  // grows with every change

private:
    mutable MeshData data_;
    base::Bounds bounds_;
    int subMeshCount_ = 0;
    std::vector<base::Matrix4> bindPoses_;
    float boneReach_ = 0;
    bool kept_ = true;
    uint32_t version_ = 0;
};

// Unit-sized, around the origin, with normals and texture coordinates.
MeshData MakeQuad();   // in the x-y plane, seen from -z
MeshData MakePlane();  // in the x-z plane, seen from above
MeshData MakeBox();
MeshData MakeSphere(int segments = 24);
// Upright, with a top as wide as given: 1 for a cylinder, 0 for a cone.
MeshData MakeColumn(float top = 1, int segments = 24);

}  // namespace engine
