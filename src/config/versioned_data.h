// The game's data come in numbered versions, each in a folder of its own. Scripts choose the version; until then, only
// the texts of a default version are loaded.
#pragma once

#include "engine/engine.h"
#include "framework/module.h"
#include "resources/resource_manager.h"

// Loads one kind of a version's data.
class IVersioned {
public:
    virtual ~IVersioned() = default;
    virtual void Init() = 0;  // starts loading
    virtual bool IsInited() = 0;
    virtual void Release() = 0;  // also called when nothing was loaded
};

class ConfigDataAgent final : public IVersioned {
public:
    void Init() override;
    bool IsInited() override;
    void Release() override;
};

class LocalizationAgent final : public IVersioned {
public:
    static LocalizationAgent& Instance() { return engine::Current().Service<LocalizationAgent>(); }

    void Init() override;
    bool IsInited() override;
    void Release() override;

    using IsObject = void;

private:
    void Load(const std::string& path);
    void OnLoaded(Framework::ResourceRef resource);
    Framework::ResourceRef resource_;  // while it loads
};

class VersionedDataModule final : public Framework::IModule {
public:
    static constexpr int DEFAULT_VERSION = 101001;
    static constexpr std::string_view VersionedDataResourcePathRoot = "VersionedData";
    static VersionedDataModule& Instance() { return engine::Current().Service<VersionedDataModule>(); }

    VersionedDataModule();

    // The kinds of data, in the order in which they are loaded. The agents for WorldMap and Scripts are set at startup,
    // because they belong to libraries that use this one. A kind without an agent counts as loaded.
    enum Kind { Tables, Texts, WorldMap, Scripts, KINDS };
    void SetAgent(Kind kind, std::unique_ptr<IVersioned> agent) { agents_[kind] = std::move(agent); }

    // Releases the data of the earlier version. Repeated calls of IsInited load those of the new one. -1 selects no
    // version, only the default texts.
    void LoadVersionedData(int versionId);
    float GetProgress() const;  // 0 to 1

    int CurrnetVersion() const { return version_ == NONE ? DEFAULT_VERSION : version_; }
    std::string VersionedDataResourcePath() const;

    void Init() override;
    bool IsInited() override;
    void Fini() override;

private:
    static constexpr int NONE = -1;
    void LoadProcess();

    std::array<std::unique_ptr<IVersioned>, KINDS> agents_;
    int version_ = NONE;
    int loading_ = NONE;  // the agent that is loading; KINDS once all are done
};
