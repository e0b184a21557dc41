// The long lists of a scroll view, as scripts use them.
#pragma once

#include "engine/canvas/scroll_rect.h"
#include "ui/lists/scroll_content.h"

namespace XUI {

// On a scroll view whose content is one list. It scrolls to rows as long as the view moves along one axis only.
class XUIScroll final : public engine::Component {
public:
    // The view's own one, which begins anew. None, with a warning, without a view.
    static XUIScroll* Create(engine::ScrollRect* scroll);
    static void Release(XUIScroll* scroll);

    void Init(engine::ScrollRect& scroll);
    void Fini();
    engine::ScrollRect* ScrollRect() const { return scrollRect_.Get(); }
    // None before and after its time. Hold on to it while it runs: scripts that it calls may end it.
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

// On a scroll view with several lists, one after the other: all children of its content whose name has "content" in it.
// Lists that there aren't are left alone.
class XUIScrollExt final : public engine::Component {
public:
    static XUIScrollExt* Create(engine::ScrollRect* scroll);
    static void Release(XUIScrollExt* scroll);

    void Init(engine::ScrollRect& scroll);  // fails when two of them have one name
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
