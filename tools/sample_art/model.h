// Models in the making: coloured solids on a skeleton, with movements, written as glTF.
#pragma once

#include "base/color.h"
#include "engine/graphics/mesh.h"

namespace art {

using namespace base;

// A solid of revolution around the y axis: from the bottom up, radius and height. Sharp edges where a point stands
// twice.
engine::MeshData Lathe(const std::vector<Vector2>& profile, int segments = 10);
Color Rgb(uint32_t hex);

struct Bone {
    std::string name;
    int parent;
    Vector3 position;  // in the model
};

struct Key {
    float time;
    Vector3 value;  // degrees, or a way from where the bone stands
};

struct Movement {
    std::string name;
    bool loops;
    std::map<std::string, std::vector<Key>> turns;
    std::map<std::string, std::vector<Key>> moves;
};

// The bone on which a solid hangs. Towards the second height it follows the other one.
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
    // Adds a solid, placed in the model.
    void Add(engine::MeshData solid, const Matrix4& place, const Color& color, const Joint& joint = {});

    void Write(const std::string& path) const;
    void WriteMovements(const std::string& folder) const;  // each in a file of its own

private:
    engine::MeshData mesh_;
};

Matrix4 Place(const Vector3& position, const Vector3& euler = {}, const Vector3& scale = Vector3(1));
void WriteMesh(const engine::MeshData& mesh, const std::string& path);

}  // namespace art
