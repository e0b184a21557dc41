/*
 * Compares colours channel by channel and converts them between floats from 0 to 1 and bytes.
 */
#include "base/color.h"

namespace base {

bool Approximately(const Color& a, const Color& b) {
    return Approximately(a.r, b.r) && Approximately(a.g, b.g) && Approximately(a.b, b.b) && Approximately(a.a, b.a);
}

Color32 ToColor32(const Color& color) {
    // Clamping comes before the conversion, so a bright 1.5 gives 255 instead of overflowing the
    // byte.
    auto byte = [](float part) { return uint8_t(RoundToInt(Clamp01(part) * 255)); };
    return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

Color ToColor(Color32 color) {
    return {color.r / 255.0f, color.g / 255.0f, color.b / 255.0f, color.a / 255.0f};
}

}  // namespace base
