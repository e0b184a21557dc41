#include "ui/lists/scroll.h"

#include <gmock/gmock.h>

#include "engine/canvas/layout_group.h"
#include "tests/ui/ui_test.h"

namespace XUI {
namespace {

using namespace base;
using engine::SceneObject, engine::RectTransform;
using testing::ElementsAre, testing::IsEmpty;

class ScrollTest : public UITest {
protected:
    // The viewport is 500 units high, and each row 100. Rows up to 50 units outside the viewport have widgets, too.
    void SetUp() override {
        AddWidget("XUIWidgetRow", "function env.OnClose() error('a row fails') end");
        AddWidget("XUIWidgetOther");
        Start();
        MakeWindow();
    }
    void MakeWindow() {
        SceneObject& window = SceneObject::Create("Window", &XUIManager::XUIRoot()->GetTransform());
        view = &window.Add<engine::ScrollRect>();
        view->horizontal = false;
        auto& rect = window.GetOrAdd<RectTransform>();
        rect.SetSize({200, 500});
        content = &Content("Content", rect);
        view->content = content;
        scroll = XUIScroll::Create(view.Get());
    }
    RectTransform& Content(const char* name, engine::Transform& parent) {
        SceneObject& object = SceneObject::Create(name, &parent);
        auto& rect = object.Add<RectTransform>();
        rect.SetPivot({0.5f, 1});
        rect.SetAnchorMin({0.5f, 1});
        rect.SetAnchorMax({0.5f, 1});
        rect.SetAnchoredPosition({0, 0});
        auto& group = object.Add<engine::VerticalLayoutGroup>();
        group.childControlHeight = true;
        group.childForceExpandHeight = false;
        object.Add<engine::ContentSizeFitter>().verticalFit = engine::ContentSizeFitter::FitMode::MinSize;
        SceneObject& cell = SceneObject::Create("cell", &rect);
        cell.Add<RectTransform>();
        cell.Add<engine::LayoutElement>().minHeight = 100;
        return rect;
    }
    void SetData(int count, const std::string& widget = "XUIWidgetRow") {
        scroll->Content()->SetData(widget, count, [this](int row, const std::shared_ptr<XUIWidget>& widget) {
            filled.push_back(row);
            widgets[row] = widget;
        });
    }
    std::vector<int> Filled() { return std::exchange(filled, {}); }
    std::pair<int, int> Seen() const { return {scroll->Content()->BeginIndex(), scroll->Content()->EndIndex()}; }
    void MoveTo(float y) {
        content->SetAnchoredPosition({0, y});
        Frame();
    }

