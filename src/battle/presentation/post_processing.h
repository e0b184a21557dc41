// Short cinemas that change the picture while a skill's effects are cast and hit.
#pragma once

#include "battle/presentation/preloaded_cinemas.h"

namespace Client::Battle {

class BattleSkillGFXActionPostProcessingCinemaManager {
public:
    static BattleSkillGFXActionPostProcessingCinemaManager& Instance() {
        return engine::Current().Service<BattleSkillGFXActionPostProcessingCinemaManager>();
    }
    BattleSkillGFXActionPostProcessingCinemaManager();

    void InitSkillGFXActionPostProcessingCinemas(int gfxActionID);  // loads those of its casts
    float Progress() const { return cinemas_.Progress(); }
    bool IsValid() const { return Progress() == 1; }

    void Play(int gfxCastID, bool isCast);  // or at the hit; ends another one, and lets itself go on
    void Clear() { cinemas_.Clear(); }

private:
    PreloadedCinemas cinemas_;  // by cast
    std::weak_ptr<Cinema::LuaCinemaUnit> playing_;
};

}  // namespace Client::Battle
