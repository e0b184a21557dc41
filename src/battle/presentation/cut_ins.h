// Some skills show a cinema before they are cast: their event waits for its end.
#pragma once

#include "battle/playback/client_report.h"
#include "cinema/cinema_manager.h"
#include "framework/counter.h"

namespace Client::Battle {

class BattleVertDrawCinemaManager {
public:
    static BattleVertDrawCinemaManager& Instance() { return engine::Current().Service<BattleVertDrawCinemaManager>(); }

    // Each skill's cinema plays as often as the skill stands in the list.
    void InitVertDrawCinemas(const std::vector<int>& skillIDList);
    bool IsValid() const;  // all of them are loaded, or have failed

    void Play(int skillId, ClientBattleEventReport& pauseCber);  // the event runs when the cinema is over
    void BattleUpdate(float deltaTime);
    void ResetBattleVertDrawCinema();

private:
    struct CutIn {
        std::shared_ptr<Cinema::LuaCinemaUnit> cinema;
        int playCount = 0;  // that are left
    };
    void GoOn();

    std::map<int, CutIn> cutIns_;  // by skill
    ClientBattleEventReport* pauseCber_ = nullptr;
    Framework::Counter overTimeCounter_{0};
};

}  // namespace Client::Battle
