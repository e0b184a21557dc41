/*
 * Turns short scripts of battles into the full reports that the game plays back. TellBattle picks
 * a script and feeds it to a new Story: first both sides, then each round with its turns, then
 * End. The order matters, because Side records the soldiers that the turns reduce and End reports,
 * and Turn adds to the latest round. Story also remembers who holds the blessing, so that a theft
 * or a death can take it away.
 */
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

// Ids of records and values of enumerations, as in the game's tables.
enum Attribute { HP = 18, SOLDIERS = 19, ATTRIBUTES };
enum SkillType { NORMAL_ATTACK = 1, ACTIVE_SKILL = 3 };
enum Card { ALDRIC = 1, MIRA, TAM, GRIM, SELA, BORO };
constexpr int PROFESSIONS = 3;
enum Troop { BLUE = 1, RED };
// SKILLS isn't a skill but the end of the list, so new ones go before it; Story announces all from
// FIREBALL up to it.
enum SkillGroup { FIREBALL = 1, SWORD, COUNTER, EARTHBREAKER, SHADOW, BLESSING, SKILLS };
constexpr int BLESSED = 1;  // number of the buff, and of the effect that gives it
constexpr int THROWN_BACK = 1;
enum LossOfBuff { STOLEN = 3, DEATH };

// The scripts fill this by position: {11, ALDRIC, 2, 60} is unit 11 with card ALDRIC at position
// 2, with 60 soldiers. Ids must be unique across both sides, because Story counts soldiers by id
// alone.
struct Fighter {
    int64_t id;
    Card card;
    int position;
    int soldiers;
};

// One unit's turn. Its skill costs the target `lost` soldiers. If the target strikes back, the unit loses `answer`.
struct Blow {
    int64_t unit;
    SkillGroup skill;
    int64_t target;
    // More than the target has left is cut down to what it has.
    int lost = 0;
    int answer = 0;
    bool steals = false;  // also takes over the target's BLESSED buff
};

struct Battle {
    const char* enemies;
    std::vector<Fighter> ours, theirs;
    std::vector<std::vector<Blow>> rounds;
};

// The index decides the id: TellBattle(1) tells the first. Story doesn't check whether a unit that
// acts is still alive, so a script must not give turns to the fallen. Losses add up over the
// rounds: GRIM among the raiders loses 18, 22 and 20 of his 60 soldiers and falls in the second
// round, after his only turn.
const Battle BATTLES[] = {
    // Raiders at the border: swords, fireballs, and a counter-attack.
    {"Raiders",
     {{11, ALDRIC, 2, 60}, {12, MIRA, 4, 60}, {13, TAM, 6, 60}},
     {{21, BORO, 5, 60}, {22, GRIM, 1, 60}, {23, SELA, 3, 60}},
     {{{11, SWORD, 22, 18, 6}, {21, FIREBALL, 12, 24}, {12, FIREBALL, 22, 22}, {22, SWORD, 11, 15}},
      {{13, FIREBALL, 23, 31}, {23, FIREBALL, 13, 12}, {11, SWORD, 22, 20}, {21, FIREBALL, 11, 10}},
      {{12, FIREBALL, 23, 29}, {13, FIREBALL, 21, 60}}}},
    // One strong enemy, and a hero with EARTHBREAKER: the field darkens, the hero grows, and his target is thrown back.
    {"Guards",
     {{11, ALDRIC, 2, 80}, {12, MIRA, 5, 60}},
     {{31, GRIM, 2, 120}, {32, BORO, 5, 40}},
     {{{11, EARTHBREAKER, 31, 45}, {31, SWORD, 11, 20}, {12, FIREBALL, 32, 25}},
      {{32, FIREBALL, 12, 15}, {12, FIREBALL, 32, 15}, {11, EARTHBREAKER, 31, 75}}}},
    // Thieves who strike with SHADOW, one of whom steals a blessing. This is the guided battle for new players.
    {"Thieves",
     {{11, ALDRIC, 2, 60}, {12, MIRA, 5, 60}},
     {{41, SELA, 2, 40}, {42, BORO, 5, 40}},
     {{{12, BLESSING, 11},
       {.unit = 41, .skill = SHADOW, .target = 11, .lost = 16, .steals = true},
       {11, SWORD, 41, 22}},
      {{42, SHADOW, 12, 12}, {12, FIREBALL, 41, 18}, {11, SWORD, 42, 40}}}},
};

