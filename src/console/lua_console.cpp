#include "console/lua_console.h"

#include "base/describe.h"
#include "base/log.h"
#include "base/unicode.h"
#include "console/log_message_buffer.h"
#include "console/script_tables.h"
#include "core/net_data_manager.h"
#include "engine/graphics/camera.h"
#include "engine/input.h"
#include "engine/scene_object.h"
#include "engine/time.h"

using Framework::DeveloperConsole::LogMessageBuffer;
using namespace base;
namespace Gui = engine::Gui;
namespace Input = engine::Input;

static constexpr const char* FIELD = "ConsoleTextField";

Console& Console::GetInstance() {
    auto& known = engine::Current().Service<Ref<Console>>();
    if (!known) known = &engine::SceneObject::Create("LuaConsole").Add<Console>();
    return *known;
}

void Console::OnStart() {
    MeasureScreen();
    LogMessageBuffer::Instance().OnNewLogAdded.Add({this, &Console::FollowLog});
    scrollPosition_ = float(LogMessageBuffer::Instance().ConsoleOutput().size()) * lineHeight;
    HandleConsoleToggle();
}

void Console::MeasureScreen() {
    const engine::Camera* camera = engine::Camera::Main();
    if (!camera) return;
    cameraPixelWidth_ = float(camera->PixelWidth());
    cameraPixelHeight_ = float(camera->PixelHeight());
}

void Console::HandleConsoleToggle() {
    if (showing_ && showCursorWhenActive) {
        Input::SetCursorVisible(cursorShowingBefore_);
        Input::SetCursorLocked(cursorLockedBefore_);
    }
    if (!showing_ && displayAmount_ == 0) {
        MeasureScreen();
        Prepare();
        cursorShowingBefore_ = Input::IsCursorVisible();
        cursorLockedBefore_ = Input::IsCursorLocked();
        Gui::Focus(FIELD);
    }
    Client::NetDataManager::Instance().RuntimeCameraDt.WorldCameraInputEnable = showing_;
    showing_ = !showing_;
}

// If the preparation throws, the next opening tries again.
void Console::Prepare() {
    if (!tableForConsole_) {
        DebugConsole::Scripts().LoadBufferFenv(prepareLuaCmd.at(0), "console");
        for (size_t i = 1; i < prepareLuaCmd.size(); ++i) ExecuteCommand(prepareLuaCmd[i]);
        tableForConsole_ = DebugConsole::Scripts().GetTable(luaEnvName);
    }
    if (!commandViewModel_) commandViewModel_ = std::make_unique<CommandConsoleViewModel>();
}

// The command is passed as an argument, not pasted into Lua code, so it may contain any quotes.
void Console::ExecuteCommand(const std::string& command) const {
    LuaState& scripts = DebugConsole::Scripts();
    scripts.GetTable("").Get<LuaFunction>("run_script").Call(command, scripts.GetTable(luaEnvName));
}

void Console::OnUpdate() {
    const float step = engine::Time::Delta() / (transitionTime > 0 ? transitionTime : 0.001f);
    displayAmount_ = std::clamp(displayAmount_ + (showing_ ? step : -step), 0.0f, 1.0f);
    if (!showing_ || !showCursorWhenActive) return;
    Input::SetCursorVisible(true);
    Input::SetCursorLocked(false);
}

void Console::OnDestroy() {
    LogMessageBuffer::Instance().OnNewLogAdded.Remove({this, &Console::FollowLog});
    if (showing_) HandleConsoleToggle();
}

// Scrolls to the end if the view was there before, unless many lines came at once.
void Console::FollowLog() {
    const float end = float(LogMessageBuffer::Instance().ConsoleOutput().size()) * lineHeight;
    if (scrollPosition_ >= end - cameraPixelHeight_ * ySizePercent - textFieldHeight) scrollPosition_ = end;
}

// Drawing

void Console::OnGui() {
    if (guiSkin) Gui::SetSkin(guiSkin.Get());
    if (displayAmount_ == 0 && !showing_) return;
    const float width = cameraPixelWidth_ * xSizePercent, height = cameraPixelHeight_ * ySizePercent;
    const Rect panel{(cameraPixelWidth_ - width) / 2, -height * (1 - displayAmount_), width, height};
    HandleKeys();
    {
        const Gui::Group group(panel);
        Gui::Box({0, 0, width, height});
        DrawLog({0, 0, width, height - textFieldHeight});
        DrawInput({5, height - textFieldHeight, width - 10, textFieldHeight});
    }
    if (HasAutocomplete()) DrawAutocomplete(panel);
}

