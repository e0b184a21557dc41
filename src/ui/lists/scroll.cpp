#include "ui/lists/scroll.h"

#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using engine::Axis, engine::RectTransform;
using Content = XUIScrollContent;

DESCRIBE(XUIScroll, "XUI.XUIScroll") {
    using Self = XUIScroll;
    type.base<engine::Component>();
    type.function("Create", &Self::Create).function("Release", &Self::Release);
    type.method("Init", &Self::Init).method("Fini", &Self::Fini).property("ScrollRect", &Self::ScrollRect);
    type.property("beginIndex", [](const Self& self) { return self.Content() ? self.Content()->BeginIndex() : -1; });
    type.property("endIndex", [](const Self& self) { return self.Content() ? self.Content()->EndIndex() : -1; });
    type.method("SetData", [](Self& self, const std::string& widgetName, int count, Content::FillData fill) {
        if (const auto content = self.Content()) content->SetData(widgetName, count, std::move(fill));
    });
    type.method("SetCellSizeCallBack", [](Self& self, Content::GetCellSize size) {
        if (const auto content = self.Content()) content->SetCellSizeCallBack(std::move(size));
    });
    type.method("SetContentSizeChangeFun", [](Self& self, Callback<void()> changed) {
        if (const auto content = self.Content()) content->SetContentSizeChangeFun(std::move(changed));
    });
    type.method("UpdataCellSize", [](Self& self, int index) {
        if (const auto content = self.Content()) content->UpdataCellSize(index);
    });
    type.method("Clear", [](Self& self) {
        if (const auto content = self.Content()) content->Clear();
    });
    type.method("RefreshData", [](Self& self) {
        if (const auto content = self.Content()) content->RefreshData();
    });
    type.method("ScrollToBegin", &Self::ScrollToBegin).method("ScrollToEnd", &Self::ScrollToEnd);
    type.method("ScrollToIndex", &Self::ScrollToIndex).method("IsAtEnd", &Self::IsAtEnd);
}

DESCRIBE(XUIScrollExt, "XUI.XUIScrollExt") {
    using Self = XUIScrollExt;
    type.base<engine::Component>();
    type.function("Create", &Self::Create).function("Release", &Self::Release);
    type.method("Init", &Self::Init).method("Fini", &Self::Fini).property("ScrollRect", &Self::ScrollRect);
    type.method("SetData", [](Self& self, int index, const std::string& widgetName, int count, Content::FillData fill) {
        if (const auto content = self.Find(index)) content->SetData(widgetName, count, std::move(fill));
    });
    type.method("SetContent", [](Self& self, const std::string& name, const std::string& widgetName, int count,
                                 Content::FillData fill) {
        if (const auto content = self.Find(name)) content->SetData(widgetName, count, std::move(fill));
    });
    type.method("SetContentSizeChangeFun", [](Self& self, const std::string& name, Callback<void()> changed) {
        if (const auto content = self.Find(name)) content->SetContentSizeChangeFun(std::move(changed));
    });
    type.method("SetVisible", [](Self& self, const std::string& name, bool isVisible) {
        if (const auto content = self.Find(name)) content->SetVisible(isVisible);
    });
    type.method("Clear", &Self::Clear).method("RefreshData", &Self::RefreshData);
    type.method("RefreshData", [](Self& self, int index) {
        if (const auto content = self.Find(index)) content->RefreshData();
    });
    type.method("RefreshContent", [](Self& self, const std::string& name) {
        if (const auto content = self.Find(name)) content->RefreshData();
    });
    type.method("ScrollToBegin", &Self::ScrollToBegin).method("ScrollToEnd", &Self::ScrollToEnd);
    type.method("ScrollToIndex", &Self::ScrollToIndex);
}

namespace {

std::optional<Axis> AxisOf(const engine::ScrollRect* scroll) {
    if (!scroll || scroll->horizontal == scroll->vertical) return std::nullopt;
    return scroll->horizontal ? Axis::Horizontal : Axis::Vertical;
}

RectTransform& WindowOf(const engine::ScrollRect& scroll) {
    return scroll.viewport ? *scroll.viewport : dynamic_cast<RectTransform&>(scroll.GetTransform());
}

template <class List>
List* CreateFor(engine::ScrollRect* scroll, const char* name) {
    if (!scroll) {
        log::Warning(std::string("XUIWarning: Create ") + name + " using null!");
        return nullptr;
    }
    List& list = scroll->GetObject().GetOrAdd<List>();
    list.Init(*scroll);
    return &list;
}

}  // namespace

