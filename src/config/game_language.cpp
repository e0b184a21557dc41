#include "config/game_language.h"

#include "base/describe.h"
#include "base/text.h"
#include "config/local_storage.h"
#include "config/localization.h"
#include "engine/device.h"

using engine::Language;

std::function<const JsonWrapper*()> GameLanguageAgent::DistributionConfig;

int GameLanguageAgent::GetGameLanguageId() {
    const int chosen = LocalStorageAgent::Global().GetInt(LocalStorageDefine::GameLanguage, -1);
    if (chosen != -1) return chosen;
    if (auto* config = DistributionConfig ? DistributionConfig() : nullptr) {
        const base::Json configured = config->Get("LanguageId");
        if (configured.is_string())
            if (auto id = base::Parse<int>(configured.get_ref<const std::string&>())) return *id;
    }
    return GetSystemLanguage();
}

void GameLanguageAgent::SetGameLanguageId(int id) {
    LocalStorageAgent::Global().SetInt(LocalStorageDefine::GameLanguage, id);
    LocalizationManager::Instance().SetInitLanguage(GetGameLanguageId());
}

int GameLanguageAgent::GetSystemLanguage() {
    const Language device = engine::Device::Get().language;
    const bool isSimplified = device == Language::Chinese || device == Language::ChineseSimplified;
    return int(isSimplified ? Language::ChineseSimplified : Language::English);
}

DESCRIBE(GameLanguageAgent, "GameLanguageAgent") {
    type.constructor<>();
    MEMBERS(GetGameLanguageId, SetGameLanguageId);
}
