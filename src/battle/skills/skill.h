// One use of a skill: the run to its target, the cast with its effect actions, and the hits that show the report's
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

class Skill : public std::enable_shared_from_this<Skill> {
public:
    Skill(const Report::SkillReleaseEvent& release, Unit::BattleUnit& caster);

    engine::Routine Play(bool isTriggerSkill);
    engine::Routine PlayRest();  // shows effects that no hit has shown, and ends when all effects have ended
    int TriggerSkillCount = 0;   // triggered skills still to be cast; the next hit waits for them

    void Destroy();

private:
    // How the hits are shown: on one target, as one effect for all targets, as a projectile to each, or as one effect
    // on each.
    enum class ClientShowSkillAttackType { E_One, E_AoeOneEffect, E_AoeMultiBallistic, E_AoeDefault };
    struct HitReport {
        const Report::BaseEffect* Effect;
        bool HasReceiver = false;  // Effect's target is among the receivers of the effect action
        bool IsFinish = false;
    };
    struct HitGroup {
        bool IsCreateSkillGFX = false;
        std::vector<HitReport> Reports;
    };
    using Receivers = std::vector<Unit::GFXCastReceiver>;
    using GFXActionRef = std::shared_ptr<GFXProcessor::GFXAction::GFXAction>;

    // Wraps a method as a callback for effect actions. They may outlive the skill; the callback then does nothing.
    template <class... Args>
    std::function<void(Args...)> Told(void (Skill::*tell)(Args...)) {
        return [skill = weak_from_this(), tell](Args... args) {
            if (auto self = skill.lock()) (self.get()->*tell)(args...);
        };
    }

    // skill.cpp: the cast and its end.
    Unit::BattleUnit* WhomToRunTo(bool isTriggerSkill) const;
    engine::Routine Cast();
    engine::Routine PlayExtraGFXAction(int gfxActionID, int interval);
    void KeepUntilEnd(const Unit::GFXRef& gfx);
    void Highlight(const Unit::GFXRef& gfx);
    void EndCast();

    // skill_hits.cpp: the hits that show the report's effects.
    void InitSkillHitInfo();
    void CheckTargets(HitGroup& group) const;
    void AddSegment(size_t group);
    void SetCasterRotation();
    GFXActionRef PlayHitGroup(HitGroup& group);
    Receivers ReceiversOf(size_t group);
    bool AddAnchor(Receivers& receivers) const;
    GFXActionRef StartMultistageHits();
    using HitHandler = void (Skill::*)(const Unit::GFXCastReceiver& receiver, int count, int index);
    Unit::GFXCasts HitsOn(Receivers receivers, HitHandler onHit);
    void GFXHit(const Unit::GFXCastReceiver& receiver, int count = 1, int index = 0);
    void MultistageAttackGFXHit(const Unit::GFXCastReceiver& receiver, int count, int index);
    void Show(HitReport& report);
    engine::Routine PlayEffect(const Report::BaseEffect& effect);
    void ShowRest(HitGroup& group);
    static bool AreHitsOver(const HitGroup& group);

    const Report::SkillReleaseEvent& release_;
    Unit::BattleUnit& caster_;
    base::Shared<GameConfiguration::BattleSkillTemplate> template_;

    bool isCasting_ = false;
    std::vector<GFXActionRef> extraActions_;
    std::vector<Unit::GFXRef> extraCastGFXList_;

    ClientShowSkillAttackType showType_ = ClientShowSkillAttackType::E_One;
    std::vector<HitGroup> hitGroups_;
    size_t runningHitGroup_ = 0;
    int effectsLeft_ = 0;              // effects that have begun but not ended
    std::vector<Receivers> segments_;  // the receivers of each stage; only for multistage skills
};

// The skills that one unit casts: a Skill for each SkillReleaseEvent, kept until the end of the battle.
class SkillProcessor {
public:
    explicit SkillProcessor(Unit::BattleUnit& caster) : caster_(caster) {}

    Skill& CreateSkill(const Report::SkillReleaseEvent& release);
    void Destroy();
    void Forget() { skills_.clear(); }  // breaks the reference cycle of skills and units; only after playback

private:
    Unit::BattleUnit& caster_;
    std::vector<std::shared_ptr<Skill>> skills_;
};

}  // namespace Client::Battle
