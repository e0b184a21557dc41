/*
 * Hands out widgets of one name and takes them back for reuse; XUIManager creates and releases
 * them.
 */
#include "ui/widget_group.h"

#include "ui/manager.h"

namespace XUI {

using engine::SceneObject;

XUIWidgetGroup::XUIWidgetGroup(std::string resName)
    : resName_(std::move(resName)),
      idle_(
          decltype(idle_)::UNLIMITED, [this] { return XUIManager::Instance().CreateWidgetForGroup(resName_); },
          [](const std::shared_ptr<XUIWidget>& widget) { XUIManager::Instance().ReleaseWidgetForGroup(widget); }) {
    if (XUIType::IsCommonWidget(resName_))
        root_ = &SceneObject::Create(resName_, &XUIManager::XUIWidgetPool().GetTransform(), false);
}

// Recycling first moves the widgets in use to the idle ones, so Clear reaches them too.
void XUIWidgetGroup::Destroy() {
    RecycleAll();
    Clear();
    if (root_) root_->Destroy();
}

std::shared_ptr<XUIWidget> XUIWidgetGroup::SpawnWidget() {
    return inUse_.emplace_back(idle_.Spawn());
}

void XUIWidgetGroup::RecycleWidget(const std::shared_ptr<XUIWidget>& widget) {
    widget->ClearContext();
    widget->HideWidget();
    // A widget that isn't in use, such as one recycled twice, isn't pooled again.
    if (std::erase(inUse_, widget)) idle_.Recycle(widget);
    if (root_) widget->SetParent(&root_->GetTransform());
}

void XUIWidgetGroup::RecycleAll() {
    // Loops over a copy, because RecycleWidget erases from inUse_.
    for (auto& widget : std::vector(inUse_)) RecycleWidget(widget);
}

void XUIWidgetGroup::Clear() {
    idle_.Clear();
}

}  // namespace XUI
