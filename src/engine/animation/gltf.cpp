// Models from glTF files: scene templates with their meshes, materials and clips. Single meshes (x.mesh.glb) and single
// clips (x.clip.glb) come from such files as well.
#include <tiny_gltf.h>

#include <glm/gtc/color_space.hpp>
#include <glm/gtc/type_ptr.hpp>

#include "base/text.h"
#include "engine/animation/animation.h"
#include "engine/animation/skinned_mesh_renderer.h"
#include "engine/assets/asset_kind.h"
#include "engine/graphics/texture.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

namespace {

// glTF files are right-handed, so x changes its sign. That reverses the winding of the triangles, which ReadPart sets
// right again.
Vector3 Mirrored(const Vector3& vector) {
    return {-vector.x, vector.y, vector.z};
}
// Mirroring x keeps a turn about the x axis and reverses turns about y and z. Example: a quarter
// turn about y, (0, 0.707, 0, 0.707), becomes (0, -0.707, 0, 0.707).
Vector4 MirroredTurn(const Vector4& xyzw) {
    return {xyzw.x, -xyzw.y, -xyzw.z, xyzw.w};
}
// The mirror is its own inverse, so applying it on both sides carries a transform over into the
// mirrored space. Example: a translation by (2, 3, 4) becomes one by (-2, 3, 4), just as the
// position alone would.
Matrix4 Mirrored(const Matrix4& matrix) {
    const Matrix4 mirror = glm::scale(Matrix4(1), Vector3(-1, 1, 1));
    return mirror * matrix * mirror;
}
// The file stores w last, while the constructor takes it first.
Quaternion TurnOf(const Vector4& xyzw) {
    return glm::normalize(Quaternion(xyzw.w, xyzw.x, xyzw.y, xyzw.z));
}

// Colours are linear in glTF files, but sRGB in images and everywhere else.
Color ColorOf(const Vector4& light) {
    // Only red, green and blue are converted; alpha stays as it is. Example: a linear 0.5 becomes
    // about 0.735.
    return Color(glm::convertLinearToSRGB(light));
}

// A node of the scene with its transform already mirrored. `parent` is an index into Model::nodes,
// `mesh` and `skin` are indices into Model's lists, which keep the order of the file; -1 means
// none.
struct Node {
    std::string name;
    int parent = -1;
    int mesh = -1;
    int skin = -1;
    Vector3 position{0, 0, 0};
    Quaternion rotation{1, 0, 0, 0};
    Vector3 scale{1, 1, 1};
};

// The defaults are what a texture without a sampler gets.
struct TextureData {
    Image image;
    FilterMode filter = FilterMode::Bilinear;
    WrapMode wrap = WrapMode::Repeat;
};

// The defaults matter beyond ReadMaterial: ReadMesh adds an untouched MaterialData for a primitive
// that names no material, which makes it white, lit and untextured.
struct MaterialData {
    std::string name;
    Color color = Color::WHITE;
    int texture = -1;
    Vector2 textureScale{1, 1};
    Vector2 textureOffset{0, 0};
    int uvSet = 0;  // n of TEXCOORD_n; baked textures often have texture coordinates of their own
    std::string shader = "Lit";
    float cutoff = 0;
    bool isDoubleSided = false;
};

// The sub-meshes in `data` and the entries of `materials` both follow the primitives of the mesh,
// one for one.
struct NamedMesh {
    std::string name;
    MeshData data;
    std::vector<int> materials;  // of the sub-meshes, as indices into Model::materials
};

struct ClipData {
    std::string name;
    std::vector<AnimationClip::Track> tracks;
    AnimationWrap wrap;
};

// The content of a file as plain data. Its lists refer to each other by index, and no asset or
// scene object exists yet, so reading doesn't depend on the main thread.
struct Model {
    std::vector<Node> nodes;  // parents first
    std::vector<NamedMesh> meshes;
    // A bone is -1 if its node isn't in the scene. The order is that of the skin's joints, which
    // the vertices and the bind poses count by.
    std::vector<std::vector<int>> skins;  // for each skin, the nodes of its bones
    std::vector<MaterialData> materials;
    std::vector<TextureData> textures;
    std::vector<ClipData> clips;
};

// Parses the file in the constructor and converts it in Read. Its own checks throw a
// std::runtime_error whose text mostly speaks of the file as "it".
class Reader {
public:
    Reader(const std::string& bytes, const std::string& name) : name_(name) {
        tinygltf::TinyGLTF loader;
        loader.SetImageLoader(&KeepImage, nullptr);
        loader.SetFsCallbacks({});  // no access to other files: a model has to be in one file
        std::string error, warning;
        const auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
        constexpr size_t HEADER = 20;  // bytes before the JSON document, whose length stands at byte 12
        uint32_t length = 0;
        // In a file too short for a document, the length stays 0 and the loader has to deal with
        // it. A length that goes past the end is cut by substr to the bytes that are there.
        if (bytes.size() > HEADER) std::memcpy(&length, bytes.data() + 12, sizeof length);
        if (length > 0) CheckJsonNesting(std::string_view(bytes).substr(HEADER, length));
        const bool isRead = loader.LoadBinaryFromMemory(&file_, &error, &warning, data, unsigned(bytes.size()));
        // Checked before isRead, since an unknown extension also leads to misleading errors.
        for (const std::string& extension : file_.extensionsRequired)
            if (!IsKnown(extension)) throw std::runtime_error("it needs " + extension + ", which isn't supported");
        if (!isRead) throw std::runtime_error(error.empty() ? "it is no glTF file" : std::string(Trim(error)));
    }

