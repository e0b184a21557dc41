// Random touches on controls, while these and their page are switched off and on. Afterwards, each control must react
// like a new one.
#include "engine/canvas/button.h"
#include "engine/canvas/input_field.h"
#include "engine/canvas/scroll_rect.h"
#include "engine/canvas/slider.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "tests/fuzz/fingers.h"
#include "tests/fuzz/seeds.h"
#include "tests/fuzz/story.h"
#include "ui/controls/drag.h"
#include "ui/controls/pointer_gestures.h"
#include "ui/controls/record.h"

namespace fuzz {
namespace {

using base::Vector2, base::Vector3;
using engine::SceneObject, engine::RectTransform;
namespace Input = engine::Input;

constexpr float SIZE = 100;  // of each control; they stand side by side
constexpr const char* CONTROLS[] = {"Record", "Card", "Panel", "List", "Slider", "Button", "Field"};
constexpr const char* PLACES[] = {"Page", "Layer"};  // the parents of the controls and of a dragged card

using Answers = std::map<std::string, std::string>;  // how each control has reacted

// The controls in a row on one canvas, with callbacks that write down in heard_ what each control
// reports. Random steps act through fingers, Switch and Frame; Try then brings everything back to
// a common start and describes each control's reaction as text that can be compared.
class Page {
public:
    Page() {
        // Makes the screen just as large as the row, 700 x 100, so control i covers x from 100 * i
        // to 100 * (i + 1).
        engine::Screen::Get().SetResolution(int(SIZE * std::size(CONTROLS)), int(SIZE));
        canvas_.GetObject().Add<engine::GraphicRaycaster>();
        Frame();
        // A background behind the page, hit where a control is switched off. It must be the first
        // entry in objects_, because Area works out a control's place from the number of entries.
        Area("Table", canvas_.GetTransform(), Vector2(SIZE * std::size(CONTROLS), SIZE))
            .GetTransform()
            .SetSiblingIndex(0);
        for (auto* name : CONTROLS) Area(name, page_, Vector2(SIZE));
        auto& record = Find("Record").Add<XUI::XUIRecord>();
        record.onBeginRecordCall = [this] { heard_["Record"] += " begins"; };
        record.onEndRecordCall = [this] { heard_["Record"] += " ends"; };
        objects_["Layer"] = &SceneObject::Create("Layer", &canvas_.GetTransform());
        Find("Card").Add<XUI::XUIDrag>().TransDrag = &Find("Layer").Add<RectTransform>();
        auto& panel = Find("Panel").Add<XUI::XUIPointerDownDrag>();
        panel.OnBeginDragCallBack = [this](Vector3) { heard_["Panel"] += " drag"; };
        panel.OnEndDragCallBack = [this](Vector3) { heard_["Panel"] += " idle"; };
        panel.OnClickCallBack = [this](Vector3) { heard_["Panel"] += " click"; };
        auto& list = Find("List").Add<engine::ScrollRect>();
        // Ten times as high as the list, so that there is something to scroll.
        content_ = &Area("Content", list.GetTransform(), {SIZE, 10 * SIZE}).GetRectTransform();
        list.content = content_;
        auto& slider = Find("Slider").Add<engine::Slider>();
        slider.SetDirection(engine::SlideDirection::BottomToTop);
        slider.SetHandleRect(&Area("Handle", slider.GetTransform(), Vector2(SIZE / 10)).GetRectTransform());
        slider.onValueChanged.Add([this](float value) { heard_["Slider"] += fmt::format(" {:.2f}", value); });
        Find("Button").Add<engine::Button>().onClick.Add([this] { heard_["Button"] += " click"; });
        Find("Field").Add<engine::InputField>().onValueChanged.Add(
            [this](const std::string& text) { heard_["Field"] += " " + text; });
        Open();
    }

    Fingers fingers;
    // The page isn't in objects_, so it is looked up apart. Switching anything on sets the drop
    // callback again, as reopening the page would.
    void Switch(const std::string& name, bool isOn) {
        (name == "Page" ? page_.GetObject() : Find(name)).SetActive(isOn);
        if (isOn) Open();
    }
    void Frame() { engine_.Step(1.0 / 30); }

