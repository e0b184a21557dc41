// A copy of the text lines or of the buttons that a mode of the debug console provides. Refresh compares serial numbers
// to remove the entries that the mode no longer has, and to add its new ones.
#pragma once

#include <deque>

#include "console/console_mode.h"

namespace DebugConsole {

class SerialView {
public:
    // The functions of the mode from which the entries are read.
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
        float height = 0;  // measured for the width below
        float width = 0;
    };
    const std::deque<Entry>& Entries() const { return entries_; }
    std::deque<Entry>& Entries() { return entries_; }

    void Clear();
    struct Changes {
        float removedHeight = 0;
        bool any = false;
    };
    // Doesn't catch the mode's exceptions. After an exception or a call without a mode, it does nothing until Clear.
    Changes Refresh(const ConsoleCustomMode* mode);
    bool IsError() const { return isError_; }

private:
    const Source& source_;
    std::deque<Entry> entries_;
    int startSerial_ = -1, endSerial_ = -1;
    bool isError_ = false;
};

}  // namespace DebugConsole
