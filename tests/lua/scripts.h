// Runs scripts in tests, from packages like those of an installed game.
#pragma once

#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/test_host.h"
#include "lua/lua_manager.h"

// Delivers assets only when the test calls Answer. In the game, too, they arrive in a later frame.
class TestAssets final : public ScriptAssets {
public:
    std::map<std::string, std::string> texts;
    std::map<std::string, std::vector<File>> packages;

    void LoadText(const std::string& path, std::function<void(const std::string*)> loaded) override {
        waiting_.push_back([=, this] {
            auto found = texts.find(path);
            loaded(found == texts.end() ? nullptr : &found->second);
        });
    }
    void LoadFiles(const std::string& path, std::function<void(std::vector<File>*)> loaded) override {
        waiting_.push_back([=, this] {
            auto found = packages.find(path);
            if (found == packages.end()) return loaded(nullptr);
            auto files = found->second;
            loaded(&files);
        });
    }
    // Answers all requests made so far; false if there were none.
    bool Answer() {
        auto waiting = std::exchange(waiting_, {});
        for (auto& answer : waiting) answer();
        return !waiting.empty();
    }

private:
    std::vector<std::function<void()>> waiting_;
};

// Runs the client's Lua state with the scripts that a test passes to Start. The engine must exist already.
class Scripts {
protected:
    void Start(std::vector<ScriptAssets::File> scripts) {
        scripts.push_back({"config.lua", "configured = (configured or 0) + 1"});
        assets.texts = {{"Lua64/BindingScripts", ""}, {"Lua64/GameLuaScripts", "game.asset\n"}};
        assets.packages = {{"Lua64/Lua/game", std::move(scripts)}};
        Restart();
    }
    void Restart() {
        ScriptLoader::SetInstance(std::make_unique<RuntimeScriptLoader>(assets, 64));
        LuaManager::Instance().Init();
        while (assets.Answer()) {
        }
        ASSERT_TRUE(LuaManager::Instance().IsInited());
    }
    // The value of a global variable or another Lua expression, as a text.
    std::string Global(const std::string& name) {
        return LuaManager::Instance()
            .Lua()
            ->LoadBufferFenv("return {value = tostring(" + name + ")}", "global")
            .Get<std::string>("value");
    }

    TestAssets assets;
    base::LogCapture log;
};

struct OwnEngine {
    engine::TestEngine engine;
};
class ScriptTest : public testing::Test, protected OwnEngine, protected Scripts {};
