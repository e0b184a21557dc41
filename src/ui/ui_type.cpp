/*
 * Derives a widget's kind from its name and holds, for each kind, the factory, layer and mask. The
 * same table supplies the names that scripts see, so a new kind needs an entry here and a value at
 * the same place in UIType.
 */
#include "ui/ui_type.h"

#include "base/describe.h"
#include "ui/tips.h"
#include "ui/widget_kinds.h"

namespace XUI {

// Gives the constructors of all widget classes one signature, so that the table can hold them as
// plain function pointers.
template <class T>
static std::shared_ptr<XUIWidget> Make(const std::string& resName) {
    return std::make_shared<T>(resName);
}

// GetUIType casts the index to UIType, so the order must match: "XUIPage" is at 4, the value of
// UIType::Page. As a constinit table it is ready before any dynamic initialisation.
constinit const std::array<XUIKind, 13> XUIType::KINDS{{
    {"XUIWidget", &Make<XUIWidget>},
    {"XUIScene", &Make<XUIScene>, "LayerScene"},
    {"XUIBoard", &Make<XUIBoard>, "LayerBoard"},
    {"XUIMain", &Make<XUIMain>, "XUIRootSafe/LayerMain"},
    {"XUIPage", &Make<XUIWidget>},
    {"XUIWindow", &Make<XUIWindow>, "XUIRootSafe/LayerWindow"},
    {"XUIDialog", &Make<XUIDialog>, "XUIRootSafe/LayerDialog", "MaskDialog"},
    {"XUIMessageBox", &Make<XUIMessageBox>, "XUIRootSafe/LayerMessageBox", "MaskMessageBox"},
    {"XUIPop", &Make<XUIPop>, "XUIRootSafe/LayerPop"},
    {"XUITips", &Make<XUITips>, "XUIRootSafe/LayerTips"},
    {"XUIGuide", &Make<XUIWidget>, "XUIRootSafe/LayerGuide"},
    {"XUILoading", &Make<XUIWidget>, "XUIRootSafe/LayerLoading", "MaskLoading"},
    {"XUIAlert", &Make<XUIWidget>, "XUIRootSafe/LayerAlert", "MaskAlert"},
}};

static bool Has(std::string_view name, std::string_view marker) {
    return name.find(marker) != name.npos;
}

UIType XUIType::GetUIType(std::string_view resName) {
    for (size_t type = 0; type < KINDS.size(); ++type)
        if (Has(resName, KINDS[type].marker)) return UIType(type);
    return UIType::Widget;
}

bool XUIType::IsGuidWidget(std::string_view resName) {
    // "XUIWidgetGuide" needs a check of its own, because GetUIType sees "XUIWidget" in it and
    // returns Widget.
    return Has(resName, "XUIAlert") || Has(resName, "XUILoading") || Has(resName, "XUIGuide") ||
           Has(resName, "XUIWidgetGuide");
}

DESCRIBE(UIType, "XUI.XUIManager.XUIType.UIType") {
    for (size_t value = 0; value < XUIType::KINDS.size(); ++value)
        type.value(std::string(XUIType::KINDS[value].marker.substr(3)).c_str(), UIType(value));
}

DESCRIBE(XUIType, "XUI.XUIManager.XUIType") {
    MEMBERS(GetUIType, IsGuidWidget, IsCommonWidget);
    for (const XUIKind& kind : XUIType::KINDS) {
        // Cuts off "XUI": the marker "XUIMessageBox" becomes the constant MESSAGEBOX, whose value
        // is the whole marker.
        std::string name(kind.marker.substr(3));
        std::transform(name.begin(), name.end(), name.begin(),
                       [](unsigned char letter) { return std::toupper(letter); });
        type.constant(name.c_str(), std::string(kind.marker));
    }
}

}  // namespace XUI
