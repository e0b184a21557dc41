#include "core/world_picture.h"

WorldPicture::Hold WorldPicture::Hide() {
    Hold hold = hold_.lock();
    if (hold) return hold;
    hold = Hold(this, [changed = std::weak_ptr(changed_)](WorldPicture*) {
        if (auto tell = changed.lock()) (*tell)();
    });
    hold_ = hold;
    (*changed_)();
    return hold;
}

void WorldPicture::ShowAgain() {
    hold_.reset();
    (*changed_)();
}