    Ref<engine::ScrollRect> view;
    Ref<RectTransform> content;
    Ref<XUIScroll> scroll;
    std::vector<int> filled;
    std::map<int, std::shared_ptr<XUIWidget>> widgets;
};

TEST_F(ScrollTest, OnlyRowsNearTheWindowHaveWidgets) {
    engine::Transform& page = view->GetTransform();
    page.SetLocalScale(Vector3(0));  // like a page at the start of its opening tween
    SetData(100);
    for (float scale : {0.3f, 1.0f}) {
        page.SetLocalScale(Vector3(scale));
        Frame();
    }
    EXPECT_EQ(content->Size().y, 10000);
    EXPECT_THAT(Filled(), ElementsAre(1, 2, 3, 4, 5, 6));
    EXPECT_EQ(Seen(), std::pair(0, 5));
    Frame();
    Await([&] { return widgets[1]->IsOpen(); });
    EXPECT_THAT(Filled(), IsEmpty());

    const auto first = widgets[1];
    MoveTo(160);  // the first row leaves, and its widget is reused below
    EXPECT_THAT(Filled(), ElementsAre(7, 8));
    EXPECT_EQ(Seen(), std::pair(1, 7));
    EXPECT_EQ(widgets[7], first);
    EXPECT_EQ(first->XUIObject()->GetTransform().Parent(), &content->Child(7));  // child 0 is the template of the rows
}

TEST_F(ScrollTest, DataChangesUnderTheSameWidgets) {
    SetData(6);
    const auto before = widgets;
    SetData(2);
    EXPECT_EQ(content->Size().y, 200);
    EXPECT_EQ(Seen(), std::pair(0, 1));
    SetData(6);
    EXPECT_EQ(widgets, before);  // each row has its former widget again
    SetData(0);
    EXPECT_EQ(Seen(), std::pair(-1, -1));
    EXPECT_TRUE(scroll->IsAtEnd());
    SetData(6, "XUIWidgetOther");
    EXPECT_EQ(widgets[1]->ResName(), "XUIWidgetOther");

    scroll->Fini();
    EXPECT_EQ(content->ChildCount(), 1);
    Filled();
    Frame();
    EXPECT_THAT(Filled(), IsEmpty());
}

TEST_F(ScrollTest, AListThatIsFilledWhileHiddenOpensFewWidgets) {
    view->GetObject().SetActive(false);
    SetData(3);
    EXPECT_THAT(Filled(), ElementsAre(1, 2, 3)) << "scripts may use the widgets of a short list at once";
    SetData(100);
    EXPECT_LE(Filled().size(), 20);
    view->GetObject().SetActive(true);
    Frame();
    EXPECT_EQ(Seen(), std::pair(0, 5));

    view->GetObject().SetActive(false);
    SetData(101);  // a message arrives
    scroll->ScrollToEnd();
    view->GetObject().SetActive(true);
    Frame();
    EXPECT_EQ(Seen().second, 100);
    EXPECT_TRUE(scroll->IsAtEnd());
    scroll->ScrollToBegin();
    Filled();

    view->GetObject().SetActive(false);
    SetData(2);
    EXPECT_THAT(Filled(), ElementsAre(1, 2)) << "they have widgets, which are to show the new records at once";
    SetData(100);
    view->GetObject().SetActive(true);
    Frame();
    EXPECT_EQ(Seen(), std::pair(0, 5));
}

TEST_F(ScrollTest, ARecordThatFailsLeavesOnlyItsOwnRowEmpty) {
    SetData(3);
    auto fail = [](int row) {
        if (row == 2) throw std::runtime_error("a record fails");
        return 100.0f;
    };
    scroll->Content()->SetCellSizeCallBack(fail);
    scroll->Content()->SetData("XUIWidgetRow", 4, [&](int row, const std::shared_ptr<XUIWidget>& widget) {
        fail(row);
        widgets[row] = widget;
    });
    for (int row = 1; row <= 4; ++row) EXPECT_EQ(widgets[row]->IsOpenInLogic(), row != 2) << row;
}

TEST_F(ScrollTest, ScrollsByTheSizeOfATurnedScreen) {
    auto& window = dynamic_cast<RectTransform&>(view->GetTransform());
    window.SetAnchorMin({0, 0});
    window.SetAnchorMax({1, 1});
    window.SetSizeDelta({0, 0});
    Frame();
    engine::Screen::Get().SetResolution(720, 1280);
    SetData(30);
    scroll->ScrollToEnd();
    const Vector2 position = content->AnchoredPosition();
    Frame();
    EXPECT_NEAR(position.y, 3000 - window.Size().y, 1);
}

TEST_F(ScrollTest, RowsThatComeIntoViewWithoutScrollingHaveWidgets) {
    float height = 400;
    scroll->Content()->SetCellSizeCallBack([&](int row) { return row == 1 ? height : 100; });
    SetData(20);
    Frame();
    EXPECT_EQ(Seen(), std::pair(0, 2));
    height = 100;
    scroll->Content()->UpdataCellSize(0);
    Frame();
    EXPECT_EQ(Seen(), std::pair(0, 5));
    height = 300;
    scroll->Content()->UpdataCellSize(0);
    scroll->ScrollToEnd();
    EXPECT_EQ(content->AnchoredPosition().y, 1700);

    scroll->ScrollToBegin();
    dynamic_cast<RectTransform&>(view->GetTransform()).SetPivot({0.5f, 1});
    Frame();
    dynamic_cast<RectTransform&>(view->GetTransform()).SetSize({200, 700});  // it grows downwards
    Frame();
    EXPECT_EQ(Seen(), std::pair(0, 5));
}

TEST_F(ScrollTest, GoesToRows) {
    int changes = 0;
    scroll->Content()->SetContentSizeChangeFun([&] { ++changes; });
    scroll->Content()->SetCellSizeCallBack([](int row) { return row == 10 ? 300.0f : 100.0f; });
    SetData(20);
    Frame();
    EXPECT_EQ(changes, 1);
    scroll->ScrollToEnd();
    MoveTo(0);  // back to where it was in the last frame
    EXPECT_EQ(Seen(), std::pair(0, 5));
    struct Case {
        int row;
        float position;
    };
    for (auto [row, position] : {Case{9, 700}, {4, 0}, {20, 0}, {19, 1700}, {-1, 1700}}) {
        scroll->ScrollToIndex(row);
        EXPECT_EQ(content->AnchoredPosition().y, position) << row;
        EXPECT_EQ(scroll->IsAtEnd(), position == 1700);
    }
    view->SetVelocity({0, -1000});  // the player has just flung the list
    scroll->ScrollToEnd();
    Frame();
    EXPECT_TRUE(scroll->IsAtEnd());
    scroll->ScrollToBegin();
    EXPECT_EQ(Seen(), std::pair(0, 5));
    view->horizontal = true;  // ambiguous: the view moves along both axes
    scroll->ScrollToEnd();
    EXPECT_EQ(Seen(), std::pair(0, 5));
    EXPECT_FALSE(scroll->IsAtEnd());
}

TEST_F(ScrollTest, ListsAlsoGoSideways) {
    scroll->Fini();
    view->horizontal = true;
    view->vertical = false;
    dynamic_cast<RectTransform&>(view->GetTransform()).SetSize({500, 200});
    content->SetPivot({0, 0.5f});
    content->SetAnchorMin({0, 0.5f});
    content->SetAnchorMax({0, 0.5f});
    content->SetAnchoredPosition({0, 0});
    SceneObject& object = content->GetObject();
    object.Get<engine::VerticalLayoutGroup>()->Destroy();
    auto& group = object.Add<engine::HorizontalLayoutGroup>();
    group.childControlWidth = true;
    group.childForceExpandWidth = false;
    auto& fitter = *object.Get<engine::ContentSizeFitter>();
    fitter.verticalFit = engine::ContentSizeFitter::FitMode::Unconstrained;
    fitter.horizontalFit = engine::ContentSizeFitter::FitMode::MinSize;
    content->Child(0).GetObject().Get<engine::LayoutElement>()->minWidth = 100;
    scroll = XUIScroll::Create(view.Get());

    SetData(20);
    EXPECT_EQ(content->Size().x, 2000);
    EXPECT_EQ(Seen(), std::pair(0, 5));
    scroll->ScrollToIndex(7);
    Frame();
    EXPECT_EQ(content->AnchoredPosition().x, -300);
    EXPECT_EQ(Seen(), std::pair(2, 8));
    EXPECT_FALSE(scroll->IsAtEnd());
    scroll->ScrollToEnd();
    EXPECT_EQ(content->AnchoredPosition().x, -1500);
    EXPECT_TRUE(scroll->IsAtEnd());
}

TEST_F(ScrollTest, ScriptsMayEndAListThatTellsThem) {
    scroll->Content()->SetData("XUIWidgetRow", 6, [this](int, const std::shared_ptr<XUIWidget>&) {
        filled.push_back(1);
        XUIScroll::Release(scroll.Get());
    });
    EXPECT_EQ(scroll->Content(), nullptr);
    EXPECT_EQ(content->ChildCount(), 1);

    scroll = XUIScroll::Create(view.Get());
    scroll->Content()->SetCellSizeCallBack([this](int) {
        XUIScroll::Release(scroll.Get());
        return 100.0f;
    });
    SetData(6);
    EXPECT_EQ(scroll->Content(), nullptr);
    EXPECT_EQ(content->ChildCount(), 1);
}

TEST_F(ScrollTest, RowsOutliveTheirWindow) {
    for (int i = 0; i < 2; ++i) {
        SetData(3);
        Frame();
        Await([&] { return widgets[1]->IsOpen() && widgets[3]->IsOpen(); });
        EXPECT_EQ(widgets[3]->XUIObject()->GetTransform().Parent(), &content->Child(3));
        EXPECT_TRUE(widgets[3]->XUIObject()->IsActive());
        view->GetObject().Destroy();
        Frame();
        EXPECT_EQ(log.Count("a row fails"), 3 * (i + 1));
        EXPECT_FALSE(widgets[1]->IsOpen());
        MakeWindow();
    }
}

TEST_F(ScrollTest, AViewCanHoldSeveralLists) {
    scroll->Fini();
    content->Child(0).GetObject().Destroy();
    Content("ContentHeroes", *content);
    SceneObject::Create("Title", content.Get());
    Content("ContentSoldiers", *content);
    content->GetObject().Get<engine::VerticalLayoutGroup>()->childControlHeight = false;
    Ref<XUIScrollExt> lists = XUIScrollExt::Create(view.Get());
    EXPECT_EQ(lists->Find(2), nullptr);
    for (int i = 0; i < 2; ++i) lists->Find(i)->SetData("XUIWidgetRow", 4, [](int, const auto&) {});
    Frame();
    Frame();
    EXPECT_EQ(lists->Find("ContentSoldiers"), lists->Find(1));
    lists->ScrollToEnd(1);
    EXPECT_EQ(lists->Find(1)->EndIndex(), 3);
    EXPECT_EQ(content->AnchoredPosition().y, 300) << "all lists move together";
    lists->Find(0)->SetVisible(false);
    Frame();
    lists->Find(0)->SetVisible(true);
    lists->ScrollToEnd(1);
    EXPECT_EQ(content->AnchoredPosition().y, 300) << "the list above has just been unfolded";
    view->GetObject().SetActive(false);
    lists->ScrollToEnd(1);
    view->GetObject().SetActive(true);
    lists->ScrollToBegin(0);
    Frame();
    EXPECT_EQ(content->AnchoredPosition().y, 0) << "the last jump counts";
    lists->Fini();
    Content("ContentHeroes", *content);
    EXPECT_ANY_THROW(lists->Init(*view));
}

}  // namespace
}  // namespace XUI