namespace {

// Splits lines that are too long for a row.
std::vector<std::string> Rows(const std::deque<std::string>& lines) {
    constexpr int MOST_LETTERS = 80;
    std::vector<std::string> rows;
    for (std::string_view line : lines) {
        int count = 0;
        rows.emplace_back();
        while (!line.empty()) {
            const char32_t letter = TakeCharacter(line).value_or(U'\uFFFD');
            if (count++ == MOST_LETTERS) {
                rows.emplace_back();
                count = 1;
            }
            AppendCharacter(rows.back(), letter);
        }
    }
    return rows;
}

std::string Trimmed(const std::string& text, const std::string& letters) {
    const size_t first = text.find_first_not_of(letters);
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(letters) - first + 1);
}

}  // namespace

void Console::DrawLog(const Rect& place) {
    const std::vector<std::string> rows = Rows(LogMessageBuffer::Instance().ConsoleOutput());
    const Gui::ScrollView view(place, scrollPosition_, float(rows.size()) * lineHeight,
                               Gui::Skin().scrollbarWidth * 1.5f);
    for (size_t i = 0; i < rows.size(); ++i) {
        const float top = float(i) * lineHeight;
        if (view.IsSeen(top, lineHeight)) Gui::Label({8, top, place.width * 2, lineHeight}, rows[i]);
    }
}

void Console::DrawInput(const Rect& place) {
    const std::string before = consoleText_;
    consoleText_ =
        Trimmed(Gui::TextField(FIELD, {place.x, place.y, place.width - submitBtnWidth, place.height}, consoleText_),
                disallowedChars);
    if (consoleText_ != before) {
        previousEntriesIndex_ = previousTextEntries_.size();
        commandViewModel_->Match(consoleText_);
        selectedIndex_ = 0;
        closeAutoComplete_ = false;
    }
    if (Gui::Button({place.Right() - submitBtnWidth, place.y, submitBtnWidth, place.height}, "execute")) Execute();
}

void Console::DrawAutocomplete(const Rect& panel) {
    const auto& found = commandViewModel_->FoundCommandList();
    const float count = float(found.size());
    const float height = std::min(std::min(count + 0.5f, 12.0f) * lineHeight, cameraPixelHeight_ - panel.height);
    const Rect place{panel.x, panel.Top(), panel.width, height};
    Gui::Box(place);
    const Gui::ScrollView view(place, clueScrollPos_, count * lineHeight);
    for (int i = 0; i < int(found.size()); ++i) {
        const Color tint = i == selectedIndex_ ? autocompleteSelectedColor : Color::WHITE;
        if (!Gui::Button({0, float(i) * lineHeight, place.width, lineHeight}, found[size_t(i)].Tips, tint)) continue;
        consoleText_ = commandViewModel_->AutoComplete(i);
        Gui::Focus(FIELD);
    }
}

// Keys

void Console::HandleKeys() {
    if (HasAutocomplete()) {
        const int last = int(commandViewModel_->FoundCommandList().size()) - 1;
        if (Input::WentUp("escape")) closeAutoComplete_ = true;
        if (Input::WentUp("down")) selectedIndex_ = std::min(selectedIndex_ + 1, last);
        if (Input::WentUp("up")) selectedIndex_ = std::max(selectedIndex_ - 1, 0);
        if (Input::WentUp("tab")) {
            consoleText_ = commandViewModel_->AutoComplete(selectedIndex_);
            Gui::Focus(FIELD);
            closeAutoComplete_ = true;
        }
    } else {
        if (Input::WentUp("down")) Recall(1);
        if (Input::WentUp("up")) Recall(-1);
    }
    if (Input::WentUp("return")) Execute();
}

void Console::Recall(int step) {
    const int count = int(previousTextEntries_.size());
    const int index = std::clamp(int(previousEntriesIndex_) + step, 0, count);
    previousEntriesIndex_ = size_t(index);
    if (index < count)
        consoleText_ = previousTextEntries_[size_t(index)];
    else if (step > 0)
        consoleText_.clear();
    Gui::Focus(FIELD);
}

void Console::Execute() {
    log::Info(consoleText_);
    ExecuteCommand(consoleText_);
    // A recalled command moves to the end of the history.
    if (previousEntriesIndex_ < previousTextEntries_.size() &&
        previousTextEntries_[previousEntriesIndex_] == consoleText_)
        previousTextEntries_.erase(previousTextEntries_.begin() + ptrdiff_t(previousEntriesIndex_));
    previousTextEntries_.push_back(std::exchange(consoleText_, {}));
    previousEntriesIndex_ = previousTextEntries_.size();
}

DESCRIBE(Console, "Console") {
    type.base<engine::Component>();
    MEMBERS(guiSkin, transitionTime, xSizePercent, ySizePercent, textFieldHeight, lineHeight, disallowedChars,
            showCursorWhenActive, submitBtnWidth, autocompleteSelectedColor, luaEnvName, prepareLuaCmd);
}
