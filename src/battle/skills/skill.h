// One release of a skill: the cast, its effect actions, the hits that run the report's effects, and the end.
#pragma once

#include "battle/playback/client_report.h"
#include "battle/skills/skill_key.h"
#include "battle/units/unit.h"
#include "config/tables/BattleSkillTemplate.h"
#include "framework/counter.h"

namespace Client::GFXProcessor::GFXAction {
class GFXAction;
}

namespace Client::Battle::Unit {
class BattleUnit;
}

namespace Client::Battle {

class Skill : public std::enable_shared_from_this<Skill> {
public:
    Skill(SkillIdentificationStruct id, Unit::BattleUnit& caster);

    const SkillIdentificationStruct SIdS;
    const GameConfiguration::BattleSkillTemplate* Template() const { return template_.get(); }  // none: not configured
    bool IsMelee() const;
    bool IsFinished() const { return isFinished_; }
    int CoolDownMax = 0;

    // Releases that an effect of this one triggered hold its next hit.
    bool TriggerSkillPause = false;
    int TriggerSkillCount = 0;

    void CastSkill(ClientBattleEventReport& cber, ClientEffectReport* triggerSkillCER);
    void Tick(float deltaTime);
    void Finish();
    void MeleeMoveToReallyFinished();  // goes on with a Finish that waited for the run to the target
    void Destroy();

    // What the caster passes on from its effect actions.
    std::vector<Unit::GFXCastReceiver> GetGFXCastReceivers(int64_t gfxActionUID) const;
    void GFXHit(const Unit::GFXCastReceiver& receiver);
    void MultistageAttackGFXHit(const Unit::GFXCastReceiver& receiver, int multiStepAttackCount,
                                int multiStepAttackIndex);
    void AddExtraCastGFX(const Unit::GFXRef& gfxCast) { extraCastGFXList_.push_back(gfxCast); }
    void RunNextSkillHitEffectGroupInfo();

private:
    // How the hits are shown: on one target, in one place for all, or flying to each.
    enum class ClientShowSkillAttackType { E_One, E_AoeOneEffect, E_AoeMultiBallistic, E_AoeDefault };
    struct HitReport {
        ClientEffectReport* CER;
        bool HasReceiver = false;  // a hit will run it
        bool IsFinish = false;
    };
    struct HitGroup {
        bool IsCreateSkillGFX = false;
        bool IsStarted = false;
        std::vector<HitReport> Reports;
    };
    struct ExtraAction {
        std::optional<Framework::Counter> wait;
        int64_t uid = 0;
        std::shared_ptr<GFXProcessor::GFXAction::GFXAction> action;
    };
    using Receivers = std::vector<Unit::GFXCastReceiver>;

    // skill.cpp: the cast and its end.
    void Clear();
    void StartCast();
    void PlayExtraGFXAction(ExtraAction& extra, int gfxActionID);
    void EndExtraActions();
    void NeedFinish();
    void ResumeTriggeringSkill();

    // skill_hits.cpp: from effect groups to hits.
    void InitSkillHitInfo();
    void CheckTargets(HitGroup& group) const;
    void SetCasterRotation();
    void StartHits();
    void PlayHitGroup(HitGroup& group);
    Receivers ReceiversOf(size_t group);
    bool AddAnchor(Receivers& receivers) const;
    void StartMultistageHits();
    void HitAll(const Receivers& receivers);
    int64_t NewGFXActionUID(Receivers receivers);
    static void Run(HitReport& report);
    static void RunRest(HitGroup& group);
    static bool AreHitsOver(const HitGroup& group);
    void FinishWhenActionIsOver();

    Unit::BattleUnit& caster_;
    base::Shared<GameConfiguration::BattleSkillTemplate> template_;
    ClientBattleEventReport* cber_ = nullptr;
    ClientEffectReport* triggerSkillCER_ = nullptr;

    bool isFinished_ = true;
    bool needFinish_ = false;                           // nobody has asked for the end yet
    bool needWaitMeleeMoveToReallyFinished_ = false;    // the end waits for the run to the target
    std::optional<Framework::Counter> waitAnimFinish_;  // until the cast's clip is over
    bool waitActionForFinish_ = false;                  // and the hits already are
    std::optional<Framework::Counter> actionInterval_;  // until the first hit
    ExtraAction extraActions_[2];
    std::vector<Unit::GFXRef> extraCastGFXList_;
    std::vector<int64_t> gfxActionUIDList_;

    ClientShowSkillAttackType showType_ = ClientShowSkillAttackType::E_One;
    std::vector<HitGroup> hitGroups_;
    size_t runningHitGroup_ = 0;
    bool isGoingOn_ = false;  // from group to group: hits that land meanwhile are counted when it is over
    std::unordered_map<int64_t, Receivers> gfxCastReceiversDic_;  // by effect action
    std::vector<Receivers> segments_;                             // of a skill that hits in several stages
};

}  // namespace Client::Battle
