// Colours with four channels: red, green, blue and alpha.
#pragma once

#include "base/maths.h"

namespace base {

// Channels range from 0 to 1; larger values are allowed for brighter colours.
struct Color {
    float r = 0, g = 0, b = 0, a = 0;

    constexpr Color() = default;
    constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
    explicit constexpr Color(const Vector4& v) : r(v.x), g(v.y), b(v.z), a(v.w) {}
    explicit constexpr operator Vector4() const { return {r, g, b, a}; }

    bool operator==(const Color&) const = default;
    friend constexpr Color operator+(Color x, Color y) { return {x.r + y.r, x.g + y.g, x.b + y.b, x.a + y.a}; }
    friend constexpr Color operator-(Color x, Color y) { return {x.r - y.r, x.g - y.g, x.b - y.b, x.a - y.a}; }
    friend constexpr Color operator*(Color x, Color y) { return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a}; }
    friend constexpr Color operator*(Color x, float f) { return {x.r * f, x.g * f, x.b * f, x.a * f}; }

    static const Color WHITE, BLACK, CLEAR;
};
inline constexpr Color Color::WHITE{1, 1, 1, 1};
inline constexpr Color Color::BLACK{0, 0, 0, 1};
inline constexpr Color Color::CLEAR{0, 0, 0, 0};

// One byte for each channel, as in pixels and vertices.
struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 0;
    bool operator==(const Color32&) const = default;
};

bool Approximately(const Color& a, const Color& b);
Color32 ToColor32(const Color& color);
Color ToColor(Color32 color);

}  // namespace base
