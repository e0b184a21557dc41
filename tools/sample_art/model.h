// Builds models of coloured solids on a skeleton, with movements, and writes them as glTF.
#pragma once

#include "base/color.h"
#include "engine/graphics/mesh.h"

namespace art {

using namespace base;

// A solid of revolution around the y axis. The profile gives radius and height, from the bottom up; a point that occurs
// twice makes a sharp edge.
engine::MeshData Lathe(const std::vector<Vector2>& profile, int segments = 10);
Color Rgb(uint32_t hex);

struct Bone {
    std::string name;
    int parent;
    Vector3 position;  // in the model
};

struct Key {
    float time;
    Vector3 value;  // Euler angles in degrees, or an offset from the bone's position
};

struct Movement {
    std::string name;
    bool loops;
    std::map<std::string, std::vector<Key>> turns;
    std::map<std::string, std::vector<Key>> moves;
};

// Binds a solid to a bone. Between the heights `from` and `to`, the weight shifts to the other bone.
struct Joint {
    std::string bone = {};
    std::string other = {};
    float from = 0, to = 0;
};

class Model {
public:
    std::vector<Bone> bones;
    std::vector<Movement> movements;

    int BoneOf(const std::string& name) const;
    void Add(engine::MeshData solid, const Matrix4& place, const Color& color, const Joint& joint = {});

    void Write(const std::string& path) const;
    void WriteMovements(const std::string& folder) const;  // each in a file of its own

private:
    engine::MeshData mesh_;
};

Matrix4 Place(const Vector3& position, const Vector3& euler = {}, const Vector3& scale = Vector3(1));
void WriteMesh(const engine::MeshData& mesh, const std::string& path);

}  // namespace art
