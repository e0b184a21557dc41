// Plays random reports. Each battle must end by itself, with each hit and heal of the report applied exactly once.
#include "battle/gfx/gfx.h"
#include "battle/gfx/gfx_action.h"
#include "battle/gfx/sub_caster.h"
#include "config/tables/GFXActionTemplate.h"
#include "config/tables/GFXCastTemplate.h"
#include "net/messages/GAddBuffEffect.h"
#include "net/messages/GBuffRoundEvent.h"
#include "net/messages/GDieEffect.h"
#include "net/messages/GRemoveBuffEffect.h"
#include "net/messages/GSealPassiveSkillEffect.h"
#include "net/messages/GTriggerSkillEffect.h"
#include "tests/battle/battle_test.h"

namespace Client::Battle {

// Each battle is generated from a seed, so a failure can be replayed by its kind and seed number.
// Play fills the report, runs the frames and leaves the numbers of the shown hits and heals in
// marks, which the test compares with 1 to last.
class RandomBattles : public BattleTest {
protected:
    static constexpr int SEEDS = 1000;
    struct Kind {
        const char* name;
        float frame;         // seconds
        int depth;           // of nested effects
        bool isHostile;      // with skills and targets that don't exist, and dead units that act
        float patience = 0;  // seconds until the watchdog steps in; 0: no watchdog
    };
    RandomBattles() {
        tables.BattleConstConfigRef->BeatBackWaitTime = 0.2f;
        for (int id : {1, 2}) {
            auto& cast = Add(tables.GFXCastTemplates, id);
            cast.StartTime = 0.2f * float(id);
            Add(tables.GFXActionTemplates, id).GFXCastIds = {1};
        }
        // The loop gave both actions cast 1 only. Action 2 now has a second cast, so skills 4 and
        // 7, which use it, have casts with start times 0.2 and 0.4.
        tables.GetGFXActionTemplate(2)->GFXCastIds = {1, 2};
        tables.GetBattleSkillTemplate(STAB)->GFXActionId = 1;
        // Ids 8 and 9 are not added here; AnyRelease picks them for hostile kinds only, while the
        // others stay within 1 to 7.
        for (int id = 4; id < 8; ++id) AddSkill(Skill(id), Constant::SkillType::E_ActiveSkill, {});
        auto skill = [&](int id) -> auto& {
            return *tables.GetBattleSkillTemplate(id);
        };
        skill(4).IsMultiStageAttack = true;
        skill(4).GFXActionId = 2;
        skill(5).RangeType = Constant::SkillRangeType::Melee;
        skill(5).Type = Constant::SkillType::E_ComboSkill;
        for (int id : {6, 7}) {
            skill(id).SkillTarget->TargetNum = 3;
            skill(id).GFXActionId = id - 5;
        }
        skill(6).SkillTarget->AoeGfxStyle = Constant::AoeGfxStyleType::E_SingleEffect;
    }

    int Pick(int count) { return random.Int(0, count); }
    bool Chance(int percent) { return Pick(100) < percent; }
    // 999 belongs to no unit, as AnyReport creates just the four in the array. Code that numbers
    // hits and heals has to check for it.
    int64_t AnyHero() { return kind.isHostile && Chance(3) ? 999 : std::array{101, 102, 201, 202}[Pick(4)]; }

