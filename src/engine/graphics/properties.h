// Values for the properties of shaders, by name: numbers, colours, textures, matrices.
#pragma once

#include "base/color.h"
#include "base/convert.h"
#include "engine/graphics/texture.h"

namespace engine {

// A property's name as a number, which is the same in the whole client.
class PropertyId {
public:
    PropertyId(std::string_view name);
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    explicit PropertyId(int value);  // fails for a number that no name has
    int Value() const { return value_; }
    const std::string& Name() const;
    // If this property is a texture: the property that holds the texture's scale (x, y) and offset (z, w).
    PropertyId Placement() const;
    bool operator==(const PropertyId&) const = default;

private:
    int value_;
};

// Values of shader properties. Copies share them until one copy is changed (copy-on-write), so a draw command can
// cheaply keep the values that a material had when the command was added.
class MaterialPropertyBlock {
public:
    using Value = std::variant<base::Vector4, base::Matrix4, base::Ref<Texture>>;
    struct Entry {
        PropertyId id;
        Value value;
        bool operator==(const Entry&) const = default;
    };

    bool HasProperty(PropertyId id) const { return Find(id); }
    // Values that were never set read as zero, as the identity matrix, as no texture and as a scale of 1.
    float GetFloat(PropertyId id) const { return GetVector(id).x; }
    base::Vector4 GetVector(PropertyId id) const;
    base::Color GetColor(PropertyId id) const { return base::Color(GetVector(id)); }
    base::Matrix4 GetMatrix(PropertyId id) const;
    base::Ref<Texture> GetTexture(PropertyId id) const;
    base::Vector2 GetTextureScale(PropertyId id) const;
    base::Vector2 GetTextureOffset(PropertyId id) const;

    void SetFloat(PropertyId id, float value) { Set(id, base::Vector4(value, 0, 0, 0)); }
    void SetVector(PropertyId id, const base::Vector4& value) { Set(id, value); }
    void SetColor(PropertyId id, const base::Color& value) { Set(id, base::Vector4(value)); }
    void SetMatrix(PropertyId id, const base::Matrix4& value) { Set(id, value); }
    void SetTexture(PropertyId id, base::Ref<Texture> value) { Set(id, std::move(value)); }
    void SetTextureScale(PropertyId id, const base::Vector2& scale);
    void SetTextureOffset(PropertyId id, const base::Vector2& offset);
    void SetAll(const MaterialPropertyBlock& others);
    void Clear() { entries_ = nullptr; }

    bool IsEmpty() const { return !entries_; }
    const Value* Find(PropertyId id) const;
    const std::vector<Entry>& Entries() const;
    // The same pointer for copies that share their values.
    const void* Identity() const { return entries_.get(); }
    // Whether both hold the same values, set in the same order.
    bool operator==(const MaterialPropertyBlock& other) const {
        return entries_ == other.entries_ || Entries() == other.Entries();
    }

private:
    void Set(PropertyId id, Value value);
    std::shared_ptr<std::vector<Entry>> entries_;
};

}  // namespace engine

// Scripts refer to a property by its name or its number.
template <>
struct base::Convert<engine::PropertyId> {
    static ValueInfo Info() { return {"string"}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        return kind == ValueKind::Text ? EXACT_FIT : kind == ValueKind::Integer ? GOOD_FIT : NO_FIT;
    }
    static engine::PropertyId Read(Values& v, int slot) {
        const auto name = v.GetText(slot);
        return name ? engine::PropertyId(*name) : engine::PropertyId(Convert<int>::Read(v, slot));
    }
    static void Write(Values& v, engine::PropertyId id) { v.PushText(id.Name()); }
};
