// A script's error on its way through C++ code.
#pragma once

#include "base/common.h"

// The text holds the message and, below it, the script's calls that led there. Where such an error goes back into
// another script, that script's calls are added.
class LuaException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};
