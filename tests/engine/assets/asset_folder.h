// Fixture for tests of assets: writes files into the engine's data folder, and steps frames until they are loaded.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "base/log.h"
#include "engine/assets/assets.h"
#include "engine/files.h"
#include "engine/graphics/image.h"
#include "engine/test_host.h"

namespace engine {

class AssetTest : public testing::Test {
protected:
    AssetTest() { engine.GetHost().dataFolder = engine.GetHost().WritableFolder() + "/data"; }

    void Write(const std::string& file, std::string_view bytes) {
        Files::Write(engine.GetHost().dataFolder + "/Resources/" + file, bytes);
    }

    // Steps frames until the condition is true.
    void Await(const std::function<bool()>& condition) {
        for (int i = 0; i < 20000; ++i) {
            if (condition()) return;
            engine.Step(0.01);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        FAIL() << "It doesn't come true";
    }
    template <class T>
    T* Load(const std::string& name) {
        auto load = Assets::LoadAsync(name);
        Await([&] { return load->IsDone(); });
        return dynamic_cast<T*>(load->Asset());
    }

    static std::string Picture(base::Color32 color, int size = 2) {
        auto png = EncodePng(Image(size, size, color));
        return {png.begin(), png.end()};
    }

    TestEngine engine;
    base::LogCapture log;
};

}  // namespace engine
