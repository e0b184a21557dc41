// The cost of a text that a player writes may only grow in proportion to its length. So one long text is compared with
// ten texts of a tenth of its length.
#include <fstream>

#include "bench/ratio.h"
#include "engine/canvas/input_field.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "resources/back_ends.h"
#include "ui/text/rich_text.h"
#include "ui/text/words_filter.h"

namespace XUI {
namespace {

using namespace base;

std::string Times(int count, const std::string& text) {
    std::string all;
    for (int i = 0; i < count; ++i) all += text;
    return all;
}

// Compares one `use` of `count` parts with ten uses of a tenth of them.
template <class State>
std::function<bench::Measurement()> Growth(const std::string& part, int count,
                                           void (*use)(State&, const std::string&)) {
    return [=] {
        auto state = std::make_shared<State>();
        return bench::Measurement{[=, text = Times(count, part)] { use(*state, text); },
                                  [=, text = Times(count / 10, part)] {
                                      for (int i = 0; i < 10; ++i) use(*state, text);
                                  }};
    };
}

struct Screen {
    engine::TestEngine engine;
    engine::SceneObject& canvas = engine::SceneObject::Create("Canvas");
    Ref<engine::Font> font;

    Screen() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        canvas.Add<engine::Canvas>();
        std::ifstream file("sample/fonts/sans.ttf", std::ios::binary);
        font = &engine::Asset::Make<engine::Font>(std::string(std::istreambuf_iterator<char>(file), {}), "sans");
    }
    template <class T>
    T& Add() {
        T& made = engine::SceneObject::Create("Part", &canvas.GetTransform()).Add<T>();
        return made;
    }
};

struct Chat : Screen {
    XUIRichText& text = Add<XUIRichText>();
    Chat() { text.SetFont(font); }
};
void Show(Chat& chat, const std::string& written) {
    chat.text.SetRichText(XUIRichText::TextToAnalyFormat(written));
    chat.engine.Step(0.01);
    chat.text.SetRichText("");
}

struct Field : Screen {
    engine::InputField& field = Add<engine::InputField>();
    engine::Text& text = Add<engine::Text>();
    Field() {
        text.SetFont(font);
        field.textComponent = &text;
    }
};
void Write(Field& field, const std::string& written) {
    field.field.SetText(written);
    field.engine.Step(0.01);
    field.field.SetText("");
}

struct Filter {
    engine::TestEngine engine;
    Filter() { XUIWordsFilterManager::Instance().SetWords("egg\nrotten\n"); }
};
void Mask(Filter&, const std::string& written) {
    bench::Keep(XUIWordsFilterManager::ChangeKeyWord(written));
}

// Longer texts would need memory blocks that are too large to be kept for reuse (base/memory.h). The ratios would then
// show how fast the system provides memory.
bench::Ratio faces("20 KB of faces / ten times 2 KB", 1.5, Growth<Chat>("face1", 4000, &Show));
bench::Ratio links("10,000 links that never end / ten times 1,000", 1.3,
                   Growth<Chat>("<a type=1 value=2>", 10000, &Show));
bench::Ratio field("20,000 letters in a field / ten times 2,000", 1.3, Growth<Field>("letters...", 2000, &Write));
bench::Ratio words("masking 100,000 letters / ten times 10,000", 1.3, Growth<Filter>("Egg, ", 20000, &Mask));

}  // namespace
}  // namespace XUI