    // The order of the steps matters. ReadMesh needs the materials to choose texture coordinates,
    // ReadSkin and ReadClip look nodes up in places_, which ReadNode fills, and ReadSkin stores
    // bind poses in meshes that must exist by then. Bones can be dropped only after the last skin,
    // when it is known which meshes have no poses. The result is moved out, so Read can be called
    // only once.
    Model Read() {
        for (const auto& material : file_.materials) ReadMaterial(material);
        // Only nodes below the roots of the chosen scene are read. A file without scenes gives no
        // nodes, but its meshes are still read.
        const std::vector<int> roots = file_.scenes.empty() ? std::vector<int>() : At(file_.scenes, SceneIndex()).nodes;
        places_.assign(file_.nodes.size(), -1);
        for (int root : roots) ReadNode(root, -1, 0);
        for (size_t i = 0; i < file_.meshes.size(); ++i) model_.meshes.push_back(ReadMesh(file_.meshes[i]));
        for (const auto& skin : file_.skins) ReadSkin(skin);
        for (NamedMesh& mesh : model_.meshes)
            if (mesh.data.bindPoses.empty()) mesh.data.bones = {}, mesh.data.boneWeights = {};  // no skin in the scene
        for (const auto& animation : file_.animations) ReadClip(animation);
        return std::move(model_);
    }

private:
    template <class T>
    static const T& At(const std::vector<T>& list, int index) {
        // Also catches -1, with which tinygltf marks a missing reference. Where a reference is
        // optional, the callers test for a negative index first.
        if (index < 0 || size_t(index) >= list.size())
            throw std::runtime_error("it refers to something that isn't there");
        return list[size_t(index)];
    }
    // tinygltf leaves defaultScene at -1 if the file names none; the first scene is used then.
    int SceneIndex() const { return std::max(file_.defaultScene, 0); }

    // Whether the extension is read or can be ignored.
    static bool IsKnown(const std::string& extension) {
        // Of the material extensions, ReadMaterial looks only at the unlit one, and lights aren't
        // read at all. Quantized attributes need no special case, since Number converts integers
        // of these sizes anyway.
        return extension.starts_with("KHR_materials_") || extension == "KHR_lights_punctual" ||
               extension == "KHR_mesh_quantization" || extension == "KHR_texture_transform";
    }

    // Takes the place of tinygltf's decoder and keeps the bytes of the image file as they are. So
    // `image` holds no pixels: ReadTexture has to pass it to DecodeImage.
    static bool KeepImage(tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* bytes,
                          int size, void*) {
        image->image.assign(bytes, bytes + size);
        return true;
    }

    // The values of an accessor, `width` numbers for each element.
    std::vector<float> Numbers(int index, int width) const {
        // An accessor leads to a view and the view to a buffer; a missing link on this way throws
        // in At.
        const auto& accessor = At(file_.accessors, index);
        const auto& view = At(file_.bufferViews, accessor.bufferView);
        const auto& bytes = At(file_.buffers, view.buffer).data;
        const int size = tinygltf::GetComponentSizeInBytes(uint32_t(accessor.componentType));
        const int stride = accessor.ByteStride(view);
        // Elements with more components than asked for are accepted and the rest is skipped: with
        // a width of 3, a VEC4 gives x, y and z. The test of the stride also catches the -1 that
        // tinygltf returns for an invalid one.
        if (tinygltf::GetNumComponentsInType(uint32_t(accessor.type)) < width || size <= 0 || stride < size * width)
            throw std::runtime_error("it has values of another kind than expected");
        // Limiting these three to the size of the buffer first keeps the sums and the product
        // below from overflowing.
        for (uint64_t size : {uint64_t(view.byteOffset), uint64_t(accessor.byteOffset), uint64_t(accessor.count)})
            if (size > bytes.size()) throw std::runtime_error("it is cut");
        const uint64_t start = view.byteOffset + accessor.byteOffset;
        // The last element needs room only for its values, not for a whole stride. Example: 3
        // elements of 12 bytes with a stride of 16 need 2 * 16 + 12 = 44 bytes, not 48. Without
        // elements the test is skipped, since count - 1 would wrap around.
        if (accessor.count && start + (accessor.count - 1) * uint64_t(stride) + uint64_t(size * width) > bytes.size())
            throw std::runtime_error("it is cut");
        std::vector<float> numbers;
        numbers.reserve(accessor.count * size_t(width));
        for (size_t i = 0; i < accessor.count; ++i)
            for (int j = 0; j < width; ++j)
                numbers.push_back(Number(&bytes[start + i * size_t(stride) + size_t(j * size)], accessor));
        return numbers;
    }

