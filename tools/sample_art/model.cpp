/*
 * Builds painted meshes out of simple solids and writes them as binary glTF, with skeleton and
 * movements if there are any. Lathe() makes a solid, Model::Add() places it, colours it and ties
 * it to bones inside one common mesh, and Model::Write() hands the result to File, which collects
 * all data in one buffer. Bones must be set before parts are added, parents before children,
 * because names and parents are resolved to indices on the way. Everything stays in the engine's
 * left-handed space until it is written; only there are positions, turns and triangles mirrored.
 */
#include "model.h"

#include <tiny_gltf.h>
#include <filesystem>

#include <glm/gtc/color_space.hpp>
#include <glm/gtc/type_ptr.hpp>

namespace art {

using engine::MeshData;

// Turns a profile of (radius, height) points around the vertical axis. The order of the points
// decides which side is outside: going up faces outwards, going away from the axis faces down,
// going towards it faces up. Each stretch gets two rings of its own, so 2 points and 8 segments
// make 18 vertices and 16 triangles.
MeshData Lathe(const std::vector<Vector2>& profile, int segments) {
    MeshData solid;
    auto ring = [&](const Vector2& at, const Vector2& slope) {
        // The last vertex repeats the first, so the triangles can always use side + 1 without
        // wrapping around.
        for (int i = 0; i <= segments; ++i) {
            const Vector3 outwards = FromEuler(0, -360.0f * float(i) / float(segments), 0) * FORWARD;
            solid.vertices.push_back(outwards * at.x + UP * at.y);
            // The slope turned by a right angle within the profile's plane. A vertical stretch (0,
            // 1) gives a normal straight outwards.
            solid.normals.push_back(Normalized(outwards * slope.y - UP * slope.x));
        }
    };
    const uint32_t row = uint32_t(segments) + 1;
    for (size_t i = 0; i + 1 < profile.size(); ++i) {
        // A doubled point only marks a sharp edge. It has no surface, and its zero length must not
        // reach the division in slopeAt().
        if (profile[i] == profile[i + 1]) continue;
        // Normals are smooth across the points, except for those that occur twice.
        auto slopeAt = [&](size_t point) {
            Vector2 slope = profile[i + 1] - profile[i];
            slope /= length(slope);
            // The stretch on the other side of the point: the previous one for the start, the next
            // one for the end. For point 0 the subtraction wraps around, but the next line returns
            // before the value is used.
            const size_t other = point == i ? i - 1 : point;
            if (point == 0 || point + 1 == profile.size()) return slope;
            Vector2 next = profile[other + 1] - profile[other];
            // A neighbour without length means a doubled point, so the stretch keeps its own slope
            // and the edge stays sharp. Otherwise the two unit slopes are added: up (0, 1) and
            // inwards (-1, 0) give (-1, 1), a normal halfway between outwards and up.
            return length(next) == 0 ? slope : slope + next / length(next);
        };
        const uint32_t at = uint32_t(solid.vertices.size());
        ring(profile[i], slopeAt(i));
        ring(profile[i + 1], slopeAt(i + 1));
        for (uint32_t side = at; side < at + row - 1; ++side)
            solid.AddTriangles({side, side + row, side + row + 1, side + row + 1, side + 1, side});
    }
    return solid;
}

Color Rgb(uint32_t hex) {
    // The parts stay in sRGB, from 0 to 1: 0x6B becomes 107 / 255 = 0.42. File::AddMesh() makes
    // them linear.
    return {float(hex >> 16 & 255) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255};
}

Matrix4 Place(const Vector3& position, const Vector3& euler, const Vector3& scale) {
    return TRS(position, FromEuler(euler), scale);
}

int Model::BoneOf(const std::string& name) const {
    for (size_t i = 0; i < bones.size(); ++i)
        if (bones[i].name == name) return int(i);
    // Parts without a joint have an empty bone name and go to the first bone, even in a model that
    // has none. The loop comes first, so a bone whose name really is empty is still found.
    if (name.empty()) return 0;
    throw std::invalid_argument("There is no bone " + name);
}

void Model::Add(MeshData solid, const Matrix4& place, const Color& color, const Joint& joint) {
    // Taken before vertices are added: the indices of the new part count from 0 and are shifted by
    // this number. Bone indices are kept in 8 bits, which limits a skeleton to 256 bones.
    const uint32_t first = uint32_t(mesh_.vertices.size());
    const uint8_t bone = uint8_t(BoneOf(joint.bone));
    const uint8_t other = joint.other.empty() ? bone : uint8_t(BoneOf(joint.other));
    for (size_t i = 0; i < solid.vertices.size(); ++i) {
        const Vector3 vertex = TransformPoint(place, solid.vertices[i]);
        mesh_.vertices.push_back(vertex);
        // The inverse transpose keeps normals at right angles to the surface when the scale is
        // uneven, as in a flattened body. The 0 as fourth component leaves out the position.
        mesh_.normals.push_back(
            Normalized(Vector3(glm::inverse(glm::transpose(place)) * Vector4(solid.normals[i], 0))));
        mesh_.colors.push_back(ToColor32(color));
        // The height is measured after placing, so a joint's limits are heights in the model, not
        // in the part. With limits of 0.8 and 1.2, a vertex at 0.9 gets 0.25 of the second bone
        // and 0.75 of the first. Without a second bone the first has all the weight.
        const float change = joint.other.empty() ? 0 : Clamp01(InverseLerp(joint.from, joint.to, vertex.y));
        mesh_.bones.push_back({bone, other, 0, 0});
        mesh_.boneWeights.push_back({1 - change, change, 0, 0});
    }
    if (mesh_.subMeshes.empty()) mesh_.subMeshes.emplace_back();
    for (auto& part : solid.subMeshes)
        for (uint32_t index : part.indices) mesh_.subMeshes[0].indices.push_back(index + first);
}

namespace {

// glTF is right-handed, the engine left-handed.
Vector3 Mirrored(const Vector3& vector) {
    return {-vector.x, vector.y, vector.z};
}
Vector4 Turn(const Vector3& euler) {
    const Quaternion turn = FromEuler(euler);
    // Mirroring along x keeps the x part of a turn and reverses the y and z parts. This must match
    // Mirrored(), or limbs would turn the wrong way.
    return {turn.x, -turn.y, -turn.z, turn.w};
}

class File {
public:
    File() {
        file_.asset.version = "2.0";
        file_.asset.generator = "sample_art";
        file_.buffers.emplace_back();
        file_.scenes.emplace_back();
        file_.defaultScene = 0;
    }

