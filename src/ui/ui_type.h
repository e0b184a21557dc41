// What kind a widget is of follows from its name: "XUIWindowMail" is a window.
#pragma once

#include "base/common.h"

namespace XUI {

class XUIWidget;

enum class UIType { Widget, Scene, Board, Main, Page, Window, Dialog, MessageBox, Pop, Tips, Guide, Loading, Alert };

struct XUIKind {
    std::string_view marker;  // in the names
    std::shared_ptr<XUIWidget> (*make)(const std::string& resName);
    const char* layer = nullptr;  // below the kind's root; widgets without one stay where they were put
    const char* mask = nullptr;   // on the layer
};

struct XUIType {
    static const std::array<XUIKind, 13> KINDS;  // by UIType

    // The first whose marker the name has anywhere in it; Widget for a name without one.
    static UIType GetUIType(std::string_view resName);
    static bool IsCommonWidget(std::string_view resName) { return GetUIType(resName) == UIType::Widget; }
    static bool IsGuidWidget(std::string_view resName);  // whether guides leave it alone
};

}  // namespace XUI
