// A base class for tests of the console, which need scripts and frames.
#pragma once

#include <gmock/gmock.h>

#include "core/net_data_manager.h"
#include "engine/input.h"
#include "engine/scene.h"
#include "tests/lua/scripts.h"

class ConsoleTest : public ScriptTest {
protected:
    bool CanMoveWorld() { return Client::NetDataManager::Instance().RuntimeCameraDt.WorldCameraInputEnable; }
    void ReleaseKey(std::string_view key) {
        engine::Input::Press(key);
        engine.Step(0.1);
        engine::Input::Release(key);
        engine.Step(0.1);
    }
};
