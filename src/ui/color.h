// Named colours, defined by the designers of the views.
#pragma once

#include "base/color.h"
#include "engine/component.h"

namespace XUI {

struct XUColorData {
    std::string name;
    base::Color color;
};

class XUIColor : public engine::Component {
public:
    std::vector<XUColorData> colorList;

    base::Color GetColor(const std::string& name) const;  // the first of that name; transparent black for none

    static uint32_t ColorToInt(const base::Color& color);           // 0xRRGGBBAA
    static std::string ColorToHexString(const base::Color& color);  // "RRGGBBAA"
    // Returns the colour, made less transparent.
    static base::Color DeepenColor(const base::Color& color) {
        return {color.r, color.g, color.b, std::min(color.a + 50.0f / 255, 1.0f)};
    }
};

}  // namespace XUI
