// The main camera belongs to the world map's camera (worldmap/camera). Others may move it or change what it sees only
// while they have a hold from here: battles take it to their own place; pages, cutscenes and previews hide its picture
// while they cover the world. Nothing needs to be restored after the hold is released.
#pragma once

#include "engine/engine.h"

class WorldPicture {
public:
    // Has its effect until the last copy is released.
    using Hold = std::shared_ptr<void>;

    static WorldPicture& Instance() { return engine::Current().Service<WorldPicture>(); }

    Hold Hide() { return Borrow(hidden_); }
    bool IsSeen() const { return hidden_.expired(); }
    Hold TakeCamera() { return Borrow(taken_); }
    bool IsCameraFree() const { return taken_.expired(); }
    void TakeBack();  // ends the effect of all holds; for a reset, which ends their owners

    base::Event<>& Changed() { return *changed_; }  // may also fire when nothing has changed

private:
    Hold Borrow(std::weak_ptr<void>& what);

    std::weak_ptr<void> hidden_, taken_;
    std::shared_ptr<base::Event<>> changed_ = std::make_shared<base::Event<>>();
};