    static float Number(const unsigned char* bytes, const tinygltf::Accessor& accessor) {
        // The argument only carries the type to read. The bytes are copied because they may not be
        // aligned for that type. Normalized integers are divided by the largest value of their
        // type: the unsigned byte 255 becomes 1, and 51 becomes 0.2.
        auto as = [&](auto zero) {
            using T = decltype(zero);
            T value;
            std::memcpy(&value, bytes, sizeof value);
            return accessor.normalized ? float(value) / float(std::numeric_limits<T>::max()) : float(value);
        };
        switch (accessor.componentType) {
            case TINYGLTF_COMPONENT_TYPE_BYTE:
                return as(int8_t());
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
                return as(uint8_t());
            case TINYGLTF_COMPONENT_TYPE_SHORT:
                return as(int16_t());
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
                return as(uint16_t());
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT:
                return as(uint32_t());
            default:
                return as(float());
        }
    }

    // Converts an index that Numbers has returned as a float. Above 2^24, floats can't hold every integer.
    static uint32_t Whole(float number) {
        // NaN fails both comparisons and so throws too; converting it to an integer would be
        // undefined.
        if (number >= 0 && number < 1 << 24) return uint32_t(number);
        throw std::runtime_error("it counts with numbers that are no counts");
    }

    template <class T>
    std::vector<T> Vectors(int accessor) const {
        // T::length() is the number of components, and Numbers returns a multiple of it, so the
        // last vector is complete. Example: for a Vector3, number 7 goes to vector 7 / 3 = 2,
        // component 7 % 3 = 1, which is its y.
        const std::vector<float> numbers = Numbers(accessor, T::length());
        std::vector<T> vectors(numbers.size() / size_t(T::length()));
        for (size_t i = 0; i < numbers.size(); ++i) vectors[i / T::length()][int(i % T::length())] = numbers[i];
        return vectors;
    }

    // Reduces a material to one colour, one texture and a shader. The shader's name is put
    // together from a base and a suffix for the alpha mode, such as "Unlit" and " Cutout", so the
    // base has to be settled before the suffix is added.
    void ReadMaterial(const tinygltf::Material& material) {
        MaterialData read{material.name};
        const auto& values = material.pbrMetallicRoughness;
        if (values.baseColorFactor.size() == 4) {
            const auto& color = values.baseColorFactor;
            read.color = ColorOf(Vector4(color[0], color[1], color[2], color[3]));
        }
        const auto& glow = material.emissiveFactor;
        // On a black material only the glow would be seen, so its colour and texture take the
        // place of the base ones, and the shader becomes unlit. A glow of three zeros counts as
        // none; otherwise plain black materials would become unlit as well.
        const bool onlyGlows = read.color == Color::BLACK && glow.size() == 3 && glow != std::vector<double>(3);
        if (onlyGlows) read.color = ColorOf(Vector4(glow[0], glow[1], glow[2], 1));
        ReadTexture(onlyGlows ? material.emissiveTexture : values.baseColorTexture, read);
        if (onlyGlows || material.extensions.count("KHR_materials_unlit")) read.shader = "Unlit";
        if (material.alphaMode == "BLEND") read.shader += " Transparent";
        if (material.alphaMode == "MASK") read.shader += " Cutout";
        read.cutoff = float(material.alphaCutoff);
        read.isDoubleSided = material.doubleSided;
        model_.materials.push_back(std::move(read));
    }

    void ReadTexture(const tinygltf::TextureInfo& info, MaterialData& material) {
        // The material then keeps the texture -1 and the default scale and offset.
        if (info.index < 0) return;
        material.uvSet = info.texCoord;
        // Images are decoded here and not while the file is loaded, because files also contain unused ones, such as
        // normal maps. Tools write a texture for each material; those with the same image and sampler are merged.
        const auto& texture = At(file_.textures, info.index);
        // The index given to a new pair is the place that emplace_back fills below, so nothing may
        // be added to model_.textures in between.
        auto [known, isNew] = textures_.try_emplace({texture.source, texture.sampler}, int(model_.textures.size()));
        material.texture = known->second;
        if (isNew) {
            TextureData& read = model_.textures.emplace_back();
            read.image = DecodeImage(At(file_.images, texture.source).image, name_);
            // A default sampler passes neither of the tests below, so TextureData keeps its own
            // defaults.
            const auto& sampler = texture.sampler < 0 ? tinygltf::Sampler() : At(file_.samplers, texture.sampler);
            if (sampler.magFilter == TINYGLTF_TEXTURE_FILTER_NEAREST) read.filter = FilterMode::Point;
            if (sampler.wrapS == TINYGLTF_TEXTURE_WRAP_CLAMP_TO_EDGE) read.wrap = WrapMode::Clamp;
        }
        auto placement = info.extensions.find("KHR_texture_transform");
        if (placement == info.extensions.end()) return;
        auto pair = [&](const char* key, Vector2 usual) {
            // A key that is missing, or that doesn't hold two values, gives the usual pair.
            const auto& numbers = placement->second.Get(key);
            if (numbers.ArrayLen() != 2) return usual;
            return Vector2(numbers.Get(0).GetNumberAsDouble(), numbers.Get(1).GetNumberAsDouble());
        };
        const Vector2 scale = pair("scale", {1, 1}), offset = pair("offset", {0, 0});
        material.textureScale = scale;
        // In the file, v becomes v * scale + offset. With both v's replaced by 1 - v, the offset
        // turns into 1 - scale - offset. Example: with a scale of 0.5 and an offset of 0.25, the
        // file's v = 0 becomes 0.25, which is 0.75 here; its flipped v is 1, and 1 * 0.5 + 0.25
        // gives 0.75 too.
        material.textureOffset = {offset.x, 1 - scale.y - offset.y};  // v goes up here, but down in glTF
    }

