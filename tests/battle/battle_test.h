// Fixture for tests of battles: heroes with animation clips on a scene, a few skills, and functions that put reports
// together.
#pragma once

#include "battle/battle_manager.h"
#include "battle/battle_states.h"
#include "battle/debug_battle.h"
#include "battle/units/battle_unit_manager.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleConstConfig.h"
#include "config/tables/BattleSkillEffectTemplate.h"
#include "config/tables/BattleSkillTemplate.h"
#include "config/tables/CampTemplate.h"
#include "config/tables/CardTemplate.h"
#include "config/tables/ModelTemplate.h"
#include "config/tables/OptionalDefaultConfig.h"
#include "config/tables/ProfessionTemplate.h"
#include "config/tables/SceneTemplate.h"
#include "config/tables/SkillGroupTemplate.h"
#include "core/net_data_manager.h"
#include "net/messages/GBuffEvent.h"
#include "net/messages/GDamageEffect.h"
#include "net/messages/GHealEffect.h"
#include "net/messages/GSkillReleaseEvent.h"
#include "resources/back_ends.h"
#include "resources/resource_modules.h"
#include "tests/engine/assets/asset_folder.h"
#include "ui/damage_numbers.h"
#include "utils/client_events.h"

namespace Client::Battle {

using namespace Vortel::Realm;
using GameConfiguration::Constant;
using Unit::BattleUnit, Unit::BattleUnitManager;

// A test builds a report with Side, Round and Turn, calls Start, plays with Frame or PlayToTheEnd
// and then looks at marks, the screens or the heroes. Tables, states and managers are singletons
// that outlive the fixture, so the destructor has to undo what the constructor and the test did to
// them.
class BattleTest : public engine::AssetTest {
protected:
    static constexpr int64_t ANN = 101, BOB = 201;  // heroes of the players 1 and 2
    enum Skill : int { SHOT = 1, STAB = 2, COUNTER = 3 };

    BattleTest() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        Write("hero.glb", engine::Files::Read("sample/models/hero.glb"));
        Write("field.template.json", R"({"children": [{"name": "battleunitroot"}]})");
        AddTables();
        ClientEventManager::Instance().SubscribeEvent(ClientEvents::HPChanged, {this, &BattleTest::Note});
    }
    ~BattleTest() override {
        // Unsubscribing comes first, so that leaving the battle adds no marks and no later event
        // reaches a destroyed fixture. The tables are released last, once the battle that uses
        // them is left.
        ClientEventManager::Instance().UnsubscribeEvent(ClientEvents::HPChanged, {this, &BattleTest::Note});
        EndBattle();
        tables.Release();
    }
    void EndBattle() {
        states.Change("WorldState");
        // Otherwise heroes of the next battle with the same ids would be compared with the old
        // counts and leave false marks. The report and marks stay, so Start can play the same
        // report again.
        wounded_.clear();
    }

