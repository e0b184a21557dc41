// Updates all cinemas, and says whether the device has their assets.
#pragma once

#include "cinema/cinema_unit.h"
#include "framework/module.h"

namespace Cinema {

class LuaCinemaUnit;

class CinemaManager final : public Framework::IModule {
public:
    using IsObject = void;
    static constexpr const char* RESOURCE_PATH = "cinema/cinemalist";
    static CinemaManager& Instance() { return engine::Current().Service<CinemaManager>(); }

    void Init() override;
    bool IsInited() override { return mIsInited; }
    void Fini() override;
    void Update() override;

    // Whether the device has all assets that the list at RESOURCE_PATH names for the cinema. True for a cinema that
    // isn't in the list.
    bool IsValid(const std::string& path) const;

    void AddCinema(const std::shared_ptr<CinemaUnit>& cinema);
    void DelCinama(std::shared_ptr<CinemaUnit> cinema);  // takes effect at the next Update()
    // Takes the path below LuaCinemaUnit::FOLDER: "battle/cut_01".
    std::shared_ptr<LuaCinemaUnit> FindCinema(std::string_view cinemaName) const;
    void StopCutscenes();  // those that hide the world, since they have its camera or will take it

private:
    void OnLoadCallback(const Framework::ResourceRef& resource);
    void ApplyRemovals();

    bool mIsInited = false;
    Framework::ResourceRef list_;  // the list at RESOURCE_PATH, while it loads
    std::unordered_map<std::string, std::vector<std::string>> cinemaBriefInfos;
    std::vector<std::shared_ptr<CinemaUnit>> mCinemaList;
    std::vector<std::shared_ptr<CinemaUnit>> mRemoveList;
};

// The kind of cinema that scripts and the rest of the client create. The manager updates it, and its files are in
// FOLDER. Destroy() removes it from the manager, and loading or playing another file adds it again.
class LuaCinemaUnit final : public CinemaUnit {
public:
    static constexpr std::string_view FOLDER = "Resources/Cinema/";
    static std::shared_ptr<LuaCinemaUnit> Create();
    static std::shared_ptr<LuaCinemaUnit> GetCinemaUnit(const std::string& cinemaName);

    void Load(const std::string& cinemaName, CinemaLoadCallback callback = nullptr);
    void PlayCinema(const std::string& cinemaName);
    void OnStartLoad() override;
    void OnDestroy() override;
};

}  // namespace Cinema
