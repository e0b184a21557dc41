// A list that follows the numbered lines of a mode: what the mode has dropped goes, and what is new is added.
#pragma once

#include <deque>

#include "console/console_mode.h"

namespace DebugConsole {

class SerialView {
public:
    // Where the lines come from, as functions of the mode.
    struct Source {
        bool (ConsoleCustomMode::*isShown)() const;
        int (ConsoleCustomMode::*start)() const;
        int (ConsoleCustomMode::*end)() const;
        std::string (ConsoleCustomMode::*text)(int) const;
    };
    explicit SerialView(const Source& source) : source_(source) {}

    struct Entry {
        int serial;
        std::string text;
        float height = 0;  // as it was drawn last
        float width = 0;
    };
    const std::deque<Entry>& Entries() const { return entries_; }
    std::deque<Entry>& Entries() { return entries_; }

    void Clear();
    struct Changes {
        float removedHeight = 0;
        bool any = false;
    };
    // Once the mode has failed, nothing happens until the next Clear. What it throws comes out.
    Changes Refresh(const ConsoleCustomMode* mode);
    bool IsError() const { return isError_; }

private:
    const Source& source_;
    std::deque<Entry> entries_;
    int startSerial_ = -1, endSerial_ = -1;
    bool isError_ = false;
};

}  // namespace DebugConsole
