// Short cutscenes that apply screen effects while a skill is cast and when it hits.
#pragma once

#include "battle/presentation/preloaded_cinemas.h"

namespace Client::Battle {

class BattleSkillGFXActionPostProcessingCinemaManager {
public:
    static BattleSkillGFXActionPostProcessingCinemaManager& Instance() {
        return engine::Current().Service<BattleSkillGFXActionPostProcessingCinemaManager>();
    }
    BattleSkillGFXActionPostProcessingCinemaManager();

    void InitSkillGFXActionPostProcessingCinemas(int gfxActionID);  // loads the cutscenes of the action's casts
    float Progress() const { return cinemas_.Progress(); }
    bool IsValid() const { return Progress() == 1; }

    // Plays the cutscene for the start of a cast or, unless `isCast`, for its hit. If that cutscene is still playing,
    // it goes on; any other one is stopped.
    void Play(int gfxCastID, bool isCast);
    void Clear() { cinemas_.Clear(); }

private:
    PreloadedCinemas cinemas_;  // keyed by cast id plus "cast" or "hit", such as "12hit"
    std::weak_ptr<Cinema::LuaCinemaUnit> playing_;
};

}  // namespace Client::Battle
