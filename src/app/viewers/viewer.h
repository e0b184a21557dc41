// What the viewers' scenes have in common: a few of the game's modules, and the tables. Beside the whole game, which
// has them all, a viewer brings up nothing of its own, and ends nothing.
#pragma once

#include "app/game.h"
#include "engine/component.h"

namespace Client {

class Viewer : public engine::Component {
protected:
    virtual std::vector<Framework::IModule*> Modules() const = 0;
    virtual void Begin() = 0;  // all is there
    virtual void Run() = 0;    // every frame from then on
    bool IsRunning() const { return isRunning_; }

    void OnStart() override;
    void OnUpdate() final;
    void OnLateUpdate() final;
    void OnDestroy() override;  // last

private:
    bool IsThere();  // one step further

    std::optional<Game> own_;
    bool hasTables_ = false;  // they were asked for
    bool isRunning_ = false;
};

}  // namespace Client
