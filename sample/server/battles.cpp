#include "battles.h"

#include "net/messages/GAddBuffEffect.h"
#include "net/messages/GDamageEffect.h"
#include "net/messages/GDieEffect.h"
#include "net/messages/GRemoveBuffEffect.h"
#include "net/messages/GSkillReleaseEvent.h"
#include "net/messages/GTriggerSkillEffect.h"

using namespace Vortel::Realm;
using base::MakeShared;

namespace sample {
namespace {

// As the game's tables number them.
enum Attribute { HP = 18, SOLDIERS = 19, ATTRIBUTES };
enum SkillType { NORMAL_ATTACK = 1, ACTIVE_SKILL = 3 };
enum Card { ALDRIC = 1, MIRA, TAM, GRIM, SELA, BORO };
constexpr int PROFESSIONS = 3;
enum Troop { BLUE = 1, RED };
enum SkillGroup { FIREBALL = 1, SWORD, COUNTER, EARTHBREAKER, SHADOW, BLESSING, SKILLS };
constexpr int BLESSED = 1;  // the buff, and the effect that gives it
constexpr int THROWN_BACK = 1;
constexpr int STOLEN = 3;  // why a buff goes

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
        for (int skill = FIREBALL; skill < SKILLS; ++skill) report_->skillList.push_back(skill);
        report_->gfxList = {1, 3, 4, 5};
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
        return Turn(Hit(unit, skill, target, lost));
    }

    // Gives a friend a blessing, which stays until somebody takes it.
    void Bless(int64_t unit, int64_t target) {
        auto cast = Cast(unit, BLESSING, target);
        cast->effectGroups[0]->effects.push_back(Blessing(target));
        Turn(cast);
    }
    // The hit takes the blessing with it.
    void Steal(int64_t unit, SkillGroup skill, int64_t target, int lost) {
        auto theft = MakeShared<GRemoveBuffEffect>();
        theft->targetId = target;
        theft->buffId = theft->buffUid = BLESSED;
        theft->reason = STOLEN;
        theft->transferEffects.push_back(Blessing(unit));
        Turn(unit, skill, target, lost).effectGroups[0]->effects.push_back(theft);
    }

    // The one who was hit by the last turn answers.
    void Answer(GSkillReleaseEvent& hit, int lost) {
        auto trigger = MakeShared<GTriggerSkillEffect>();
        trigger->targetId = hit.skillTargetId;
        trigger->events.push_back(Hit(hit.skillTargetId, COUNTER, hit.unitId, lost));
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
        unit->professionId = (fighter.card - 1) % PROFESSIONS + 1;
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
        auto soul = MakeShared<GSoul>();
        soul->id = 1;
        unit->souls.push_back(soul);
        return unit;
    }

    GSkillReleaseEvent& Turn(const base::Shared<GSkillReleaseEvent>& cast) {
        auto turn = MakeShared<GUnitReport>();
        turn->unitId = cast->unitId;
        turn->isRoundOver = true;
        turn->events.push_back(cast);
        round_->unitReports.push_back(turn);
        return *cast;
    }

    static bool IsMagic(SkillGroup skill) { return skill != SWORD && skill != COUNTER; }

    static base::Shared<GSkillReleaseEvent> Cast(int64_t unit, SkillGroup skill, int64_t target) {
        auto cast = MakeShared<GSkillReleaseEvent>();
        cast->unitId = unit;
        cast->skillGroupId = skill;
        cast->skillTargetId = target;
        cast->skillType = IsMagic(skill) ? ACTIVE_SKILL : NORMAL_ATTACK;
        cast->coolDownMax = 3;
        cast->effectGroups.push_back(MakeShared<GBaseEffectGroup>());
        return cast;
    }

    static base::Shared<GAddBuffEffect> Blessing(int64_t target) {
        auto blessing = MakeShared<GAddBuffEffect>();
        blessing->targetId = target;
        blessing->effectIdType = 2;
        blessing->effectId = blessing->buffId = BLESSED;
        blessing->buffUid = BLESSED;
        blessing->remainRound = 5;
        return blessing;
    }

    base::Shared<GSkillReleaseEvent> Hit(int64_t unit, SkillGroup skill, int64_t target, int lost) {
        auto cast = Cast(unit, skill, target);
        auto& effects = cast->effectGroups[0]->effects;
        effects.push_back(Damage(skill, target, lost));
        if (soldiers_[target] == 0) {
            auto death = MakeShared<GDieEffect>();
            death->targetId = target;
            effects.push_back(death);
        }
        return cast;
    }

    base::Shared<GDamageEffect> Damage(SkillGroup skill, int64_t target, int lost) {
        lost = std::min(lost, soldiers_[target]);
        soldiers_[target] -= lost;
        auto data = MakeShared<GDamageData>();
        data->damageType = IsMagic(skill) ? 2 : 1;
        data->hpChange = lost * HP_OF_A_SOLDIER * 100;
        data->soldiersChange = lost;
        data->soldiersWoundChange = lost / 2;
        data->damageFromSkillGroupId = skill;
        data->harmType = IsMagic(skill) ? 2 : 0;
        data->gethitEffectId = skill == EARTHBREAKER ? THROWN_BACK : 0;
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
    story.Side(2002, "Raiders", RED, {{21, BORO, 5, 60}, {22, GRIM, 1, 60}, {23, SELA, 3, 60}});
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

// One strong enemy, and a hero who breaks the earth: the field darkens, he grows, and whoever he hits is thrown back.
base::Shared<GBattleReport> Champion(int64_t viewer) {
    Story story(1);
    story.Side(viewer, "You", BLUE, {{11, ALDRIC, 2, 80}, {12, MIRA, 5, 60}});
    story.Side(2003, "Guards", RED, {{31, GRIM, 2, 120}, {32, BORO, 5, 40}});
    story.Round();
    story.Turn(11, EARTHBREAKER, 31, 45);
    story.Turn(31, SWORD, 11, 20);
    story.Turn(12, FIREBALL, 32, 25);
    story.Round();
    story.Turn(32, FIREBALL, 12, 15);
    story.Turn(12, FIREBALL, 32, 15);
    story.Turn(11, EARTHBREAKER, 31, 75);
    return story.End();
}

// Thieves who strike out of the shadow, and take more than soldiers. It teaches new players how a battle goes.
base::Shared<GBattleReport> Thieves(int64_t viewer) {
    Story story(1);
    story.Side(viewer, "You", BLUE, {{11, ALDRIC, 2, 60}, {12, MIRA, 5, 60}});
    story.Side(2004, "Thieves", RED, {{41, SELA, 2, 40}, {42, BORO, 5, 40}});
    story.Round();
    story.Bless(12, 11);
    story.Steal(41, SHADOW, 11, 16);
    story.Turn(11, SWORD, 41, 22);
    story.Round();
    story.Turn(42, SHADOW, 12, 12);
    story.Turn(12, FIREBALL, 41, 18);
    story.Turn(11, SWORD, 42, 40);
    return story.End();
}

}  // namespace

base::Shared<GBattleReport> TellBattle(int64_t id, int64_t viewer) {
    switch (id) {
        case 2:
            return Champion(viewer);
        case 3:
            return Thieves(viewer);
        default:
            return Raid(viewer);
    }
}

}  // namespace sample
