/*
 * Asks the scripts whether a widget starts a guide, unless IsGuidWidget accepts its resource name.
 */
#include "ui/guide_manager.h"

#include "ui/ui_type.h"

namespace XUI {

bool XUIGuideManager::GuideCheck(const std::shared_ptr<XUIWidget>& widget) const {
    // Stays false if the call fails.
    bool isStarted = false;
    if (!XUIType::IsGuidWidget(widget->ResName()))
        base::LogErrors([&] { isStarted = LuaHandlerTools::Instance().Call<bool>("GuideCheck", widget); });
    return isStarted;
}

}  // namespace XUI