// One list

XUIScroll* XUIScroll::Create(engine::ScrollRect* scroll) {
    return CreateFor<XUIScroll>(scroll, "scroll");
}

void XUIScroll::Release(XUIScroll* scroll) {
    if (scroll) scroll->Fini();
}

static RectTransform& ContentOf(const engine::ScrollRect& scroll) {
    if (!scroll.content) throw std::runtime_error("The scroll view " + scroll.Name() + " has no content");
    return *scroll.content;
}

void XUIScroll::Init(engine::ScrollRect& scroll) {
    Fini();
    scrollRect_ = &scroll;
    content_ = std::make_shared<XUIScrollContent>(WindowOf(scroll), ContentOf(scroll));
}

void XUIScroll::Fini() {
    scrollRect_ = nullptr;
    if (const auto content = std::exchange(content_, nullptr)) content->Destroy();
}

void XUIScroll::OnUpdate() {
    if (const auto content = content_) content->Update();
}

void XUIScroll::ScrollToIndex(int index) {
    const auto content = content_;
    if (const auto axis = AxisOf(ScrollRect()); axis && content) content->ScrollToIndex(index, *axis);
}

void XUIScroll::ScrollToEnd() {
    if (content_) ScrollToIndex(content_->DataCount() - 1);
}

bool XUIScroll::IsAtEnd() const {
    const auto axis = AxisOf(ScrollRect());
    return axis && content_ && content_->IsAtEnd(*axis);
}

// Several lists

XUIScrollExt* XUIScrollExt::Create(engine::ScrollRect* scroll) {
    return CreateFor<XUIScrollExt>(scroll, "scrollext");
}

void XUIScrollExt::Release(XUIScrollExt* scroll) {
    if (scroll) scroll->Fini();
}

void XUIScrollExt::Init(engine::ScrollRect& scroll) {
    Fini();
    scrollRect_ = &scroll;
    for (engine::Transform* child : ContentOf(scroll).Children()) {
        const std::string& name = child->Name();
        if (name.find("Content") == name.npos && name.find("content") == name.npos) continue;
        if (Find(name))
            throw std::runtime_error("Two lists of the scroll view " + scroll.Name() + " are named " + name);
        auto& content = dynamic_cast<RectTransform&>(*child);
        sections_.push_back({name, std::make_shared<XUIScrollContent>(WindowOf(scroll), content)});
    }
}

void XUIScrollExt::Fini() {
    scrollRect_ = nullptr;
    for (const Section& section : std::exchange(sections_, {})) section.content->Destroy();
}

void XUIScrollExt::OnUpdate() {
    for (const Section& section : std::vector(sections_)) section.content->Update();
}

std::shared_ptr<XUIScrollContent> XUIScrollExt::Find(int index) const {
    return index >= 0 && index < int(sections_.size()) ? sections_[index].content : nullptr;
}

std::shared_ptr<XUIScrollContent> XUIScrollExt::Find(const std::string& name) const {
    for (const Section& section : sections_)
        if (section.name == name) return section.content;
    return nullptr;
}

void XUIScrollExt::Clear() {
    for (const Section& section : std::vector(sections_)) section.content->Clear();
}

void XUIScrollExt::RefreshData() {
    for (const Section& section : std::vector(sections_)) section.content->RefreshData();
}

void XUIScrollExt::ScrollToIndex(int index, int contentIndex) {
    const auto content = Find(contentIndex);
    if (const auto axis = AxisOf(ScrollRect()); axis && content) content->ScrollToIndex(index, *axis);
}

void XUIScrollExt::ScrollToEnd(int contentIndex) {
    if (const auto content = Find(contentIndex)) ScrollToIndex(content->DataCount() - 1, contentIndex);
}

}  // namespace XUI
