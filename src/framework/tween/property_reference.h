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
    base::ValueInfo GetPropertyType() const;  // without a name when there is no such member

    base::Value Get() const;  // none when it can't be read
    // False when it can't be written, or the value can't be converted, which is logged.
    bool Set(base::Value value);

    // Anything becomes a text, texts become the numbers that they give, and fractions the nearest whole number, halves
    // the even one. False, and no change, when there is no such conversion.
    static bool Convert(base::Value& value, const base::ValueInfo& to);

    bool operator==(const PropertyReference&) const = default;

private:
    const base::Member* Find() const;
    void* Owner(const base::Member& member) const;
};

std::string ToText(const PropertyReference& reference);  // "TweenScale.from"

}  // namespace Framework
