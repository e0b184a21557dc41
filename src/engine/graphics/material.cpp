/*
 * Makes, copies and reads materials, each a block of property values beside a reference to a
 * shader. A material starts with the shader's values, and its own are laid over them; reading
 * relies on this, because the value already present tells whether a property is a texture. The
 * shader may disappear during a material's life, so the reference is checked before it is
 * followed.
 */
#include "engine/graphics/material.h"

#include "base/describe.h"

namespace engine {

using namespace base;

Material::Material(Shader& shader) : MaterialPropertyBlock(shader.Properties()), shader_(&shader) {
    SetName(shader.Name());
}

Material& Material::CopyOf(const Material& other) {
    if (!other.shader_) throw std::invalid_argument("The shader of material " + other.Name() + " is gone");
    Material& copy = Make<Material>(*other.shader_);
    copy.SetName(other.Name());
    copy.queue_ = other.queue_;
    copy.isDoubleSided = other.isDoubleSided;
    // Replaces the shader's values, which the constructor put in, and leaves the asset's own part
    // of the copy alone.
    static_cast<MaterialPropertyBlock&>(copy) = other;
    return copy;
}

// Lays the material's values over those of the new shader, in a separate block because the old
// values are still needed. If the material has a red _Color and the new shader a white _Color and
// a _Shine of 0.5, the result is red with 0.5. Values that the new shader doesn't know stay in the
// block.
void Material::SetShader(Shader& shader) {
    MaterialPropertyBlock values = shader.Properties();
    values.SetAll(*this);
    static_cast<MaterialPropertyBlock&>(*this) = values;
    shader_ = &shader;
}

static void ReadProperty(const Json& json, PropertyId id, const Material::TextureFinder& findTexture,
                         Material& material) {
    // Good only for choosing the branch: the setters below can replace the list that this points
    // into.
    const auto* held = material.Find(id);
    if (!held) throw std::runtime_error("its shader has no such property");
    if (std::holds_alternative<Ref<Texture>>(*held)) {
        material.SetTexture(id, &findTexture(json.at("$asset").get<std::string>()));
        if (json.contains("scale")) material.SetTextureScale(id, FromJson<Vector2>(json["scale"]));
        if (json.contains("offset")) material.SetTextureOffset(id, FromJson<Vector2>(json["offset"]));
    } else if (json.is_number()) {
        material.SetFloat(id, json.get<float>());
    } else {
        material.SetVector(id, FromJson<Vector4>(json));
    }
}

Material& Material::Read(const Json& json, const std::string& name, const TextureFinder& findTexture) {
    // Follows the reading, so that the error message can name the part that failed.
    std::string place = "shader";
    Ref<Material> made;
    try {
        auto shaderName = json.at("shader").get<std::string>();
        Shader* shader = Shader::Find(shaderName);
        if (!shader) throw std::runtime_error("there is none named \"" + shaderName + "\"");
        Material& material = Make<Material>(*shader);
        made = &material;
        material.SetName(name);
        place = "queue";
        if (json.contains("queue")) material.SetQueue(FromJson<int>(json["queue"]));
        if (auto properties = json.find("properties"); properties != json.end())
            for (auto& [key, value] : properties->items()) {
                place = key;
                ReadProperty(value, key, findTexture, material);
            }
        return material;
    } catch (const std::exception& error) {
        // An error after the material was made would otherwise leave a half-read one behind.
        if (made) made->Destroy();
        throw std::runtime_error("Material " + name + ", " + place + ": " + error.what());
    }
}

DESCRIBE(Material, "Material") {
    type.base<Asset>().base<MaterialPropertyBlock>();
    type.constructor([](const Material& other) { return &Material::CopyOf(other); });
    type.property("shader", &Material::GetShader, &Material::SetShader);
    type.property("renderQueue", &Material::Queue, &Material::SetQueue);
    type.property("color", &Material::MainColor, &Material::SetMainColor);
    type.property("mainTexture", &Material::MainTexture, &Material::SetMainTexture);
    type.property("mainTextureScale", &Material::MainTextureScale, &Material::SetMainTextureScale);
    type.property("mainTextureOffset", &Material::MainTextureOffset, &Material::SetMainTextureOffset);
}

}  // namespace engine
