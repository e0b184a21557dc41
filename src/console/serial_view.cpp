/*
 * Keeps a list of entries in step with a mode by serial number, dropping old ones at the front and
 * appending new ones at the back. The text of a serial is read once, so later changes to it don't
 * show until Clear.
 */
#include "console/serial_view.h"

namespace DebugConsole {

void SerialView::Clear() {
    entries_.clear();
    startSerial_ = endSerial_ = -1;
    isError_ = false;
}

SerialView::Changes SerialView::Refresh(const ConsoleCustomMode* mode) {
    Changes changes;
    if (isError_) return changes;
    isError_ = true;  // until everything has succeeded
    if (!mode) return changes;
    if ((mode->*source_.isShown)()) {
        const int start = (mode->*source_.start)();
        // If the start moves from 3 to 5, two entries go. Before the first refresh there is
        // nothing to remove.
        for (int gone = startSerial_ < 0 ? 0 : start - startSerial_; gone > 0 && !entries_.empty(); --gone) {
            changes.removedHeight += entries_.front().height;
            changes.any = true;
            entries_.pop_front();
        }
        startSerial_ = start;
        // If the start has jumped past the known end, say from 4 to 10, this sets the end to 9, so
        // reading resumes at 10.
        endSerial_ = std::max(endSerial_, start - 1);
        for (const int end = (mode->*source_.end)(); endSerial_ < end; changes.any = true) {
            entries_.push_back({endSerial_ + 1, (mode->*source_.text)(endSerial_ + 1)});
            ++endSerial_;
        }
    }
    isError_ = false;
    return changes;
}

}  // namespace DebugConsole
