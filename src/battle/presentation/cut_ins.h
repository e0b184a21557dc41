// Some skills show a cinema before they are cast: the battle waits for its end.
#pragma once

#include "battle/presentation/preloaded_cinemas.h"
#include "battle/skills/skill_key.h"
#include "engine/routine.h"

namespace Client::Battle {

class BattleVertDrawCinemaManager {
public:
    static BattleVertDrawCinemaManager& Instance() { return engine::Current().Service<BattleVertDrawCinemaManager>(); }

    // Each skill's cinema plays as often as the skill stands in the list.
    void InitVertDrawCinemas(const std::vector<int>& skillIDList);
    float Progress() const { return cinemas_.Progress(); }
    bool IsValid() const { return Progress() == 1; }

    engine::Routine Play(BattleSkillKey key);  // over with the cinema; at once when there is none
    void ResetBattleVertDrawCinema();

private:
    PreloadedCinemas cinemas_;  // by skill
    std::map<int, int> playsLeft_;
    bool isPlaying_ = false;
};

}  // namespace Client::Battle