    // Presses each control, drags it a little, and returns how it reacts.
    Answers Try() {
        // Ends touches that the random steps have left behind; finger 0 must be free for the
        // presses below.
        fingers.LiftAll();
        for (auto* name : PLACES) Switch(name, true);
        for (auto* name : CONTROLS) Switch(name, true);
        // Gives movements and colour changes still under way the time to finish.
        engine_.StepFrames(100);
        content_->SetAnchoredPosition({});
        // Going by way of 1 makes the final 0 a real change, wherever the slider was left.
        for (float value : {1.0f, 0.0f}) Find("Slider").Get<engine::Slider>()->SetValue(value);
        Answers answers;
        for (size_t i = 0; i < std::size(CONTROLS); ++i) {
            // Also drops what the resets above and the previous control have caused.
            heard_.clear();
            const Vector2 place((float(i) + 0.5f) * SIZE, SIZE / 2);
            fingers.Touch(0, place);
            // Moves up by 0, 8, 16, 24 and 32, from the middle at 50 to 82, so the finger stays on
            // the control.
            for (int step = 0; step < 5; ++step, Frame()) fingers.Move(0, place + Vector2(0, 8 * step));
            // The green part of the drawn colour stands for the tint, which shows whether a
            // control looks pressed. It is read before and after the finger lifts.
            auto light = [&] { return Find(CONTROLS[i]).Get<engine::Graphic>()->GetRenderer().GetColor().g; };
            const float lightWhenPressed = light();
            fingers.Lift(0);
            engine_.StepFrames(10);
            // Typed for every control, but only the field reports text, and only if the touch has
            // given it the focus.
            Input::Type("x");
            Frame();
            const auto& control = Find(CONTROLS[i]).GetTransform();
            // Besides the callbacks, this shows a card that wasn't put back, stayed enlarged or
            // still hangs below the layer.
            answers[CONTROLS[i]] = fmt::format("{}, at {:.0f}, {:.1f} large, below {}, light {:.1f} and {:.1f}",
                                               heard_[CONTROLS[i]], control.Position().x, control.LocalScale().x,
                                               control.Parent()->Name(), lightWhenPressed, light());
        }
        // The list has no callback here, so the distance its content has moved tells whether it
        // scrolled.
        answers["List"] += fmt::format(", moved to {:.0f}", content_->AnchoredPosition().y);
        return answers;
    }

private:
    engine::SpriteImage& Area(const char* name, engine::Transform& parent, Vector2 size) {
        auto& image = SceneObject::Create(name, &parent).Add<engine::SpriteImage>();
        image.GetRectTransform().SetSizeDelta(size);
        // With only the table stored, the first control gets (1 - 0.5) * 100 = 50, the next 150.
        // The object must therefore be stored after this, and nothing else may be stored between
        // the controls.
        if (&parent == &page_)
            image.GetRectTransform().SetPosition({(float(objects_.size()) - 0.5f) * SIZE, SIZE / 2, 0});
        objects_[name] = &image.GetObject();
        return image;
    }
    SceneObject& Find(const std::string& name) { return *objects_.at(name); }
    // Sets the callback again, as scripts do each time the page opens.
    void Open() {
        Find("Card").Get<XUI::XUIDrag>()->OnDropToGameObject = [this](SceneObject*) { heard_["Card"] += " drop"; };
    }

    // Must stay ahead of canvas_ and page_, whose initialisers already create objects in the
    // engine.
    engine::TestEngine engine_;
    engine::Canvas& canvas_ = SceneObject::Create("Canvas").Add<engine::Canvas>();
    RectTransform& page_ = SceneObject::Create("Page", &canvas_.GetTransform()).Add<RectTransform>();
    std::map<std::string, SceneObject*> objects_;
    Answers heard_;
    RectTransform* content_ = nullptr;  // of the list
};

// Carries out a story step by step on one page. The last step, "compare", throws if any control
// reacts differently from one on an untouched page, and the message shows both answers.
class Player {
public:
    void Do(const std::string& step) {
        std::string verb, who;
        Vector2 place;
        // Reads steps such as "touch 2 350 40" or "off Card". Words that are missing leave the
        // place unused, since only touch and move need it.
        std::istringstream(step) >> verb >> who >> place.x >> place.y;
        if (verb == "touch") page_.fingers.Touch(std::stoi(who), place);
        if (verb == "move") page_.fingers.Move(std::stoi(who), place);
        if (verb == "lift") page_.fingers.Lift(std::stoi(who));
        if (verb == "off" || verb == "on") page_.Switch(who, verb == "on");
        // Each step takes a frame, so that the controls see the events one after another.
        page_.Frame();
        if (verb != "compare") return;
        for (auto& [control, answer] : page_.Try())
            if (answer != asNew_.at(control))
                throw std::runtime_error(control + answer + "; a new one:" + asNew_.at(control));
    }

private:
    // Declared before page_: the temporary page and its engine are gone before the lasting page
    // starts its own.
    const Answers asNew_ = Page().Try();
    Page page_;
};

// Returns a function that gives step i, drawn from dice that depend on the seed alone, so a seed
// repeats its story. The dice move on with each call, so the steps must be asked for in order.
Next AnySteps(uint64_t seed) {
    return [dice = Dice(seed)](size_t i) mutable -> std::string {
        constexpr size_t STEPS = 40;
        // Steps 0 to 39 are random, step 40 compares, and the empty text after it ends the story.
        if (i >= STEPS) return i == STEPS ? "compare" : "";
        if (dice.OneIn(5))
            return fmt::format("{} {}", dice.OneIn(2) ? "on" : "off",
                               dice.OneIn(2) ? dice.Any(PLACES) : dice.Any(CONTROLS));
        // "move" stands here twice, so that half of the touch events are moves and drags get a
        // chance to develop. Impossible events are dropped by Fingers.
        const char* const verbs[] = {"touch", "move", "move", "lift"};
        return fmt::format("{} {} {} {}", dice.Any(verbs), 1 + dice.Below(3),
                           dice.Below(size_t(SIZE) * std::size(CONTROLS)), dice.Below(size_t(SIZE)));
    };
}

}  // namespace
}  // namespace fuzz

int main(int count, char** arguments) {
    return fuzz::TellStories<fuzz::Player>(count, arguments, 1, 100, fuzz::AnySteps);
}
