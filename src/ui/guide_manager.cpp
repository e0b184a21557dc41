#include "ui/guide_manager.h"

#include "ui/ui_type.h"

namespace XUI {

bool XUIGuideManager::GuideCheck(const std::shared_ptr<XUIWidget>& widget) const {
    return !XUIType::IsGuidWidget(widget->ResName()) && LuaHandlerTools::Instance().Call<bool>("GuideCheck", widget);
}

}  // namespace XUI
