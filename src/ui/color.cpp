/*
 * Looks up colours by name and converts them to numbers and hexadecimal text for scripts.
 */
#include "ui/color.h"

#include "base/format.h"

namespace XUI {

using base::Color;

Color XUIColor::GetColor(const std::string& name) const {
    for (auto& data : colorList)
        if (data.name == name) return data.color;
    return Color::CLEAR;
}

// Puts red in the highest byte and alpha in the lowest: opaque red gives 0xFF0000FF.
uint32_t XUIColor::ColorToInt(const Color& color) {
    const base::Color32 parts = base::ToColor32(color);
    return uint32_t(parts.r) << 24 | uint32_t(parts.g) << 16 | uint32_t(parts.b) << 8 | parts.a;
}

std::string XUIColor::ColorToHexString(const Color& color) {
    // The width of 8 keeps leading zeros, so blue with an alpha of 0 gives "0000FF00".
    return base::Format("{0:X8}", ColorToInt(color));
}

DESCRIBE(XUColorData, "XUI.XUColorData") {
    MEMBERS(name, color);
}

DESCRIBE(XUIColor, "XUI.XUIColor") {
    using Self = XUIColor;
    type.base<engine::Component>();
    MEMBERS(colorList, GetColor);
    type.method("ColorToInt", [](Self&, const Color& color) { return Self::ColorToInt(color); });
    // This overload takes a name instead of a colour. An unknown name isn't an error: it is
    // converted as the clear colour that GetColor returns.
    type.method("ColorToInt",
                [](Self& self, const std::string& name) { return Self::ColorToInt(self.GetColor(name)); });
    type.method("ColorToHexString", [](Self&, const Color& color) { return Self::ColorToHexString(color); });
    type.method("ColorToHexString",
                [](Self& self, const std::string& name) { return Self::ColorToHexString(self.GetColor(name)); });
    type.method("DeepenColor", [](Self&, const Color& color) { return Self::DeepenColor(color); });
}

}  // namespace XUI