    // Adds the node before its children, which keeps parents first in Model::nodes. `parent` is a
    // place in that list, while `index` counts the nodes of the file.
    void ReadNode(int index, int parent, int depth) {
        const auto& node = At(file_.nodes, index);
        // A node that already has a place was reached before, through a loop or a second parent.
        // The limit on the depth bounds the recursion here and in PathOf.
        if (depth > 100 || places_[size_t(index)] >= 0) throw std::runtime_error("its nodes are no tree");
        places_[size_t(index)] = int(model_.nodes.size());
        // Clips find a node by its path, so siblings need different names. If a file has only one node, which has
        // neither a name nor a mesh, its name stays empty: then its clips move the object that plays them.
        const bool isPlayer = file_.nodes.size() == 1 && node.mesh < 0;
        std::string name = node.name.empty() && !isPlayer ? "node" : node.name;
        // PathOf joins names with slashes, so a slash within a name would look like another level.
        std::replace(name.begin(), name.end(), '/', '_');
        auto isSame = [&](const Node& other) { return other.parent == parent && other.name == name; };
        // Only siblings read earlier are compared, so the first one keeps its name. Example: a
        // second "arm" that is node 7 of the file becomes "arm 7".
        if (std::any_of(model_.nodes.begin(), model_.nodes.end(), isSame)) name += " " + std::to_string(index);
        Node read{name, parent, node.mesh, node.skin};
        // The results are dropped; the calls only check the indices, because ReadSkin and
        // MakeModel later use them without a check.
        if (node.mesh >= 0) At(file_.meshes, node.mesh);
        if (node.skin >= 0) At(file_.skins, node.skin);
        auto number = [](const std::vector<double>& values, size_t i) { return float(values[i]); };
        if (const auto& at = node.translation; at.size() == 3)
            read.position = Mirrored({number(at, 0), number(at, 1), number(at, 2)});
        if (const auto& turn = node.rotation; turn.size() == 4)
            read.rotation = TurnOf(MirroredTurn({number(turn, 0), number(turn, 1), number(turn, 2), number(turn, 3)}));
        // A scale has no direction, so mirroring leaves it unchanged.
        if (const auto& scale = node.scale; scale.size() == 3)
            read.scale = {number(scale, 0), number(scale, 1), number(scale, 2)};
        // Takes the matrix apart: the last column is the position, the lengths of the other three
        // are the scale, and the columns divided by their lengths are the rotation. Example: the
        // column (0, 2, 0) gives a scale of 2 and the axis (0, 1, 0).
        if (node.matrix.size() == 16) {
            const Matrix4 matrix = Mirrored(Matrix4(glm::make_mat4(node.matrix.data())));
            read.position = matrix[3];
            glm::mat3 axes(matrix);
            for (int i = 0; i < 3; ++i)
                if ((read.scale[i] = length(axes[i])) > 0) axes[i] /= read.scale[i];
            // Such an axis wasn't divided above and is still zero, but quat_cast needs a complete
            // set of axes.
            for (int i = 0; i < 3; ++i)  // an axis with a scale of 0 is perpendicular to the other two
                if (read.scale[i] == 0) axes[i] = cross(axes[(i + 1) % 3], axes[(i + 2) % 3]);
            // A quaternion can't express a reflection. Reversing both the scale and the axis of x
            // leaves their product as it was and turns the axes into a pure rotation.
            if (glm::determinant(axes) < 0) read.scale.x = -read.scale.x, axes[0] = -axes[0];
            read.rotation = glm::normalize(glm::quat_cast(axes));
        }
        model_.nodes.push_back(std::move(read));
        const int place = places_[size_t(index)];
        for (int child : node.children) ReadNode(child, place, depth + 1);
    }

    NamedMesh ReadMesh(const tinygltf::Mesh& mesh) {
        NamedMesh read{mesh.name, {}, {}};
        for (const auto& primitive : mesh.primitives) {
            // -1 means that the file names no mode; ReadPart treats it as triangles, since it only
            // singles out lines.
            if (primitive.mode != TINYGLTF_MODE_LINE && primitive.mode != TINYGLTF_MODE_TRIANGLES &&
                primitive.mode != -1)
                throw std::runtime_error("the mesh " + mesh.name + " is made of neither triangles nor lines");
            int material = primitive.material;
            // The default material goes to the end of the list, so the indices that the file uses
            // for its own materials stay right.
            if (material < 0) {
                material = int(model_.materials.size());
                model_.materials.emplace_back();
            }
            read.materials.push_back(material);
            Append(read.data, ReadPart(primitive, At(model_.materials, material)));
        }
        return read;
    }

