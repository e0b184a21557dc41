// The cost of canvases in a frame.
#include <fstream>

#include "bench/ratio.h"
#include "engine/canvas/button.h"
#include "engine/canvas/layout_group.h"
#include "engine/canvas/scroll_rect.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/screen.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

struct Page {
    // Comes first, so that it exists before the objects made in the constructor and is destroyed
    // after the other members.
    TestEngine engine;
    Transform* canvas;
    std::vector<Text*> texts;
    int frame = 0;

    explicit Page(int buttons) {
        Screen::Get().SetResolution(1280, 720);
        canvas = &SceneObject::Create("Canvas").Add<Canvas>().GetTransform();
        canvas->GetObject().Add<GraphicRaycaster>();
        std::ifstream file("sample/fonts/sans.ttf", std::ios::binary);
        Font& font = Asset::Make<Font>(std::string(std::istreambuf_iterator<char>(file), {}), "sans");
        for (int i = 0; i < buttons; ++i) {
            SceneObject& button = SceneObject::Create("Button", canvas);
            auto& rect = button.Add<SpriteImage>().GetRectTransform();
            rect.SetSizeDelta({48, 24});
            // Lays the buttons out in rows of 25. Button 0 is at (-610, -300) and button 499 at
            // (590, 270), so the offsets of 500 buttons stay within half of 1280 by 720.
            rect.SetAnchoredPosition({i % 25 * 50 - 610, i / 25 * 30 - 300});
            button.Add<Button>();
            auto& text = SceneObject::Create("Text", &button.GetTransform()).Add<Text>();
            text.GetRectTransform().SetSizeDelta({48, 24});
            text.SetFont(&font);
            text.SetFontSize(8);
            text.SetText("Button " + std::to_string(i));
            texts.push_back(&text);
        }
    }
    // Only the first 60 rows show a picture. The others stand for rows that are far outside the list's viewport.
    void AddList(int rows) {
        auto& scroll = SceneObject::Create("List", canvas).Add<ScrollRect>();
        auto& content = SceneObject::Create("Content", &scroll.GetTransform()).Add<VerticalLayoutGroup>();
        content.GetObject().Add<ContentSizeFitter>().verticalFit = ContentSizeFitter::FitMode::PreferredSize;
        // GetTransform is typed as Transform, but the scroll view needs a RectTransform. The cast
        // gives null if the object has another kind.
        scroll.content = dynamic_cast<RectTransform*>(&content.GetTransform());
        for (int i = 0; i < rows; ++i) {
            SceneObject& row = SceneObject::Create("Row", &content.GetTransform());
            // Ten thousand rows ask for a height of 200,000 in total, sixty rows for 1,200.
            row.Add<LayoutElement>().minHeight = 20;
            row.Add<SpriteImage>().SetEnabled(i < 60);
        }
        // Lets the new layout settle, so that its cost stays out of the measurement.
        for (int i = 0; i < 3; ++i) engine.Step(0.01);
    }
    void Step(int changing) {
        ++frame;
        // Changes every tenth text, so the page needs more than 10 * (changing - 1) buttons: 50
        // changes reach index 490. The frame number makes each text differ from its last one: in
        // frame 7, the text at index 30 becomes Text 10.
        for (int i = 0; i < changing; ++i) texts[size_t(i * 10)]->SetText("Text " + std::to_string(frame % 1000 + i));
        engine.Step(0.01);
    }
};

double SecondsOf(int buttons, int rows, int changing) {
    // The page and its engine end with this function, which lets the next call make its own.
    Page page(buttons);
    page.AddList(rows);
    return bench::Seconds([&] { page.Step(changing); });
}

// Each measurement makes an engine of its own, and only one can exist at a time, so they run one after the other.
double Compare(const std::function<double()>& ours, const std::function<double()>& reference) {
    std::vector<double> ratios;
    // The two sides take turns, so a slow spell of the machine tends to strike both.
    for (int round = 0; round < 5; ++round) ratios.push_back(ours() / reference());
    std::sort(ratios.begin(), ratios.end());
    // The median: of 0.9, 1.0, 1.05, 1.1 and 3.0 it is 1.05, so one disturbed round doesn't decide
    // the result.
    return ratios[ratios.size() / 2];
}

// Seconds times 60 is the share of a frame that is used: 0.5 ms gives 3 percent.
bench::Figure texts("a canvas of 500 buttons with 50 texts changing, percent of a 60 Hz frame", 4,
                    [] { return 100 * 60 * SecondsOf(500, 0, 50); });

bench::Figure draws("a canvas of 500 buttons, draws", 6, [] {
    Page page(500);
    page.Step(50);
    const DrawList& list = Graphics::LastFrame();
    // The list can hold other kinds of commands too, and those don't count as draws.
    return double(std::count_if(list.begin(), list.end(),
                                [](const auto& command) { return std::holds_alternative<DrawCommand>(command); }));
});

bench::Figure rows("a list of 10,000 rows standing still / one of 60 rows", 1.1, [] {
    return Compare([] { return SecondsOf(100, 10000, 0); }, [] { return SecondsOf(100, 60, 0); });
});

bench::Figure beside("texts that change beside a list of 5,000 rows / beside one of 60 rows", 1.1, [] {
    return Compare([] { return SecondsOf(100, 5000, 10); }, [] { return SecondsOf(100, 60, 10); });
});

// The simplest shader that shows a picture.
constexpr const char* BARE = R"(#pragma shader "Bare"
#pragma texture _MainTex white
#pragma pass blend=alpha depth=ignore cull=none
#ifdef VERTEX
void main() { PlaceInWorld(); }
#else
void main() { Pixel = texture(_MainTex, UV) * Tint; }
#endif
)";

bench::Ratio pixels("a canvas of 500 buttons with 50 texts changing, to drawing nothing but its pictures", 1.2, [] {
    auto page = std::make_shared<Page>(500);
    page->Step(50);
    std::shared_ptr<GraphicsDevice> device = MakeGlDevice(MakeOffscreenContext());
    auto draw = [device](const DrawList& list) {
        device->Draw(list);
        device->Read({});
    };
    // A copy, so that replacing the materials below leaves the page's own frame alone, and later
    // frames leave this list alone.
    DrawList bare = Graphics::LastFrame();
    const Material& material = Asset::Make<Material>(Shader::Add(BARE));
    for (auto& command : bare)
        if (auto* each = std::get_if<DrawCommand>(&command)) each->material = &material;
    return bench::Measurement{[=] {
                                  // This side pays for changing the texts, building the frame and
                                  // drawing it. The other draws the same saved list again and
                                  // again with the bare shader.
                                  page->Step(50);
                                  draw(Graphics::LastFrame());
                              },
                              [=] { draw(bare); }};
});

}  // namespace
}  // namespace engine
