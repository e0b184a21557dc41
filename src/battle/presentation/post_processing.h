// Short cinemas that change the picture while a skill's effects are cast and hit.
#pragma once

#include "cinema/cinema_manager.h"

namespace Client::Battle {

class BattleSkillGFXActionPostProcessingCinemaManager {
public:
    static BattleSkillGFXActionPostProcessingCinemaManager& Instance() {
        return engine::Current().Service<BattleSkillGFXActionPostProcessingCinemaManager>();
    }
    BattleSkillGFXActionPostProcessingCinemaManager();

    void InitSkillGFXActionPostProcessingCinemas(int gfxActionID);  // loads those of its casts
    bool IsValid() const;                                           // all are loaded, or have failed

    void Play(int gfxCastID, bool isCast);  // or at the hit; ends the one that plays
    void Clear();

private:
    using CinemaRef = std::shared_ptr<Cinema::LuaCinemaUnit>;
    static CinemaRef Load(const std::string& name);
    std::map<std::pair<int, bool>, CinemaRef> cinemas_;
};

}  // namespace Client::Battle