    // Appends the values to the common buffer and returns the index of their accessor, which the
    // rest of the file refers to. The component type and type must describe T, as nothing compares
    // them. Lists of floats or Vector3 must not be empty, because their smallest and largest
    // values are read.
    template <class T>
    int Add(const std::vector<T>& values, int componentType, int type, int target = 0, bool normalized = false) {
        auto& bytes = file_.buffers[0].data;
        // Rounds the size up to a multiple of 4, as glTF wants data aligned: 6 bytes become (6 +
        // 3) & ~3 = 8. An odd number of 16-bit indices would otherwise shift what follows.
        bytes.resize((bytes.size() + 3) & ~size_t(3));
        tinygltf::BufferView view;
        view.buffer = 0;
        view.byteOffset = bytes.size();
        view.byteLength = values.size() * sizeof(T);
        view.target = target;
        const auto* data = reinterpret_cast<const unsigned char*>(values.data());
        bytes.insert(bytes.end(), data, data + view.byteLength);
        tinygltf::Accessor accessor;
        accessor.bufferView = int(file_.bufferViews.size());
        accessor.componentType = componentType;
        accessor.type = type;
        accessor.count = values.size();
        accessor.normalized = normalized;
        if constexpr (std::is_same_v<T, float>) {
            accessor.minValues = {double(*std::min_element(values.begin(), values.end()))};
            accessor.maxValues = {double(*std::max_element(values.begin(), values.end()))};
        }
        if constexpr (std::is_same_v<T, Vector3>) {
            Vector3 low = values[0], high = values[0];
            for (auto& value : values) low = min(low, value), high = max(high, value);
            accessor.minValues = {low.x, low.y, low.z};
            accessor.maxValues = {high.x, high.y, high.z};
        }
        file_.bufferViews.push_back(std::move(view));
        file_.accessors.push_back(std::move(accessor));
        return int(file_.accessors.size()) - 1;
    }

