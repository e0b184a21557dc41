// The battle that is shown: takes a report, builds the sides and their heroes, and plays it back frame by frame.
#pragma once

#include "battle/battle_camera.h"
#include "battle/battle_player.h"
#include "battle/playback/round_processor.h"

namespace Client::Battle {

class ClientBattleManager {
public:
    using IsObject = void;
    static ClientBattleManager& Instance() { return engine::Current().Service<ClientBattleManager>(); }
    ClientBattleManager();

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
    void ResumeGuideBattle();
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
    void EnterBattleState() { BattleTimeScaleChange(); }
    void StartBattle();
    void Update(float deltaTime);
    void FinishBattle();
    void SkipBattle();
    void Clear();

    // Speed. A pause holds the battle's modules, not the frames.
    int CurSpeedLevel() const { return curSpeedLevel_; }
    void SetCurSpeedLevel(int level);
    void ChangeSpeedLevel() { SetCurSpeedLevel(curSpeedLevel_ + 1); }
    bool IsPause() const { return isPause_; }
    void SetIsPause(bool isPause);
    bool IsPlay3DSkillShow() const { return isPlay3DSkillShow_; }
    void SetIsPlay3DSkillShow(bool isPlaying);
    void BattleTimeScaleChange();

    // Report files of developers, one battle after the other.
    void LocalBattleReplay();
    std::string GetCurRunningLocalBattleFileName() const;

    Framework::ResourceGroupRef BattleResourceGroup;
    std::shared_ptr<BattleCamera> Camera;
    void PlayCameraBeginShow();
    ClientRoundReportProcessor& GetClientRoundReportProcessor() { return rounds_; }
    int64_t GetPlayerIDByCamp(CampType camp) const;  // 0 when it has none
    std::vector<std::weak_ptr<Unit::BattleUnit>> DeadBattleUnitList;

private:
    std::optional<size_t> ViewerOf(const Report::BattleReport& report);
    void SetSide(const Report::PlayerSnapshot& snapshot, bool isViewersSide, const Framework::ResourceGroupRef& group);
    void SetWinner(const Report::BattleReport& report);
    void StartResourcePreload(const Report::BattleReport& report);
    void SyncBeginBuff();
    void RecoverSpeed();
    static void SetModuleSpeeds(float speed);
    void RunNextLocalBattle();

    std::shared_ptr<Report::BattleReport> battleReport_;
    ClientRoundReportProcessor rounds_;
    std::map<CampType, BattlePlayer*> campPlayer_;
    int curSpeedLevel_ = 0;
    float speed_ = 1;
    bool isPause_ = false;
    bool isPlay3DSkillShow_ = false;
    base::Ref<engine::AnimationClip> beginShowClip_;
    std::vector<std::string> localBattleFiles_;
    size_t nextLocalBattleFile_ = 0;
};

}  // namespace Client::Battle
