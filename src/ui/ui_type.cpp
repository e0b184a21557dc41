#include "ui/ui_type.h"

#include "base/describe.h"

namespace XUI {

static bool Has(std::string_view name, std::string_view marker) {
    return name.find(marker) != name.npos;
}

UIType XUIType::GetUIType(std::string_view resName) {
    for (size_t type = 0; type < MARKERS.size(); ++type)
        if (Has(resName, MARKERS[type])) return UIType(type);
    return UIType::Widget;
}

bool XUIType::IsGuidWidget(std::string_view resName) {
    return Has(resName, "XUIAlert") || Has(resName, "XUILoading") || Has(resName, "XUIGuide") ||
           Has(resName, "XUIWidgetGuide");
}

DESCRIBE(UIType, "XUI.XUIManager.XUIType.UIType") {
    for (size_t value = 0; value < XUIType::MARKERS.size(); ++value)
        type.value(std::string(XUIType::MARKERS[value].substr(3)).c_str(), UIType(value));
}

DESCRIBE(XUIType, "XUI.XUIManager.XUIType") {
    MEMBERS(GetUIType, IsGuidWidget, IsCommonWidget);
    for (std::string_view marker : XUIType::MARKERS) {
        std::string name(marker.substr(3));
        std::transform(name.begin(), name.end(), name.begin(),
                       [](unsigned char letter) { return std::toupper(letter); });
        type.constant(name.c_str(), std::string(marker));
    }
}

}  // namespace XUI