    // Converts one primitive into a mesh with a single sub-mesh. The winding has to be restored
    // before Flatten runs, because Flatten derives the direction of a face from the order of its
    // corners.
    MeshData ReadPart(const tinygltf::Primitive& primitive, const MaterialData& material) const {
        MeshData part;
        for (const Vector3& vertex : Attribute<Vector3>(primitive, "POSITION"))
            part.vertices.push_back(Mirrored(vertex));
        for (const Vector3& normal : Attribute<Vector3>(primitive, "NORMAL")) part.normals.push_back(Mirrored(normal));
        // v counts from the top in the file and from the bottom here: 0.25 becomes 0.75.
        for (const Vector2& uv : Attribute<Vector2>(primitive, "TEXCOORD_" + std::to_string(material.uvSet)))
            part.uvs.emplace_back(uv.x, 1 - uv.y);
        for (const Vector4& color : Colors(primitive)) part.colors.push_back(ToColor32(ColorOf(color)));
        // These numbers are places in the skin's list of joints, not nodes. That is why ReadSkin
        // must not leave any joint out.
        for (const Vector4& bones : Attribute<Vector4>(primitive, "JOINTS_0"))
            part.bones.push_back(
                {uint8_t(Whole(bones.x)), uint8_t(Whole(bones.y)), uint8_t(Whole(bones.z)), uint8_t(Whole(bones.w))});
        part.boneWeights = Attribute<Vector4>(primitive, "WEIGHTS_0");

        SubMesh& corners = part.subMeshes.emplace_back();
        if (primitive.indices >= 0) {
            corners.indices = Indices(primitive.indices);
        } else {
            // Without indices, the vertices are used in the order in which they stand.
            corners.indices.resize(part.vertices.size());
            std::iota(corners.indices.begin(), corners.indices.end(), 0);
        }
        // Lines have no winding to restore and no faces from which normals could be made.
        if (primitive.mode == TINYGLTF_MODE_LINE) {
            corners.topology = Topology::Lines;
            return part;
        }
        // Swaps the last two corners of each triangle: 0 1 2 3 4 5 becomes 0 2 1 3 5 4. An
        // incomplete triangle at the end isn't touched.
        for (size_t i = 2; i < corners.indices.size(); i += 3) std::swap(corners.indices[i - 1], corners.indices[i]);
        if (part.normals.empty()) Flatten(part);
        return part;
    }

    // Empty when the primitive has no such attribute.
    template <class T>
    std::vector<T> Attribute(const tinygltf::Primitive& primitive, const std::string& name) const {
        auto found = primitive.attributes.find(name);
        return found == primitive.attributes.end() ? std::vector<T>() : Vectors<T>(found->second);
    }

    std::vector<Vector4> Colors(const tinygltf::Primitive& primitive) const {
        auto found = primitive.attributes.find("COLOR_0");
        // Colours may come without alpha. Numbers would refuse to read four values from them, so
        // they are read as three and get an alpha of 1.
        const bool lacksAlpha =
            found != primitive.attributes.end() && At(file_.accessors, found->second).type == TINYGLTF_TYPE_VEC3;
        if (!lacksAlpha) return Attribute<Vector4>(primitive, "COLOR_0");
        std::vector<Vector4> colors;
        for (const Vector3& color : Vectors<Vector3>(found->second)) colors.emplace_back(color, 1);
        return colors;
    }

    // Meshes without normals get flat faces, so no two triangles can share a vertex.
    static void Flatten(MeshData& part) {
        std::vector<uint32_t>& corners = part.subMeshes[0].indices;
        // Replaces a list by one entry for each corner. Example: the corners 0 1 2 2 1 3 turn 4
        // vertices into 6. An attribute that the part lacks stays empty. The corners come straight
        // from the file, so At checks them.
        auto spread = [&](auto& list) {
            const auto shared = std::exchange(list, {});
            if (shared.empty()) return;
            for (uint32_t corner : corners) list.push_back(At(shared, int(corner)));
        };
        spread(part.vertices), spread(part.uvs), spread(part.colors), spread(part.bones), spread(part.boneWeights);
        // Only now may the indices change, since every spread above reads the old ones.
        std::iota(corners.begin(), corners.end(), 0);
        // UP remains for vertices left over after the last whole triangle; the loop sets the
        // others.
        part.normals.resize(part.vertices.size(), UP);
        for (size_t i = 0; i + 2 < part.vertices.size(); i += 3) {
            const Vector3* face = &part.vertices[i];
            std::fill_n(&part.normals[i], 3, Normalized(cross(face[1] - face[0], face[2] - face[0])));
        }
    }

