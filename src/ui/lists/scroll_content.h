// A long list behind a viewport. Each row has a scene object, but only the rows near the viewport have a widget: rows
// that come near take over the widgets of those that have left.
#pragma once

#include "engine/canvas/layout.h"
#include "ui/widget.h"

namespace XUI {

// Row indices begin at 0 here, but at 1 in the scripts' callbacks.
class XUIScrollContent {
public:
    using Widget = std::shared_ptr<XUIWidget>;
    using FillData = base::Callback<void(int, Widget)>;
    using GetCellSize = base::Callback<float(int)>;

    // A layout group on `content` has to arrange the rows. Each row is a copy of the content's first child whose name
    // begins with "cell". `moved` is what scrolls: the content, or its parent if that holds several lists.
    XUIScrollContent(engine::RectTransform& viewport, engine::RectTransform& content, engine::RectTransform& moved);
    XUIScrollContent(const XUIScrollContent&) = delete;

    // Sets how many rows there are, and by which widgets they are shown. `fill` gets the number of a row and the widget
    // that is to show it.
    void SetData(const std::string& widgetName, int count, FillData fill);
    // `cellSize` returns the height of a row. It takes effect with the next SetData or UpdataCellSize.
    void SetCellSizeCallBack(GetCellSize cellSize) { cellSize_ = std::move(cellSize); }
    void UpdataCellSize(int index);
    void SetContentSizeChangeFun(base::Callback<void()> changed) { onContentSizeChange_ = std::move(changed); }
    void RefreshData();  // refreshes the open widgets
    void Clear();        // returns the widgets to their pool
    void Destroy();      // removes the rows, too; the list can't be used afterwards

    void Update();  // to be called every frame

    // The first and last row near the viewport; -1 for none.
    int BeginIndex() const { return beginIndex_; }
    int EndIndex() const { return endIndex_; }
    int DataCount() const { return dataCount_; }

    void ScrollToIndex(int index, engine::Axis axis);  // a hidden list goes there as soon as it is seen
    void ForgetScroll() { wanted_.reset(); }           // a hidden list stays where it is
    bool IsAtEnd(engine::Axis axis) const;
    void SetVisible(bool isVisible);

private:
    enum class Fill { New, All };  // which rows to fill: those that get a widget, or all
    struct Row {
        base::Ref<engine::RectTransform> cell;
        Widget widget;
    };
    struct Parked {
        int row;  // the last one that the widget showed
        Widget widget;
    };

    engine::SceneObject& CellTemplate() const;
    void SetDataCount(int count);
    void RefreshViewPortCell(Fill fill);
    void HideWidget(int index);
    void ShowWidget(int index, Fill fill);
    Widget GetWidget(int index);
    void OnContentSizeChange();

    base::Ref<engine::RectTransform> viewport_, content_, moved_;
    std::string cellWidgetName_;
    int dataCount_ = 0;
    FillData onFillData_;
    GetCellSize cellSize_;
    std::vector<Row> rows_;       // those beyond dataCount_ are inactive
    std::vector<Parked> parked_;  // widgets without a row, oldest first
    int beginIndex_ = -1, endIndex_ = -1;
    bool isArranged_ = true;  // false: rows may have other places than they had at the last refresh
    std::optional<std::pair<int, engine::Axis>> wanted_;  // what ScrollToIndex was told while the list was hidden
    base::Vector2 lastPosition_;                          // world position of the content at the last refresh
    base::Vector2 lastWindow_;                            // size of the viewport then
    base::Vector2 lastSize_;
    bool isContentSizeDirty_ = false;
    base::Callback<void()> onContentSizeChange_;
};

}  // namespace XUI
