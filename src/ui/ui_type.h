// What kind a widget is of follows from its name: "XUIWindowMail" is a window.
#pragma once

#include "base/common.h"

namespace XUI {

enum class UIType { Widget, Scene, Board, Main, Page, Window, Dialog, MessageBox, Pop, Tips, Guide, Loading, Alert };

struct XUIType {
    static constexpr std::array<std::string_view, 13> MARKERS{
        "XUIWidget",     "XUIScene", "XUIBoard", "XUIMain",  "XUIPage",    "XUIWindow", "XUIDialog",
        "XUIMessageBox", "XUIPop",   "XUITips",  "XUIGuide", "XUILoading", "XUIAlert"};

    // The first whose marker the name has anywhere in it; Widget for a name without one.
    static UIType GetUIType(std::string_view resName);
    static bool IsCommonWidget(std::string_view resName) { return GetUIType(resName) == UIType::Widget; }
    static bool IsGuidWidget(std::string_view resName);  // whether guides leave it alone
};

}  // namespace XUI
