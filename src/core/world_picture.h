// The world map controls the main camera (worldmap/camera). Other parts of the client may do so only while they keep a
// Hold: battles move the camera (TakeCamera); pages, cutscenes and previews that cover the world stop it from drawing
// (Hide). Once the Hold is released, the world map restores the camera.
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
    void TakeBack();  // for a reset of the game: ends the effect of Holds that weren't released

    base::Event<>& Changed() { return *changed_; }  // may also fire when nothing has changed

private:
    Hold Borrow(std::weak_ptr<void>& what);

    std::weak_ptr<void> hidden_, taken_;
    std::shared_ptr<base::Event<>> changed_ = std::make_shared<base::Event<>>();
};