// Builds the report of a battle turn by turn, and counts the soldiers that are left.
class Story {
public:
    Story() {
        report_->battleSceneId = 1;
        report_->maxRound = 8;
        for (int skill = FIREBALL; skill < SKILLS; ++skill) report_->skillList.push_back(skill);
        report_->gfxList = {1, 3, 4, 5};
        Round();  // playback skips the first round
    }

    // Call this for the player's side first: the first side gets camp 0 and counts as the player.
    void Side(int64_t role, const std::string& name, Troop troop, const std::vector<Fighter>& fighters) {
        auto side = MakeShared<GPlayerSnapshot>();
        side->roleId = role;
        // Taken before this side is added, so it is the number of sides so far.
        side->camp = int(report_->playerSnapshots.size());
        side->name = name;
        side->isPlayer = side->camp == 0;
        for (auto& fighter : fighters) {
            side->units.push_back(Snapshot(fighter, troop));
            // Three fighters with 60 soldiers each give 3 * 60 * 10 = 1,800.
            side->fightPower += fighter.soldiers * HP_OF_A_SOLDIER;
            soldiers_[fighter.id] = fighter.soldiers;
        }
        report_->playerSnapshots.push_back(side);
    }

    // The number is the index in the report. The constructor has already added round 0, so the
    // first scripted round is 1.
    void Round() {
        round_ = MakeShared<GRoundReport>();
        round_->round = int(report_->roundReports.size());
        // The report and `round_` share one object, so turns that are added later appear in the
        // report.
        report_->roundReports.push_back(round_);
    }

    void Turn(const Blow& blow) {
        auto turn = MakeShared<GUnitReport>();
        turn->unitId = blow.unit;
        turn->isRoundOver = true;
        // BLESSING is the one skill without damage; all others go through Hit.
        turn->events.push_back(blow.skill == BLESSING ? Bless(blow) : Hit(blow));
        round_->unitReports.push_back(turn);
    }

    // Call it once, at the end: a second call would add the results again. The map gives the units
    // in order of their ids, from both sides. ALDRIC loses 6, 15 and 10 of 60 against the raiders,
    // so he ends with 29 soldiers and 290 hp.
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
        // Spreads the cards over the professions in turn: cards 1 to 6 get 1, 2, 3, 1, 2, 3.
        unit->professionId = (fighter.card - 1) % PROFESSIONS + 1;
        unit->campTemplateId = troop;
        unit->raceTemplateId = 1;
        unit->position = fighter.position;
        // Positions above 3 reach one step further than the others.
        unit->range = fighter.position > 3 ? 2 : 1;
        unit->level = 5;
        // The attributes are indexes into this list, so it needs its full size before the two
        // below are set.
        unit->datas.resize(ATTRIBUTES);
        // The value for one soldier, not for the whole unit.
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

    // Lists the exceptions, so a new skill counts as magic until it is added here. The answer
    // decides the type of the cast as well as of the damage.
    static bool IsMagic(SkillGroup skill) { return skill != SWORD && skill != COUNTER; }

    static base::Shared<GSkillReleaseEvent> Cast(const Blow& blow) {
        auto cast = MakeShared<GSkillReleaseEvent>();
        cast->unitId = blow.unit;
        cast->skillGroupId = blow.skill;
        cast->skillTargetId = blow.target;
        cast->skillType = IsMagic(blow.skill) ? ACTIVE_SKILL : NORMAL_ATTACK;
        cast->coolDownMax = 3;
        // Bless and Hit put their main effect into this first group.
        cast->effectGroups.push_back(MakeShared<GBaseEffectGroup>());
        return cast;
    }

    static base::Shared<GAddBuffEffect> Blessing(int64_t target) {
        auto blessing = MakeShared<GAddBuffEffect>();
        blessing->targetId = target;
        blessing->effectIdType = 2;
        blessing->effectId = blessing->buffId = BLESSED;
        // Each blessing has the same uid, and LossOfBlessing names it too, so a script can have
        // only one blessing at a time.
        blessing->buffUid = BLESSED;
        blessing->remainRound = 5;
        return blessing;
    }

