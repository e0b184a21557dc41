// Texts and maps that may be missing, as wires and files can tell none from empty.
#pragma once

#include "base/common.h"
#include "base/ordered_map.h"

namespace base {

template <class Container>
class Nullable;

template <class Value, class Container>
concept Content = std::is_assignable_v<Container&, Value&&> && !std::same_as<Value, std::nullptr_t> &&
                  !std::derived_from<std::remove_cvref_t<Value>, Nullable<Container>>;

// A missing one reads as empty, so only who cares asks. It is there again as soon as something is put in.
template <class Container>
class Nullable : public Container {
public:
    using Container::Container;
    Nullable() = default;
    Nullable(std::nullptr_t) : missing_(true) {}
    Nullable(const Container& value) : Container(value) {}
    Nullable(Container&& value) noexcept : Container(std::move(value)) {}

    template <std::same_as<std::nullptr_t> None>  // as a template it leaves `= {}` alone
    Nullable& operator=(None) {
        Container::operator=(Container());
        missing_ = true;
        return *this;
    }
    template <Content<Container> Value>
    Nullable& operator=(Value&& value) {
        Container::operator=(std::forward<Value>(value));
        missing_ = false;
        return *this;
    }

    bool IsNull() const { return missing_ && this->empty(); }

private:
    bool missing_ = false;
};

using Text = Nullable<std::string>;

template <class Key, class Value>
using Map = Nullable<OrderedMap<Key, Value>>;

}  // namespace base

template <>
struct std::hash<base::Text> : std::hash<std::string> {};
