// The main camera belongs to the world map. Others borrow it: a battle its place, and pages, cutscenes and previews
// its picture, while they are in front of the world.
#pragma once

#include "engine/engine.h"

class WorldPicture {
public:
    // Borrowed for as long as anybody holds what he was given.
    using Hold = std::shared_ptr<void>;

    static WorldPicture& Instance() { return engine::Current().Service<WorldPicture>(); }

    Hold Hide() { return Borrow(hidden_); }
    Hold TakeCamera() { return Borrow(taken_); }
    bool IsSeen() const { return hidden_.expired(); }
    bool IsCameraFree() const { return taken_.expired(); }
    void ShowAgain();  // whoever still holds on: a reset ends all that was in front

    base::Event<>& Changed() { return *changed_; }  // possibly to what it was

private:
    Hold Borrow(std::weak_ptr<void>& what);

    std::weak_ptr<void> hidden_, taken_;
    std::shared_ptr<base::Event<>> changed_ = std::make_shared<base::Event<>>();
};