    static base::Shared<GRemoveBuffEffect> LossOfBlessing(int64_t target, LossOfBuff reason) {
        auto loss = MakeShared<GRemoveBuffEffect>();
        loss->targetId = target;
        loss->buffId = loss->buffUid = BLESSED;
        loss->reason = reason;
        return loss;
    }

    base::Shared<GSkillReleaseEvent> Bless(const Blow& blow) {
        auto cast = Cast(blow);
        cast->effectGroups[0]->effects.push_back(Blessing(blow.target));
        blessed_ = blow.target;
        return cast;
    }

    // Takes the soldiers first, because the check for death reads what is left. An answer is a
    // nested Hit with the roles swapped: {11, SWORD, 22, 18, 6} takes 18 from unit 22, then
    // COUNTER takes 6 from unit 11. The nested blow has no answer of its own, so the recursion
    // ends there.
    base::Shared<GSkillReleaseEvent> Hit(const Blow& blow) {
        auto cast = Cast(blow);
        auto damage = Damage(blow.skill, blow.target, blow.lost);
        cast->effectGroups[0]->effects.push_back(damage);
        // What follows has a group of its own, because each effect of a hit is shown with a cast.
        cast->effectGroups.push_back(MakeShared<GBaseEffectGroup>());
        auto& effects = cast->effectGroups[1]->effects;
        if (soldiers_[blow.target] == 0) {
            auto death = MakeShared<GDieEffect>();
            death->targetId = blow.target;
            effects.push_back(death);
            // In the third battle, unit 41 steals the blessing in round 1 and falls in round 2
            // after losing 22 and 18 of 40 soldiers. The blessing then ends with its thief, not
            // with unit 11.
            if (blow.target == blessed_) effects.push_back(LossOfBlessing(blow.target, DEATH));
        }
        if (blow.answer) {
            auto trigger = MakeShared<GTriggerSkillEffect>();
            trigger->targetId = blow.target;
            trigger->events.push_back(Hit({blow.target, COUNTER, blow.unit, blow.answer}));
            // The damage is already in the first group, but as a shared object, so this still
            // reaches the report.
            damage->targetAfterEffect.push_back(trigger);
        }
        if (blow.steals) {
            auto theft = LossOfBlessing(blow.target, STOLEN);
            // The loss carries the gain: the thief's new buff hangs on the effect that removes the
            // victim's.
            theft->transferEffects.push_back(Blessing(blow.unit));
            effects.push_back(theft);
            blessed_ = blow.unit;
        }
        return cast;
    }

    base::Shared<GDamageEffect> Damage(SkillGroup skill, int64_t target, int lost) {
        // Keeps the count from going below 0, so a count of exactly 0 means death, and the report
        // shows the real loss.
        lost = std::min(lost, soldiers_[target]);
        soldiers_[target] -= lost;
        auto data = MakeShared<GDamageData>();
        data->damageType = IsMagic(skill) ? 2 : 1;
        // Given in hundredths of a point: 18 soldiers are 180 hp, written as 18,000.
        data->hpChange = lost * HP_OF_A_SOLDIER * 100;
        data->soldiersChange = lost;
        // Half of the lost are wounded, rounded down: 7 of 15.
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
    int64_t blessed_ = 0;  // the unit that has the BLESSED buff
};

}  // namespace

base::Shared<GBattleReport> TellBattle(int64_t id, int64_t viewer) {
    constexpr int64_t FIRST_ENEMY = 2002;
    // Ids 1 to 3 select a battle; any other, such as 0, -1 or 9, gets the first one.
    const size_t index = id > 0 && id <= int64_t(std::size(BATTLES)) ? size_t(id - 1) : 0;
    const Battle& battle = BATTLES[index];
    Story story;
    story.Side(viewer, "You", BLUE, battle.ours);
    // Each script's enemy has a role id of its own, from 2002 for the raiders to 2004 for the
    // thieves.
    story.Side(FIRST_ENEMY + int64_t(index), battle.enemies, RED, battle.theirs);
    for (auto& round : battle.rounds) {
        story.Round();
        for (auto& blow : round) story.Turn(blow);
    }
    return story.End();
}

}  // namespace sample