    // If only some parts have an attribute, the others get neutral values for it.
    static void Append(MeshData& all, const MeshData& part) {
        // Both counts are taken before the vertices are added, since they have to hold for the
        // attributes after them too.
        const size_t first = all.vertices.size(), count = first + part.vertices.size();
        // The first resize fills in for earlier parts that lack the attribute, the second for this
        // part. Example: after 4 vertices without colours, a part with 3 coloured ones gives 4
        // times white and then its 3 colours. If neither side has the attribute, the list stays
        // empty, which means that the mesh lacks it.
        auto add = [&](auto& list, const auto& more, const auto& neutral) {
            if (list.empty() && more.empty()) return;
            list.resize(first, neutral);
            list.insert(list.end(), more.begin(), more.end());
            list.resize(count, neutral);
        };
        add(all.vertices, part.vertices, Vector3(0));
        add(all.normals, part.normals, UP);
        add(all.uvs, part.uvs, Vector2(0));
        add(all.colors, part.colors, Color32{255, 255, 255, 255});
        add(all.bones, part.bones, std::array<uint8_t, 4>{});
        // Ties the vertex entirely to the first bone, so that its weights still add up to 1.
        add(all.boneWeights, part.boneWeights, Vector4(1, 0, 0, 0));
        all.subMeshes.push_back(part.subMeshes[0]);
        // The indices of a part start at 0, so they move behind the vertices already there: after
        // 4 vertices, corner 2 becomes 6.
        for (uint32_t& corner : all.subMeshes.back().indices) corner += uint32_t(first);
    }

    std::vector<uint32_t> Indices(int accessor) const {
        std::vector<uint32_t> indices;
        for (float number : Numbers(accessor, 1)) indices.push_back(Whole(number));
        return indices;
    }

    // Reads the bones. The bind poses are stored in the mesh that uses the skin.
    void ReadSkin(const tinygltf::Skin& skin) {
        std::vector<int> bones;
        for (int joint : skin.joints) {
            At(file_.nodes, joint);
            // A joint outside the scene is kept as -1, so that the bones after it keep their
            // numbers.
            bones.push_back(places_[size_t(joint)]);
        }
        // Without matrices in the file, the bind poses stay identities.
        std::vector<Matrix4> bindPoses(bones.size(), Matrix4(1));
        if (skin.inverseBindMatrices >= 0) {
            const std::vector<float> numbers = Numbers(skin.inverseBindMatrices, 16);
            if (numbers.size() != bones.size() * 16) throw std::runtime_error("a skin has not a pose for each bone");
            for (size_t i = 0; i < bones.size(); ++i) bindPoses[i] = Mirrored(glm::make_mat4(&numbers[i * 16]));
        }
        // Skins are read in the order of the file, so the number of those already read is the
        // index that Node::skin uses for this one.
        const int number = int(model_.skins.size());
        for (const Node& node : model_.nodes)
            if (node.skin == number && node.mesh >= 0) model_.meshes[size_t(node.mesh)].data.bindPoses = bindPoses;
        model_.skins.push_back(std::move(bones));
    }

    std::string PathOf(int node) const {
        // Gives the names from the top node down, such as "hips/leg", without the root object that
        // MakeModel adds above them. An empty path of the parent adds no slash.
        if (node < 0) return "";
        const Node& at = model_.nodes[size_t(node)];
        const std::string parent = PathOf(at.parent);
        return parent.empty() ? at.name : parent + "/" + at.name;
    }

    void ReadClip(const tinygltf::Animation& animation) {
        std::string name = animation.name.empty() ? "clip" : animation.name;  // clips are played by their names
        auto isSame = [&](const ClipData& other) { return other.name == name; };
        if (std::any_of(model_.clips.begin(), model_.clips.end(), isSame))
            name += " " + std::to_string(model_.clips.size());
        ClipData clip{std::move(name), {}, AnimationWrap::Once};
        if (animation.extras.IsObject() && animation.extras.Has("loop")) {
            const auto& loop = animation.extras.Get("loop");
            // glTF has no setting for loops, so an extra named "loop" is used, either as a bool or
            // as a number other than 0.
            const bool loops = loop.IsBool() ? loop.Get<bool>() : loop.IsNumber() && loop.GetNumberAsInt() != 0;
            if (loops) clip.wrap = AnimationWrap::Loop;
        }
        for (const auto& channel : animation.channels) {
            using Target = AnimationClip::Track::Target;
            static const std::map<std::string, Target> TARGETS{
                {"translation", Target::Position}, {"rotation", Target::Rotation}, {"scale", Target::Scale}};
            auto target = TARGETS.find(channel.target_path);
            if (target == TARGETS.end() || channel.target_node < 0) continue;  // morph targets aren't supported
            At(file_.nodes, channel.target_node);
            if (places_[size_t(channel.target_node)] < 0) continue;  // the node isn't in the scene
            const auto& sampler = At(animation.samplers, channel.sampler);
            clip.tracks.push_back(ReadTrack(sampler, target->second));
            // ReadTrack sees only the sampler and leaves the path empty, so it is filled in here.
            clip.tracks.back().path = PathOf(places_[size_t(channel.target_node)]);
        }
        // Has to wait until all tracks are read, since they share one start.
        BeginAtOnce(clip.tracks);
        model_.clips.push_back(std::move(clip));
    }

    // Moves the first key to the time 0. Many tools count frames from 1, and loops would pause before their first key.
    static void BeginAtOnce(std::vector<AnimationClip::Track>& tracks) {
        // The earliest key of all tracks is subtracted from each, so they stay in step: tracks
        // that begin at 0.5 and 0.75 begin at 0 and 0.25 afterwards. Without any key nothing is
        // subtracted, so the infinity has no effect.
        float start = std::numeric_limits<float>::infinity();
        for (const auto& track : tracks)
            for (float time : track.times) start = std::min(start, time);
        for (auto& track : tracks)
            for (float& time : track.times) time -= start;
    }

