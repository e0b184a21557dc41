// One release of a skill: the run to its target, the cast with its effect actions, and the hits that show the report's
// effects.
#pragma once

#include "battle/playback/playback.h"
#include "battle/skills/skill_key.h"
#include "battle/units/unit.h"
#include "config/tables/BattleSkillTemplate.h"

namespace Client::GFXProcessor::GFXAction {
class GFXAction;
}

namespace Client::Battle::Unit {
class BattleUnit;
}

namespace Client::Battle {

class Skill {
public:
    Skill(const Report::SkillReleaseEvent& release, Unit::BattleUnit& caster);

    engine::Routine Play(bool isTriggerSkill);
    engine::Routine PlayRest();  // the effects that no hit has shown; over when all are
    int TriggerSkillCount = 0;   // skills that answer its hits: the next one waits for them

    // What the caster passes on from its effect actions.
    const std::vector<Unit::GFXCastReceiver>& GetGFXCastReceivers(int64_t gfxActionUID) const;
    void GFXCastHit(const Unit::GFXCastReceiver& receiver, int multiStepAttackCount, int multiStepAttackIndex);
    void AddExtraCastGFX(const Unit::GFXRef& gfxCast) { extraCastGFXList_.push_back(gfxCast); }
    void Destroy();

private:
    // How the hits are shown: on one target, in one place for all, or flying to each.
    enum class ClientShowSkillAttackType { E_One, E_AoeOneEffect, E_AoeMultiBallistic, E_AoeDefault };
    struct HitReport {
        const Report::BaseEffect* Effect;
        bool HasReceiver = false;  // a hit will show it
        bool IsFinish = false;
    };
    struct HitGroup {
        bool IsCreateSkillGFX = false;
        std::vector<HitReport> Reports;
    };
    using Receivers = std::vector<Unit::GFXCastReceiver>;
    using GFXActionRef = std::shared_ptr<GFXProcessor::GFXAction::GFXAction>;

    // skill.cpp: the cast and its end.
    engine::Routine Cast();
    engine::Routine PlayExtraGFXAction(int gfxActionID, int interval);
    void EndCast();

    // skill_hits.cpp: from effect groups to hits.
    void InitSkillHitInfo();
    void CheckTargets(HitGroup& group) const;
    void SetCasterRotation();
    GFXActionRef PlayHitGroup(HitGroup& group);
    Receivers ReceiversOf(size_t group);
    bool AddAnchor(Receivers& receivers) const;
    GFXActionRef StartMultistageHits();
    void GFXHit(const Unit::GFXCastReceiver& receiver);
    void MultistageAttackGFXHit(const Unit::GFXCastReceiver& receiver, int count, int index);
    int64_t NewGFXActionUID();
    int64_t FileReceivers(Receivers receivers);  // of an effect action to come
    void Show(HitReport& report);
    engine::Routine PlayEffect(const Report::BaseEffect& effect);
    void ShowRest(HitGroup& group);
    static bool AreHitsOver(const HitGroup& group);

    const Report::SkillReleaseEvent& release_;
    Unit::BattleUnit& caster_;
    base::Shared<GameConfiguration::BattleSkillTemplate> template_;

    bool isCast_ = false;  // now
    struct ExtraAction {
        int64_t uid;
        GFXActionRef action;
    };
    std::vector<ExtraAction> extraActions_;
    std::vector<int64_t> gfxActionUIDList_;
    std::vector<Unit::GFXRef> extraCastGFXList_;

    ClientShowSkillAttackType showType_ = ClientShowSkillAttackType::E_One;
    std::vector<HitGroup> hitGroups_;
    size_t runningHitGroup_ = 0;
    int effectsLeft_ = 0;                                         // of those that were shown
    std::unordered_map<int64_t, Receivers> gfxCastReceiversDic_;  // by effect action
    std::vector<Receivers> segments_;                             // of a skill that hits in several stages
};

// The skills of one unit: one for each release that the report tells of, kept to the end of the battle.
class SkillProcessor {
public:
    explicit SkillProcessor(Unit::BattleUnit& caster) : caster_(caster) {}

    Skill& CreateSkill(const Report::SkillReleaseEvent& release);
    // Whose effect actions those with a UID are; none for others. Extra ones only show something on the caster.
    void SetSkillGFXActionInfo(int64_t gfxActionUID, Skill& skill) { skillGFXActionDic_[gfxActionUID] = &skill; }
    Skill* GetSkillByGFXActionUID(int64_t gfxActionUID) const { return Find(skillGFXActionDic_, gfxActionUID); }
    void SetSkillExtraGFXActionUIDInfo(int64_t gfxActionUID, Skill& skill) {
        skillExtraGFXActionUIDDic_[gfxActionUID] = &skill;
    }
    Skill* GetSkillExtraGFXActionUIDInfoSkill(int64_t gfxActionUID) const {
        return Find(skillExtraGFXActionUIDDic_, gfxActionUID);
    }
    void ClearSkillExtraGFXActionUIDDicInfo(int64_t gfxActionUID) { skillExtraGFXActionUIDDic_.erase(gfxActionUID); }
    void Destroy();
    void Forget() { skills_.clear(); }  // once nobody plays them any more: they hold their units

private:
    using ByUID = std::unordered_map<int64_t, Skill*>;
    static Skill* Find(const ByUID& skills, int64_t gfxActionUID);

    Unit::BattleUnit& caster_;
    std::vector<std::shared_ptr<Skill>> skills_;
    ByUID skillGFXActionDic_, skillExtraGFXActionUIDDic_;
};

}  // namespace Client::Battle
