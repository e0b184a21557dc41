// Small values that are stored on the device: one store for the whole device, and one for each player.
#pragma once

#include "base/common.h"

class LocalStorageAgent {
public:
    explicit LocalStorageAgent(std::string name = "default") : localName(std::move(name)) {}

    static LocalStorageAgent& Global();
    static LocalStorageAgent& Player();  // of the player who logged in last
    static void SetPlayer(int zoneId, int64_t roleId);

    // Part of every key, so a new version starts without the values of the earlier one.
    static std::string& version();
    std::string localName;
    std::string Perkey() const;  // prefix of all keys of this store

    int GetInt(const std::string& key, int otherwise = 0) const;
    float GetFloat(const std::string& key, float otherwise = 0) const;
    std::string GetString(const std::string& key, const std::string& otherwise = "") const;
    void SetInt(const std::string& key, int value);
    void SetFloat(const std::string& key, float value);
    void SetString(const std::string& key, const std::string& value);
    bool HasKey(const std::string& key) const;
    void DeleteKey(const std::string& key);

    using IsObject = void;
};

// Keys of stored values. If a key ends with an underscore, scripts append a suffix of their own.
struct LocalStorageDefine {
    static constexpr const char* GameLanguage = "GameLanguage";
    static constexpr const char* HeroAutoDissolveType = "HeroAutoDissolveType_";
    static constexpr const char* TeamConscription = "TeamConscription_";
    static constexpr const char* HavePlaySpecialAnim = "HavePlaySpecialAnim_";
    static constexpr const char* GuideTroop = "GuideTroop_";
    static constexpr const char* GuideLottery = "GuideLottery_";
    static constexpr const char* LoginSdkMode = "login_sdk_mode";
};

// Texts by key, as JSON assets hold them: {"list": [{"Key": "a", "Value": "b"}]}
struct KeyValueSSData {
    std::string Key, Value;
};
struct KeyValueSSDataList {
    std::vector<KeyValueSSData> list;
};
// The same with several texts: {"list": [{"Key": "a", "Values": ["b", "c"]}]}
struct KeyValuesSSData {
    std::string Key;
    std::vector<std::string> Values;
};
struct KeyValuesSSDataList {
    std::vector<KeyValuesSSData> list;
};
