// What canvases cost in a frame, beside the graphics driver.
#include <fstream>

#include "bench/ratio.h"
#include "engine/canvas/button.h"
#include "engine/canvas/text.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/screen.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

double Cpu() {
    timespec t;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t);
    return t.tv_sec + t.tv_nsec * 1e-9;
}
double Seconds(const std::function<void()>& work) {
    double best = 1;
    for (int round = 0; round < 10; ++round) {
        double start = Cpu();
        for (int i = 0; i < 20; ++i) work();
        best = std::min(best, (Cpu() - start) / 20);
    }
    return best;
}

struct Page {
    TestEngine engine;
    std::vector<Text*> texts;
    int frame = 0;

    explicit Page(int buttons) {
        Screen::Get().SetResolution(1280, 720);
        std::ifstream file("sample/fonts/sans.ttf", std::ios::binary);
        Font& font = Asset::Make<Font>(std::string(std::istreambuf_iterator<char>(file), {}), "sans");
        Transform& canvas = SceneObject::Create("Canvas").Add<Canvas>().GetTransform();
        for (int i = 0; i < buttons; ++i) {
            SceneObject& button = SceneObject::Create("Button", &canvas);
            button.Add<SpriteImage>().GetRectTransform().SetSizeDelta({48, 24});
            button.Get<RectTransform>()->SetAnchoredPosition({i % 25 * 50 - 610, i / 25 * 30 - 300});
            button.Add<Button>();
            auto& text = SceneObject::Create("Text", &button.GetTransform()).Add<Text>();
            text.SetFont(&font);
            text.SetFontSize(8);
            text.GetRectTransform().SetSizeDelta({48, 24});
            text.SetText("Button " + std::to_string(i));
            texts.push_back(&text);
        }
        engine.Step(0.01);
    }
    void Step(int changing) {
        ++frame;
        for (int i = 0; i < changing; ++i) texts[i * 10]->SetText("Text " + std::to_string(frame % 1000 + i));
        engine.Step(0.01);
    }
};

bench::Figure page("a canvas of 500 buttons with 50 texts changing, ms", 1, [] {
    Page page(500);
    return 1000 * Seconds([&] { page.Step(50); });
});
bench::Figure still("a canvas of 500 buttons standing still, ms", 1, [] {
    Page page(500);
    return 1000 * Seconds([&] { page.Step(0); });
});

bench::Figure drawn("a canvas of 500 buttons with 50 texts changing, drawn, ms", 1, [] {
    Page page(500);
    Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
    return 1000 * Seconds([&] {
        page.Step(50);
        Graphics::ReadPixels();
    });
});
bench::Figure drawnStill("a canvas of 500 buttons standing still, drawn, ms", 1, [] {
    Page page(500);
    Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
    return 1000 * Seconds([&] {
        page.Step(0);
        Graphics::ReadPixels();
    });
});
bench::Figure empty("an empty picture, drawn, ms", 1, [] {
    Page page(1);
    Graphics::SetDevice(MakeGlDevice(MakeOffscreenContext()));
    return 1000 * Seconds([&] {
        page.Step(0);
        Graphics::ReadPixels();
    });
});

}  // namespace
}  // namespace engine
