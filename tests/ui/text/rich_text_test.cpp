/*
 * Checks the rich text of chat and mail: how typed places and faces become tags, and how the tags
 * become links that can be tapped and pictures between the words. The format test needs no engine
 * and works on strings alone. The other tests set a text on a canvas, step the engine so that the
 * text is laid out and its links get their boxes, and then tap on these boxes with simulated
 * input. What the callbacks report is collected in one list, in the order of the calls.
 */
#include "ui/text/rich_text.h"

#include <gmock/gmock.h>

#include <fstream>

#include "engine/canvas/button.h"
#include "engine/canvas/event_system.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/scene_object.h"
#include "resources/back_ends.h"
#include "tests/engine/assets/asset_folder.h"

namespace XUI {
namespace {

using namespace base;
using engine::SceneObject;
using testing::ElementsAre;

TEST(RichTextFormatTest, PlayersWritePlacesAndFaces) {
    // The map's size limits which pairs of numbers count as places: from 1 up to and including 200
    // and 100.
    XUIRichText::MapSize = [] { return Vector2(200, 100); };
    struct Case {
        const char *written, *links, *brackets;
    };
    // Numbers are written back in short form, so 12.50 becomes 12.5, and the full-width comma
    // becomes a plain one. 200,100 lies on the border and counts, while 201, 101, 0 and 0.9 are
    // out of range. Pairs with a space at the comma, or with a number such as 1.2.3, stay as
    // typed.
    for (auto [written, links, brackets] :
         {Case{"to 120,45!", "to <a type=1 value=120,45>[120,45]</a>!", "to (120,45)!"},
          {"(3，4).", "(<a type=1 value=3,4>[3,4]</a>).", "(3,4)."},
          {"12.50,7", "<a type=1 value=12.5,7>[12.5,7]</a>", "(12.5,7)"},
          {"200,100 201,1 1,101 0,5 0.9,5", "<a type=1 value=200,100>[200,100]</a> 201,1 1,101 0,5 0.9,5",
           "(200,100) 201,1 1,101 0,5 0.9,5"},
          {"1.2.3,4 1, 2 ,3 4,", "1.2.3,4 1, 2 ,3 4,", "1.2.3,4 1, 2 ,3 4,"}}) {
        EXPECT_EQ(XUIRichText::PosToAnalyFormat(written), links);
        EXPECT_EQ(XUIRichText::InsertPlaceholder(written), brackets);
    }
    // A face needs digits right after the word, so "faces" stays. The full stops after the place
    // and after the last face aren't taken into the tags.
    EXPECT_EQ(XUIRichText::TextToAnalyFormat("face3 at 1,2. faces face1."),
              "<quad name=3 size=50 width=1/> at <a type=1 value=1,2>[1,2]</a>. faces <quad name=1 size=50 width=1/>.");
    // Without a function for the map's size no place is recognized.
    XUIRichText::MapSize = nullptr;
    EXPECT_EQ(XUIRichText::PosToAnalyFormat("1,2"), "1,2");
}

// Puts one text of 400 by 200 on a canvas of the same size, with a raycaster so that it can be
// tapped, and records its clicks as "type value".
class RichTextTest : public engine::AssetTest {
protected:
    RichTextTest() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        engine::Screen::Get().SetResolution(400, 200);
        SceneObject& canvas = SceneObject::Create("Canvas");
        canvas.Add<engine::Canvas>();
        canvas.Add<engine::GraphicRaycaster>();
        std::ifstream file("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", std::ios::binary);
        Write("fonts/sans.ttf", {std::string(std::istreambuf_iterator<char>(file), {})});
        Write("textures/faces.png", Picture({255, 0, 0, 255}, 8));
        // The right half of a picture that is 8 wide, so its u coordinates run from 4 / 8 = 0.5 to
        // 1.
        Write("sprites/smile.data.json",
              R"({"type": "Sprite", "texture": {"$asset": "textures/faces"}, "rect": [4, 0, 4, 8]})");
        // The second entry has no pivot or rect, and its name contains a space, which the tag's
        // parser has to cope with.
        Write("sprites/faces.data.json", R"({"type": "XUI.XUIRichTextSprite", "texture": {"$asset": "textures/faces"},
            "listSpriteInfo": [{"id": 1, "name": "3", "pivot": [0.5, 0.5], "rect": [4, 0, 4, 8],
                                "sprite": {"$asset": "sprites/smile"}},
                               {"id": 2, "name": "big 笑", "sprite": {"$asset": "sprites/smile"}}]})");
        // The text loads this template by its path and takes the object as a child that draws its
        // pictures.
        Write("prefabs/ui/Extend/XUIRichText.template.json",
              R"({"components": [{"type": "XUI.XUIRichTextGraphic", "spriteAsset": {"$asset": "sprites/faces"}}]})");
        text = &SceneObject::Create("Text", &canvas.GetTransform()).Add<XUIRichText>();
        text->GetRectTransform().SetSize({400, 200});
        text->SetFont(Load<engine::Font>("fonts/sans"));
        text->SetFontSize(20);
        text->onHrefClick.Add([this](int type, const std::string& value) { Tell(type, value); });
    }
    void Tell(int type, const std::string& value) { told.push_back(std::to_string(type) + " " + value); }
    // Boxes are relative to the text's centre, which lies at (200, 100) on the screen, so adding
    // this gives the pointer's position.
    void Tap(size_t link, size_t box) { TapAt(text->Links()[link].boxes[box].Center() + Vector2(200, 100)); }
    void TapAt(const Vector2& place) {
        // Time passes between taps, and press and release get a step each, so that the pointer is
        // seen down in one frame and up in the next.
        engine.Step(0.5);
        engine::Input::MovePointer(place);
        engine::Input::Press(engine::Input::POINTER);
        engine.Step(0.1);
        engine::Input::Release(engine::Input::POINTER);
        engine.Step(0.1);
    }
    Ref<XUIRichText> text;
    std::vector<std::string> told;
};

