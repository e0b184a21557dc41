/*
 * Builds small battle reports by hand, plays them frame by frame and compares what the managers,
 * heroes and screen data show with expected values. The usual path is that Round and Turn fill the
 * report with events made by Release, Damage, Buffs and On, Start begins the battle, and Frame or
 * PlayToTheEnd drives it. A played Mark leaves its number in marks, so a test can compare the
 * order of effects or wait for a certain moment. Tables and script modules are set up before
 * Start. The managers are shared instances, so a test that replays a battle or runs Lua also
 * tidies up after itself.
 */
#include "audio/audio_source_manager.h"
#include "base/format.h"
#include "battle/battle_states.h"
#include "battle/gfx/gfx.h"
#include "battle/gfx/gfx_action.h"
#include "battle/gfx/sub_caster.h"
#include "battle/gfx/unit_effects.h"
#include "battle/placement.h"
#include "battle/presentation/post_processing.h"
#include "battle/units/soldier.h"
#include "config/tables/GFXActionTemplate.h"
#include "config/tables/GFXCastTemplate.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/screen.h"
#include "engine/storage.h"
#include "engine/time.h"
#include "framework/visual/helpers.h"
#include "lua/support_modules.h"
#include "net/messages/GAddBuffEffect.h"
#include "net/messages/GAddBuffLateEffect.h"
#include "net/messages/GAddStatesEffect.h"
#include "net/messages/GAttributeChangeEffect.h"
#include "net/messages/GDieEffect.h"
#include "net/messages/GHealFailEffect.h"
#include "net/messages/GRemoveBuffEffect.h"
#include "net/messages/GRemoveStateEffect.h"
#include "net/messages/GSealPassiveSkillEffect.h"
#include "net/messages/GShieldEffect.h"
#include "net/messages/GStoryEffect.h"
#include "net/messages/GTriggerSkillEffect.h"
#include "net/messages/GVampireEffect.h"
#include "tests/battle/battle_test.h"
#include "tests/cinema/stage.h"
#include "tests/lua/scripts.h"
#include "ui/manager.h"