    AnimationClip::Track ReadTrack(const tinygltf::AnimationSampler& sampler,
                                   AnimationClip::Track::Target target) const {
        AnimationClip::Track track{"", target, Numbers(sampler.input, 1), {}};
        const bool isTurn = target == AnimationClip::Track::Target::Rotation;
        if (isTurn) {
            track.values = Vectors<Vector4>(sampler.output);
            // The values of a spline include its tangents. Mirroring only changes signs, so it
            // suits them as well and can be done before Straighten.
            for (Vector4& value : track.values) value = MirroredTurn(value);
        } else {
            // Positions and scales fill three of the four components; the last one is 0.
            for (const Vector3& value : Vectors<Vector3>(sampler.output))
                track.values.emplace_back(target == AnimationClip::Track::Target::Position ? Mirrored(value) : value,
                                          0);
        }
        if (sampler.interpolation == "CUBICSPLINE") Straighten(track);
        if (sampler.interpolation == "STEP") MakeSteps(track);
        return track;
    }

    // Samples a cubic spline 60 times a second, since tracks are interpolated linearly. A spline has three values for
    // each key: the tangent before it, the value itself, and the tangent after it.
    static void Straighten(AnimationClip::Track& track) {
        // Takes the keys out and leaves the path and the target, so that the track can be filled
        // anew.
        const AnimationClip::Track curve = std::exchange(track, {track.path, track.target, {}, {}});
        if (curve.values.size() != curve.times.size() * 3) throw std::runtime_error("a curve lacks slopes");
        for (size_t i = 0; i < curve.times.size(); ++i) {
            // from[0] to from[2] belong to this key, from[3] is the tangent before the next key,
            // and from[4] is the next value. The last two may be read only after the check for the
            // last key below.
            const Vector4* from = &curve.values[i * 3];
            const float start = curve.times[i];
            track.times.push_back(start);
            track.values.push_back(from[1]);
            if (i + 1 == curve.times.size()) return;
            const float length = curve.times[i + 1] - start;
            // Half a second gives 30 steps and so 29 keys between the two. Keys less than 1/60 s
            // apart get none in between, and the upper limit bounds the size of a track whose keys
            // lie far apart.
            const int steps = int(std::min(std::max(length * 60, 1.0f), 1e5f));
            for (int step = 1; step < steps; ++step) {
                const float t = float(step) / float(steps), t2 = t * t, t3 = t2 * t;
                track.times.push_back(start + t * length);
                // The cubic Hermite formula. The tangents are slopes per second, while t runs from
                // 0 to 1, so they are multiplied by the length. Halfway, at t = 0.5, both values
                // have the weight 0.5.
                track.values.push_back(from[1] * (2 * t3 - 3 * t2 + 1) + from[2] * (length * (t3 - 2 * t2 + t)) +
                                       from[4] * (3 * t2 - 2 * t3) + from[3] * (length * (t3 - t2)));
            }
        }
    }

    static void MakeSteps(AnimationClip::Track& track) {
        // Tracks are interpolated linearly, so a step needs two keys: the old value just before
        // the new time and the new value at it. Example: a at 0 and b at 1 become a at 0, a at the
        // last float below 1, and b at 1.
        const AnimationClip::Track keys = std::exchange(track, {track.path, track.target, {}, {}});
        for (size_t i = 0; i < std::min(keys.times.size(), keys.values.size()); ++i) {
            if (i > 0) {
                track.times.push_back(std::nextafter(keys.times[i], 0.0f));
                track.values.push_back(keys.values[i - 1]);
            }
            track.times.push_back(keys.times[i]);
            track.values.push_back(keys.values[i]);
        }
    }

