/*
 * Gives property names small numbers and stores the values of properties under them. The names are
 * in one table for the whole process, where a number is a position and stays valid. A block's
 * values are in a list that copies of the block share until one of them is changed, so copying a
 * block is cheap. A texture's scale and offset are held together as one vector, under a second
 * property derived from the texture's name.
 */
#include "engine/graphics/properties.h"

#include <deque>

#include "base/describe.h"

namespace engine {

using namespace base;

namespace {

struct Names {
    std::unordered_map<std::string_view, int> numbers;
    // The keys of `numbers` point into these strings. A deque leaves its elements in place when it
    // grows at the end; a vector would move them and break the keys.
    std::deque<std::string> names;
    std::vector<int> placements;  // caches PropertyId::Placement() for each name; -1 until it is called
};

Names& GetNames() {
    // Never destroyed, so that names can still be used while other static objects are torn down.
    static auto& names = *new Names;
    return names;
}

}  // namespace

PropertyId::PropertyId(std::string_view name) {
    Names& all = GetNames();
    if (auto found = all.numbers.find(name); found != all.numbers.end()) {
        value_ = found->second;
        return;
    }
    value_ = int(all.names.size());
    // The key must view the stored string, not the argument, which may not live as long.
    all.numbers[all.names.emplace_back(name)] = value_;
    all.placements.push_back(-1);
}

PropertyId::PropertyId(int value) : value_(value) {
    if (value < 0 || value >= int(GetNames().names.size()))
        throw std::out_of_range("No property has the number " + std::to_string(value));
}

const std::string& PropertyId::Name() const {
    return GetNames().names.at(value_);
}

PropertyId PropertyId::Placement() const {
    int placement = GetNames().placements.at(value_);
    if (placement < 0) {
        placement = PropertyId(Name() + "_Placement").Value();
        // Looked up afresh, because making the new PropertyId can enlarge the vector and move its
        // elements.
        GetNames().placements[value_] = placement;
    }
    return PropertyId(placement);
}

// The pointer is good only until the block is next changed. Null means that the block has no such
// value.
const MaterialPropertyBlock::Value* MaterialPropertyBlock::Find(PropertyId id) const {
    if (entries_)
        for (const Entry& entry : *entries_)
            if (entry.id == id) return &entry.value;
    return nullptr;
}

// A value of another type counts as missing, so the getters return their default instead of
// failing.
template <class T>
static T ValueOr(const MaterialPropertyBlock::Value* value, T otherwise) {
    const T* held = value ? std::get_if<T>(value) : nullptr;
    return held ? *held : otherwise;
}

Vector4 MaterialPropertyBlock::GetVector(PropertyId id) const {
    return ValueOr(Find(id), Vector4());
}

Matrix4 MaterialPropertyBlock::GetMatrix(PropertyId id) const {
    return ValueOr(Find(id), Matrix4(1));
}

Ref<Texture> MaterialPropertyBlock::GetTexture(PropertyId id) const {
    return ValueOr(Find(id), Ref<Texture>());
}

static const Vector4 NEUTRAL_PLACEMENT{1, 1, 0, 0};

Vector2 MaterialPropertyBlock::GetTextureScale(PropertyId id) const {
    Vector4 placement = ValueOr(Find(id.Placement()), NEUTRAL_PLACEMENT);
    return {placement.x, placement.y};
}

Vector2 MaterialPropertyBlock::GetTextureOffset(PropertyId id) const {
    Vector4 placement = ValueOr(Find(id.Placement()), NEUTRAL_PLACEMENT);
    return {placement.z, placement.w};
}

void MaterialPropertyBlock::SetTextureScale(PropertyId id, const Vector2& scale) {
    // Scale and offset share a vector, so the other half is read back first: a scale of (2, 2)
    // beside an offset of (0.5, 0) is stored as (2, 2, 0.5, 0).
    Set(id.Placement(), Vector4(scale, GetTextureOffset(id)));
}

void MaterialPropertyBlock::SetTextureOffset(PropertyId id, const Vector2& offset) {
    Set(id.Placement(), Vector4(GetTextureScale(id), offset));
}

void MaterialPropertyBlock::Set(PropertyId id, Value value) {
    // An equal value must return before the list is copied, or setting it again would needlessly
    // end the sharing.
    if (const Value* held = Find(id); held && *held == value) return;
    if (!entries_)
        entries_ = std::make_shared<std::vector<Entry>>();
    else if (entries_.use_count() > 1)
        entries_ = std::make_shared<std::vector<Entry>>(*entries_);
    // By now this block alone owns the list, so changes don't show in other blocks.
    for (Entry& entry : *entries_)
        if (entry.id == id) {
            entry.value = std::move(value);
            return;
        }
    entries_->push_back({id, std::move(value)});
}

void MaterialPropertyBlock::SetAll(const MaterialPropertyBlock& others) {
    // Overwrites values that both blocks have and keeps those that only this one has.
    for (const Entry& entry : others.Entries()) Set(entry.id, entry.value);
}

const std::vector<MaterialPropertyBlock::Entry>& MaterialPropertyBlock::Entries() const {
    static const std::vector<Entry> none;
    return entries_ ? *entries_ : none;
}

DESCRIBE(MaterialPropertyBlock, "MaterialPropertyBlock") {
    type.constructor<>();
    MEMBERS(HasProperty, Clear, GetFloat, SetFloat, GetVector, SetVector, GetColor, SetColor, GetMatrix, SetMatrix,
            GetTexture, SetTexture, GetTextureScale, SetTextureScale, GetTextureOffset, SetTextureOffset);
    type.function("PropertyToID", [](std::string_view name) { return PropertyId(name).Value(); });
}

}  // namespace engine
