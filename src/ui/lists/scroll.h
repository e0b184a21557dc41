// Components through which scripts use long lists in scroll views.
#pragma once

#include "engine/canvas/scroll_rect.h"
#include "ui/lists/scroll_content.h"

namespace XUI {

// For a scroll view whose content is one list. Scrolling to a row works only if the view moves along a single axis.
class XUIScroll final : public engine::Component {
public:
    // Adds this component to the scroll view, or resets the one that it has. Null, with a warning, if there is no view.
    static XUIScroll* Create(engine::ScrollRect* scroll);
    static void Release(XUIScroll* scroll);

    void Init(engine::ScrollRect& scroll);
    void Fini();
    engine::ScrollRect* ScrollRect() const { return scrollRect_.Get(); }
    // Null before Init and after Fini. Callers keep a copy of the pointer while they use it, because a script may call
    // Fini meanwhile.
    std::shared_ptr<XUIScrollContent> Content() const { return content_; }

    void ScrollToIndex(int index);
    void ScrollToBegin() { ScrollToIndex(0); }
    void ScrollToEnd();
    bool IsAtEnd() const;

protected:
    void OnUpdate() override;
    void OnDestroy() override { Fini(); }

private:
    base::Ref<engine::ScrollRect> scrollRect_;
    std::shared_ptr<XUIScrollContent> content_;
};

// For a scroll view with several lists: all children of its content whose name contains "content" or "Content". Calls
// for a list that doesn't exist do nothing.
class XUIScrollExt final : public engine::Component {
public:
    static XUIScrollExt* Create(engine::ScrollRect* scroll);
    static void Release(XUIScrollExt* scroll);

    void Init(engine::ScrollRect& scroll);  // throws if two lists have the same name
    void Fini();
    engine::ScrollRect* ScrollRect() const { return scrollRect_.Get(); }

    std::shared_ptr<XUIScrollContent> Find(int index) const;
    std::shared_ptr<XUIScrollContent> Find(const std::string& name) const;
    void Clear();
    void RefreshData();

    void ScrollToIndex(int index, int contentIndex);
    void ScrollToBegin(int contentIndex) { ScrollToIndex(0, contentIndex); }
    void ScrollToEnd(int contentIndex);

protected:
    void OnUpdate() override;
    void OnDestroy() override { Fini(); }

private:
    struct Section {
        std::string name;
        std::shared_ptr<XUIScrollContent> content;
    };
    base::Ref<engine::ScrollRect> scrollRect_;
    std::vector<Section> sections_;
};

}  // namespace XUI
