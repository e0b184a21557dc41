/*
 * Hands out shared tokens that last while someone keeps a copy, and fires an event when one begins
 * or ends.
 */
#include "core/world_picture.h"

WorldPicture::Hold WorldPicture::Borrow(std::weak_ptr<void>& what) {
    Hold hold = what.lock();
    if (hold) return hold;
    // The deleter deletes nothing. It holds the event weakly, because a Hold may outlive the
    // WorldPicture.
    hold = Hold(this, [changed = std::weak_ptr(changed_)](WorldPicture*) {
        if (auto tell = changed.lock()) (*tell)();
    });
    what = hold;
    (*changed_)();
    return hold;
}

void WorldPicture::TakeBack() {
    hidden_.reset();
    taken_.reset();
    (*changed_)();
}
