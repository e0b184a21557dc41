// The C++ name of a class, with its namespaces.
#pragma once

#include <cxxabi.h>

#include <typeinfo>

#include "base/common.h"

namespace base {

inline std::string ClassName(const std::type_info& type) {
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                     &std::free);
    return name ? name.get() : type.name();
}

}  // namespace base