    using Some = base::Shared<Vortel::Common::MarshalData>;
    template <class Effect>
    base::Shared<Effect> OnAny() {
        auto effect = On<Effect>(AnyHero());
        if constexpr (requires { effect->ownerId; }) effect->ownerId = AnyHero();
        return effect;
    }
    void FillEffects(base::List<Some>& list, int depth, int most = 2) {
        // A damage effect has four lists with one child each on average, so a depth of 12 alone
        // would let a report grow exponentially. The limit on last is loose: effects already being
        // built still finish and may pass 300.
        if (depth >= kind.depth || last > 300) return;
        for (int i = Pick(most + 1); i > 0; --i) list.push_back(AnyEffect(depth + 1));
    }
    Some AnyDamage(int depth) {
        auto effect = Damage(AnyHero(), 1);
        // A hit on 999 has no unit to show it, so it takes no number; otherwise the final
        // comparison would expect a mark that never comes.
        const bool isThere = effect->targetId != 999;
        // A number of its own for each hit lets the test tell a lost one from one applied twice,
        // which a total could hide.
        if (isThere) effect->damage[0]->soldiersWoundChange = ++last;
        if (Chance(20)) {
            effect->damage.push_back(base::MakeShared<GDamageData>());
            if (isThere) effect->damage[1]->soldiersWoundChange = ++last;
        }
        if (Chance(10)) effect->damageFromBuffId = 5;
        FillEffects(effect->selfBeforeEffect, depth);
        FillEffects(effect->targetBeforeEffect, depth);
        FillEffects(effect->targetAfterEffect, depth);
        FillEffects(effect->selfAfterEffect, depth);
        if (Chance(30)) {
            effect->scopeEffect = base::MakeShared<GBaseEffectGroup>();
            FillEffects(effect->scopeEffect->effects, depth);
        }
        return effect;
    }
    Some AnyEffect(int depth) {
        const int pick = Pick(100);
        if (pick < 55) return AnyDamage(depth);
        if (pick < 65) {
            auto heal = OnAny<GHealEffect>();
            if (heal->targetId != 999) heal->soldiersWoundChange = ++last;
            FillEffects(heal->targetBeforeEffect, depth);
            FillEffects(heal->targetAfterEffect, depth);
            return heal;
        }
        if (pick < 75) {
            auto trigger = OnAny<GTriggerSkillEffect>();
            // Only depth ends this nesting, as the limit on last isn't checked here. At the
            // greatest depth the trigger stays empty.
            if (depth < kind.depth)
                for (int i = Pick(3); i > 0; --i) trigger->events.push_back(AnyRelease(depth + 1));
            return trigger;
        }
        if (pick < 85) {
            auto buff = OnAny<GAddBuffEffect>();
            buff->buffId = 5;
            // With just four uids, the same buff is likely to be added twice, or removed twice or
            // before it was added.
            buff->buffUid = Pick(4);
            return buff;
        }
        // In kinds that aren't hostile, the last 3 percent become removals as well, since a dead
        // unit could still be picked to act later in the report.
        if (pick < 97 || !kind.isHostile) {
            auto removal = OnAny<GRemoveBuffEffect>();
            removal->buffId = 5;
            removal->buffUid = Pick(4);
            return removal;
        }
        return OnAny<GDieEffect>();
    }
    Some AnyRelease(int depth) {
        auto release = Release(AnyHero(), Skill(Pick(kind.isHostile ? 9 : 7) + 1), AnyHero(), {});
        release->effectGroups.clear();
        release->comboSkillNum = release->skillGroupId == 5 ? Pick(3) : 0;
        for (int i = Pick(4); i > 0; --i) {
            auto group = base::MakeShared<GBaseEffectGroup>();
            for (int j = Pick(4); j > 0; --j) group->effects.push_back(AnyEffect(depth));
            release->effectGroups.push_back(group);
        }
        if (depth < kind.depth)
            for (auto* events : {&release->selfBeforeSkill, &release->selfAfterSkill})
                if (Chance(30)) events->push_back(AnyEvent(depth + 1));
        return release;
    }
    Some AnyEvent(int depth) {
        if (Chance(60)) return AnyRelease(depth);
        if (Chance(20)) return base::MakeShared<GBuffRoundEvent>();
        auto buffs = Buffs({});
        FillEffects(buffs->effects, depth, 4);
        return buffs;
    }
    void AnyReport() {
        report->roundReports.resize(1);
        report->playerSnapshots.clear();
        Side(1, 0, 101);
        Side(2, 1, 201);
        for (auto& side : report->playerSnapshots) {
            auto second = base::Shared<GUnitSnapshot>(static_cast<GUnitSnapshot*>(side->units[0]->Clone().get()));
            second->unitId++;
            second->position = 5;
            side->units.push_back(second);
        }
        // Has to come before the first effect is drawn, so that the numbers of this report start
        // at 1.
        last = 0;
        for (int rounds = Pick(2) + 1; rounds > 0; --rounds) {
            Round();
            for (int turns = Pick(3); turns > 0; --turns) {
                Turn(std::array{101, 102, 201, 202}[Pick(4)], {}, Chance(80));
                auto& events = report->roundReports.back()->unitReports.back()->events;
                for (int i = Pick(4); i > 0; --i) events.push_back(AnyEvent(0));
            }
        }
    }
    // Returns whether the battle has ended within ten minutes. The player pauses now and then.
    bool Play(uint64_t seed) {
        tables.BattleConstConfigRef->IsOpenBattleDebug = kind.patience > 0;
        tables.BattleConstConfigRef->SkipStepTime = kind.patience;
        // Both the report and the pauses below draw from this generator, so seeding must come
        // before AnyReport for a run to repeat.
        random.Seed(seed);
        AnyReport();
        marks.clear();
        Start();
        for (float seconds = 0; seconds < 600 && !manager.BattleFinish; seconds += kind.frame) {
            // Per frame this pauses with a chance of 1 percent and resumes with 4, so a pause
            // lasts 25 frames on average. Paused frames count toward the 600 seconds too.
            if (Chance(5)) manager.SetIsPause(Chance(20));
            Frame(kind.frame);
            GFXProcessor::GFXManager::Instance().Update();
            GFXProcessor::GFXCaster::GFXSubCasterManager::Instance().Update();
            GFXProcessor::GFXAction::GFXActionManager::Instance().Update();
        }
        const bool isOver = manager.BattleFinish;
        EndBattle();
        return isOver;
    }

    Kind kind;
    base::Random random;
    int last = 0;  // soldiersWoundChange numbers the report's hits and heals from 1; this is the last number given
};

TEST_F(RandomBattles, EndByThemselvesWithEachEffectShownOnce) {
    // A frame of 0.25 is longer than the 0.2 at which cast 1 starts, so several steps can fall
    // into one frame. Both values of patience lie below 0.2, so that ordinary waits are long
    // enough for the watchdog.
    for (auto next : {Kind{"usual", 0.02f, 2, false},
                      {"with few frames", 0.25f, 2, false},
                      {"deep", 0.02f, 12, false},
                      {"hostile", 0.05f, 3, true},
                      {"hurried", 0.02f, 4, false, 0.05f},
                      {"hostile and hurried", 0.05f, 3, true, 0.15f}}) {
        kind = next;
        for (int seed = 0; seed < SEEDS; ++seed) {
            SCOPED_TRACE(kind.name + std::to_string(seed));
            ASSERT_TRUE(Play(seed));
            // Effects are numbered as they are generated, not as they are shown, so the order is
            // dropped. With last = 3, a lost hit leaves {1, 3} and a repeated one {1, 2, 2, 3}.
            std::sort(marks.begin(), marks.end());
            std::vector<int> each(last);
            std::iota(each.begin(), each.end(), 1);
            ASSERT_EQ(marks, each);
        }
    }
    // Two kinds have a watchdog, with 1000 battles each, so this asks for more than one such log
    // entry per two battles. Without it, the hurried kinds could pass without testing anything
    // new.
    EXPECT_GT(log.Count("卡住了"), SEEDS) << "nothing was hurried";
}

}  // namespace Client::Battle
