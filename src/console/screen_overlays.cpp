/*
 * Draws the frame rate and the log over the game as plain GUI labels. The frame rate is counted in
 * OnUpdate and drawn in OnGui, so the label keeps its number between two measurements. For the
 * log, ScreenLogger puts a ScreenLogText on a lasting scene object. Lines that reach its OnLog go
 * into a queue that is cut to the height of the screen, and OnGui draws that queue as one text.
 */
#include "console/screen_overlays.h"

#include "base/describe.h"
#include "base/format.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/screen.h"
#include "engine/scene.h"
#include "engine/time.h"

namespace Gui = engine::Gui;
using base::LogLevel;

// Frame rate

void ScreenFrameRate::OnStart() {
    // The width is read once. Without a main camera it stays at 720, which puts the left edge of
    // the label at 720 - 30 - 5 = 685.
    if (const engine::Camera* camera = engine::Camera::Main()) cameraPixelWidth_ = float(camera->PixelWidth());
}

void ScreenFrameRate::OnUpdate() {
    ++frame_;
    const double now = engine::Time::RealNow(), elapsed = now - time_;
    if (elapsed <= UPDATE_INTERVAL) return;
    // The early return above guarantees that elapsed is above 0.5 here, so the division is sound.
    // For example, 31 frames in 0.52 s give 59.6, shown as 60.
    Current = int(std::lround(frame_ / elapsed));
    frame_ = 0;
    time_ = now;
}

void ScreenFrameRate::OnGui() {
    constexpr float WIDTH = 30, MARGIN = 5;
    Gui::Label({cameraPixelWidth_ - WIDTH - MARGIN, 0, WIDTH, lineHeight_}, base::ToText(Current),
               {FONT_SIZE, FONT_COLOR});
}

DESCRIBE(ScreenFrameRate, "ScreenFrameRate") {
    type.base<engine::Component>();
    MEMBERS(Current);
}

// The log

void ScreenLogger::OnCreate() {
    // The object outlives its scene, so a ScreenLogger in a later scene finds it here and doesn't
    // add a second one.
    if (engine::Scene::Find(GAME_OBJECT_NAME)) return;
    auto& object = engine::SceneObject::Create(GAME_OBJECT_NAME);
    object.KeepAcrossScenes();
    object.Add<ScreenLogText>();
}

void ScreenLogText::OnLog(const DebugConsole::LogLine& line) {
    static const std::map<LogLevel, const char*> NAMES = {{LogLevel::Error, "Error"},
                                                          {LogLevel::Assert, "Assert"},
                                                          {LogLevel::Warning, "Warning"},
                                                          {LogLevel::Info, "Log"},
                                                          {LogLevel::Exception, "Exception"}};
    std::string_view text = line.text;
    // Only errors are split into lines. For other levels `first` is npos, so substr takes the
    // whole text and the loop below is skipped.
    const size_t first = line.IsError() ? text.find_first_of("\r\n") : std::string_view::npos;
    lineQueue_.push_back(base::Format("[{0}] {1}", NAMES.at(line.level), text.substr(0, first)));
    // The stack trace of an error is shown below it.
    while (first != std::string_view::npos && !text.empty()) {
        // Drops the line that was already queued, then the whole run of line breaks after it, so
        // blank lines vanish: "a\r\n\r\nb" is queued as "[Error] a" and "b". At the end of the
        // text both searches give npos, which min turns into the remaining size; the text becomes
        // empty and the loop ends.
        text.remove_prefix(std::min(text.find_first_of("\r\n"), text.size()));
        text.remove_prefix(std::min(text.find_first_not_of("\r\n"), text.size()));
        if (!text.empty()) lineQueue_.emplace_back(text.substr(0, text.find_first_of("\r\n")));
    }
    // An empty entry separates this message from the next.
    lineQueue_.emplace_back();
    const auto& screen = engine::Screen::Get();
    while (!lineQueue_.empty() && Gui::TextHeight(Text(), float(screen.width), {FONT_SIZE}) > float(screen.height))
        lineQueue_.pop_front();
}

std::string ScreenLogText::Text() const {
    std::string text;
    // The break is added only once there is text, so a separator left at the front after trimming
    // takes up no line.
    for (const std::string& line : lineQueue_) text += (text.empty() ? "" : "\n") + line;
    return text;
}

void ScreenLogText::OnGui() {
    const auto& screen = engine::Screen::Get();
    Gui::Label({0, 0, float(screen.width), float(screen.height)}, Text(), {FONT_SIZE, base::Color::WHITE});
}

DESCRIBE(ScreenLogger, "ScreenLogger") {
    type.base<engine::Component>();
}

DESCRIBE(ScreenLogText, "ScreenLogText") {
    type.base<engine::Component>();
}
