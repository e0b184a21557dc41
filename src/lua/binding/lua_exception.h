// A script's error on its way through C++ code.
#pragma once

#include "base/common.h"

// what() returns the message and, if a running script failed, a stack traceback that begins where the error was raised.
// The traceback includes the scripts that called the failing one through C++.
class LuaException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};
