// Overlays for developers: the frame rate and the log.
#pragma once

#include <deque>

#include "console/log_feed.h"
#include "engine/gui/gui.h"

class ScreenFrameRate : public engine::Component {
public:
    static constexpr float UPDATE_INTERVAL = 0.5f;
    static constexpr float FONT_SIZE = 20;
    static constexpr base::Color FONT_COLOR{0.133f, 0.694f, 0.289f, 1};

    int Current = 0;

protected:
    void OnStart() override;
    void OnUpdate() override;
    void OnGui() override;

private:
    int frame_ = 0;  // number of frames since time_
    double time_ = 0;
    float cameraPixelWidth_ = 720;
    float lineHeight_ = 26;
};

// Creates a scene object "Logger" that shows the log on the screen, unless there already is one.
class ScreenLogger : public engine::Component {
public:
    static constexpr const char* GAME_OBJECT_NAME = "Logger";

protected:
    void OnCreate() override;
};

class ScreenLogText : public DebugConsole::LogReader {
public:
    static constexpr float FONT_SIZE = 20;
    const std::deque<std::string>& Lines() const { return lineQueue_; }

protected:
    void OnLog(const DebugConsole::LogLine& line) override;
    void OnGui() override;

private:
    std::string Text() const;
    std::deque<std::string> lineQueue_;  // oldest first
};
