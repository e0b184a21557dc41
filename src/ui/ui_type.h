// The kind of a widget follows from its name: "XUIWindowMail" is a window.
#pragma once

#include "base/common.h"

namespace XUI {

class XUIWidget;

enum class UIType { Widget, Scene, Board, Main, Page, Window, Dialog, MessageBox, Pop, Tips, Guide, Loading, Alert };

struct XUIKind {
    std::string_view marker;  // part of the widgets' names
    std::shared_ptr<XUIWidget> (*make)(const std::string& resName);
    // Path of the object below which the widgets are placed. It starts at "XUIRoot", "XUIRootScene" or "XUIRootBoard".
    // If it is null, widgets stay where they are.
    const char* layer = nullptr;
    const char* mask = nullptr;  // name of the object on the layer that catches presses beside the widgets
};

struct XUIType {
    static const std::array<XUIKind, 13> KINDS;  // indexed by UIType

    // The first kind whose marker occurs anywhere in the name; Widget if there is none.
    static UIType GetUIType(std::string_view resName);
    static bool IsCommonWidget(std::string_view resName) { return GetUIType(resName) == UIType::Widget; }
    static bool IsGuidWidget(std::string_view resName);  // whether tutorials ("guides") ignore the widget
};

}  // namespace XUI