    void AddMesh(const MeshData& mesh) {
        tinygltf::Primitive part;
        part.mode = TINYGLTF_MODE_TRIANGLES;
        std::vector<Vector3> vertices, normals;
        for (auto& vertex : mesh.vertices) vertices.push_back(Mirrored(vertex));
        for (auto& normal : mesh.normals) normals.push_back(Mirrored(normal));
        const int floats = TINYGLTF_COMPONENT_TYPE_FLOAT, vertexData = TINYGLTF_TARGET_ARRAY_BUFFER;
        part.attributes["POSITION"] = Add(vertices, floats, TINYGLTF_TYPE_VEC3, vertexData);
        part.attributes["NORMAL"] = Add(normals, floats, TINYGLTF_TYPE_VEC3, vertexData);
        if (!mesh.uvs.empty()) {
            std::vector<Vector2> uvs;
            // glTF counts v from the top of the image, so it is reversed.
            for (auto& uv : mesh.uvs) uvs.emplace_back(uv.x, 1 - uv.y);
            part.attributes["TEXCOORD_0"] = Add(uvs, floats, TINYGLTF_TYPE_VEC2, vertexData);
        }
        const int bytes = TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE;
        if (!mesh.colors.empty()) {
            std::vector<std::array<uint16_t, 4>> lights;  // vertex colours, which are linear in glTF
            for (Color32 color : mesh.colors) {
                // Linear values need more than 8 bits to keep dark shades apart. Adding 0.5 rounds
                // to the nearest number, as the conversion to an integer cuts off the fraction.
                const Vector4 light = glm::convertSRGBToLinear(Vector4(ToColor(color))) * 65535.0f + 0.5f;
                lights.push_back({uint16_t(light.x), uint16_t(light.y), uint16_t(light.z), uint16_t(light.w)});
            }
            part.attributes["COLOR_0"] =
                Add(lights, TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT, TINYGLTF_TYPE_VEC4, vertexData, true);
        }
        if (!mesh.bones.empty()) {
            part.attributes["JOINTS_0"] = Add(mesh.bones, bytes, TINYGLTF_TYPE_VEC4, vertexData);
            part.attributes["WEIGHTS_0"] = Add(mesh.boneWeights, floats, TINYGLTF_TYPE_VEC4, vertexData);
        }
        // Indices are written with 16 bits, so a mesh has to stay below 65536 vertices. Only the
        // first submesh is used, and it must exist.
        std::vector<uint16_t> indices(mesh.subMeshes[0].indices.begin(), mesh.subMeshes[0].indices.end());
        // Mirroring turns each triangle inside out; swapping two corners, (0, 1, 2) to (0, 2, 1),
        // makes it face outwards again.
        for (size_t i = 2; i < indices.size(); i += 3) std::swap(indices[i - 1], indices[i]);
        part.indices = Add(indices, TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT, TINYGLTF_TYPE_SCALAR,
                           TINYGLTF_TARGET_ELEMENT_ARRAY_BUFFER);
        part.material = 0;
        tinygltf::Material material;
        material.name = "painted";
        material.pbrMetallicRoughness.metallicFactor = 0;  // the default is metal
        file_.materials.push_back(material);
        tinygltf::Mesh made;
        made.name = "body";
        made.primitives.push_back(std::move(part));
        file_.meshes.push_back(std::move(made));
    }

    int AddNode(tinygltf::Node node, int parent) {
        const int index = int(file_.nodes.size());
        // Stored before the parent's children are touched, because growing the list can move the
        // nodes in memory. A negative parent puts the node at the top of the scene.
        file_.nodes.push_back(std::move(node));
        (parent < 0 ? file_.scenes[0].nodes : file_.nodes[size_t(parent)].children).push_back(index);
        return index;
    }

    void AddTrack(tinygltf::Animation& animation, int node, const std::string& target, const std::vector<Key>& keys,
                  const std::function<Vector4(const Vector3&)>& convert) {
        std::vector<float> times;
        std::vector<Vector4> values;
        for (const Key& key : keys) {
            times.push_back(key.time);
            values.push_back(convert(key.value));
        }
        const bool isTurn = target == "rotation";
        // Translations need three components per key, turns four, so this copy drops the fourth.
        std::vector<Vector3> ways(values.begin(), values.end());
        tinygltf::AnimationSampler sampler;
        sampler.input = Add(times, TINYGLTF_COMPONENT_TYPE_FLOAT, TINYGLTF_TYPE_SCALAR);
        sampler.output = isTurn ? Add(values, TINYGLTF_COMPONENT_TYPE_FLOAT, TINYGLTF_TYPE_VEC4)
                                : Add(ways, TINYGLTF_COMPONENT_TYPE_FLOAT, TINYGLTF_TYPE_VEC3);
        tinygltf::AnimationChannel channel;
        channel.sampler = int(animation.samplers.size());
        channel.target_node = node;
        channel.target_path = target;
        animation.samplers.push_back(std::move(sampler));
        animation.channels.push_back(std::move(channel));
    }