namespace Client::Battle {

// Checks the mapping from a unit's position in its team to its place in the scene. A lone unit of
// the front positions lands on 1 for E_Down and on 7 for E_Up, a lone 4 lands on 3, and the pair 5
// and 6 lands on 9 and 11. Position 9 gets no place, so the last case expects one entry for two
// units.
TEST(Placement, CentresEachRow) {
    struct Case {
        std::vector<int> positions;
        PlayerUIPosType side;
        std::vector<int> places;
    };
    using enum PlayerUIPosType;
    for (auto& [positions, side, places] : std::vector<Case>{{{1}, E_Down, {1}},
                                                             {{1, 4}, E_Down, {1, 3}},
                                                             {{2, 5, 6}, E_Up, {7, 9, 11}},
                                                             {{3, 1, 2}, E_Down, {0, 1, 2}},
                                                             {{4, 9}, E_Down, {3}}}) {
        base::OrderedMap<int, int64_t> units;
        // The unit's id equals its position, so one number serves as both key and value.
        for (int position : positions) units[position] = position;
        std::vector<int> found;
        for (auto& [unit, place] : UnitPosHelper::SortUnitScenePosDic(units, side)) found.push_back(place);
        EXPECT_EQ(found, places);
    }
}

// Adds nothing to the fixture; it gives these tests a suite name that reads as a sentence with
// each test's name.
class Battles : public BattleTest {};

// Plays two rounds and follows the numbers through. BOB loses 120 and 380 of 500 hit points and
// dies, while ANN loses 20 and keeps 480. The third argument of Damage is the loss of soldiers:
// ANN goes down by 2 to 48.
TEST_F(Battles, ASkillHurtsAndTheRoundsFollow) {
    // The viewer's side is drawn at the bottom. With 2 as the viewer, BOB is E_Down at place 1 and
    // ANN stands opposite at place 7.
    manager.BattleReplayViewerID = 2;
    Round();
    Turn(ANN, {Release(ANN, SHOT, BOB, {Damage(BOB, 120, 12)})});
    Turn(BOB, {Release(BOB, SHOT, ANN, {Damage(ANN, 20, 2)})});
    Round();
    Turn(ANN, {Release(ANN, SHOT, BOB, {Damage(BOB, 380, 38), On<GDieEffect>(BOB)})});
    Start();
    EXPECT_EQ(Hero(BOB).PlayerUIPosType(), PlayerUIPosType::E_Down);
    EXPECT_EQ(Hero(BOB).Pos, 1);
    EXPECT_EQ(Hero(ANN).Pos, 7);
    // Player data is indexed by the side of the screen, not by the player's id, so index 0 is
    // BOB's side here. The last test of the suite reads the other side by E_Up.
    EXPECT_EQ(screens.GetBattlePlayerData(0)->MaxHP, 500);
    EXPECT_EQ(Hero(ANN).TotalCD(), 3);

    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_EQ(screens.CurRound, 2);
    EXPECT_EQ(Hero(ANN).GetCurrentHP(true), 480);
    EXPECT_EQ(Hero(ANN).AliveSoldierCount(), 48);
    EXPECT_EQ(Hero(ANN).TotalCD(), 4);
    EXPECT_TRUE(Hero(BOB).IsDead());
    EXPECT_EQ(screens.GetBattlePlayerData(0)->CurHP, 0);
    EXPECT_TRUE(screens.GetBattleUnit(BOB)->IsDead);
}

// The order around an effect: selfBeforeEffect, targetBeforeEffect, the effect itself, targetAfterEffect,
// selfAfterEffect.
TEST_F(Battles, EffectsRunInTheirOrder) {
    // Marks 1 to 13 are spread over every slot around one damage effect. They are pushed in an
    // order that differs from the expected one, so the slot decides when a mark is played, not the
    // order in which the test fills it.
    auto damage = Damage(BOB, 1);
    damage->selfAfterEffect.push_back(Mark(6));
    damage->targetAfterEffect.push_back(Mark(4));
    damage->targetBeforeEffect.push_back(Mark(3));
    damage->selfBeforeEffect.push_back(Mark(2));
    // The triggered skill plays 11, and 12 hangs on the trigger's own selfAfterEffect, so 12 has
    // to wait until that skill is over.
    auto answer = On<GTriggerSkillEffect>(BOB);
    answer->events = {Release(BOB, COUNTER, ANN, {Mark(11)})};
    answer->selfAfterEffect.push_back(Mark(12));
    auto spread = Mark(5);
    spread->targetAfterEffect.push_back(answer);
    // Two effects share the scope: spread leads on to the triggered skill, and other has just a
    // plain follower, 13. This shows whether one branch holds up its neighbour.
    damage->scopeEffect = base::MakeShared<GBaseEffectGroup>();
    auto other = Mark(10);
    other->targetAfterEffect.push_back(Mark(13));
    damage->scopeEffect->effects = {spread, other};
    auto release = Release(ANN, SHOT, BOB, {damage});
    release->selfBeforeSkill.push_back(Buffs({Mark(1)}));
    release->selfAfterSkill.push_back(Buffs({Mark(7)}));
    Round();
    Turn(ANN, {release, Buffs({Mark(8), Mark(9)})});
    Start();
    ASSERT_TRUE(PlayToTheEnd());
    // Sorting a copy checks that no mark is lost or played twice, whatever the order. The order is
    // then checked pair by pair, because parallel branches leave some pairs open, such as 5 and
    // 10.
    std::vector<int> sorted = marks;
    std::sort(sorted.begin(), sorted.end());
    EXPECT_EQ(sorted, (std::vector{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13})) << "each once";
    // A missing mark would get the index marks.size(), as if it had come last, so the check of the
    // sorted copy has to be read first when this test fails.
    auto at = [&](int mark) { return std::find(marks.begin(), marks.end(), mark) - marks.begin(); };
    for (auto [before, after] : {std::pair(1, 2), {2, 3}, {3, 4}, {4, 6}, {6, 7}, {7, 8}, {8, 9}, {3, 5}})
        EXPECT_LT(at(before), at(after)) << before << " before " << after;
    // The triggered skill starts after the other scope effect and its follower are through: 10 and
    // 13 come before 11. Where 6 stands relative to 11 is left open on purpose of the pairs
    // chosen, and no pair states it.
    for (auto [before, after] : {std::pair(4, 11), {10, 11}, {13, 11}, {11, 12}})
        EXPECT_LT(at(before), at(after)) << before << " before " << after
                                         << ": an answer holds up only what follows it";
}

// Scripts are notified of each round, and of each turn with isRoundOver. They look up which unit acts.
TEST_F(Battles, TellWhoseTurnItIs) {
    // The using-declarations make these members of Scripts public in the local struct, so the test
    // body can call them.
    struct : Scripts {
        using Scripts::Global, Scripts::Start;
    } scripts;
    // The Lua module stands in for the one that receives notices. For each BattleActionBar it
    // appends the acting index twice, once from the manager and once from the screen data, so a
    // notice sent before both are updated would show two different digits or an old one.
    scripts.Start({{"Game/Tools/CSHandlerTools.lua", R"(turns = ''
        return {SendMessageNoParameter = function(name)
            local manager, screens = Client.Battle.ClientBattleManager.Instance, Client.NetDataManager.Instance.BattleInfo
            if name == 'BattleActionBar' then
                turns = turns .. manager.ActionBattleHeroIndex .. screens.ActionBattleHeroIndex .. ' '
            end
        end})"}});
    LuaHandlerTools::Instance().Init();
    Round();
    for (int64_t hero : {ANN, BOB}) Turn(hero, {Buffs({Mark(1)})});
    Start();
    EXPECT_TRUE(PlayToTheEnd());
    // The first 00 belongs to the start of the round, the second to ANN's turn with index 0, and
    // 11 to BOB's turn with index 1.
    EXPECT_EQ(scripts.Global("turns"), "00 00 11 ") << "the round begins, and then each turn";
    LuaHandlerTools::Instance().Fini();
    LuaManager::Instance().Fini();
}

// A script changes the game state to home from inside a notice, while the battle is still in the
// middle of sending it. From then on the battle has to be silent, and it must not count as
// finished.
TEST_F(Battles, AreOverWhenAScriptThatHearsOfATurnLeavesThem) {
    struct : Scripts {
        using Scripts::Global, Scripts::Start;
    } scripts;
    // The script counts down on the chosen notice and leaves at zero. It sets hasLeft before the
    // state change, so a notice sent during the leaving itself is written to heard as well, not
    // just those of later frames.
    scripts.Start({{"Game/Tools/CSHandlerTools.lua", R"(heard = ''
        return {SendMessageNoParameter = function(name)
            local manager, states = Client.Battle.ClientBattleManager.Instance, Client.GameStateManager.Instance
            if hasLeft then heard = heard .. name .. ' ' end
            if not manager.Running or name ~= news then return end
            count = count - 1
            if count > 0 then return end
            hasLeft = true
            states:Change(Client.GameState('home'))
        end})"}});
    LuaHandlerTools::Instance().Init();
    Round();
    for (int64_t hero : {ANN, BOB}) Turn(hero, {Buffs({Mark(1)})});
    // With a count of 2, the action bar notice skips the one for the round and leaves at that of
    // the first turn. The BattleHeroCD case leaves at the first such notice.
    for (const char* news : {"count, news = 2, 'BattleActionBar'", "count, news = 1, 'BattleHeroCD'"}) {
        // The counters are set anew for each case, but heard is not, so a stray notice in the
        // first case would also show in the second.
        LuaManager::Instance().Lua()->LoadBufferFenv(std::string("hasLeft = false ") + news, "test");
        Start();
        // A fixed number of frames is used because a battle that has been left does not reach
        // BattleFinish, which other loops wait for.
        for (int i = 0; i < 100; ++i) Frame();
        EXPECT_EQ(states.CurrentState()->Name(), "home") << news;
        EXPECT_EQ(scripts.Global("heard"), "") << news;
        EXPECT_FALSE(manager.BattleFinish) << news;
    }
    LuaHandlerTools::Instance().Fini();
    LuaManager::Instance().Fini();
}

// RunningSkillID is set at the start of a cast, and restored after a triggered skill has changed it.
TEST_F(Battles, TellWhichSkillIsCast) {
    // The attack gets a delay of one second before its hit. Without it there would be no stretch
    // of time in which the cast has begun but nothing has been hit yet.
    auto interval = base::MakeShared<GameConfiguration::ModelActionIntervalTime>();
    interval->ActionType = Constant::ModelActionType::Attack;
    interval->IntervalTime = 1;
    tables.GetHeroTemplate(1)->IntervalTimes.push_back(interval);
    auto answer = On<GTriggerSkillEffect>(BOB);
    answer->events = {Release(BOB, COUNTER, ANN, {Mark(1)})};
    Round();
    Turn(ANN, {Release(ANN, SHOT, BOB, {answer})});
    Start();
    std::vector<int> skills;
    // Ten frames of 0.05 seconds are half a second, well inside the delay of one second.
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_EQ(manager.RunningSkillID, SHOT) << "before its first hit";
    // Records RunningSkillID only when it differs from the last entry, so many frames with the
    // same skill give one entry. The list then reads as SHOT, the triggered COUNTER, and SHOT
    // again.
    for (; !manager.BattleFinish; Frame())
        if (skills.empty() || skills.back() != manager.RunningSkillID) skills.push_back(manager.RunningSkillID);
    EXPECT_THAT(skills, testing::ElementsAre(SHOT, COUNTER, SHOT));
}

// A story effect follows each effect. Its id tells the test that the effect has been played.
TEST_F(Battles, EachKindOfEffectDoesItsOwn) {
    // The effect template points to an action whose frame change lasts one second.
    // BattleFrameChangeManager is running while that is played, and this is how the test sees that
    // an effect has shown its action.
    constexpr int FLASH = 1;
    Add(tables.BattleSkillEffectTemplates, FLASH).GFXActionID = FLASH;
    auto change = base::MakeShared<GameConfiguration::FrameChangeKeyFrame>();
    change->DurationTime = 1;
    Add(tables.GFXActionTemplates, FLASH).FrameChangeKeyFrames = {change};
    // Ties an effect to the template above. The plain Damage of the first case is not tied to it,
    // and so it is expected without a flash.
    auto ofSkill = [&](auto effect) {
        effect->effectIdType = int(Report::BaseEffect::EffectIdType::E_SkillEffect);
        effect->effectId = FLASH;
        return effect;
    };
    auto stun = On<GAddStatesEffect>(BOB);
    auto wake = On<GRemoveStateEffect>(BOB);
    stun->addStates = wake->removeStates = int(Constant::SkillStateEffectType::E_Stun);
    auto shield = On<GShieldEffect>(BOB);
    shield->shieldValue = 77;
    auto steal = On<GVampireEffect>(BOB);
    // The change is given in hundredths: 3000 heals 30 hit points, from 400 to 430, and the number
    // shown is 30.
    steal->hpChange = 30'00;
    struct Case {
        base::Shared<Vortel::Common::MarshalData> effect;
        const char* shown;  // hit points + shield, then everything else that is seen
    };
    // The cases build on each other, so their order matters. Hit points go from 500 to 400 and
    // later to 430, the shield of 77 stays once it is given, and the stun set by the second case
    // is taken away by the third.
    const Case cases[] = {{Damage(BOB, 100), "400+0, number 100"},
                          {ofSkill(stun), "400+0, stunned, flash"},
                          {ofSkill(wake), "400+0, flash"},
                          {ofSkill(shield), "400+77, flash"},
                          {ofSkill(steal), "430+77, flash, number 30"},
                          {ofSkill(On<GHealFailEffect>(BOB)), "430+77, number 0"},
                          {ofSkill(On<GAttributeChangeEffect>(BOB)), "430+77, flash"},
                          {ofSkill(On<GAddBuffLateEffect>(BOB)), "430+77, flash"},
                          {ofSkill(On<GSealPassiveSkillEffect>(BOB)), "430+77, flash"}};
    Round();
    // Each case has a turn of its own, in which the effect is followed by a story numbered from 1.
    // The loop below stops at each story to look at the result.
    for (int id = 0; auto& each : cases) {
        auto story = On<GStoryEffect>(ANN);
        story->storyId = ++id;
        Turn(ANN, {Buffs({each.effect, story})});
    }
    Start();

    auto& flash = BattleFrameChangeManager::Instance();
    for (int id = 0; auto& each : cases) {
        // This is the only widget of its group, so the next damage number uses it.
        auto number = XUI::XUIManager::CreateWidgetFromGroup("XUISceneDamageNum");
        XUI::XUIManager::ReleaseWidgetToGroup(number);
        // StoryId is at most id until the next story is played. The limit of 100 frames ends the
        // wait if that story does not come, and the assertion below then fails instead of the test
        // hanging.
        for (int i = 0; i < 100 && screens.StoryId <= id; ++i) Frame();
        ASSERT_EQ(screens.StoryId, ++id);
        std::string shown = base::Format("{0}+{1}", Hero(BOB).GetCurrentHP(true), Hero(BOB).SP());
        if (Hero(BOB).IsStun()) shown += ", stunned";
        if (flash.IsRunning()) shown += ", flash";
        if (auto context = number->Context(); context->HasParameter("numValue"))
            shown += base::Format(", number {0}", context->GetIntegerParameter("numValue"));
        EXPECT_EQ(shown, each.shown) << "before story " << id;
        // The frame change and the number may outlast the case that started them. They are ended
        // here so that the next case shows only what it has caused itself.
        flash.Finish();
        XUI::XUIDemageNumManager::Instance().Clear();
    }
    EXPECT_TRUE(PlayToTheEnd());
}

// One trigger carries two skills. Both have to hit, taking ANN from 500 to 440, and the next event
// of the turn, Mark(3), has to wait for both of them.
TEST_F(Battles, AnEffectTriggersSkills) {
    auto trigger = On<GTriggerSkillEffect>(BOB);
    trigger->events = {Release(BOB, COUNTER, ANN, {Damage(ANN, 30), Mark(1)}),
                       Release(BOB, COUNTER, ANN, {Damage(ANN, 30), Mark(2)})};
    auto damage = Damage(BOB, 10);
    damage->targetAfterEffect.push_back(trigger);
    Round();
    Turn(ANN, {Release(ANN, SHOT, BOB, {damage}), Buffs({Mark(3)})});
    Start();
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_EQ(Hero(ANN).GetCurrentHP(true), 440);
    EXPECT_EQ(marks.back(), 3);
    EXPECT_EQ(marks.size(), 3u);
}

// A target of area damage may trigger skills, too.
TEST_F(Battles, AnEffectOnTheScopeTriggersSkills) {
    constexpr auto COMBO = Skill(4);
    AddSkill(COMBO, Constant::SkillType::E_ComboSkill, Constant::SkillRangeType::Ranged);
    auto trigger = On<GTriggerSkillEffect>(BOB);
    trigger->events = {Release(BOB, COMBO, ANN, {Damage(ANN, 30)})};
    // BOB is hit twice for 10, once as the target and once within the scope, and ends at 480. The
    // trigger hangs on the scope hit alone, so ANN loses 30 once and ends at 470.
    auto spread = Damage(BOB, 10);
    spread->targetAfterEffect.push_back(trigger);
    auto damage = Damage(BOB, 10);
    damage->scopeEffect = base::MakeShared<GBaseEffectGroup>();
    damage->scopeEffect->effects.push_back(spread);
    Round();
    Turn(ANN, {Release(ANN, SHOT, BOB, {damage})});
    Start();
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_EQ(Hero(ANN).GetCurrentHP(true), 470);
    EXPECT_EQ(Hero(BOB).GetCurrentHP(true), 480);
}

TEST_F(Battles, AMeleeHeroRunsThereAndBack) {
    Round();
    Turn(ANN, {Release(ANN, STAB, BOB, {Damage(BOB, 50)}), Buffs({Mark(1)})});
    Start();
    // These are copies taken before the first frame, so they keep the starting places while the
    // hero moves.
    const base::Vector3 home = Hero(ANN).GetPosition(), target = Hero(BOB).GetPosition();
    float nearest = 100;
    // Mark(1) belongs to the event after the blow. When it appears, the hero must already be back,
    // so the loop sees the whole way there and back and keeps the smallest distance to the target.
    while (marks.empty() && !manager.BattleFinish) {
        Frame();
        nearest = std::min(nearest, glm::distance(Hero(ANN).GetPosition(), target));
    }
    // The run ends one unit short of the target and not on top of it.
    EXPECT_NEAR(nearest, 1, 0.01f);
    EXPECT_EQ(Hero(BOB).GetCurrentHP(true), 450);
    EXPECT_NEAR(glm::distance(Hero(ANN).GetPosition(), home), 0, 1e-4f);
    EXPECT_TRUE(PlayToTheEnd());
}

// Missiles fly to all targets at once.
TEST_F(Battles, ASkillOfSeveralStagesReachesEachTarget) {
    constexpr auto VOLLEY = Skill(4);
    AddSkill(VOLLEY, Constant::SkillType::E_ActiveSkill, Constant::SkillRangeType::Ranged);
    // The skill leads to action 1, the action to cast 1, and the cast to a missile and a hit
    // effect. The damage therefore depends on the missiles arriving, not just on the event being
    // played.
    auto& skill = *tables.GetBattleSkillTemplate(VOLLEY);
    skill.IsMultiStageAttack = true;
    skill.GFXActionId = 1;
    skill.SkillTarget->TargetNum = 2;
    skill.SkillTarget->AoeGfxStyle = Constant::AoeGfxStyleType::E_MultiBallistic;
    Add(tables.GFXActionTemplates, 1).GFXCastIds = {1};
    auto& cast = Add(tables.GFXCastTemplates, 1);
    cast.FlyEffect = base::MakeShared<GameConfiguration::FlyEffectData>();
    cast.FlyEffect->FlyPath = "missile";
    cast.FlyEffect->TrailType = Constant::FlyTrailType::Line;
    cast.FlyEffect->FlySpeed = 20;
    cast.HitEffect = base::MakeShared<GameConfiguration::GFXEffectData>();
    cast.HitEffect->GFXPath = "hit";
    Round();
    // Two damage effects of 50 in one release, one for each of the two targets that TargetNum
    // allows. Each target has to end at 450.
    Turn(ANN, {Release(ANN, VOLLEY, BOB, {Damage(BOB, 50), Damage(BOB + 1, 50)})});
    Side(1, 0, ANN);
    Side(2, 1, BOB);
    Side(2, 1, BOB + 1);
    Start();
    // The casters and actions are updated by hand after each Frame, because the flight of the
    // missiles has to move on for the hits to land. Twenty frames make one second.
    for (int i = 0; i < 20; ++i) {
        Frame();
        GFXProcessor::GFXCaster::GFXSubCasterManager::Instance().Update();
        GFXProcessor::GFXAction::GFXActionManager::Instance().Update();
    }
    for (int64_t id : {BOB, BOB + 1}) EXPECT_EQ(Hero(id).GetCurrentHP(true), 450) << id;
}

// The hero stays with the enemy only if its own next skill needs it there.
TEST_F(Battles, AMeleeHeroWaitsForHisOwnNextSkillOnly) {
    struct Case {
        int64_t caster, target;
        bool stays;
    };
    // The first stab is the same in each case. Just the next one differs: the same hero at the
    // same target, another hero, or the same hero at a target that is not BOB.
    for (auto [caster, target, stays] : {Case{ANN, BOB, true}, {BOB, ANN, false}, {ANN, 999, false}}) {
        SCOPED_TRACE(testing::Message() << caster << " at " << target);
        // Cuts the report back to its first entry, so the rounds of the previous case are not
        // played again.
        report->roundReports.resize(1);
        marks.clear();
        Round();
        auto next = Release(caster, STAB, target, {Mark(2)});
        // Mark(1) is played before the second stab begins. At that moment the hero's distance from
        // home tells whether it has stayed with the enemy or gone back.
        next->selfBeforeSkill.push_back(Buffs({Mark(1)}));
        Turn(ANN, {Release(ANN, STAB, BOB, {Damage(BOB, 50)}), next});
        Start();
        const base::Vector3 home = Hero(ANN).GetPosition();
        while (marks.empty() && !manager.BattleFinish) Frame();
        EXPECT_EQ(glm::distance(Hero(ANN).GetPosition(), home) > 1, stays);
        // Whichever way the second skill goes, even with its target missing, the hero has to be
        // home again at the end.
        EXPECT_TRUE(PlayToTheEnd());
        EXPECT_NEAR(glm::distance(Hero(ANN).GetPosition(), home), 0, 1e-4f);
        EndBattle();
    }
}

// The two stabs are in separate turns, each followed by another event. The hero goes home in
// between and has to run out a second time.
TEST_F(Battles, AMeleeHeroRunsAgainForHisNextBlow) {
    Round();
    for (int mark : {1, 2}) Turn(ANN, {Release(ANN, STAB, BOB, {Damage(BOB, 50)}), Buffs({Mark(mark)})});
    Start();
    const base::Vector3 home = Hero(ANN).GetPosition();
    // Holds the hero's distance from home at each change of BOB's hit points. Two entries above 8
    // mean that both blows were struck from close by.
    std::vector<float> ways;
    for (float hp = 500; !manager.BattleFinish; Frame())
        if (std::exchange(hp, Hero(BOB).GetCurrentHP(true)) != hp)
            ways.push_back(glm::distance(Hero(ANN).GetPosition(), home));
    EXPECT_THAT(ways, testing::ElementsAre(testing::Gt(8), testing::Gt(8)));
    EXPECT_EQ(marks.size(), 2u);
}

TEST_F(Battles, WhoeverRunsWhenItEndsStands) {
    Round();
    Turn(ANN, {Release(ANN, STAB, BOB, {Damage(BOB, 50)})});
    // Waits for the run to begin, and the assertion then confirms it. If the battle were skipped
    // before anyone ran, the checks at the end would prove nothing.
    Start();
    while (!Hero(ANN).IsMoving && !manager.BattleFinish) Frame();
    ASSERT_TRUE(Hero(ANN).CheckAnimationPlaying(BattleUnit::ActionType::Run));
    manager.SkipBattle();
    manager.SetIsPause(false);
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_FALSE(Hero(ANN).CheckAnimationPlaying(BattleUnit::ActionType::Run));
    EXPECT_FALSE(Hero(ANN).IsMoving);
}

TEST_F(Battles, BuffsShowWhileMoreAreGivenThanTaken) {
    constexpr int AURA = 6;
    Add(tables.GFXActionTemplates, AURA);
    auto& buff = Add(tables.BattleBuffTemplates, 5);
    buff.IsShowIcon = true;
    buff.AddBuffGFXActionId = AURA;
    auto& effect = Add(tables.BattleSkillEffectTemplates, 9);
    effect.AddBuffData.push_back(base::MakeShared<GameConfiguration::BattleBuffData>());
    // The effect class is an explicit template parameter, so it has to be named through operator()
    // at the call, as add and remove do.
    auto change = [&]<class Effect>(int64_t uid) {
        auto made = On<Effect>(BOB);
        made->effectId = 9;
        made->buffId = 5;
        made->buffUid = uid;
        return made;
    };
    auto add = [&](int64_t uid) { return change.operator()<GAddBuffEffect>(uid); };
    auto remove = [&](int64_t uid) { return change.operator()<GRemoveBuffEffect>(uid); };
    Round();
    // The sums for both uids end at zero. For 2, the removal comes before the gift and cancels it;
    // 3 is given twice and taken twice. Nothing may be left on show when Mark(1) is played.
    Turn(ANN, {Buffs({remove(2), add(2), add(3), add(3), remove(3), remove(3), Mark(1)})});
    Turn(ANN, {Buffs({add(1), add(1), remove(1)})});
    Start();
    while (marks.empty() && !manager.BattleFinish) Frame();
    // PlayBuffGFXAction doubles as a probe: true means that the action was not running and has now
    // been started. It is therefore stopped again right after, or the second turn would find it
    // running.
    EXPECT_TRUE(Hero(BOB).GetBuffGFX().PlayBuffGFXAction(AURA, false))
        << "what it shows has gone with the last of them";
    Hero(BOB).GetBuffGFX().StopBuffGFXAction(AURA);
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_FALSE(Hero(BOB).GetBuffGFX().PlayBuffGFXAction(AURA, false)) << "it is shown already";
    auto board = screens.GetBattleUnit(BOB);
    // In the second turn uid 1 is given twice and taken once, which leaves a counter of 1. The
    // uids 2 and 3 have left no entries, so index 0 is the only one filled and index 1 gives -1.
    ASSERT_EQ(board->GetBuffCount(), 1);
    EXPECT_EQ(board->GetBuffIDByIndex(0), 5);
    EXPECT_EQ(board->BuffLogicDataList[0]->BuffCounter, 1);
    EXPECT_EQ(board->GetBuffIDByIndex(1), -1);
}

TEST_F(Battles, APauseHoldsItAndTheSpeedDrivesIt) {
    Round();
    Turn(ANN, {Buffs({Mark(1)}), Buffs({Mark(2)})});
    Start();
    // Each of these managers has a speed of its own, which a pause sets to 0.
    using namespace Client::GFXProcessor;
    auto speeds = [&] {
        return std::vector{GFXManager::Instance().Speed,
                           GFXCaster::GFXSubCasterManager::Instance().Speed,
                           GFXAction::GFXActionManager::Instance().Speed,
                           Framework::ModelManager::Instance().Speed,
                           BattleUnitManager::Instance().Speed,
                           XUI::XUIDemageNumManager::Instance().Speed};
    };
    manager.SetIsPause(true);
    EXPECT_THAT(speeds(), testing::Each(0.0f));
    // Forty frames are two seconds, ample time for both marks if the pause did not hold the
    // battle.
    for (int i = 0; i < 40; ++i) Frame();
    EXPECT_TRUE(marks.empty());
    manager.SetIsPause(false);
    EXPECT_THAT(speeds(), testing::Each(1.0f));
    manager.ChangeSpeedLevel();
    EXPECT_EQ(engine::Time::Scale(), 2);
    // Slow motion sets the time scale to 0.5 for a second, in place of the 2 of the chosen speed
    // level. Pausing and resuming must bring back 0.5, and ending it must bring back 2, not 1.
    BattleFrameChangeManager::Instance().Run(0.5f, 1);
    manager.SetIsPause(true);
    manager.SetIsPause(false);
    EXPECT_EQ(engine::Time::Scale(), 0.5f) << "slow motion goes on";
    BattleFrameChangeManager::Instance().Finish();
    EXPECT_EQ(engine::Time::Scale(), 2) << "ended before its time";
    BattleFrameChangeManager::Instance().Run(0.5f, 1);
    // The frame change is moved on by the action manager's Update. Twenty-five frames of 0.05 make
    // 1.25 seconds, more than the one second it lasts.
    for (int i = 0; i < 25; ++i, Frame()) GFXAction::GFXActionManager::Instance().Update();
    EXPECT_EQ(engine::Time::Scale(), 2) << "it ends by itself";
    manager.SetIsPause(true);
    BattleFrameChangeManager::Instance().Run(0.5f, 1);
    // A pause stops the managers through their own speeds and leaves the time scale at 1. Slow
    // motion begun meanwhile must not touch the scale until the battle resumes.
    EXPECT_EQ(engine::Time::Scale(), 1) << "it waits for the end of a pause";
    manager.SetIsPause(false);
    EXPECT_EQ(engine::Time::Scale(), 0.5f);
    BattleFrameChangeManager::Instance().Finish();
    // There are two levels, so going on from level 1 leads back to level 0.
    manager.ChangeSpeedLevel();
    EXPECT_EQ(manager.CurSpeedLevel(), 0);
    EXPECT_TRUE(PlayToTheEnd());
    EXPECT_EQ(marks.size(), 2u);
    EndBattle();
    // The level changes outside a battle too, but the time scale has to stay at 1 until a battle
    // uses it.
    manager.ChangeSpeedLevel();
    EXPECT_EQ(engine::Time::Scale(), 1) << "the world keeps its own pace";
}

TEST_F(Battles, HaveTheirOwnLensHoweverThePhoneIsTurned) {
    auto& screen = engine::Screen::Get();
    screen.SetResolution(1080, 1920);
    auto& eye = engine::SceneObject::Create("eye");
    eye.SetTag("MainCamera");
    // This is a reference, so each check below reads the lens as it is at that moment.
    auto& lens = eye.Add<engine::Camera>().fieldOfView;
    eye.Add<Framework::CameraRotationAdapter>();
    auto& labels = engine::SceneObject::Create("labels", &eye.GetTransform());
    auto& lensOfLabels = labels.Add<engine::Camera>().fieldOfView;
    labels.Add<Framework::CameraRotationAdapter>();
    // Gives both adapters a step in portrait before the battle camera takes over, so that the
    // later turn is a change for them.
    engine.Step(0.1);
    BattleCameraConfig config;
    config.InitFov = 50;
    BattleCamera camera;
    camera.Init(config);
    screen.SetResolution(1920, 1080);
    camera.Update();
    engine.Step(0.1);
    EXPECT_NEAR(lens, 50, 0.01f);
    camera.Dispose();
    // 35.98 is 2·atan(tan(30°)·1080/1920), which is what a lens of 60 degrees becomes when the
    // screen is turned. Starting from the 50 of the battle would give about 29.4, so the battle's
    // lens must not leak into this.
    engine.Step(0.1);
    EXPECT_NEAR(lens, 35.98f, 0.01f) << "as if it had been turned at home";
    EXPECT_EQ(lensOfLabels, lens) << "labels over the map stay where they belong";
}

TEST_F(Battles, LeaveNothingOnTheScreenWhenTheyAreLeft) {
    using namespace GFXProcessor::GFXAction;
    Round();
    Turn(ANN, {Buffs({Mark(1)})});
    Start();
    auto scale = base::MakeShared<GameConfiguration::BattleUnitScaleKeyFrame>();
    auto hide = base::MakeShared<GameConfiguration::BattleUnitHideKeyFrame>();
    scale->ScaleFactor = 2;
    // The durations of 100 seconds make sure that none of these effects runs out by itself. If one
    // is gone after EndBattle, the cleaning up has ended it.
    scale->DurationTime = hide->DurationTime = 100;
    BattleUnitScaleManager::Instance().Begin(Hero(ANN).Reference(), scale);
    BattleUnitHideManager::Instance().Begin(Hero(BOB).Reference(), hide);
    BattleFrameChangeManager::Instance().Run(0.5f, 100);
    AudioSourceManager::Instance().SetSFXPitch(0.5f);
    EndBattle();
    EXPECT_FALSE(BattleUnitScaleManager::Instance().isBattleUnitScaling());
    EXPECT_FALSE(BattleUnitHideManager::Instance().isBattleUnitHiding());
    EXPECT_FALSE(BattleFrameChangeManager::Instance().IsRunning());
    EXPECT_EQ(AudioSourceManager::Instance().SFXPitch(), 1);
    EXPECT_EQ(engine::Time::Scale(), 1);
}

TEST_F(Battles, TheDeviceRemembersTheSpeed) {
    // The stored level is beyond the table on purpose, as could happen when the table gets
    // shorter. It has to be limited to the last level, 1, whose speed is 2.
    engine::Storage::SetInt("BattleSpeed", 5);
    auto levels = std::exchange(tables.BattleConstConfigRef->BattleSpeedLevel, {});
    // Made while the level table is empty. The same object gives the right level once the table is
    // back, so the limit has to be applied when the level is read and not when the object is made.
    BattleSpeed speed;
    EXPECT_EQ(speed.Speed(), 1) << "without tables";
    tables.BattleConstConfigRef->BattleSpeedLevel = levels;
    EXPECT_EQ(speed.CurSpeedLevel(), 1) << "beyond the two that there are";
    EXPECT_EQ(speed.Speed(), 2);
    speed.SetCurSpeedLevel(0);
    // A new object reads the level 0 that the other one has set, so it must have been written to
    // storage.
    EXPECT_EQ(BattleSpeed().CurSpeedLevel(), 0);
}

TEST_F(Battles, ALoadingThatIsBrokenOffLeavesNothing) {
    Side(1, 0, ANN);
    Side(2, 1, BOB);
    Round();
    Turn(ANN, {Release(ANN, SHOT, BOB, {Damage(BOB, 50)})});
    // A reference to the slot where a received report waits, so both the test and the loading
    // state work on the same one.
    auto& held = NetDataManager::Instance().reportData.reportData;
    BattleLoadingState loading;
    held = report;
    loading.NativeOnTick();
    EXPECT_FALSE(BattleUnitManager::Instance().GetAllBattleUnits().empty());
    // Another report arrives while the first is being loaded. Leaving has to remove the units
    // already built but must not overwrite the newer report.
    auto second = held = base::MakeShared<GBattleReport>();
    loading.NativeOnLeave();
    EXPECT_TRUE(BattleUnitManager::Instance().GetAllBattleUnits().empty());
    EXPECT_EQ(held, second) << "it came in the meantime";

    // This time nothing new arrives, so the report has to be in its slot again after leaving. The
    // full playback below shows that the broken-off loadings have left nothing that disturbs a
    // later battle.
    held = report;
    loading.NativeOnTick();
    loading.NativeOnLeave();
    EXPECT_EQ(held, report) << "it can be loaded again";
    Start();
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_EQ(Hero(BOB).GetCurrentHP(true), 450);
}

// A script may change from BattleLoadingState to BattleState by itself. The loaded battle is kept then, even if the
// script's OnLeave asks for yet another state, which is refused.
TEST_F(Battles, AScriptMayBeginThem) {
    struct : Scripts {
        using Scripts::Start;
    } scripts;
    // The first tick builds the battle and the second changes to BattleState. OnLeave then tries a
    // change that is refused; pcall catches the error, so CSharpOnLeave is still called.
    scripts.Start({{"Game/State/BattleLoadingState.lua", R"(
        local states, isBuilt = Client.GameStateManager.Instance, false
        return {OnTick = function(state)
            if isBuilt then return states:Change(Client.BattleState()) end
            isBuilt = true
            state:CSharpOnTick()
        end, OnLeave = function(state)
            pcall(states.Change, states, Client.GameState('WorldState'))
            state:CSharpOnLeave()
        end})"}});
    Round();
    Turn(ANN, {Release(ANN, SHOT, BOB, {Damage(BOB, 50)})});
    Start();
    EXPECT_TRUE(PlayToTheEnd());
    EXPECT_EQ(Hero(BOB).GetCurrentHP(true), 450);
    // The battle is ended before Lua is shut down, as its states may still call into the scripts.
    EndBattle();
    LuaManager::Instance().Fini();
}

TEST_F(Battles, ACinemaThatIsMissingIsTriedAgain) {
    Add(tables.GFXCastTemplates, 1).PostProcessingCast = "missing";
    auto& cinemas = BattleSkillGFXActionPostProcessingCinemaManager::Instance();
    // The first play fails to load and logs an error, the second finds the cinema known to be
    // missing and forgets that, and the third and fourth repeat this. Four plays therefore log two
    // errors.
    for (int i = 0; i < 4; ++i) {
        cinemas.Play(1, true);
        // Each request has to be settled before the next play, so resources are updated until the
        // manager reports that it is valid.
        Await([&] {
            ResourceAgent::Instance().Update();
            return cinemas.IsValid();
        });
    }
    EXPECT_EQ(log.Count("Ciname's Error"), 2) << "every other time it is known to be missing, and then forgotten";
    cinemas.Clear();
}

TEST_F(Battles, AScreenEffectGoesOnWhileItsSkillHitsOthers) {
    auto& client = Cinema::IClientProxy::Make<Cinema::StageClient>();
    Cinema::CinemaData data;
    // At 10 frames per second, one engine step of 0.1 seconds moves the cinema on by about a
    // frame.
    data.mCommonData.mFPS = 10;
    data.mCommonData.mTimeLen = 100;
    engine::TextAsset file(Cinema::WriteBlock(data));
    auto& cinemas = BattleSkillGFXActionPostProcessingCinemaManager::Instance();
    // Play with false takes the name from PostProcessingHit, while the test above uses true for
    // PostProcessingCast. Answer then delivers the requested file, so the cinema can be found by
    // name.
    auto hit = [&](int cast) {
        cinemas.Play(cast, false);
        client.Answer();
        return Cinema::CinemaManager::Instance().FindCinema("glow" + std::to_string(cast));
    };
    for (int cast : {1, 2}) {
        const std::string name = "glow" + std::to_string(cast);
        Add(tables.GFXCastTemplates, cast).PostProcessingHit = name;
        client.assets["Resources/Cinema/" + name] = &file;
    }
    auto glow = hit(1);
    ASSERT_TRUE(glow && glow->IsPlay());
    for (int i = 0; i < 5; ++i) {
        engine.Step(0.1);
        glow->Update();
    }
    const int frame = glow->Frame();
    EXPECT_GT(frame, 0);
    // A second hit of the same cast must give the same cinema at the same frame. A restart would
    // put the frame back and show as a flicker with each target hit.
    EXPECT_EQ(hit(1), glow);
    EXPECT_TRUE(glow->IsPlay());
    EXPECT_EQ(glow->Frame(), frame);
    EXPECT_TRUE(hit(2)->IsPlay());
    // The replaced cinema stops at its next Update, not at the moment the other one begins.
    glow->Update();
    EXPECT_FALSE(glow->IsPlay()) << "another one takes its place";
    cinemas.Clear();
}

TEST_F(Battles, TheGuideHoldsTheFirstRound) {
    Round();
    Turn(ANN, {Buffs({Mark(1)})});
    // Set before Start, so the hold applies from the first round on. Two seconds of frames then
    // pass without a mark.
    manager.IsPauseGuideBattle = true;
    Start();
    for (int i = 0; i < 40; ++i) Frame();
    EXPECT_TRUE(manager.PauseByGuide && marks.empty());
    manager.IsResumeGuideBattle = true;
    while (marks.empty() && !manager.BattleFinish) Frame();
    // The battle is no longer held here. Resuming once more must neither end it nor play the event
    // again, which is why one mark is expected at the end.
    manager.ResumeGuideBattle();
    EXPECT_FALSE(manager.BattleFinish) << "nothing was held";
    EXPECT_TRUE(PlayToTheEnd());
    EXPECT_EQ(marks.size(), 1u);
}

// The watchdog cuts only the stuck event short, not the pause after it, although that is longer than the timeout.
TEST_F(Battles, AStuckEventIsHurried) {
    // The first skill has a delay that does not run out, so the watchdog has to step in after
    // PATIENCE. PAUSE is longer than PATIENCE, so a watchdog that also watched the pause would
    // bring the second mark too early.
    constexpr float PAUSE = 5, PATIENCE = 3, INTERVAL = 1, NEVER = 1e9f;
    auto& config = *tables.BattleConstConfigRef;
    config.IsOpenBattleDebug = true;
    config.SkipStepTime = PATIENCE;
    config.CastSkillMinTime = PAUSE;
    constexpr auto STUCK = Skill(4);
    AddSkill(STUCK, Constant::SkillType::E_ActiveSkill, Constant::SkillRangeType::Ranged);
    tables.GetBattleSkillTemplate(STUCK)->ActionType = Constant::ModelActionType::Skill;
    for (auto [action, seconds] :
         {std::pair(Constant::ModelActionType::Skill, NEVER), {Constant::ModelActionType::Attack, INTERVAL}}) {
        auto interval = base::MakeShared<GameConfiguration::ModelActionIntervalTime>();
        interval->ActionType = action;
        interval->IntervalTime = seconds;
        tables.GetHeroTemplate(1)->IntervalTimes.push_back(interval);
    }
    Round();
    Turn(ANN, {Release(ANN, STUCK, BOB, {Mark(1)}), Release(ANN, SHOT, BOB, {Mark(2)})});
    Start();
    // Counts from zero at each call, adding 0.05 for each frame, and gives up after 60 seconds so
    // that a battle that is truly stuck fails the test instead of hanging it.
    auto secondsUntil = [&](size_t count) {
        float seconds = 0;
        for (; marks.size() < count && seconds < 60; seconds += 0.05f) Frame();
        return seconds;
    };
    EXPECT_NEAR(secondsUntil(1), PATIENCE, 0.2f);
    // From the first mark on, the pause of 5 seconds and the normal delay of 1 second add up to 6.
    EXPECT_NEAR(secondsUntil(2), PAUSE + INTERVAL, 0.2f);
    EXPECT_EQ(log.Count("卡住了"), 1);
}

TEST_F(Battles, GoOnAfterAnError) {
    auto damage = Damage(BOB, 10);
    damage->targetAfterEffect.push_back(Mark(1));
    Round();
    Turn(ANN, {Release(ANN, SHOT, BOB, {damage}), Buffs({Mark(2)})});
    Start();
    // Throws while no mark has been played, so it strikes on the damage itself. Both the effect
    // that follows this damage and the next event still have to be played.
    ClientEventManager::Handler fail = [&](ClientEventArgs&) {
        if (marks.empty()) throw std::runtime_error("a broken screen");
    };
    ClientEventManager::Instance().SubscribeEvent(ClientEvents::HPChanged, fail);
    EXPECT_TRUE(PlayToTheEnd());
    // The handler refers to local variables, so it has to be unsubscribed before the test returns.
    ClientEventManager::Instance().UnsubscribeEvent(ClientEvents::HPChanged, fail);
    EXPECT_EQ(marks, (std::vector{1, 2}));
    EXPECT_TRUE(log.Has(base::LogLevel::Exception, "a broken screen"));
}

// A listener to the battle's own events may end the battle.
TEST_F(Battles, EndsInTheMiddleOfAnEvent) {
    Round();
    // Two hits in one release: the first ends the battle from within its own event, and the second
    // is still waiting when the units are gone.
    Turn(ANN, {Release(ANN, STAB, BOB, {Damage(BOB, 50), Damage(BOB, 50)})});
    Start();
    ClientEventManager::Handler leave = [&](ClientEventArgs&) {
        manager.Clear();
        BattleUnitManager::Instance().Clear();
        BattlePlayerManager::Instance().Clear();
    };
    ClientEventManager::Instance().SubscribeEvent(ClientEvents::HPChanged, leave);
    for (int i = 0; i < 100; ++i) Frame();
    ClientEventManager::Instance().UnsubscribeEvent(ClientEvents::HPChanged, leave);
    EXPECT_TRUE(BattleUnitManager::Instance().GetAllBattleUnits().empty());
    EXPECT_FALSE(manager.Running);
}

// This listener subscribes before the BattlePlayer objects do, and removes them before the event reaches them.
TEST_F(Battles, ThatHaveEndedTellNobodyOfLosses) {
    Round();
    Turn(ANN, {Release(ANN, STAB, BOB, {Damage(BOB, 50)})});
    ClientEventManager::Handler leave = [&](ClientEventArgs&) {
        manager.Clear();
        BattleUnitManager::Instance().Clear();
        BattlePlayerManager::Instance().Clear();
    };
    ClientEventManager::Instance().SubscribeEvent(ClientEvents::HPChanged, leave);
    Start();
    for (int i = 0; i < 100; ++i) Frame();
    ClientEventManager::Instance().UnsubscribeEvent(ClientEvents::HPChanged, leave);
    EXPECT_FALSE(manager.Running);
    // Without the removal, the hit of 50 would bring this side down to 450. It stays at 500
    // because the objects that pass the loss on are gone before the event reaches them.
    EXPECT_EQ(screens.GetBattlePlayerData(int(PlayerUIPosType::E_Up))->CurHP, 500);
}

}  // namespace Client::Battle
