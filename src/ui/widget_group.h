// Widgets of one name that are needed in numbers: those given back are used again.
#pragma once

#include "framework/pool.h"
#include "ui/widget.h"

namespace XUI {

class XUIWidgetGroup {
public:
    explicit XUIWidgetGroup(std::string resName);
    XUIWidgetGroup(const XUIWidgetGroup&) = delete;

    std::shared_ptr<XUIWidget> SpawnWidget();  // neither opened nor placed
    void RecycleWidget(const std::shared_ptr<XUIWidget>& widget);
    void RecycleAll();
    void Clear();    // the idle ones
    void Destroy();  // with all its widgets; the end of its life

private:
    std::string resName_;
    std::vector<std::shared_ptr<XUIWidget>> inUse_;
    Framework::Pool<std::shared_ptr<XUIWidget>> idle_;
    base::Ref<engine::SceneObject> root_;  // where idle ones without a layer of their own are kept
};

}  // namespace XUI
