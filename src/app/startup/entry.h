// The scene component that the client starts from.
#pragma once

#include "engine/component.h"

namespace Client {

// Enters the first game state; from the frame after that on, the modules get theirs.
class Main final : public engine::Component {
protected:
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    bool inited_ = false;
};

}  // namespace Client
