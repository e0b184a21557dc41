// One long list in a window that shows a part of it. Each row has a place, but only the rows near the window have a
// widget: those that come near take over the widgets of those that have left.
#pragma once

#include "engine/canvas/layout.h"
#include "ui/widget.h"

namespace XUI {

// Rows count from 0 here, but from 1 in what scripts are told.
class XUIScrollContent {
public:
    using Widget = std::shared_ptr<XUIWidget>;
    using FillData = base::Callback<void(int, Widget)>;
    using GetCellSize = base::Callback<float(int)>;

    // A layout group on the content is expected to arrange the rows. Each is a copy of its first child whose name
    // begins with "cell".
    XUIScrollContent(engine::RectTransform& viewport, engine::RectTransform& content);
    XUIScrollContent(const XUIScrollContent&) = delete;

    // Says what the rows are: `fill` tells a widget which row it is now.
    void SetData(const std::string& widgetName, int count, FillData fill);
    void SetCellSizeCallBack(GetCellSize cellSize) {
        cellSize_ = std::move(cellSize);
    }  // heights, for the next SetData
    void UpdataCellSize(int index);
    void SetContentSizeChangeFun(base::Callback<void()> changed) { onContentSizeChange_ = std::move(changed); }
    void RefreshData();  // of the widgets that are there
    void Clear();        // gives back the widgets
    void Destroy();      // and removes the rows; the end of its life

    void Update();  // every frame

    // The first and last row near the window; -1 for none.
    int BeginIndex() const { return beginIndex_; }
    int EndIndex() const { return endIndex_; }
    int DataCount() const { return dataCount_; }

    void ScrollToIndex(int index, engine::Axis axis);
    bool IsAtEnd(engine::Axis axis) const;
    void SetVisible(bool isVisible);

private:
    enum class Fill { New, All };  // which rows are told what they are
    struct Row {
        base::Ref<engine::RectTransform> cell;
        Widget widget;
    };
    struct Parked {
        int row;  // that it last showed
        Widget widget;
    };

    engine::SceneObject& CellTemplate() const;
    void SetDataCount(int count);
    void RefreshViewPortCell(Fill fill);
    void HideWidget(int index);
    void ShowWidget(int index, Fill fill);
    Widget GetWidget(int index);
    void OnContentSizeChange();

    base::Ref<engine::RectTransform> viewport_, content_;
    std::string cellWidgetName_;
    int dataCount_ = 0;
    FillData onFillData_;
    GetCellSize cellSize_;
    std::vector<Row> rows_;       // those beyond the count are switched off
    std::vector<Parked> parked_;  // the oldest first
    int beginIndex_ = -1, endIndex_ = -1;
    base::Vector2 lastPosition_;  // of the content, in the world
    base::Vector2 lastSize_;
    bool isContentSizeDirty_ = false;
    base::Callback<void()> onContentSizeChange_;
};

}  // namespace XUI
