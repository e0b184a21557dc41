// Initializes voice messages for the player's language.
#pragma once

#include "engine/engine.h"
#include "framework/module.h"

namespace Client {

class VoiceMessageAgent final : public Framework::IModule {
public:
    static VoiceMessageAgent& Instance() { return engine::Current().Service<VoiceMessageAgent>(); }

    // The game's accounts with the voice services. A real phone's services need them, the sample's don't.
    struct Accounts {
        std::string recorderAppId;
        std::string chineseCredential, englishCredential;  // of the recorder
        std::string translatorAppIdAndroid, translatorAppIdIPhone;
    } accounts;

    void Init() override;
    void Tick() override;
};

}  // namespace Client
