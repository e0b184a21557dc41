#include "config/local_storage.h"

#include "base/describe.h"
#include "base/format.h"
#include "engine/engine.h"
#include "engine/storage.h"

using namespace engine;

namespace {

struct Stores {
    std::string version = "0.1.0";
    LocalStorageAgent global{"Global"};
    LocalStorageAgent player{"NoPlayer"};
    static Stores& Get() { return engine::Current().Service<Stores>(); }
};

}  // namespace

std::string& LocalStorageAgent::version() {
    return Stores::Get().version;
}
LocalStorageAgent& LocalStorageAgent::Global() {
    return Stores::Get().global;
}
LocalStorageAgent& LocalStorageAgent::Player() {
    return Stores::Get().player;
}
void LocalStorageAgent::SetPlayer(int zoneId, int64_t roleId) {
    Player().localName = base::Format("{0}#{1}", zoneId, roleId);
}

std::string LocalStorageAgent::Perkey() const {
    return base::Format("__{0}__{1}__", version(), localName);
}

int LocalStorageAgent::GetInt(const std::string& key, int otherwise) const {
    return Storage::GetInt(Perkey() + key, otherwise);
}
float LocalStorageAgent::GetFloat(const std::string& key, float otherwise) const {
    return Storage::GetFloat(Perkey() + key, otherwise);
}
std::string LocalStorageAgent::GetString(const std::string& key, const std::string& otherwise) const {
    return Storage::GetText(Perkey() + key, otherwise);
}
void LocalStorageAgent::SetInt(const std::string& key, int value) {
    Storage::SetInt(Perkey() + key, value);
}
void LocalStorageAgent::SetFloat(const std::string& key, float value) {
    Storage::SetFloat(Perkey() + key, value);
}
void LocalStorageAgent::SetString(const std::string& key, const std::string& value) {
    Storage::SetText(Perkey() + key, value);
}
bool LocalStorageAgent::HasKey(const std::string& key) const {
    return Storage::Has(Perkey() + key);
}
void LocalStorageAgent::DeleteKey(const std::string& key) {
    Storage::Delete(Perkey() + key);
}

DESCRIBE(LocalStorageAgent, "LocalStorageAgent") {
    using Agent = LocalStorageAgent;
    type.constructor<>();
    MEMBERS(SetPlayer, SetInt, SetFloat, SetString, HasKey, DeleteKey);
    PROPERTIES(Global, Player, Perkey);
    type.staticProperty(
        "version", [] { return Agent::version(); }, [](const std::string& version) { Agent::version() = version; });
    type.method("GetInt", &Agent::GetInt, 0);
    type.method("GetFloat", &Agent::GetFloat, 0.0f);
    type.method("GetString", &Agent::GetString, "");
}

DESCRIBE(LocalStorageDefine, "LocalStorageDefine") {
    using Define = LocalStorageDefine;
    type.constant("GameLanguage", Define::GameLanguage);
    type.constant("HeroAutoDissolveType", Define::HeroAutoDissolveType);
    type.constant("TeamConscription", Define::TeamConscription);
    type.constant("HavePlaySpecialAnim", Define::HavePlaySpecialAnim);
    type.constant("GuideTroop", Define::GuideTroop);
    type.constant("GuideLottery", Define::GuideLottery);
    type.constant("LoginSdkMode", Define::LoginSdkMode);
}

DESCRIBE(KeyValueSSData, "KeyValueSSData") {
    MEMBERS(Key, Value);
}
DESCRIBE(KeyValueSSDataList, "KeyValueSSDataList") {
    MEMBERS(list);
}
DESCRIBE(KeyValuesSSData, "KeyValuesSSData") {
    MEMBERS(Key, Values);
}
DESCRIBE(KeyValuesSSDataList, "KeyValuesSSDataList") {
    MEMBERS(list);
}
