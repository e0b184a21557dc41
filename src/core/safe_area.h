// The part of the screen that no notch and no rounded corner covers.
#pragma once

#include "base/geometry.h"

struct SafeArea {
    // In pixels of the picture. Asks the phone every time.
    static base::Rect GetSafeArea();
};
