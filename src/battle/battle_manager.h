// The battle that is shown: takes a report, builds the sides and their heroes, and plays it back frame by frame.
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

    // The scripts say what kind of battle it is. A kind survives the end of the battle once, when its Continue flag is
    // set.
    bool IsNewbieBattle = false;
    bool IsSPInstanceBattle = false, IsContinueSPInstanceBattle = false;
    bool IsPVPBattle = false, IsContinuePVPBattle = false;
    bool IsFactionBossBattle = false, IsContinueFactionBossBattle = false;
    bool IsLocalBattle = false, IsConituneLocalBattle = false;  // from report files on the device
    int64_t BattleReplayViewerID = 0;                           // from whose side it is shown
    bool BattleReplayViewerIsAttacker = false;

    // For the guide.
    base::Callback<bool()> checkGuideByPauseBattleHandler;
    bool IsPauseGuideBattle = false;   // pause at the first round
    bool IsResumeGuideBattle = false;  // and go on
    bool PauseByGuide = false;
    void ResumeGuideBattle() { PauseByGuide = false; }
    base::Vector3 GetGuideBattleUnitPos(bool isFront) const;

    // Where playback is.
    bool Running = false;
    bool BattleFinish = false;
    bool ArmyFightRunning = false;
    bool IsFinishBeginMove = false;
    int TotalRound = 0;
    int CurrentRound() const { return 0; }
    int ActionBattleHeroIndex = 0;
    int RunningSkillID = -1;

    void BattleReplay(int64_t id);  // asks the server for it
    void SetBattleReport(std::shared_ptr<Report::BattleReport> report, const Framework::ResourceGroupRef& group);
    base::Shared<Vortel::Realm::GBattleReport> ReportAsItCame;
    void EnterBattleState() { BeginSpeed(); }
    void StartBattle();
    void Update(float deltaTime);
    void FinishBattle();
    void SkipBattle();
    void StartRoundWait();  // the next round waits for BattleRoundWaitTime, or until this is finished
    void FinishRoundWait() { roundWait_.Exceed(); }
    bool IsRoundWaiting() const { return roundWait_.IsNotExceed(); }
    void Clear();

    // Report files of developers, one battle after the other (local_battles.cpp).
    void LocalBattleReplay();
    std::string GetCurRunningLocalBattleFileName() const;
    bool CanRunNextLoaclBattle() const { return nextLocalBattleFile_ < localBattleFiles_.size(); }

    Framework::ResourceGroupRef BattleResourceGroup;
    std::shared_ptr<BattleCamera> Camera;
    void PlayCameraBeginShow();
    Playback& GetPlayback() { return *playback_; }
    int64_t GetPlayerIDByCamp(CampType camp) const;  // 0 when it has none
    void AllBattleUnitAddBeginCD();                  // all count to their first skill again
    std::vector<std::weak_ptr<Unit::BattleUnit>> DeadBattleUnitList;

private:
    std::optional<size_t> ViewerOf(const Report::BattleReport& report);
    void SetSide(const Report::PlayerSnapshot& snapshot, bool isViewersSide, const Framework::ResourceGroupRef& group);
    void StartResourcePreload(const Report::BattleReport& report);
    void SyncBeginBuff();
    void RunNextLocalBattle();

    std::shared_ptr<Report::BattleReport> battleReport_;
    std::shared_ptr<Playback> playback_ = std::make_shared<Playback>(nullptr);
    std::map<CampType, int64_t> campPlayer_;  // who leads it
    BattleUnitResult results_;
    Framework::Counter roundWait_{0};
    base::Ref<engine::AnimationClip> beginShowClip_;
    std::vector<std::string> localBattleFiles_;
    size_t nextLocalBattleFile_ = 0;
};

}  // namespace Client::Battle
