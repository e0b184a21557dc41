// Texts and maps that can be null, because network messages and files distinguish null from empty.
#pragma once

#include "base/common.h"
#include "base/ordered_map.h"

namespace base {

template <class Container>
class Nullable;

template <class Value, class Container>
concept Content = std::is_assignable_v<Container&, Value&&> && !std::same_as<Value, std::nullptr_t> &&
                  !std::derived_from<std::remove_cvref_t<Value>, Nullable<Container>>;

// A null container reads as an empty one, so only code to which the difference matters has to ask. It stops being null
// as soon as something is put in.
template <class Container>
class Nullable : public Container {
public:
    using Container::Container;
    Nullable() = default;
    Nullable(std::nullptr_t) : missing_(true) {}
    Nullable(const Container& value) : Container(value) {}
    Nullable(Container&& value) noexcept : Container(std::move(value)) {}

    template <std::same_as<std::nullptr_t> None>  // a template, so that `= {}` doesn't choose it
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
