// A pool of widgets of the same name.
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
    void Clear();    // destroys the idle widgets
    void Destroy();  // destroys all widgets; the group can't be used afterwards

private:
    std::string resName_;
    std::vector<std::shared_ptr<XUIWidget>> inUse_;
    Framework::Pool<std::shared_ptr<XUIWidget>> idle_;
    // Parent of idle widgets. Only set for UIType::Widget; idle widgets of other types keep the parent that they had.
    base::Ref<engine::SceneObject> root_;
};

}  // namespace XUI
