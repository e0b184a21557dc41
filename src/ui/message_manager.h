// Tells the scripts of the interface by name what has happened.
#pragma once

#include "engine/engine.h"
#include "framework/module.h"

namespace XUI {

class XUIMessageManager final : public Framework::IModule {
public:
    using IsObject = void;
    static XUIMessageManager& Instance() { return engine::Current().Service<XUIMessageManager>(); }

    struct MessageType {
        static constexpr const char* BattleInfo = "BattleInfo";
        static constexpr const char* BattleStart = "BattleStart";
        static constexpr const char* BattleEnd = "BattleEnd";
        static constexpr const char* BattleBuffInfo = "BattleBuffInfo";
        static constexpr const char* BattleActionBar = "BattleActionBar";
        static constexpr const char* BattleHeroDie = "BattleHeroDie";
        static constexpr const char* BattleHeroHP = "BattleHeroHP";
        static constexpr const char* BattleHeroCD = "BattleHeroCD";
        static constexpr const char* ShowBattleStory = "ShowBattleStory";
        static constexpr const char* FactionViewMap = "FactionViewMap";
    };

    void Init() override { isInit_ = true; }
    bool IsInited() override { return isInit_; }
    void Fini() override { isInit_ = false; }

    std::string Create(const std::string& key) const { return key; }
    void Send(const std::string& msgName) const;

private:
    bool isInit_ = false;
};

}  // namespace XUI
