// Runs the battle on the screen: takes a report, builds the sides and their heroes, and plays the report back.
#pragma once

#include "battle/battle_camera.h"
#include "battle/battle_player.h"
#include "battle/battle_speed.h"
#include "battle/playback/playback.h"

namespace Client::Battle {

class ClientBattleManager : public BattleSpeed {
public:
    using IsObject = void;
    static ClientBattleManager& Instance() { return engine::Current().Service<ClientBattleManager>(); }

    // Flags for the kind of battle, set by scripts. Clear resets each flag that has an IsContinue flag beside it.
    // Setting the IsContinue flag prevents that for one call of Clear.
    bool IsNewbieBattle = false;
    bool IsSPInstanceBattle = false, IsContinueSPInstanceBattle = false;
    bool IsPVPBattle = false, IsContinuePVPBattle = false;
    bool IsFactionBossBattle = false, IsContinueFactionBossBattle = false;
    // Whether a report file is played, and whether it follows another one that has just been played.
    bool IsLocalBattle = false, IsConituneLocalBattle = false;
    // The battle is shown from this player's side, or from the attacker's if the player has no part in it.
    int64_t BattleReplayViewerID = 0;
    bool BattleReplayViewerIsAttacker = false;

    // For the tutorial. Scripts call it "guide".
    base::Callback<bool()> checkGuideByPauseBattleHandler;
    bool IsPauseGuideBattle = false;   // asks for a pause at the first round
    bool IsResumeGuideBattle = false;  // asks to end that pause
    bool PauseByGuide = false;
    void ResumeGuideBattle() { PauseByGuide = false; }
    base::Vector3 GetGuideBattleUnitPos(bool isFront) const;

    // State of the playback.
    bool Running = false;
    bool BattleFinish = false;
    bool ArmyFightRunning = false;
    bool IsFinishBeginMove = false;
    int TotalRound = 0;
    int CurrentRound() const { return 0; }
    int ActionBattleHeroIndex = 0;
    int RunningSkillID = -1;

    void BattleReplay(int64_t id);  // requests a report from the server, to play it
    void SetBattleReport(std::shared_ptr<Report::BattleReport> report, const Framework::ResourceGroupRef& group);
    base::Shared<Vortel::Realm::GBattleReport> ReportAsItCame;
    void EnterBattleState() { BeginSpeed(); }
    void StartBattle();
    void Update(float deltaTime);
    void FinishBattle();
    void SkipBattle();
    void StartRoundWait();  // no new round begins for BattleRoundWaitTime, or until FinishRoundWait
    void FinishRoundWait() { roundWait_.Exceed(); }
    bool IsRoundWaiting() const { return roundWait_.IsNotExceed(); }
    void Clear();

    // For developers: plays the reports in BattleReportDataConverter::Folder() one after the other (local_battles.cpp).
    void LocalBattleReplay();
    std::string GetCurRunningLocalBattleFileName() const;
    bool CanRunNextLoaclBattle() const { return nextLocalBattleFile_ < localBattleFiles_.size(); }

    Framework::ResourceGroupRef BattleResourceGroup;
    std::shared_ptr<BattleCamera> Camera;
    void PlayCameraBeginShow();
    Playback& GetPlayback() { return *playback_; }
    int64_t GetPlayerIDByCamp(CampType camp) const;  // 0 if the camp has no player
    void AllBattleUnitAddBeginCD();                  // restarts the initial cooldown of all units
    std::vector<std::weak_ptr<Unit::BattleUnit>> DeadBattleUnitList;

private:
    std::optional<size_t> ViewerOf(const Report::BattleReport& report);
    void SetSide(const Report::PlayerSnapshot& snapshot, bool isViewersSide, const Framework::ResourceGroupRef& group);
    void StartResourcePreload(const Report::BattleReport& report);
    void SyncBeginBuff();
    void RunNextLocalBattle();

    std::shared_ptr<Report::BattleReport> battleReport_;
    std::shared_ptr<Playback> playback_ = std::make_shared<Playback>(nullptr);
    std::map<CampType, int64_t> campPlayer_;  // player ids
    BattleUnitResult results_;
    Framework::Counter roundWait_{0};
    base::Ref<engine::AnimationClip> beginShowClip_;
    std::vector<std::string> localBattleFiles_;
    size_t nextLocalBattleFile_ = 0;
};

}  // namespace Client::Battle
