// What a viewer needs of the game: a few modules, and the tables. Beside the whole game, which has them all, it brings
// up nothing of its own, and ends nothing.
#pragma once

#include "app/game.h"

namespace Client {

class ViewerGame {
public:
    explicit ViewerGame(std::vector<Framework::IModule*> modules);
    ~ViewerGame();
    ViewerGame(const ViewerGame&) = delete;

    bool IsInited();  // one step further
    void Update();
    void LateUpdate();

private:
    std::optional<Game> own_;
    bool hasTables_ = false;  // they were asked for
};

}  // namespace Client
