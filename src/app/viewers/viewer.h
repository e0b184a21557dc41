// Base class of the viewers: components of scenes in which artists look at animations and effects. A viewer initializes
// a few of the game's modules and loads the tables. If the whole game is running, the viewer uses the game's modules
// instead, and doesn't end them.
#pragma once

#include "app/game.h"
#include "engine/component.h"

namespace Client {

class Viewer : public engine::Component {
protected:
    virtual std::vector<Framework::IModule*> Modules() const = 0;
    virtual void Begin() = 0;  // called once, when all has loaded
    virtual void Run() = 0;    // called in every frame after Begin
    bool IsRunning() const { return isRunning_; }

    void OnStart() override;
    void OnUpdate() final;
    void OnLateUpdate() final;
    void OnDestroy() override;  // overriding functions call it last

private:
    bool IsThere();  // loads one step further; true when all has loaded

    std::optional<Game> own_;
    bool hasTables_ = false;  // whether loading them has begun
    bool isRunning_ = false;
};

}  // namespace Client