    void Write(const std::string& path) {
        if (!tinygltf::TinyGLTF().WriteGltfSceneToFile(&file_, path, true, true, false, true))
            throw std::runtime_error("Can't write " + path);
    }

    tinygltf::Model& operator*() { return file_; }

private:
    tinygltf::Model file_;
};

}  // namespace

void Model::Write(const std::string& path) const {
    File file;
    MeshData mesh = mesh_;
    // Add() stores weights even if there are no bones. Without a skin they would refer to nothing,
    // so they are removed from the copy.
    if (bones.empty()) {
        mesh.bones.clear();
        mesh.boneWeights.clear();
    }
    if (!mesh.vertices.empty()) {
        file.AddMesh(mesh);
        tinygltf::Node body;
        body.name = "body";
        body.mesh = 0;
        // Refers to the skin that is added further down. The body's node comes first, so bone 0 is
        // node 1 in a model with a mesh but node 0 in a clip; skin.joints translates between them.
        body.skin = bones.empty() ? -1 : 0;
        file.AddNode(body, -1);
    }
    if (bones.empty()) return file.Write(path);

    tinygltf::Skin skin;
    std::vector<Matrix4> bindPoses;
    std::vector<Vector3> places;  // relative to the parent
    for (const Bone& bone : bones) {
        const Vector3 parent = bone.parent < 0 ? Vector3() : bones[size_t(bone.parent)].position;
        // ForeL at (-0.29, 1.14, 0.01) below ArmL at (-0.235, 1.4, 0) gives (-0.055, -0.26, 0.01),
        // and mirrored 0.055 for x.
        places.push_back(Mirrored(bone.position - parent));
        tinygltf::Node node;
        node.name = bone.name;
        node.translation = {places.back().x, places.back().y, places.back().z};
        skin.joints.push_back(file.AddNode(node, bone.parent < 0 ? -1 : skin.joints[size_t(bone.parent)]));
        // Bones have no turn at rest, so moving back by the position in the model is the whole
        // inverse of the bind pose.
        bindPoses.push_back(glm::translate(Matrix4(1), -Mirrored(bone.position)));
    }
    skin.inverseBindMatrices = file.Add(bindPoses, TINYGLTF_COMPONENT_TYPE_FLOAT, TINYGLTF_TYPE_MAT4);
    (*file).skins.push_back(skin);

    for (const Movement& movement : movements) {
        tinygltf::Animation animation;
        animation.name = movement.name;
        if (movement.loops) animation.extras = tinygltf::Value({{"loop", tinygltf::Value(true)}});
        for (auto& [bone, keys] : movement.turns)
            file.AddTrack(animation, skin.joints[size_t(BoneOf(bone))], "rotation", keys, &Turn);
        for (auto& [bone, keys] : movement.moves) {
            // A translation track replaces the node's place instead of adding to it, so the
            // resting place is added to each key: hips at 0.95 with an offset of -0.012 are
            // written as 0.938.
            const Vector3 place = places[size_t(BoneOf(bone))];
            file.AddTrack(animation, skin.joints[size_t(BoneOf(bone))], "translation", keys,
                          [&](const Vector3& way) { return Vector4(place + Mirrored(way), 0); });
        }
        (*file).animations.push_back(std::move(animation));
    }
    file.Write(path);
}

void Model::WriteMovements(const std::string& folder) const {
    std::filesystem::create_directories(folder);
    for (const Movement& movement : movements) {
        Model model;
        // A clip holds no mesh but needs all bones, because tracks find their nodes by bone name
        // and moves start from the resting places.
        model.bones = bones;
        model.movements = {movement};
        model.Write(folder + "/" + movement.name + ".clip.glb");
    }
}

void WriteMesh(const MeshData& mesh, const std::string& path) {
    File file;
    file.AddMesh(mesh);
    tinygltf::Node node;
    node.mesh = 0;
    file.AddNode(node, -1);
    file.Write(path);
}

}  // namespace art
