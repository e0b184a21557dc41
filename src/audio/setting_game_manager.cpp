/*
 * Keeps the sound options in fields, reads them from storage at the start and writes them back
 * when they change. Init fills the defaults, parses the saved texts and hands the results to
 * AudioSourceManager. After that, a sound setter ignores an equal value; otherwise it updates its
 * field, saves the text and passes the value on, in that order. Language and render quality belong
 * to other managers: the language is read from its agent on demand, and the quality is held here
 * as a text that this class does not save.
 */
#include "audio/setting_game_manager.h"

#include "audio/audio_source_manager.h"
#include "base/describe.h"
#include "base/format.h"
#include "base/text.h"
#include "config/game_language.h"
#include "config/localization.h"
#include "core/quality_manager.h"
#include "engine/storage.h"

using Client::QualityManager, Client::RenderLevel;

namespace {

constexpr const char *BG_MUTE = "BGMusicMute", *SFX_MUTE = "SFXMute";
constexpr const char *BG_VOLUME = "BGMusicVolume", *SFX_VOLUME = "SFXVolume";
constexpr std::pair<RenderLevel, const char*> QUALITIES[] = {
    {RenderLevel::Low, "Low"}, {RenderLevel::Medium, "Medium"}, {RenderLevel::High, "High"}};

// Ignores case and surrounding spaces, so " True " is true. Other texts, such as "1" or an empty
// one, give no value.
std::optional<bool> ParseBool(std::string_view text) {
    const std::string lower = base::ToLower(base::Trim(text));
    if (lower == "true" || lower == "false") return lower == "true";
    return std::nullopt;
}

}  // namespace

void SettingGameManager::Init() {
    defaultMap.Clear();
    // Must be filled before GetValueByKey is called below, which falls back to this map: with
    // nothing saved, the volume text is "1" and parses to 1.
    for (auto [key, value] : {std::pair{BG_MUTE, "false"}, {SFX_MUTE, "false"}, {BG_VOLUME, "1"}, {SFX_VOLUME, "1"}})
        defaultMap[key] = value;

    // A saved value that can't be parsed leaves the hub's setting as it is.
    auto& hub = AudioSourceManager::Instance();
    const auto bgMute = ParseBool(GetValueByKey(BG_MUTE)), sfxMute = ParseBool(GetValueByKey(SFX_MUTE));
    // The fields are assigned directly because the setters would skip a value equal to the field's
    // present one, leaving the hub uninformed, and would save the others again.
    bgMute_ = bgMute.value_or(false);
    if (bgMute) hub.InitBGMusicMute(*bgMute);
    sfxMute_ = sfxMute.value_or(false);
    if (sfxMute) hub.InitSFXMute(*sfxMute);
    const auto bgVolume = base::Parse<int>(GetValueByKey(BG_VOLUME));
    const auto sfxVolume = base::Parse<int>(GetValueByKey(SFX_VOLUME));
    bgVolume_ = bgVolume.value_or(0);
    if (bgVolume) hub.InitBGMusicVolume(*bgVolume);
    sfxVolume_ = sfxVolume.value_or(0);
    if (sfxVolume) hub.InitSFXVolume(*sfxVolume);

    LocalizationManager::Instance().SetInitLanguage(GameLanguageAgent::GetGameLanguageId());
    // Remains if the current level is not in QUALITIES. Init changes just this text, not the
    // render level.
    quality_ = "Low";
    for (auto [level, name] : QUALITIES)
        if (level == QualityManager::Instance().GetRenderQuality()) quality_ = name;
}

// AudioSourceManager's mute setters call these back with the same value, which then changes nothing.
void SettingGameManager::SetBGMusicMute(bool mute) {
    if (mute == bgMute_) return;
    // Assigned before the hub is called, so that its call back meets an equal value and returns.
    // The other way round, the two setters could call each other without end.
    bgMute_ = mute;
    SetKeyValue(BG_MUTE, base::ToText(mute));
    AudioSourceManager::Instance().SetBGMusicMute(mute);
}

void SettingGameManager::SetSFXMute(bool mute) {
    if (mute == sfxMute_) return;
    sfxMute_ = mute;
    SetKeyValue(SFX_MUTE, base::ToText(mute));
    AudioSourceManager::Instance().SetSFXMute(mute);
}

void SettingGameManager::SetBGMusicVolume(int volume) {
    if (volume == bgVolume_) return;
    bgVolume_ = volume;
    SetKeyValue(BG_VOLUME, base::ToText(volume));
    AudioSourceManager::Instance().SetBGMusicVolume(float(volume));
}

void SettingGameManager::SetSFXVolume(int volume) {
    if (volume == sfxVolume_) return;
    sfxVolume_ = volume;
    SetKeyValue(SFX_VOLUME, base::ToText(volume));
    AudioSourceManager::Instance().SetSFXVolume(float(volume));
}

int SettingGameManager::Language() const {
    return GameLanguageAgent::GetGameLanguageId();
}

void SettingGameManager::SetLanguage(int language) {
    if (language != Language()) GameLanguageAgent::SetGameLanguageId(language);
}

void SettingGameManager::SetQuality(const base::Text& quality) {
    // Null and empty text count as different values, so a change from one to the other is still
    // taken over.
    if (quality == quality_ && quality.IsNull() == quality_.IsNull()) return;
    quality_ = quality;
    for (auto [level, name] : QUALITIES)
        if (quality_ == name) QualityManager::Instance().SetRenderQuality(level, false);
}

std::string SettingGameManager::GetValueByKey(const std::string& key) const {
    // Storage is asked first, so a saved empty text is returned as it is and does not give way to
    // the default.
    if (engine::Storage::Has(key)) return engine::Storage::GetText(key);
    const std::string* value = defaultMap.Find(key);
    return value ? *value : "";
}

void SettingGameManager::SetKeyValue(const std::string& key, const std::string& value) {
    engine::Storage::SetText(key, value);
    engine::Storage::Flush();
}

DESCRIBE(SettingGameManager, "SettingGameManager") {
    using Settings = SettingGameManager;
    MEMBERS(GetValueByKey, SetKeyValue, defaultMap);
    PROPERTIES(Instance);
    // Writing one of these properties runs its setter, so the value is saved and passed on as in a
    // direct call.
    type.property("BGMusicMute", &Settings::BGMusicMute, &Settings::SetBGMusicMute);
    type.property("SFXMute", &Settings::SFXMute, &Settings::SetSFXMute);
    type.property("BGMusicVolume", &Settings::BGMusicVolume, &Settings::SetBGMusicVolume);
    type.property("SFXVolume", &Settings::SFXVolume, &Settings::SetSFXVolume);
    type.property("Language", &Settings::Language, &Settings::SetLanguage);
    type.property("Quality", &Settings::Quality, &Settings::SetQuality);
}
