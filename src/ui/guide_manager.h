// Guides are tutorials, run by scripts. This module asks the scripts about them.
#pragma once

#include "framework/module.h"
#include "lua/support_modules.h"
#include "ui/widget.h"

namespace XUI {

class XUIGuideManager final : public Framework::IModule {
public:
    static XUIGuideManager& Instance() { return engine::Current().Service<XUIGuideManager>(); }

    bool GuideCheck(const std::shared_ptr<XUIWidget>& widget) const;  // whether the open widget starts a guide's step
    void GuideRecheck() const { LuaHandlerTools::Instance().Call("GuideRecheck"); }
    bool IsTriggerGuide() const { return LuaHandlerTools::Instance().Call<bool>("IsTriggerGuide"); }
};

}  // namespace XUI
