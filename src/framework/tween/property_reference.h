// A field or property of a component, by its name.
#pragma once

#include "base/value_list.h"
#include "engine/component.h"

namespace Framework {

class PropertyReference {
public:
    PropertyReference() = default;
    PropertyReference(engine::Component& target, std::string name) : target(&target), name(std::move(name)) {}

    base::Ref<engine::Component> target;
    std::string name;

    bool IsValid() const { return target && !name.empty(); }
    bool IsEnabled() const { return target && target->IsEnabled(); }
    base::ValueInfo GetPropertyType() const;  // with an empty name if there is no such member

    base::Value Get() const;  // empty if there is nothing to read
    // Returns false if the member can't be written, or if the value can't be converted, which is logged.
    bool Set(base::Value value);

    // Converts any value to a string, a string to a number, or a fraction to an integer (rounded, halves to even).
    // Returns false and changes nothing if there is no such conversion.
    static bool Convert(base::Value& value, const base::ValueInfo& to);

    bool operator==(const PropertyReference&) const = default;

private:
    const base::Member* Find() const;
    void* Owner(const base::Member& member) const;
};

std::string ToText(const PropertyReference& reference);  // "TweenScale.from"

}  // namespace Framework
