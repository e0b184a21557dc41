#include "battles.h"

#include "net/messages/GDamageEffect.h"
#include "net/messages/GDieEffect.h"
#include "net/messages/GSkillReleaseEvent.h"
#include "net/messages/GTriggerSkillEffect.h"

using namespace Vortel::Realm;
using base::MakeShared;

namespace sample {
namespace {

// As the game's tables number them.
enum Attribute { HP = 18, SOLDIERS = 19, ATTRIBUTES };
enum SkillType { NORMAL_ATTACK = 1, ACTIVE_SKILL = 3 };
enum Card { ALDRIC = 1, MIRA, TAM };
enum Troop { BLUE = 1, RED };
enum SkillGroup { FIREBALL = 1, SWORD, COUNTER };

struct Fighter {
    int64_t id;
    Card card;
    int position;
    int soldiers;
};

// Writes a report as the battle goes on, and keeps count of who still stands.
class Story {
public:
    explicit Story(int scene) {
        report_->battleSceneId = scene;
        report_->maxRound = 8;
        report_->skillList = {FIREBALL, SWORD, COUNTER};
        report_->gfxList = {1};
        Round();  // the first one is not played
    }

    void Side(int64_t role, const std::string& name, Troop troop, std::initializer_list<Fighter> fighters) {
        auto side = MakeShared<GPlayerSnapshot>();
        side->roleId = role;
        side->camp = int(report_->playerSnapshots.size());
        side->name = name;
        side->isPlayer = side->camp == 0;
        for (auto& fighter : fighters) {
            side->units.push_back(Snapshot(fighter, troop));
            side->fightPower += fighter.soldiers * HP_OF_A_SOLDIER;
            soldiers_[fighter.id] = fighter.soldiers;
        }
        report_->playerSnapshots.push_back(side);
    }

    void Round() {
        round_ = MakeShared<GRoundReport>();
        round_->round = int(report_->roundReports.size());
        report_->roundReports.push_back(round_);
    }

    // It is the unit's turn: with its skill it takes so many soldiers from the other.
    GSkillReleaseEvent& Turn(int64_t unit, SkillGroup skill, int64_t target, int lost) {
        auto turn = MakeShared<GUnitReport>();
        turn->unitId = unit;
        turn->isRoundOver = true;
        turn->events.push_back(Cast(unit, skill, target, lost));
        round_->unitReports.push_back(turn);
        return static_cast<GSkillReleaseEvent&>(*turn->events[0]);
    }

    // The one who was hit by the last turn answers.
    void Answer(GSkillReleaseEvent& hit, int lost) {
        auto trigger = MakeShared<GTriggerSkillEffect>();
        trigger->targetId = hit.skillTargetId;
        trigger->events.push_back(Cast(hit.skillTargetId, COUNTER, hit.unitId, lost));
        static_cast<GDamageEffect&>(*hit.effectGroups[0]->effects[0]).targetAfterEffect.push_back(trigger);
    }

    base::Shared<GBattleReport> End() {
        for (auto& [unit, soldiers] : soldiers_) {
            auto result = MakeShared<GUnitResult>();
            result->unitId = unit;
            result->isAlive = soldiers > 0;
            result->soldierCount = soldiers;
            result->hp = soldiers * HP_OF_A_SOLDIER;
            report_->unitResult.push_back(result);
        }
        return report_;
    }

private:
    static constexpr int HP_OF_A_SOLDIER = 10;

    static base::Shared<GUnitSnapshot> Snapshot(const Fighter& fighter, Troop troop) {
        auto unit = MakeShared<GUnitSnapshot>();
        unit->unitId = fighter.id;
        unit->cardId = fighter.card;
        unit->soldierTemplateId = troop;
        unit->professionId = fighter.card;
        unit->campTemplateId = troop;
        unit->raceTemplateId = 1;
        unit->position = fighter.position;
        unit->range = fighter.position > 3 ? 2 : 1;
        unit->level = 5;
        unit->datas.resize(ATTRIBUTES);
        unit->datas[HP] = HP_OF_A_SOLDIER;
        unit->datas[SOLDIERS] = fighter.soldiers;
        unit->oriMaxTroopCount = fighter.soldiers;
        auto skill = MakeShared<GUnitSkillGroupData>();
        skill->skillGroupId = FIREBALL;
        unit->skills.push_back(skill);
        return unit;
    }

    base::Shared<GSkillReleaseEvent> Cast(int64_t unit, SkillGroup skill, int64_t target, int lost) {
        auto cast = MakeShared<GSkillReleaseEvent>();
        cast->unitId = unit;
        cast->skillGroupId = skill;
        cast->skillTargetId = target;
        cast->skillType = skill == FIREBALL ? ACTIVE_SKILL : NORMAL_ATTACK;
        cast->coolDownMax = 3;
        auto group = MakeShared<GBaseEffectGroup>();
        group->effects.push_back(Damage(skill, target, lost));
        if (soldiers_[target] == 0) {
            auto death = MakeShared<GDieEffect>();
            death->targetId = target;
            group->effects.push_back(death);
        }
        cast->effectGroups.push_back(group);
        return cast;
    }

    base::Shared<GDamageEffect> Damage(SkillGroup skill, int64_t target, int lost) {
        lost = std::min(lost, soldiers_[target]);
        soldiers_[target] -= lost;
        auto data = MakeShared<GDamageData>();
        data->damageType = skill == FIREBALL ? 2 : 1;
        data->hpChange = lost * HP_OF_A_SOLDIER * 100;
        data->soldiersChange = lost;
        data->soldiersWoundChange = lost / 2;
        data->damageFromSkillGroupId = skill;
        data->harmType = skill == FIREBALL ? 2 : 0;
        auto effect = MakeShared<GDamageEffect>();
        effect->targetId = target;
        effect->effectIdType = 1;
        effect->damage.push_back(data);
        return effect;
    }

    base::Shared<GBattleReport> report_ = MakeShared<GBattleReport>();
    base::Shared<GRoundReport> round_;
    std::map<int64_t, int> soldiers_;
};

// Raiders at the border: swords, fireballs, and an answer to a blow.
base::Shared<GBattleReport> Raid(int64_t viewer) {
    Story story(1);
    story.Side(viewer, "You", BLUE, {{11, ALDRIC, 2, 60}, {12, MIRA, 4, 60}, {13, TAM, 6, 60}});
    story.Side(2002, "Raiders", RED, {{21, TAM, 5, 60}, {22, ALDRIC, 1, 60}, {23, MIRA, 3, 60}});
    story.Round();
    story.Answer(story.Turn(11, SWORD, 22, 18), 6);
    story.Turn(21, FIREBALL, 12, 24);
    story.Turn(12, FIREBALL, 22, 22);
    story.Turn(22, SWORD, 11, 15);
    story.Round();
    story.Turn(13, FIREBALL, 23, 31);
    story.Turn(23, FIREBALL, 13, 12);
    story.Turn(11, SWORD, 22, 20);
    story.Turn(21, FIREBALL, 11, 10);
    story.Round();
    story.Turn(12, FIREBALL, 23, 29);
    story.Turn(13, FIREBALL, 21, 60);
    return story.End();
}

}  // namespace

base::Shared<GBattleReport> TellBattle(int64_t /*id*/, int64_t viewer) {
    return Raid(viewer);
}

}  // namespace sample