    tinygltf::Model file_;
    std::string name_;
    std::vector<int> places_;  // for each node of the file, its index in Model::nodes; -1 if it isn't in the scene
    std::map<std::pair<int, int>, int> textures_;  // for each image and sampler, the index in Model::textures
    Model model_;
};

// The functions below turn a Model into assets, on the main thread.

template <class T, class... Args>
T& MakePart(DecodedAsset::Parts& parts, const std::string& name, Args&&... args) {
    // The part is entered in `parts` before anything else is done with it.
    T& part = Asset::Make<T>(std::forward<Args>(args)...);
    parts.push_back(&part);
    part.SetName(name);
    return part;
}

std::vector<Ref<Material>> MakeMaterials(const Model& model, DecodedAsset::Parts& parts) {
    // Has the order of model.textures, so that MaterialData::texture can be used as an index.
    std::vector<Ref<Texture2D>> textures;
    for (const TextureData& data : model.textures) {
        auto& texture = MakePart<Texture2D>(parts, "", data.image);
        texture.mayShrink = true;
        texture.filter = data.filter;
        texture.wrap = data.wrap;
        textures.push_back(&texture);
    }
    std::vector<Ref<Material>> materials;
    for (const MaterialData& data : model.materials) {
        Material& material = MakePart<Material>(parts, data.name, *Shader::Find(data.shader));
        material.SetMainColor(data.color);
        material.isDoubleSided = data.isDoubleSided;
        // Not every shader needs to have this property, so it is looked up first.
        if (material.Find("_Cutoff")) material.SetFloat("_Cutoff", data.cutoff);
        if (data.texture >= 0) material.SetMainTexture(textures[size_t(data.texture)]);
        material.SetMainTextureScale(data.textureScale);
        material.SetMainTextureOffset(data.textureOffset);
        materials.emplace_back(&material);
    }
    return materials;
}

// Shows a mesh on an object. `bones` is null for a node without a skin, which gets a filter and a
// plain renderer; a skinned renderer holds the mesh itself. The data of `mesh` has already been
// moved into `made`, so only its materials may be used here.
void Dress(SceneObject& object, const NamedMesh& mesh, Mesh& made, const std::vector<Ref<Material>>& materials,
           const std::vector<Ref<Transform>>* bones) {
    std::vector<Ref<Material>> worn;
    for (int index : mesh.materials) worn.push_back(materials[size_t(index)]);
    if (!bones) {
        object.Add<MeshFilter>().mesh = &made;
        object.Add<MeshRenderer>().SetSharedMaterials(std::move(worn));
        return;
    }
    auto& renderer = object.Add<SkinnedMeshRenderer>();
    renderer.mesh = &made;
    renderer.bones = *bones;
    renderer.SetSharedMaterials(std::move(worn));
}

Living& MakeModel(Model& model, const std::string& name, DecodedAsset::Parts& parts) {
    const auto materials = MakeMaterials(model, parts);
    std::vector<Mesh*> meshes;
    // Leaves the data in model.meshes moved from; the names and materials are still needed below.
    for (NamedMesh& mesh : model.meshes) meshes.push_back(&MakePart<Mesh>(parts, mesh.name, std::move(mesh.data)));
    std::vector<AnimationClip*> clips;
    for (ClipData& clip : model.clips)
        clips.push_back(&MakePart<AnimationClip>(parts, clip.name, std::move(clip.tracks), clip.wrap));

    // The objects are made last: if something failed after that, nobody would destroy them.
    SceneObject& root = SceneObject::CreateTemplate(name.substr(name.rfind('/') + 1));
    std::vector<SceneObject*> objects;
    for (const Node& node : model.nodes) {
        // Parents stand first in model.nodes, so the object of the parent exists already.
        SceneObject& parent = node.parent < 0 ? root : *objects[size_t(node.parent)];
        SceneObject& object = *objects.emplace_back(&SceneObject::Create(node.name, &parent.GetTransform()));
        object.GetTransform().SetLocalPosition(node.position);
        object.GetTransform().SetLocalRotation(node.rotation);
        object.GetTransform().SetLocalScale(node.scale);
    }
    // Needs a loop of its own, since a bone can stand later in the list than the node whose mesh
    // it moves.
    for (size_t i = 0; i < objects.size(); ++i) {
        const Node& node = model.nodes[i];
        if (node.mesh < 0) continue;
        std::vector<Ref<Transform>> bones;
        if (node.skin >= 0)
            for (int bone : model.skins[size_t(node.skin)])
                bones.emplace_back(bone < 0 ? nullptr : &objects[size_t(bone)]->GetTransform());
        Dress(*objects[i], model.meshes[size_t(node.mesh)], *meshes[size_t(node.mesh)], materials,
              node.skin >= 0 ? &bones : nullptr);
    }
    if (clips.empty()) return root;
    // The component sits on the root, and the paths of the tracks begin just below it.
    auto& animation = root.Add<Animation>();
    for (AnimationClip* clip : clips) animation.AddClip(clip, clip->Name());
    animation.clip = animation.Clips()[0].clip;
    return root;
}

template <class Make>
DecodedAsset Decode(const std::string& bytes, const std::string& name, Make make) {
    // Reading is done right here; only making the assets is left to the returned function. Its
    // copies share one Model through the pointer instead of copying images and meshes. The makers
    // move data out of that Model, so the function is good for a single call.
    auto model = std::make_shared<Model>(Reader(bytes, name).Read());
    return {[model, name, make](DecodedAsset::Parts& parts) -> Living& { return make(*model, name, parts); }};
}

const AssetKind MODEL(".glb",
                      [](std::string bytes, const std::string& name) { return Decode(bytes, name, &MakeModel); });

// Takes the first mesh of the file, whether or not a node shows it. It keeps its bone weights only
// if a node of the scene uses it with a skin.
const AssetKind MESH(".mesh.glb", [](std::string bytes, const std::string& name) {
    return Decode(bytes, name, [](Model& model, const std::string&, auto&) -> Living& {
        if (model.meshes.empty()) throw std::runtime_error("it has no mesh");
        return Asset::Make<Mesh>(std::move(model.meshes[0].data));
    });
});

// Takes the first clip of the file. Its tracks keep the paths of the nodes in that file.
const AssetKind CLIP(".clip.glb", [](std::string bytes, const std::string& name) {
    return Decode(bytes, name, [](Model& model, const std::string&, auto&) -> Living& {
        if (model.clips.empty()) throw std::runtime_error("it has no animation");
        return Asset::Make<AnimationClip>(std::move(model.clips[0].tracks), model.clips[0].wrap);
    });
});

}  // namespace

}  // namespace engine
