// A script's error on its way through C++ code.
#pragma once

#include "base/common.h"

// The text holds the message and, below it, the stack traceback from where the error began, calls of outer scripts
// included.
class LuaException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};
