/*
 * Draws the debug console in immediate mode and passes input on to the current mode. ConsoleUIMain
 * registers with ConsoleManager and switches between the open layout and the small button. While
 * the layout is open, OnUpdate copies the mode's lines and buttons into two SerialViews, and OnGui
 * draws from these copies. Taps go back through ConsoleManager or to the mode, whose exceptions
 * are caught by Try where it is read or told of input. A tap can thus change the mode or hide the
 * console in the middle of drawing, which is why several results are acted on only after a loop.
 */
#include "console/console_frame.h"

#include "base/describe.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/raycaster.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/scene_object.h"

namespace DebugConsole {

using namespace base;
namespace Gui = engine::Gui;

namespace {

constexpr float ROW = 40, GAP = 6;
constexpr const char* NO_MODE = "It's a null or error console mode.";

ConsoleCustomMode* Mode() {
    return ConsoleManager::Instance().GetMode();
}

Vector2 ScreenSize() {
    return {engine::Screen::Get().width, engine::Screen::Get().height};
}

// Measures the text only if the width differs from the last one, since every entry is asked for
// its height in each draw. A change of the text alone isn't noticed here.
float HeightOf(SerialView::Entry& entry, float width) {
    if (entry.width != width) entry.height = Gui::TextHeight(entry.text, width);
    entry.width = width;
    return entry.height;
}

}  // namespace

// The component and the collapsed console

void ConsoleUIMain::OnCreate() {
    isRegistered_ = ConsoleManager::Instance().TrySetMono(*this);
    // A second console stays inert: it has no canvas, Show returns at once, and isShow_ remains
    // false.
    if (!isRegistered_) return;
    GetObject().KeepAcrossScenes();
    canvas_ = &engine::SceneObject::Create("XUIRootConsole", &GetTransform(), false);
    canvas_->Add<engine::Canvas>().sortingOrder = std::numeric_limits<int>::max();
    canvas_->Add<engine::GraphicRaycaster>();
    auto& background = engine::SceneObject::Create("Background", &canvas_->GetTransform());
    background.Add<engine::SpriteImage>().SetColor({0.03f, 0.05f, 0.08f, 0.88f});
    background_ = background.Get<engine::RectTransform>();
    // The modes are then made later, by the first ConsoleManager::Open.
    if (defaultShowEnum == ShowEnum::None) return;
    ConsoleManager::Instance().Init();
    // This has to follow Init, which opens the layout when it selects the first mode. With
    // LevitatedSphere, the layout is collapsed again here.
    Show(defaultShowEnum);
}

void ConsoleUIMain::Show(ShowEnum state) {
    if (!isRegistered_) return;
    isShow_ = state != ShowEnum::None;
    canvas_->SetActive(isShow_);
    sphere_.isShow = state == ShowEnum::LevitatedSphere;
    // Hide also runs if the layout was already hidden, for example from None to LevitatedSphere,
    // so a mode can get OnHide without an OnShow before it.
    state == ShowEnum::UILayout ? layout_.Show() : layout_.Hide();
    CoverInterface();
}

void ConsoleUIMain::CoverInterface() {
    const Rect place = sphere_.isShow ? sphere_.Place() : layout_.Place();
    // The GUI measures y downwards from the top, the canvas upwards from the bottom. With the
    // pivot in the upper left corner, only the y of that corner needs converting: on a screen 1080
    // high, a place at y 108 goes to 972.
    background_->SetPivot({0, 1});
    background_->SetSize(place.Size());
    background_->SetPosition({place.x, ScreenSize().y - place.y, 0});
}

void ConsoleUIMain::OnUpdate() {
    if (layout_.IsShow()) layout_.Refresh();
}

void ConsoleUIMain::OnGui() {
    if (!isShow_) return;
    if (layout_.IsShow())
        layout_.Draw();
    else
        sphere_.Draw();
    // Drawing may have hidden the console, dragged the button or changed the scale, so the state
    // is checked again and the background follows in the same call.
    if (isShow_) CoverInterface();
}

void ConsoleLevitatedSphere::Draw() {
    namespace Input = engine::Input;
    const Vector2 pointer(Input::PointerPosition().x, ScreenSize().y - Input::PointerPosition().y);
    // Only a press that begins on the button counts; after that, the pointer may leave it while
    // dragging.
    if (Input::WentDown(Input::POINTER) && Place().Contains(pointer)) {
        pressed_ = pointer;
        isDragging_ = false;
    }
    // Once the pointer has gone beyond the slack, the press remains a drag even if it returns to
    // where it began.
    if (pressed_ && glm::distance(*pressed_, pointer) > engine::Screen::Get().TapSlack()) isDragging_ = true;
    if (isDragging_) center_ = pointer;
    // Must be worked out before the release below clears pressed_ and isDragging_.
    const bool isTapped = pressed_ && Input::WentUp(Input::POINTER) && !isDragging_;
    if (!Input::IsDown(Input::POINTER)) {
        pressed_.reset();
        isDragging_ = false;
    }
    Gui::Button(Place(), ">_");
    if (isTapped) ConsoleManager::Instance().Show(ShowEnum::UILayout);
}

// The open console

const SerialView::Source ConsoleUILayout::TEXTS = {&ConsoleCustomMode::ShowTextPanel,
                                                   &ConsoleCustomMode::GetStartTextSerial,
                                                   &ConsoleCustomMode::GetEndTextSerial, &ConsoleCustomMode::GetText};
// The same four questions as in TEXTS (is it shown, first serial, last serial, text of a serial)
// let one SerialView class serve both.
const SerialView::Source ConsoleUILayout::BUTTONS = {
    &ConsoleCustomMode::ShowButtonPanel, &ConsoleCustomMode::GetStartButtonSerial,
    &ConsoleCustomMode::GetEndButtonSerial, &ConsoleCustomMode::GetButtonName};

void ConsoleUILayout::Init() {
    ConsoleManager::Instance().OnModeChanged(ConsoleManager::Instance().GetModeNames().empty() ? -1 : 0);
}

void ConsoleUILayout::Show() {
    isShow_ = true;
    if (ConsoleCustomMode* mode = Mode()) mode->OnShow();
}

void ConsoleUILayout::Hide() {
    isShow_ = false;
    isSelecting_ = false;
    if (ConsoleCustomMode* mode = Mode()) mode->OnHide();
}

Rect ConsoleUILayout::Place() const {
    // The scale is 1 or 0.5: at 0.5, a screen of 1920 x 1080 gives 960 x 540 in the upper left
    // corner. Draw still lays out for the full size and leaves the shrinking to Gui::Group.
    const Vector2 size = ScreenSize() * scale_;
    return {0, 0, size.x, size.y};
}

void ConsoleUILayout::ResetUI() {
    input_.clear();
    texts_.Clear();
    buttons_.Clear();
    textOffset_ = buttonOffset_ = 0;
    RefreshTexts();
    RefreshButtons();
}

void ConsoleUILayout::Refresh() {
    if (followsMode_) {
        RefreshTexts();
        RefreshButtons();
    }
    Try([&] { TakeInput(); });
}

void ConsoleUILayout::RefreshTexts() {
    // After an error the list is left alone, or the message below would be added again in every
    // frame.
    if (texts_.IsError()) return;
    SerialView::Changes changes;
    Try([&] { changes = texts_.Refresh(Mode()); });
    if (texts_.IsError()) texts_.Entries().push_back({-1, NO_MODE});
    // The visible lines stay in place when lines above them are removed.
    if (!autoBottom_) textOffset_ = std::max(0.0f, textOffset_ - changes.removedHeight);
}

void ConsoleUILayout::RefreshButtons() {
    SerialView::Changes changes;
    Try([&] { changes = buttons_.Refresh(Mode()); });
    // The request is kept until Draw has carried it out; a later refresh without changes must not
    // cancel it.
    scrollToLastButton_ |= changes.any;
}

void ConsoleUILayout::TakeInput() {
    ConsoleCustomMode* mode = Mode();
    // The typed text is replaced only if the mode marks its input as dirty. Otherwise, typing
    // would be overwritten in every frame.
    if (mode && mode->ShowInputPanel() && mode->IsDirtyInput) input_ = mode->GetInput(true);
}

void ConsoleUILayout::Draw() {
    const Gui::Group window(Place(), scale_);
    const Vector2 size = ScreenSize();
    const ConsoleCustomMode* mode = Mode();
    // The text panel is also drawn without a mode, so that the message from RefreshTexts can be
    // seen.
    const bool hasTexts = !mode || mode->ShowTextPanel(), hasButtons = mode && mode->ShowButtonPanel();
    const bool hasInput = mode && mode->ShowInputPanel();
    // On narrow screens, the button that selects the mode has a row of its own.
    constexpr float SWITCHES = 480;
    const bool isNarrow = size.x < SWITCHES * 2;
    // At a width of 1920, the selector spans 6 to 1434 and the switches 1440 to 1914. At 800, the
    // selector takes the full 788 and the switches move down to y 52.
    const Rect selector{GAP, GAP, size.x - (isNarrow ? 0 : SWITCHES) - GAP * 2, ROW};
    const Rect switches{size.x - SWITCHES, isNarrow ? ROW + GAP * 2 : GAP, SWITCHES - GAP, ROW};
    const float top = switches.Top() + GAP, bottom = size.y - (hasInput ? ROW + GAP * 2 : GAP);
    // The border between texts and buttons: at a width of 1920 with both, 1190.4. If either is
    // missing, the other gets the whole width.
    const float middle = !hasButtons ? size.x : hasTexts ? size.x * 0.62f : 0;
    {
        // The open list of modes overlaps these controls, so they are disabled while it is shown.
        // The selector is drawn after this scope ends, enabled and on top.
        const Gui::Disabled behindSelector(isSelecting_);
        DrawSwitches(switches);
        if (hasTexts) DrawTexts({GAP, top, middle - GAP * 2, bottom - top});
        if (hasButtons) DrawButtons({middle + GAP, top, size.x - middle - GAP * 2, bottom - top});
        if (hasInput) DrawInput({GAP, size.y - ROW - GAP, size.x - GAP * 2, ROW});
    }
    DrawSelector(selector);
}

void ConsoleUILayout::DrawSwitches(const Rect& place) {
    const float part = place.width / 6;
    followsMode_ = Gui::Toggle({place.x, place.y, part * 1.7f, ROW}, followsMode_, "Refresh");
    autoBottom_ = Gui::Toggle({place.x + part * 1.7f, place.y, part * 2.3f, ROW}, autoBottom_, "AutoBottom");
    // The label names the size that a press leads to. The current window keeps its old scale until
    // the next Draw.
    if (Gui::Button({place.x + part * 4, place.y, part - GAP, ROW}, scale_ < 1 ? "1/1" : "1/2")) ChangeHalf();
    if (Gui::Button({place.x + part * 5, place.y, part, ROW}, ">_"))
        ConsoleManager::Instance().Show(ShowEnum::LevitatedSphere);
}

void ConsoleUILayout::DrawSelector(const Rect& place) {
    const int current = ConsoleManager::Instance().GetModeIndex();
    const std::string name = current < 0 ? "" : ConsoleManager::Instance().GetModeNames()[size_t(current)];
    // The list follows the state from before the button, so a press shows or removes it only in
    // the next call.
    const bool wasSelecting = isSelecting_;
    if (Gui::Button(place, name + "  ...")) isSelecting_ = !isSelecting_;
    if (wasSelecting) DrawModes({place.x, place.Top(), place.width, ROW});
}

void ConsoleUILayout::DrawModes(const Rect& place) {
    const std::vector<std::string>& names = ConsoleManager::Instance().GetModeNames();
    Gui::Box({place.x, place.y, place.width, ROW * float(names.size())});
    // The choice is carried out after the loop, because changing the mode runs the mode's own
    // code. Choosing the current mode merely closes the list.
    std::optional<int> chosen;
    for (int i = 0; i < int(names.size()); ++i)
        if (Gui::Button({place.x, place.y + ROW * float(i), place.width, ROW}, names[size_t(i)])) chosen = i;
    if (!chosen) return;
    isSelecting_ = false;
    if (*chosen != ConsoleManager::Instance().GetModeIndex()) ConsoleManager::Instance().OnModeChanged(*chosen);
}

void ConsoleUILayout::DrawTexts(const Rect& place) {
    const float width = place.width - Gui::Skin().scrollbarWidth - GAP;
    float height = 0;
    for (auto& entry : texts_.Entries()) height += HeightOf(entry, width);
    // The largest useful offset: 1000 of text in a panel of 300 gives 700, and text that fits
    // gives 0.
    const float end = std::max(0.0f, height - place.height);
    if (autoBottom_) textOffset_ = end;
    const Gui::ScrollView view(place, textOffset_, height);
    // Scrolling up releases the view from the newest line, and scrolling back to the end ties it
    // again. Without a move, the switch keeps the user's setting.
    if (view.WasMoved()) autoBottom_ = textOffset_ >= end;
    float top = 0;
    for (auto& entry : texts_.Entries()) {
        if (view.IsSeen(top, entry.height)) Gui::Label({0, top, width, entry.height}, entry.text);
        top += entry.height;
    }
}

void ConsoleUILayout::DrawButtons(const Rect& place) {
    const float width = place.width - Gui::Skin().scrollbarWidth - GAP * 2;
    float height = 0;
    // The same height as in the drawing loop below; if the two differed, the scroll range wouldn't
    // fit the buttons.
    for (auto& entry : buttons_.Entries()) height += std::max(ROW, HeightOf(entry, width) + GAP);
    if (std::exchange(scrollToLastButton_, false)) buttonOffset_ = height;
    std::optional<int> pressed;
    {
        const Gui::ScrollView view(place, buttonOffset_, height);
        float top = 0;
        for (auto& entry : buttons_.Entries()) {
            const float own = std::max(ROW, entry.height + GAP);
            if (view.IsSeen(top, own) && Gui::Button({0, top, width + GAP, own}, entry.text)) pressed = entry.serial;
            top += own;
        }
    }
    // Called after the loop and outside the scroll view, since the mode may react by changing the
    // console. It gets the entry's serial, not its position in the list.
    if (ConsoleCustomMode* mode = Mode(); mode && pressed) Try([&] { mode->OnButton(*pressed); });
}

void ConsoleUILayout::DrawInput(const Rect& place) {
    constexpr float BUTTON_WIDTH = 120;
    const ConsoleCustomMode& mode = *Mode();
    input_ = Gui::TextField("DebugConsole", {place.x, place.y, place.width - BUTTON_WIDTH - GAP, ROW}, input_,
                            mode.InputPlaceholderText());
    // The text field comes first, so Send passes on what was typed up to this call.
    if (Gui::Button({place.Right() - BUTTON_WIDTH, place.y, BUTTON_WIDTH, ROW}, mode.InputButtonText())) Send();
}

void ConsoleUILayout::Send() {
    // The line keeps its text after sending, unless the mode supplies another through
    // IsDirtyInput.
    Try([&] { Mode()->OnTextInput(input_); });
}

DESCRIBE(ConsoleUIMain, "DebugConsole.ConsoleUIMain") {
    type.base<engine::Component>();
    MEMBERS(defaultShowEnum);
}

}  // namespace DebugConsole
