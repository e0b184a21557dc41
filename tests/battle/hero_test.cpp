// Heroes and the soldiers around them.
#include "battle/gfx/sub_caster.h"
#include "battle/units/army.h"
#include "battle/units/battle_soul.h"
#include "battle/units/debug_helpers.h"
#include "battle/units/hit_effects.h"
#include "config/tables/BattleGethitEffectTemplate.h"
#include "config/tables/BattleSceneConfig.h"
#include "config/tables/GFXActionTemplate.h"
#include "config/tables/GFXCastTemplate.h"
#include "config/tables/SoldierTemplate.h"
#include "config/tables/SoulTemplate.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/scene.h"
#include "tests/battle/battle_test.h"

namespace Client::Battle {

using base::Vector3;
using Unit::Soldier;

// Sets up a battle between two heroes, ANN and BOB, each with twelve soldiers in known places. The
// constructor only fills tables; Begin writes the report and starts the battle. Tests that change
// how heroes or soldiers are built therefore do so before Begin.
class Heroes : public BattleTest {
protected:
    Heroes() {
        auto& kind = Add(tables.SoldierTemplates, 1);
        kind.ModelId = 1;
        // The soldiers borrow the hero's actions, and only as ranged ones. A test below counts on
        // them having no clips for melee.
        kind.RangedActions = tables.GetHeroTemplate(1)->Actions;
        auto& config = *tables.BattleConstConfigRef;
        // With equal limits the random speed is fixed at 1, so clips take the same number of
        // frames in each run.
        config.SoldierRandomPlaySpeedMin = config.SoldierRandomPlaySpeedMax = 1;
        config.SoldierGethitBackTime = 6;
        auto& scene = *tables.BattleSceneConfigRef;
        scene.SoldierPosInfo.clear();
        for (int i = 0; i < 12; ++i) {
            auto place = base::MakeShared<GameConfiguration::SoldierPosInfo>();
            place->Index = Constant::BattleSceneSoldierPosType(i);
            place->X = PlaceOf(i).x;
            place->Z = PlaceOf(i).z;
            place->Scale = 1;
            scene.SoldierPosInfo.push_back(place);
        }
        // Both lists hold the same records, so the soldiers stand in the same places whichever of
        // the two is used.
        scene.SoldierPosInfoLow = scene.SoldierPosInfo;
    }
    // The places of soldiers relative to their hero: three rows of four.
    static Vector3 PlaceOf(int index) {
        // Index 6, for example, is in row 1 and column 2, which gives (3, 0, 2). Both coordinates
        // start at 1, so no soldier stands on the hero's own spot.
        const int row = index / 4;
        return {float(index % 4) + 1, 0, float(row) + 1};
    }
    // The number is what the report says of each hero, not the number of models. There are twelve
    // models, and each stands for a share of the 50.
    void Begin(int soldiers = 50) {
        Side(1, 0, ANN);
        Side(2, 1, BOB);
        // The soldiers are entered in the snapshots that Side has made, so this has to happen
        // after Side and before Start.
        for (auto& side : report->playerSnapshots) {
            side->units[0]->soldierTemplateId = 1;
            side->units[0]->datas[size_t(Constant::HeroAttributeType::SOL_NUM)] = soldiers;
        }
        Start();
    }
    const std::vector<std::shared_ptr<Soldier>>& Soldiers(int64_t hero) { return Hero(hero).BattleArmy()->Soldiers(); }
    // Gives a soldier a clip with which hits throw it back by a distance of 3 in half a second.
    Soldier& Thrown(int64_t hero, size_t which = 0) {
        // A test may call this more than once, as the one with two battles does, but the record
        // may be added only the first time.
        if (!tables.GetBattleGethitEffectTemplate(1))
            Add(tables.BattleGethitEffectTemplates, 1).SoldierGethitTrackActionName = "back";
        Soldier& soldier = *Soldiers(hero)[which];
        auto& thrown = soldier.Model()->QarnGameObject()->GetOrAdd<engine::Animation>();
        for (auto& [name, way] : {std::pair("back", 3.0f), {"zero", 0.0f}}) {
            using Track = engine::AnimationClip::Track;
            // The track moves only the model, along its own z axis, from 0 to the given distance
            // within 0.5 seconds. ClampForever then holds it at the end instead of letting it snap
            // back.
            const Track track{"", Track::Target::Position, {0, 0.5f}, {{0, 0, 0, 0}, {0, 0, way, 0}}};
            thrown.AddClip(
                &engine::Asset::Make<engine::AnimationClip>(std::vector{track}, engine::AnimationWrap::ClampForever),
                name);
        }
        soldier.SetHitAnim(thrown);
        return soldier;
    }
    // Gives one sign for each soldier in the order of the list, so "++++++------" means that the
    // first six live and the last six have fallen.
    std::string Alive(int64_t hero) {
        std::string alive;
        for (auto& soldier : Soldiers(hero)) alive += soldier->IsDead() ? '-' : '+';
        return alive;
    }
};

TEST_F(Heroes, StandAmongTheirSoldiers) {
    Begin();
    for (int64_t id : {ANN, BOB}) {
        // The army of the upper side is mirrored: a soldier with the place (1, 0, 1) stands at the
        // hero's position minus that offset.
        const float side = Hero(id).PlayerUIPosType() == PlayerUIPosType::E_Up ? -1.0f : 1.0f;
        ASSERT_EQ(Soldiers(id).size(), 12u);
        for (size_t i = 0; i < 12; ++i) {
            const auto& soldier = *Soldiers(id)[i];
            // Soldiers fall from the end of the list, so the list must not follow the places. The
            // place of a soldier comes from IndexType, not from its position in the list.
            EXPECT_NE(soldier.IndexType, int(i)) << "losses would fall in the order of the ranks";
            const Vector3 expected = Hero(id).GetPosition() + side * PlaceOf(soldier.IndexType);
            EXPECT_LT(glm::distance(soldier.GetPosition(), expected), 1e-4f);
        }
    }
}

TEST_F(Heroes, LoseSoldiersAndGetThemBack) {
    Begin();
    BattleUnit& hero = Hero(ANN);
    // 25 of 50 is half, so 6 of the 12 models stay.
    hero.SetAliveSoldierCount(25);
    EXPECT_EQ(Alive(ANN), "++++++------");
    EXPECT_TRUE(Soldiers(ANN).back()->Active()) << "it is seen to fall";
    for (int i = 0; i < 45; ++i) Frame();
    EXPECT_FALSE(Soldiers(ANN).back()->Active());
    // One of 50 would be 0.24 of a model. The share is rounded up, so a hero with at least one
    // soldier is still seen with one.
    hero.SetAliveSoldierCount(1);
    EXPECT_EQ(Alive(ANN), "+-----------");
    hero.SetAliveSoldierCount(50);
    EXPECT_EQ(Alive(ANN), "++++++++++++");
    EXPECT_TRUE(Soldiers(ANN).back()->Active());
}

TEST_F(Heroes, StayDownWithTheirSoldiers) {
    Begin();
    BattleUnit& hero = Hero(ANN);
    hero.HandleDieEvent();
    EXPECT_EQ(screens.GetBattlePlayerData(0)->AliveSoldierCount, 0);
    Report::HealEffect heal;
    // For a living hero, 30 of 50 soldiers would bring back 8 of the 12 models, as 7.2 is rounded
    // up. For a dead one, nobody may get up.
    heal.soldiersChange = 30;
    hero.HandleHealEffect(heal);
    EXPECT_EQ(Alive(ANN), "------------");
    for (int i = 0; i < 30; ++i) Frame();  // until the death clip is over
    // A blow would normally make the hero flinch, and the end of a stun would put him back to
    // standing. Either clip would lift a dead hero off the ground.
    hero.HandleDamageEffect({}, {});
    hero.HandleStates(Constant::SkillStateEffectType::E_Stun, true);
    hero.HandleStates(Constant::SkillStateEffectType::E_Stun, false);
    for (auto action : {Constant::ModelActionType::Idle, Constant::ModelActionType::Hit})
        EXPECT_FALSE(hero.CheckAnimationPlaying(action));
}

TEST_F(Heroes, StandWhenTheyDieWithoutAClipForIt) {
    using enum Constant::ModelActionType;
    auto& actions = tables.GetHeroTemplate(1)->Actions;
    // The next line removes whatever comes last, so this makes sure that it is the death clip.
    ASSERT_EQ(actions.back()->ActionType, Die);
    actions.pop_back();
    Begin();
    BattleUnit& hero = Hero(ANN);
    // The hero runs first, so the idle clip at the end must have been started by his death and
    // can't be left over from before.
    hero.PlayAnimation(Run);
    hero.HandleDieEvent();
    EXPECT_TRUE(hero.CheckAnimationPlaying(Idle));
}

TEST_F(Heroes, TakeWhatTheReportSays) {
    constexpr auto STUN = Constant::SkillStateEffectType::E_Stun;
    Begin();
    BattleUnit& hero = Hero(ANN);
    hero.ScreenData().AliveSoldierCount = 7;  // scripts may change what the screen shows, but not the hero's own number
    Report::DamageData blow;
    // Hit points are reported in hundredths, so this takes 100 points: the hero goes from 500 to
    // 400.
    blow.hpChange = 100'00;
    blow.soldiersChange = 10;
    // The values of a blow are subtracted and those of a cure are added. So -4 here makes 4
    // wounded, and -3 in the cure leaves 4 - 3 = 1; the soldiers go from 50 to 40 and then to 43.
    blow.soldiersWoundChange = -4;
    Report::HealEffect heal;
    heal.hpChange = 50'00;
    heal.soldiersChange = 3;
    heal.soldiersWoundChange = -3;
    struct Case {
        const char* what;
        std::function<void()> happen;
        int hp, soldiers, wounded;
        bool isStun;
    };
    // The cases build on each other, so their order matters: each expects what the earlier ones
    // left behind. The stuns are counted, not just switched: after two begin and one ends, the
    // hero is still stunned, and only the second end frees him.
    for (auto& [what, happen, hp, soldiers, wounded, isStun] :
         {Case{"a blow", [&] { hero.HandleDamageEffect(blow, {}); }, 400, 40, 4, false},
          Case{"a stun", [&] { hero.HandleStates(STUN, true); }, 400, 40, 4, true},
          Case{"another one", [&] { hero.HandleStates(STUN, true); }, 400, 40, 4, true},
          Case{"the first one ends", [&] { hero.HandleStates(STUN, false); }, 400, 40, 4, true},
          Case{"a cure", [&] { hero.HandleHealEffect(heal); }, 450, 43, 1, true},
          Case{"the other one ends", [&] { hero.HandleStates(STUN, false); }, 450, 43, 1, false}}) {
        happen();
        EXPECT_EQ(hero.GetCurrentHP(true), hp) << what;
        EXPECT_EQ(hero.AliveSoldierCount(), soldiers) << what;
        EXPECT_EQ(hero.MinorInjurySoldierCount(), wounded) << what;
        EXPECT_EQ(hero.IsStun(), isStun) << what;
    }
}

TEST_F(Heroes, ShowTheBuffsThatArentHidden) {
    struct Case {
        int id;
        bool hasIcon, alsoBefore;
    };
    Report::AddBuffEffect effect;
    Round();
    Turn(ANN, {Buffs({Mark(1)})});
    Begin();
    auto& buffs = Hero(ANN).GetBuffProcessor();
    // Buff 1 has both flags, buff 2 only the icon, and buff 3 only the flag for the time before
    // the first round. Buff 3 is missing from both lists, so that flag alone doesn't show an icon.
    for (auto [id, hasIcon, alsoBefore] : {Case{1, true, true}, {2, true, false}, {3, false, true}}) {
        auto& buff = Add(tables.BattleBuffTemplates, id);
        buff.IsShowIcon = hasIcon;
        buff.ShowIconInZeroRound = alsoBefore;
        effect.buffId = id;
        effect.buffUid = id;
        buffs.SyncBeginBuff(effect);
    }
    EXPECT_THAT(Hero(ANN).ScreenData().BuffList, testing::ElementsAre(1)) << "before the first round";
    // This frame takes the battle into its first round, from where ShowIconInZeroRound no longer
    // matters.
    Frame();
    for (int id : {1, 2, 3}) {
        effect.buffId = id;
        effect.buffUid = id;
        buffs.AddBuff(effect);
    }
    // Buff 1 was given twice under the same uid, but it is listed once.
    EXPECT_THAT(Hero(ANN).ScreenData().BuffList, testing::ElementsAre(1, 2));
}

TEST_F(Heroes, FlinchWithoutARecordOfTheSkill) {
    // The group has a record, but its skill 999 has none. The hero must flinch although the search
    // for the skill leads nowhere.
    Add(tables.SkillGroupTemplates, 9).SkillIds = {999};
    Begin();
    Report::DamageData hit;
    hit.damageFromSkillGroupId = 9;
    for (int i = 0; i < 60; ++i) Frame();
    Hero(BOB).HandleDamageEffect(hit, {});
    EXPECT_TRUE(Hero(BOB).CheckAnimationPlaying(Constant::ModelActionType::Hit));
}

TEST_F(Heroes, HaveSoldiersWhoStandStillAgain) {
    using enum Constant::ModelActionType;
    Begin();
    Soldier& soldier = *Soldiers(ANN)[0];
    soldier.DoAttack(nullptr);
    // He starts to move after the attack has begun, so the running clip must not push the attack
    // clip aside.
    soldier.IsMoving = true;
    Frame();
    EXPECT_TRUE(soldier.CheckAnimationPlaying(Attack)) << "also while he runs";
    soldier.IsMoving = false;
    // Enough frames for the attack clip to end. With neither an attack nor a movement left, he
    // goes back to standing.
    for (int i = 0; i < 60; ++i) Frame();
    EXPECT_TRUE(soldier.CheckAnimationPlaying(Idle));
}

TEST_F(Heroes, HaveSoldiersWhoDontShootForAnOldOrderWhenTheyAreBack) {
    tables.BattleConstConfigRef->ShowArmyGFX = true;
    Begin();
    BattleUnit& hero = Hero(ANN);
    hero.BattleArmyGFXTarget = Hero(BOB).Reference();
    hero.SetAliveSoldierCount(25);
    hero.SoldierNeedAttack(0);
    auto shots = [&] {
        for (int i = 0; i < 5; ++i) Frame();
        // There is no action with the id 0, so each shot leaves this line in the log, and counting
        // the lines counts the shots. The count goes on from the earlier one and isn't reset.
        return log.Count("GFXActionID 0 is invalid");
    };
    // Half of the soldiers have fallen, so 6 of 12 shoot.
    EXPECT_EQ(shots(), 6);
    hero.SetAliveSoldierCount(50);
    // The number is still 6 after the others are back: the order reached them while they were
    // dead, and they must not carry it out late.
    EXPECT_EQ(shots(), 6);
}

TEST_F(Heroes, ComeWithoutSoldiers) {
    Begin(0);
    // The army still has its twelve soldiers, but they begin dead and hidden. They aren't seen to
    // fall as they would be in a running battle.
    EXPECT_EQ(Alive(ANN), "------------");
    EXPECT_FALSE(Soldiers(ANN)[0]->Active());
}

TEST_F(Heroes, LeaveTheFallenWhereTheyFell) {
    Begin();
    BattleUnit& hero = Hero(ANN);
    hero.SetAliveSoldierCount(25);
    // With 25 of 50 left, the first six in the list live, so number 0 moves with the hero and
    // number 11 stays on the ground.
    Soldier &alive = *Soldiers(ANN)[0], &fallen = *Soldiers(ANN)[11];
    const Vector3 way(0, 0, 8), stood = alive.GetPosition(), fell = fallen.GetPosition();
    // While this flag is set, the living soldiers go along when the hero's position changes.
    hero.SetArmyMoveAndRotateFlag(true);
    hero.SetBattlePosition(hero.GetPosition() + way);
    Frame();
    hero.SetArmyMoveAndRotateFlag(false);
    EXPECT_LT(glm::distance(alive.GetPosition(), stood + way), 1e-4f);
    // Compared exactly, because nothing may touch the fallen soldier. The living one is moved by
    // calculation, so it gets a tolerance.
    EXPECT_EQ(fallen.GetPosition(), fell);
    hero.SetAliveSoldierCount(50);
    EXPECT_LT(glm::distance(fallen.GetPosition(), fell + way), 1e-4f) << "he stands in his rank again";
}

TEST_F(Heroes, SoldiersRunBackToWhereAHitThrewThemFrom) {
    Begin();
    Soldier& soldier = Thrown(BOB);
    const Vector3 home = soldier.GetPosition();
    auto isAway = [&] { return glm::distance(soldier.GetPosition(), home); };
    soldier.OnHit(1);
    // After these 9 frames the clip still runs. It moves the model away from the soldier, while
    // the soldier's own position stays the same.
    for (int i = 0; i < 9; ++i) Frame();
    EXPECT_EQ(isAway(), 0) << "only its model";
    // The clip ends within these 3 frames. Its offset of 3 then passes from the model to the
    // soldier, who starts to run back from there, which is why he is between 2 and 3 away and his
    // model is at 0 again.
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_NEAR(isAway(), 2.5f, 0.5f);
    EXPECT_EQ(soldier.Model()->GetPosition(Framework::Space::Self).z, 0);
    EXPECT_TRUE(soldier.CheckAnimationPlaying(Constant::ModelActionType::Run));
    for (int i = 0; i < 12; ++i) Frame();
    EXPECT_LT(isAway(), 1e-4f);
    EXPECT_TRUE(soldier.CheckAnimationPlaying(Constant::ModelActionType::Idle));
}

TEST_F(Heroes, HaveSoldiersWhoGoOnFromWhereAHitThrewThem) {
    Begin();
    Soldier& soldier = Thrown(BOB);
    // The clip moves the model in the soldier's own space, so a scale of 2 turns the distance of 3
    // into 6. An offset passed on without the scale would show as a jump.
    soldier.SetScale(Vector3(2), Framework::Space::Self);
    const Vector3 home = soldier.GetPosition();
    // Follows the model and not the soldier, because that is what players see. The offset may pass
    // from one to the other, but the model must not jump when it does.
    auto place = [&] { return soldier.Model()->GetPosition(); };
    float farthest = 0;
    Vector3 last = place();
    for (int i = 0; i < 60; ++i, last = place()) {
        if (i == 0 || i == 5 || i == 18) soldier.OnHit(1);  // also while the soldier flies, and while it runs back
        Frame();
        // A throw covers 6 units in half a second, which stays below 1 in each frame. Losing the
        // offset, or counting it twice, would move the model much farther at once.
        EXPECT_LT(glm::distance(place(), last), 1) << "in frame " << i;
        farthest = std::max(farthest, glm::distance(place(), home));
    }
    // Shows that the soldier was really thrown. Without this, one that stood still would pass the
    // check in the loop.
    EXPECT_GT(farthest, 5);
    for (int i = 0; i < 40; ++i) Frame();
    EXPECT_LT(glm::distance(place(), home), 1e-4f);
}

TEST_F(Heroes, HaveSoldiersWhoLieStillWhenAHitKillsThem) {
    for (int alive : {3, 12}) {  // frames after the hit: the soldier still flies, or runs back
        Begin();
        // The last soldier of the list is among the first to fall, so the loss of half the army
        // below is sure to kill this one.
        Soldier& soldier = Thrown(BOB, Soldiers(BOB).size() - 1);
        soldier.OnHit(1);
        for (int i = 0; i < alive; ++i) Frame();
        Hero(BOB).SetAliveSoldierCount(25);
        // Taken right after the death. A soldier who still ran home would turn around in the
        // frames that follow.
        const auto turned = soldier.GetRotation();
        // The first ten frames let the fall settle, and only then is the place noted. The next ten
        // must not change it.
        for (int i = 0; i < 10; ++i) Frame();
        const Vector3 lies = soldier.Model()->GetPosition();
        for (int i = 0; i < 10; ++i) Frame();
        EXPECT_EQ(soldier.Model()->GetPosition(), lies);
        EXPECT_EQ(soldier.GetRotation(), turned);
        EndBattle();
        // Begin enters both sides again, so the snapshots of the first battle have to go before
        // the second.
        report->playerSnapshots.clear();
    }
}

// Objects of the scene react once to each effect, in the order of StartTime. A destroyed object stays destroyed.
TEST_F(Heroes, ShakeTheSceneWhenTheyAreHit) {
    auto& reaction = Add(tables.BattleGethitEffectTemplates, 2);
    // The times of the single effects count from here: the first shake comes at 0.3 seconds, the
    // destruction at 0.3 + 0.5 = 0.8 and the last shake at 1.3.
    reaction.StartTime = 0.3f;
    // The effects are deliberately not in order of time. The shake at the latest time comes after
    // the destruction and must not have any effect.
    for (auto [startTime, clip] : {std::pair(1.0f, "shake"), {0.5f, "destroy_01"}, {0.0f, "shake"}}) {
        auto effect = base::MakeShared<GameConfiguration::BattleSceneInteractiveEffectData>();
        effect->StartTime = startTime;
        // Matches "defender_big_tower" although the case differs and the name of the side comes
        // first. The tent has another name, and the tower of the attacker is on the wrong side.
        effect->GameObjectNamePrefix = "Big";
        effect->InteractiveType = Constant::BattleSceneInteractiveType::Our_Side;
        effect->OurSide_ActionName = clip;
        reaction.BattleSceneInteractiveEffects.push_back(effect);
    }
    std::map<std::string, engine::Animation*> things;
    for (std::string name : {"attacker_big_tower", "defender_big_tower", "defender_small_tent"}) {
        auto* thing = things[name] = &engine::SceneObject::Create(name).Add<engine::Animation>();
        // The clips have no tracks, as only their names matter. They loop, so each counts as
        // playing until another one takes its place.
        for (const char* clip : {"shake", "destroy_01"})
            thing->AddClip(&engine::Asset::Make<engine::AnimationClip>(std::vector<engine::AnimationClip::Track>(),
                                                                       engine::AnimationWrap::Loop),
                           clip);
    }
    BattleSceneInteractiveEffectManager::Instance().SetInteractiveAnimations(
        {things["attacker_big_tower"], things["defender_big_tower"], things["defender_small_tent"]});

    BattleGethitEffect hit(2, nullptr, nullptr, false);
    EXPECT_FALSE(hit.CanDestroy()) << "it is still to come";
    hit.Play();
    std::string seen;
    // 25 steps of 0.1 seconds reach 2.5 seconds, well past the last effect at 1.3. Each step adds
    // one sign: 'x' for destroyed, '~' for shaking and '.' for neither.
    for (int i = 0; i < 25; ++i) {
        hit.Tick(0.1f);
        auto& tower = *things["defender_big_tower"];
        seen += tower.IsPlaying("destroy_01") ? 'x' : tower.IsPlaying("shake") ? '~' : '.';
    }
    // The shaking takes 5 steps, from 0.3 to 0.8 seconds. A sixth is allowed, as a sum of many
    // 0.1f may fall just short of 0.8.
    EXPECT_THAT(seen, testing::MatchesRegex("..~~~~~~?x+")) << "from 0.3 s, and from 0.8 s";
    EXPECT_TRUE(hit.CanDestroy());
    for (const char* other : {"attacker_big_tower", "defender_small_tent"})
        EXPECT_FALSE(things[other]->IsPlaying("shake")) << other;
}

// The effect of a heavy blow normally plays on a soldier, but dead soldiers are hidden.
TEST_F(Heroes, TakeAHeavyBlowThemselvesWhenTheirSoldiersHaveFallen) {
    // The blow finds its effect through a chain of ids: the reaction names action 1, the action
    // names cast 1, and the HitEffect of the cast holds the sparks.
    Add(tables.GFXActionTemplates, 1).GFXCastIds = {1};
    auto& sparks = Add(tables.GFXCastTemplates, 1).HitEffect;
    sparks = base::MakeShared<GameConfiguration::GFXEffectData>();
    sparks->GFXPath = "sparks";
    Write("sparks.template.json", R"({"components": [{"type": "ParticleSystem"}]})");
    Add(tables.BattleGethitEffectTemplates, 1).GFXActionId = 1;
    Begin();
    Hero(BOB).SetAliveSoldierCount(0);
    // Gives the soldiers time to finish falling and be hidden. Before that, an effect on one of
    // them could still be seen.
    for (int i = 0; i < 45; ++i) Frame();
    Report::DamageData blow;
    blow.gethitEffectId = 1;
    Hero(BOB).HandleDamageEffect(blow, {});
    // The cast waits for an update of this manager before it hits, and the test makes that call
    // itself.
    GFXProcessor::GFXCaster::GFXSubCasterManager::Instance().Update();
    Await([] {
        ResourceAgent::Instance().Update();
        auto* effect = engine::Scene::FindFirst<engine::ParticleSystem>();
        // It isn't enough that the effect exists: on a hidden soldier it would exist too, but
        // would be inactive because of its parent.
        return effect && effect->GetObject().IsActiveInTree();
    });
}

TEST_F(Heroes, HaveSoldiersWhoseClipsGoWithTheirWeapons) {
    Begin();
    Soldier& soldier = *Soldiers(ANN)[0];
    EXPECT_GT(soldier.GetAnimationLength(Constant::ModelActionType::Attack), 0);
    soldier.SetIsMelee(true);
    // A missing clip counts as a length of 0 and not as an error. The soldier only has the ranged
    // actions from the constructor.
    EXPECT_EQ(soldier.GetAnimationLength(Constant::ModelActionType::Attack), 0) << "they have none for close combat";
}

TEST_F(Heroes, HaveSoldiersWhoTakeTheirTimeBetweenAttacks) {
    auto& kind = *tables.GetSoldierTemplate(1);
    // With equal limits the random pause is always 0.5 seconds, so the sums below can be checked
    // exactly.
    kind.MeleeAttackLagFloor = kind.MeleeAttackLagCeiling = 0.5f;
    kind.MeleeAfterAttackLag = 0.25f;
    Begin();
    Soldier& soldier = *Soldiers(ANN)[0];
    soldier.ResetAttackRound();
    EXPECT_EQ(soldier.attackLazy.Total(), 0.5f);
    // A round is the clip, the pause before it and the pause after it: the length of the clip +
    // 0.5 + 0.25.
    EXPECT_FLOAT_EQ(soldier.attackRound.Total(), soldier.GetAnimationLength(Constant::ModelActionType::Attack) + 0.75f);
}

TEST_F(Heroes, ShowTheirSoul) {
    Add(tables.SoulTemplates, 1).ModelID = 1;
    auto& config = *tables.BattleConstConfigRef;
    config.BattleSoulPos = base::MakeShared<GameConfiguration::CVector3>();
    config.BattleSoulPos->Y = 3;
    config.BattleSoulScale = 0.5f;
    Begin();
    BattleUnit& hero = Hero(ANN);
    // Only soul 1 has a record. Asking for another one has to leave the hero without a soul, and
    // must not keep him from getting one afterwards.
    hero.LoadBattleSoul(2, nullptr);
    EXPECT_FALSE(hero.BattleSoul()) << "there is none";
    hero.LoadBattleSoul(1, nullptr);
    auto soul = hero.BattleSoul();
    ASSERT_TRUE(soul);
    Await([&] {
        ResourceAgent::Instance().Update();
        return soul->Model() != nullptr;
    });
    EXPECT_EQ(soul->GetPosition(), Vector3(0, 3, 0));
    EXPECT_EQ(soul->GetScale(Framework::Space::Self), Vector3(0.5f));
    // The soul goes together with its hero, without a call of its own.
    hero.Destroy();
    EXPECT_TRUE(soul->IsDestroyed());
}

TEST_F(Heroes, ShowABuffThatHurtsEachTime) {
    constexpr int POISON = 1;
    // The action consists of nothing but a change of speed that lasts a second, so the manager of
    // these changes tells whether the action was played.
    auto slow = base::MakeShared<GameConfiguration::FrameChangeKeyFrame>();
    slow->DurationTime = 1;
    Add(tables.GFXActionTemplates, 1).FrameChangeKeyFrames = {slow};
    Add(tables.BattleBuffTemplates, POISON).ActiveBuffGFXActionId = 1;
    Add(tables.BattleSkillEffectTemplates, 0);
    Begin();
    auto& buffs = Hero(ANN).GetBuffProcessor();
    Report::AddBuffEffect given;
    given.buffId = POISON;
    buffs.AddBuff(given);
    for (int round : {1, 2}) {
        buffs.HandleClientEffectReportByBuff(Report::DamageEffect(), POISON);
        EXPECT_TRUE(BattleFrameChangeManager::Instance().IsRunning()) << "in round " << round;
        // Ends the change by hand. Otherwise the one from round 1 would still run in round 2 and
        // hide that nothing new was started.
        BattleFrameChangeManager::Instance().Finish();
    }
}

// Buffs with the same effect action show it only once, until the last of these buffs ends.
TEST_F(Heroes, ShowABuffsEffectsAsLongAsOneOfThemLasts) {
    constexpr int AURA = 1;
    Write("aura.template.json", R"({"components": [{"type": "ParticleSystem"}]})");
    // Each time it is played, the action makes two effects, one for each cast. They have an
    // EffectiveTime of -1 and don't end by themselves, so only a stop can remove them.
    Add(tables.GFXActionTemplates, AURA).GFXCastIds = {1, 2};
    for (int id : {1, 2}) {
        auto& effect = Add(tables.GFXCastTemplates, id).HitEffect;
        effect = base::MakeShared<GameConfiguration::GFXEffectData>();
        effect->GFXPath = "aura";
        effect->EffectiveTime = -1;
    }
    Begin();
    auto& buffs = Hero(ANN).GetBuffGFX();
    auto effects = [&] { return Hero(ANN).QarnGameObject()->GetAllBelow<engine::ParticleSystem>(false).size(); };
    auto hit = [] { GFXProcessor::GFXCaster::GFXSubCasterManager::Instance().Update(); };
    auto load = [&] {
        Await([&] {
            ResourceAgent::Instance().Update();
            return effects() > 0;
        });
    };
    EXPECT_TRUE(buffs.PlayBuffGFXAction(AURA, false));
    hit();
    buffs.StopBuffGFXAction(AURA);  // before its effects are loaded
    // Returns true because the first one was stopped, so the action starts anew. The next call
    // returns false: the action is already shown, and the call only adds another user.
    EXPECT_TRUE(buffs.PlayBuffGFXAction(AURA, false));
    EXPECT_FALSE(buffs.PlayBuffGFXAction(AURA, false));
    hit();
    load();
    EXPECT_EQ(effects(), 2u) << "those that came too late have gone";
    // Two buffs use the action now, so the first stop changes nothing and the second one removes
    // the effects.
    buffs.StopBuffGFXAction(AURA);
    EXPECT_EQ(effects(), 2u);
    buffs.StopBuffGFXAction(AURA);
    // A step without time lets the engine remove what was destroyed, so that the count is right.
    engine.Step(0);
    EXPECT_EQ(effects(), 0u);

    buffs.PlayBuffGFXAction(AURA, false);
    buffs.StopBuffGFXAction(AURA);  // before the hit
    // The cast would only hit now, but its buff has already ended, so it must not make effects
    // that nobody would stop.
    hit();
    engine.Step(0);
    EXPECT_EQ(effects(), 0u);
}

// When a buff ends, its finite effects play on, except for HitEffect, which always ends with the buff.
TEST_F(Heroes, ShowTheFiniteEffectsOfABuffToTheirEnd) {
    Write("light.template.json", R"({"components": [{"type": "ParticleSystem"}]})");
    Add(tables.GFXActionTemplates, 1).GFXCastIds = {1, 2};
    auto &finite = Add(tables.GFXCastTemplates, 1), &endless = Add(tables.GFXCastTemplates, 2);
    // Three effects last 3 seconds and one is endless. Two of the four are a HitEffect, one of
    // each kind, to show that these go with the buff however long they last.
    for (auto [effect, seconds] : {std::pair(&finite.CastEffect, 3.0f),
                                   {&finite.HitAttachEffect, 3.0f},
                                   {&finite.HitEffect, 3.0f},
                                   {&endless.HitEffect, -1.0f}}) {
        *effect = base::MakeShared<GameConfiguration::GFXEffectData>();
        (*effect)->GFXPath = "light";
        (*effect)->EffectiveTime = seconds;
    }
    Begin();
    // Counts in the whole scene and not just below the hero, because not each of these effects has
    // to be attached to him.
    auto lights = [] { return engine::Scene::FindAll<engine::ParticleSystem>().size(); };
    Hero(ANN).GetBuffGFX().PlayBuffGFXAction(1, false);
    GFXProcessor::GFXCaster::GFXSubCasterManager::Instance().Update();
    Await([&] {
        ResourceAgent::Instance().Update();
        // Waits for all four, so that the stop finds each of them loaded and the 2 left over
        // aren't just latecomers.
        return lights() == 4;
    });
    Hero(ANN).GetBuffGFX().StopBuffGFXAction(1);
    engine.Step(0);
    // The CastEffect and the HitAttachEffect are left, as 3 seconds haven't passed. Both kinds of
    // HitEffect have gone.
    EXPECT_EQ(lights(), 2u);
}

TEST_F(Heroes, ShowDevelopersHowTheyAre) {
    Begin();
    Soldier& soldier = *Soldiers(ANN)[0];
    soldier.IsMoving = true;
    auto& helper = soldier.QarnGameObject()->Add<Unit::SoldierDebugHelper>();
    helper.ResetHelper(soldier);
    EXPECT_EQ(std::pair(helper.IndexType, helper.IsMoving), std::pair(soldier.IndexType, true));

    auto& eye = engine::SceneObject::Create("Eye").Add<engine::Camera>().GetTransform();
    eye.GetObject().SetTag("MainCamera");
    // The eye is between the heroes, at 0.4 of the way from ANN to BOB, and looks at ANN. BOB is
    // therefore behind it.
    eye.SetPosition(glm::mix(Hero(ANN).GetPosition(), Hero(BOB).GetPosition(), 0.4f) + base::UP);
    eye.LookAt(Hero(ANN).GetPosition());
    engine::SceneObject::Create("Labels").Add<Unit::UnitLabels>();
    engine.Step(0);
    // The labels are drawn last, in one mesh, so its bounds enclose every label. A label for BOB
    // would make them larger than the 200 by 40 pixels around x = 640 that are expected for ANN.
    const base::Bounds labels = std::get<engine::DrawCommand>(engine::Graphics::LastFrame().back()).mesh->Bounds();
    EXPECT_LT(glm::distance(labels.Min(), Vector3(540, 360, 0)), 1) << "below him, in the middle of the screen";
    EXPECT_LT(glm::distance(labels.Max(), Vector3(740, 400, 0)), 1) << "and none for who is behind the camera";
}

}  // namespace Client::Battle
