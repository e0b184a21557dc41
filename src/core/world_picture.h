// The main camera belongs to the world map's camera (worldmap/camera): nobody else moves it or changes what it sees
// without a hold from here. Battles take it to their own place; pages, cutscenes and previews hide its picture while
// they are in front of the world. Whoever lets go needs to restore nothing.
#pragma once

#include "engine/engine.h"

class WorldPicture {
public:
    // Lasts for as long as anybody holds what he was given.
    using Hold = std::shared_ptr<void>;

    static WorldPicture& Instance() { return engine::Current().Service<WorldPicture>(); }

    Hold Hide() { return Borrow(hidden_); }
    bool IsSeen() const { return hidden_.expired(); }
    Hold TakeCamera() { return Borrow(taken_); }
    bool IsCameraFree() const { return taken_.expired(); }
    void TakeBack();  // whoever still holds on: a reset ends all that had borrowed it

    base::Event<>& Changed() { return *changed_; }  // possibly to what it was

private:
    Hold Borrow(std::weak_ptr<void>& what);

    std::weak_ptr<void> hidden_, taken_;
    std::shared_ptr<base::Event<>> changed_ = std::make_shared<base::Event<>>();
};
