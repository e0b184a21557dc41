// Cut-ins: cutscenes that some skills play before they are cast. The battle waits for their end.
#pragma once

#include "battle/presentation/preloaded_cinemas.h"
#include "battle/skills/skill_key.h"
#include "engine/routine.h"

namespace Client::Battle {

class BattleVertDrawCinemaManager {
public:
    static BattleVertDrawCinemaManager& Instance() { return engine::Current().Service<BattleVertDrawCinemaManager>(); }

    // Loads the cutscenes of the skills. Each can play as often as its skill is in the list.
    void InitVertDrawCinemas(const std::vector<int>& skillIDList);
    float Progress() const { return cinemas_.Progress(); }
    bool IsValid() const { return Progress() == 1; }

    engine::Routine Play(BattleSkillKey key);  // ends with the cutscene, or at once if there is none
    void ResetBattleVertDrawCinema();

private:
    PreloadedCinemas cinemas_;  // by skill id
    std::map<int, int> playsLeft_;
    bool isPlaying_ = false;
};

}  // namespace Client::Battle