TEST_F(RichTextTest, APictureTellsWhereItLies) {
    EXPECT_EQ(Load<XUIRichTextSprite>("sprites/faces")->FindAssetInfoByName("3")->rect.Position(), Vector2(4, 0));
    // The loader must not complain about the pivot in the asset.
    EXPECT_EQ(log.Count("pivot"), 0);
}

TEST_F(RichTextTest, LinksCanBeTapped) {
    text->HrefClickFun = [this](int type, const std::string& value) { Tell(type, value); };
    text->SetRichText("a<a type=2 value=77>bc</a>d <a type=3 value=x>e</a>");
    EXPECT_EQ(text->GetText(), "a<color=#00ffffff>bc</color>d <color=#00ffffff>e</color>");
    // Indices count vertices, four for each character of the text with its color tags. "a" and the
    // tag of 17 characters come before "b", so the link starts at 18 * 4 = 72. It ends with the
    // last vertex of "c", 19 * 4 + 3 = 79.
    EXPECT_EQ(text->Links()[0].startIndex, 72u);
    EXPECT_EQ(text->Links()[0].endIndex, 79u);
    engine.Step(0.1);
    Tap(1, 0);
    // One tap is told twice, by the listener from the fixture and by HrefClickFun.
    EXPECT_THAT(told, ElementsAre("3 x", "3 x"));
    text->Interactable = false;
    Tap(0, 0);
    EXPECT_EQ(told.size(), 2u);
    text->Interactable = true;
    text->onHrefClick.Add([this](int, const std::string&) { text->Fini(); });  // so HrefClickFun isn't called any more
    Tap(0, 0);
    EXPECT_EQ(told.size(), 3u);

    // Malformed links, which players may write, are shown as plain text.
    text->SetRichText("<a type=one value=1>b</a> <a type=1 value=>b</a> <a type=1 value=2>b");
    // A type that isn't a number, an empty value and a missing end tag each keep the tag from
    // becoming a link.
    EXPECT_EQ(text->GetText(), text->RichText());
    EXPECT_TRUE(text->Links().empty());
}

