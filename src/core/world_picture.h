// The picture of the world, which pages, cutscenes and previews hide while they are in front of it.
#pragma once

#include "engine/engine.h"

class WorldPicture {
public:
    // Hidden for as long as anybody holds what he was given.
    using Hold = std::shared_ptr<void>;

    static WorldPicture& Instance() { return engine::Current().Service<WorldPicture>(); }

    Hold Hide();
    bool IsSeen() const { return hold_.expired(); }
    void ShowAgain();  // whoever still holds on: a reset ends all that was in front

    base::Event<>& Changed() { return *changed_; }  // possibly to what it was

private:
    std::weak_ptr<void> hold_;
    std::shared_ptr<base::Event<>> changed_ = std::make_shared<base::Event<>>();
};
