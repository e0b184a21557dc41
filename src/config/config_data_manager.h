// The registry of all configuration tables.
#pragma once

#include "config/tables/catalogue.h"
#include "engine/engine.h"
#include "engine/routine.h"
#include "framework/module.h"

// Its members are the tables, such as HeroTemplates, and single records, such as AudioConstConfigRef. Each table has a
// function that finds a record by id, such as GetHeroTemplate. Don't keep pointers to records, because Release drops
// them all.
class ConfigDataManager : public GameConfiguration::ConfigTables {
public:
    static ConfigDataManager& Instance() { return engine::Current().Service<ConfigDataManager>(); }
    ConfigDataManager();

    // Tells the ConfigLoader to load the table files.
    void Init();
    // To be called in each frame until it returns true. Once the loader has all files, each call reads tables for about
    // 20 ms.
    bool IsValid();
    void LoadData();  // reads all files that the loader has, before it returns
    void Release();

private:
    using Clock = std::chrono::steady_clock;
    engine::Routine LoadAll();
    engine::Routine LoadTable(const GameConfiguration::TableMember& table, std::span<const uint8_t> file);
    void LoadSingle(const GameConfiguration::TableMember& single, std::span<const uint8_t> file);
    void File(const base::Shared<GameConfiguration::Template>& record, const base::Schema& type);

    std::unordered_map<const base::Schema*, GameConfiguration::AnyTable*> tables_;  // by the class of their records
    bool isValid_ = false;
    std::optional<engine::Routine> loading_;
    Clock::time_point pause_;  // when loading has to wait for the next frame
};

struct ConfigDataTools {
    // Returns what `action` finds for the id. If that is nullptr and `nullException` is set, it logs a warning, or
    // throws if `throwEx` is set.
    template <class T, class Action>
    static T* GetTemplate(Action action, int32_t id, bool nullException = true, bool throwEx = false) {
        T* found = action(id);
        if (!found && nullException) Missing(T::SCHEMA.name, id, throwEx);
        return found;
    }

private:
    static void Missing(std::string_view type, int32_t id, bool throwEx);
};

// Makes ConfigDataManager available as a module.
class ClientConfigDataManager final : public Framework::IModule {
public:
    static ClientConfigDataManager& Instance() { return engine::Current().Service<ClientConfigDataManager>(); }

    void Init() override { ConfigDataManager::Instance().Init(); }
    bool IsInited() override { return ConfigDataManager::Instance().IsValid(); }
    void Fini() override { ConfigDataManager::Instance().Release(); }
};