TEST_F(RichTextTest, CopiesSayTheSame) {
    auto copied = [this] { return text->GetObject().Clone().Get<XUIRichText>(); };
    text->SetText("No mail yet");  // without SetRichText, like a text that a view's template contains
    EXPECT_EQ(copied()->GetText(), "No mail yet");
    text->SetRichText("<a type=2 value=77>link</a>");
    EXPECT_EQ(copied()->Links().size(), 1u);
    // A later SetText replaces the rich text in copies too, even with an empty string; the copy
    // must not bring the old link back.
    for (const char* shown : {"Read", ""}) {
        text->SetText(shown);
        EXPECT_EQ(copied()->GetText(), shown);
    }
}

TEST_F(RichTextTest, BesideItsLinksItIsAPartOfAButton) {
    // The button sits on the canvas object above the text, so it gets the clicks that the text
    // doesn't take.
    text->GetTransform().Parent()->GetObject().Add<engine::Button>().onClick.Add([this] { told.emplace_back("row"); });
    text->GetObject().Add("XUI.RichTextTest");
    text->SetRichText("a <a type=2 value=77>link</a>");
    engine.Step(0.1);
    Tap(0, 0);
    EXPECT_THAT(told, ElementsAre("2 77"));
    EXPECT_TRUE(log.Has(LogLevel::Info, "点击了超链接 herfType =  2 hrefValue = 77"));
    // A corner away from the link, where the click goes on to the button.
    TapAt({390, 10});
    EXPECT_THAT(told, ElementsAre("2 77", "row"));
    // With a call set, tapping the link also clicks the row, and the row is told before the link's
    // own listener.
    text->calls = {{&text->GetTransform().Parent()->GetObject(), "Click"}};  // as set in a view's template
    Tap(0, 0);
    EXPECT_THAT(told, ElementsAre("2 77", "row", "row", "2 77"));
}

TEST_F(RichTextTest, ALinkHasABoxInEachLine) {
    // The alignment shifts the lines sideways, and tapping the centre of each box shows that the
    // boxes moved along.
    for (const auto alignment : {engine::TextAnchor::UpperLeft, engine::TextAnchor::UpperCenter}) {
        told.clear();
        text->SetAlignment(alignment);
        text->SetRichText("你好<a type=1 value=7>this is a long link that needs more than one line</a>");
        engine.Step(0.1);
        ASSERT_EQ(text->Links()[0].boxes.size(), 2u);
        // The y axis points up, so the box of the second line lies below the first.
        EXPECT_LT(text->Links()[0].boxes[1].Top(), text->Links()[0].boxes[0].Center().y);
        Tap(0, 0);
        Tap(0, 1);
        EXPECT_THAT(told, ElementsAre("1 7", "1 7"));
    }
}

TEST_F(RichTextTest, PicturesStandBetweenTheWords) {
    text->SetRichText("a" + XUIRichText::TextToAnalyFormat("face3 face4 ") + "<quad name=big 笑 size=50 width=1/>");
    // The child that draws the pictures is loaded asynchronously and is missing at first.
    Await([&] {
        Framework::ResourceManager::Instance().Update();
        return text->GetTransform().ChildCount() == 1;
    });
    engine.Step(0.1);
    const auto* mesh = text->GetTransform().Child(0).GetObject().Get<engine::CanvasRenderer>()->GetMesh();
    // Four vertices for each of the two pictures that exist, face 3 and the one with a space in
    // its name.
    ASSERT_EQ(mesh->Data().vertices.size(), 8u);  // there is no picture for face 4
    // Size 50 times width 1.
    EXPECT_EQ(mesh->Data().vertices[2].x - mesh->Data().vertices[0].x, 50);
    // The text's left edge is at -200, and the "a" in front pushes the picture to the right of it.
    EXPECT_GT(mesh->Data().vertices[0].x, -200);
    EXPECT_EQ(mesh->Data().uvs[0], Vector2(0.5f, 0));
    EXPECT_EQ(mesh->Data().uvs[2], Vector2(1, 1));
}

}  // namespace
}  // namespace XUI
