// The part of the screen that no notch and no rounded corner covers.
#pragma once

#include "base/geometry.h"

struct SafeArea {
    // In pixels of the rendered picture. Each call asks the phone.
    static base::Rect GetSafeArea();
};
