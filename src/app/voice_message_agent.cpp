/*
 * Picks recorder and translator settings by the game's language and hands them to VoiceMessage,
 * which Tick then drives. If HasPhone is false or the language is missing from the table,
 * VoiceMessage gets no Init call. The accounts must be filled in before Init reads them.
 */
#include "app/voice_message_agent.h"

#include "base/describe.h"
#include "bridges/voice_message.h"
#include "config/game_language.h"
#include "engine/device.h"

namespace Client {

using engine::Language, engine::Platform;

void VoiceMessageAgent::Init() {
    struct Spoken {
        Language language;
        const char* region;
        std::string Accounts::*credential;
        const char* translatorLanguage;
        base::Json accent;
    };
    // Each row pairs a language with its recorder region, the member of Accounts that holds the
    // credential, and the translator's codes. Chinese and ChineseSimplified share the same values.
    static const Spoken SPOKEN[] = {
        {Language::Chinese, "BEIJING_GAMING", &Accounts::chineseCredential, "zh_cn", "mandarin"},
        {Language::ChineseSimplified, "BEIJING_GAMING", &Accounts::chineseCredential, "zh_cn", "mandarin"},
        {Language::ChineseTraditional, "TAIWAN_GAMING", &Accounts::chineseCredential, "zh_tw", "mandarin"},
        {Language::English, "VIRGINIA_GAMING", &Accounts::englishCredential, "en_us", nullptr},
    };

    const Platform platform = engine::Device::Get().platform;
    if (!JavaBridge::Instance().HasPhone()) return;
    const auto language = Language(GameLanguageAgent::GetGameLanguageId());
    for (const Spoken& spoken : SPOKEN) {
        if (spoken.language != language) continue;
        // Every platform other than IPhone gets the Android translator id.
        const bool isAndroid = platform != Platform::IPhone;
        VoiceMessage::Instance().Init({
            .recorderAppId = accounts.recorderAppId,
            .recorderAppCredential = accounts.*spoken.credential,
            .recorderRegion = spoken.region,
            .translatorAppId = isAndroid ? accounts.translatorAppIdAndroid : accounts.translatorAppIdIPhone,
            .translatorLanguage = spoken.translatorLanguage,
            .translatorAccent = spoken.accent,
        });
    }
}

void VoiceMessageAgent::Tick() {
    VoiceMessage::Instance().Update();
}

}  // namespace Client
