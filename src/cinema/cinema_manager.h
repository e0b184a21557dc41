// Runs the cinemas, and knows which can be played.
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

    // Whether all assets are on the device that the list names for the cinema; those that it doesn't know always are.
    bool IsValid(const std::string& path) const;

    void AddCinema(const std::shared_ptr<CinemaUnit>& cinema);
    void DelCinama(std::shared_ptr<CinemaUnit> cinema);  // before the next frame's turn
    // The name without its folder: "battle/cut_01".
    std::shared_ptr<LuaCinemaUnit> FindCinema(std::string_view cinemaName) const;

private:
    void OnLoadCallback(const Framework::ResourceRef& resource);
    void ApplyRemovals();

    bool mIsInited = false;
    Framework::ResourceRef list_;  // while it loads
    std::unordered_map<std::string, std::vector<std::string>> cinemaBriefInfos;
    std::vector<std::shared_ptr<CinemaUnit>> mCinemaList;
    std::vector<std::shared_ptr<CinemaUnit>> mRemoveList;
};

// A cinema that the manager runs, from the folder of cinemas. It is the one that everybody makes. Destroyed, it leaves
// the manager, until it loads or plays another.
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