    template <class Record>
    Record& Add(GameConfiguration::Table<Record>& table, int id) {
        auto record = base::MakeShared<Record>();
        // The id goes in first, as table.Add gets nothing but the record. The table shares the
        // record, so callers fill in the rest through the returned reference.
        record->Id = id;
        table.Add(record);
        return *record;
    }
    void AddSkill(Skill id, Constant::SkillType type, Constant::SkillRangeType range) {
        // The group and its only skill have the same id, so a Skill value can name either. Release
        // uses it for the group.
        Add(tables.SkillGroupTemplates, id).SkillIds = {id};
        auto& skill = Add(tables.BattleSkillTemplates, id);
        skill.Type = type;
        skill.RangeType = range;
        skill.ActionType = Constant::ModelActionType::Attack;
        skill.BeginCoolDown = 2;
        skill.SkillTarget = base::MakeShared<GameConfiguration::SkillTargetData>();
        skill.SkillTarget->TargetType = Constant::SkillTargetType::E_Enemy;
        skill.SkillTarget->TargetNum = 1;
    }
    // The ids lead from row to row: battle scene 1 to scene 1 to "field", and card 1 to hero 1 to
    // model 1 to "hero". The constructor writes the files for both paths.
    void AddTables() {
        auto& config = *tables.BattleConstConfigRef;
        config.BattleSpeedLevel = {1, 2};
        config.MeleeSkillMoveSpeed = 10;
        config.MeleeSkillCastDistance = 1;
        config.CastSkillMinTime = 0.1f;
        config.SkipStepTime = 3;
        Add(tables.SceneTemplates, 1).ModelPath = "field";
        auto& scene = Add(tables.BattleSceneTemplates, 1);
        scene.SceneTemplateID = 1;
        // Places 0 to 11 are for the fight and 12 to 23 for walking in. Within a dozen, the first
        // six face the last six: place 2 is at x 2, z -5, place 8 opposite it at z 5, and place 14
        // behind place 2 at z -20. Only i % 3 sets x, so places 0 and 3 coincide.
        for (int i = 0; i < 24; ++i) {
            auto& place =
                scene.BattleUnitPosInfos.emplace_back(base::MakeShared<GameConfiguration::BattleUnitPosInfo>());
            place->PosIndex = Constant::ScenePosIndexType(i);
            place->PosX = float(i % 3);
            place->PosZ = (i % 12 < 6 ? -1 : 1) * (i < 12 ? 5.0f : 20.0f);  // 20: where units walk in from
            place->EulerY = i % 12 < 6 ? 0 : 180;
            place->Scale = 1;
        }
        Add(tables.ModelTemplates, 1).ModelPath = "hero";
        auto& hero = Add(tables.HeroTemplates, 1);
        hero.ModelId = 1;
        using enum Constant::ModelActionType;
        for (auto [type, name] :
             {std::pair(Idle, "idle"), {Run, "run"}, {Attack, "attack"}, {Hit, "hit"}, {Die, "die"}}) {
            auto& action = hero.Actions.emplace_back(base::MakeShared<GameConfiguration::ModelActionData>());
            action->ActionType = type;
            action->ActionName = name;
        }
        Add(tables.CardTemplates, 1).HeroId = 1;
        Add(tables.ProfessionTemplates, 0);
        Add(tables.CampTemplates, 0);
        AddSkill(SHOT, Constant::SkillType::E_ActiveSkill, Constant::SkillRangeType::Ranged);
        AddSkill(STAB, Constant::SkillType::E_NormalAttack, Constant::SkillRangeType::Melee);
        AddSkill(COUNTER, Constant::SkillType::E_TriggerSkill, Constant::SkillRangeType::Ranged);
    }

    // Functions that put a report together.
    template <class Effect>
    static base::Shared<Effect> On(int64_t target) {
        auto effect = base::MakeShared<Effect>();
        effect->targetId = target;
        return effect;
    }
    // Makes an effect that Note can recognize. Give each its own number to tell their order; 0
    // would leave no mark, and the sign is lost.
    static base::Shared<GHealEffect> Mark(int number) {
        auto mark = On<GHealEffect>(ANN);
        mark->soldiersWoundChange = number;
        return mark;
    }
    static base::Shared<GDamageEffect> Damage(int64_t target, int hp, int soldiers = 0) {
        auto effect = On<GDamageEffect>(target);
        effect->effectIdType = 1;
        auto data = base::MakeShared<GDamageData>();
        // The report holds a hundred times the hp given: 3 becomes 300. The sign is passed on as
        // it is.
        data->hpChange = hp * 100;
        data->soldiersChange = soldiers;
        data->damageFromSkillGroupId = SHOT;
        effect->damage.push_back(data);
        return effect;
    }
    using Effects = std::initializer_list<base::Shared<Vortel::Common::MarshalData>>;
    static base::Shared<GSkillReleaseEvent> Release(int64_t unit, Skill skill, int64_t target, Effects effects) {
        auto event = base::MakeShared<GSkillReleaseEvent>();
        event->unitId = unit;
        event->skillGroupId = skill;
        event->skillTargetId = target;
        event->coolDownMax = 4;
        auto group = base::MakeShared<GBaseEffectGroup>();
        group->effects = effects;
        event->effectGroups.push_back(group);
        return event;
    }
    static base::Shared<GBuffEvent> Buffs(Effects effects) {
        auto event = base::MakeShared<GBuffEvent>();
        event->effects = effects;
        return event;
    }
    // Adds a unit's turn to the last round. Round adds the next round.
    void Turn(int64_t unit, Effects events, bool isRoundOver = true) {
        auto turn = base::MakeShared<GUnitReport>();
        turn->unitId = unit;
        turn->events = events;
        turn->isRoundOver = isRoundOver;
        report->roundReports.back()->unitReports.push_back(turn);
    }
    void Round() {
        auto round = base::MakeShared<GRoundReport>();
        // The size is taken before the round is added, so the first call gives number 1, after the
        // round the report begins with.
        round->round = int(report->roundReports.size());
        report->roundReports.push_back(round);
    }
    void Side(int64_t player, int camp, int64_t hero, int position = 2) {
        auto side = base::MakeShared<GPlayerSnapshot>();
        side->roleId = player;
        side->camp = camp;
        auto unit = base::MakeShared<GUnitSnapshot>();
        unit->unitId = hero;
        unit->cardId = 1;
        unit->position = position;
        // datas is indexed by attribute type, so it needs its size before the two lines below
        // write to it.
        unit->datas.resize(20);
        unit->datas[size_t(Constant::HeroAttributeType::HP)] = 10;
        unit->datas[size_t(Constant::HeroAttributeType::SOL_NUM)] = 50;
        auto skill = base::MakeShared<GUnitSkillGroupData>();
        skill->skillGroupId = SHOT;
        unit->skills.push_back(skill);
        side->units.push_back(unit);
        report->playerSnapshots.push_back(side);
    }

