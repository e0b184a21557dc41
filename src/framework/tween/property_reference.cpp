#include "framework/tween/property_reference.h"

#include "base/format.h"
#include "base/log.h"
#include "base/maths.h"
#include "base/text.h"

namespace Framework {

using namespace base;

DESCRIBE(PropertyReference, "Framework.PropertyReference") {
    type.constructor<engine::Component&, std::string>();
    MEMBERS(target, name, Get, Set);
    type.property("isValid", &PropertyReference::IsValid).property("isEnabled", &PropertyReference::IsEnabled);
}

std::string ToText(const PropertyReference& reference) {
    if (!reference.target) return "";
    return reference.target->GetType().ShortName() + "." + (reference.name.empty() ? "[property]" : reference.name);
}

const Member* PropertyReference::Find() const {
    return IsValid() ? target->GetType().FindMember(name) : nullptr;
}

void* PropertyReference::Owner(const Member& member) const {
    return target->GetType().Cast(dynamic_cast<void*>(target.Get()), *member.owner);
}

ValueInfo PropertyReference::GetPropertyType() const {
    const Member* member = Find();
    return member ? member->value : ValueInfo();
}

Value PropertyReference::Get() const {
    const Member* member = Find();
    if (!member || !member->get) return {};
    ValueList values;
    member->get(Owner(*member), values);
    return values[0];
}

bool PropertyReference::Set(Value value) {
    const Member* member = Find();
    if (!member || !member->set) return false;
    if (!std::holds_alternative<std::monostate>(value)) Convert(value, member->value);
    ValueList values({std::move(value)});
    try {
        member->set(Owner(*member), values, 0);
        return true;
    } catch (const ValueError& error) {
        log::Error(Format("Unable to convert {0} to {1}", NameOf(values.Kind(0)), member->value.name));
        return false;
    }
}

namespace {

std::string TextOf(const Value& value) {
    if (auto held = std::get_if<bool>(&value)) return base::ToText(*held);
    if (auto held = std::get_if<int64_t>(&value)) return base::ToText(*held);
    if (auto held = std::get_if<double>(&value)) return base::ToText(float(*held));
    if (auto held = std::get_if<Object>(&value); held && !held->IsMissing()) return held->type->Name();
    return "null";
}

}  // namespace

bool PropertyReference::Convert(Value& value, const ValueInfo& to) {
    auto text = std::get_if<std::string>(&value);
    if (to.name == "string") {
        if (!text) value = TextOf(value);
        return true;
    }
    if (to.name == "int") {
        if (auto number = text ? Parse<int>(*text) : std::nullopt) value = int64_t(*number);
        if (auto number = std::get_if<double>(&value)) value = int64_t(RoundToInt(float(*number)));
        return std::holds_alternative<int64_t>(value);
    }
    if (to.name == "float") {
        if (auto number = text ? Parse<float>(*text) : std::nullopt) value = double(*number);
        return std::holds_alternative<double>(value) || std::holds_alternative<int64_t>(value);
    }
    return false;
}

}  // namespace Framework