    // Loads the battle and starts playback, with all units in their places.
    void Start() {
        // A test that wants other sides adds them before Start; otherwise ANN stands against BOB.
        if (report->playerSnapshots.empty()) {
            Side(1, 0, ANN);
            Side(2, 1, BOB);
        }
        report->battleSceneId = 1;
        NetDataManager::Instance().reportData.reportData = report;
        states.Change(std::make_shared<BattleLoadingState>());
        // No main loop runs here, so resources and states are updated by hand until loading has
        // led on to the battle.
        Await([&] {
            ResourceAgent::Instance().Update();
            states.Tick();
            return states.CurrentState()->Name() == "BattleState";
        });
        Frame();  // the units walk in
        manager.StartBattle();
    }
    void Frame(float seconds = 0.05f) {
        engine.Step(seconds);
        states.Update();
    }
    // Returns whether the battle has ended within a minute.
    bool PlayToTheEnd() {
        // 1200 frames of 0.05 seconds make 60 seconds. The limit keeps a battle that never
        // finishes from hanging the test.
        for (int i = 0; i < 1200 && !manager.BattleFinish; ++i) Frame();
        return manager.BattleFinish;
    }
    // The id must belong to a unit that is in the battle now, as the result is dereferenced at
    // once.
    BattleUnit& Hero(int64_t id) { return *BattleUnitManager::Instance().GetBattleUnit(id); }

    ConfigDataManager& tables = ConfigDataManager::Instance();
    GameStateManager& states = GameStateManager::Instance();
    ClientBattleManager& manager = ClientBattleManager::Instance();
    LogicData::BattleInfoLogicData& screens = NetDataManager::Instance().BattleInfo;
    base::Shared<GBattleReport> report = [] {
        auto made = base::MakeShared<GBattleReport>();
        // The first round is there from the start, so that Turn finds a back() to add to before
        // any call of Round.
        made->roundReports.push_back(base::MakeShared<GRoundReport>());
        return made;
    }();
    // The effects that changed a hero's number of wounded soldiers, in the order in which they were shown. Each is
    // listed as the size of its change (see Mark).
    std::vector<int> marks;

private:
    void Note(ClientEventArgs&) {
        // The event isn't asked whose hp changed. All units are looked through, and those whose
        // count differs from the last one seen leave a mark.
        for (auto& unit : BattleUnitManager::Instance().GetAllBattleUnits()) {
            const int wounded = unit->MinorInjurySoldierCount();
            // exchange stores the new count and returns the old one, which is 0 for a unit not
            // seen before. Going from 5 wounded to 2 gives a mark of 3.
            const int mark = std::abs(std::exchange(wounded_[unit->ID], wounded) - wounded);
            if (mark) marks.push_back(mark);
        }
    }
    std::map<int64_t, int> wounded_;
};

}  // namespace Client::Battle
