// A hero on the battle scene, with the soldiers around it.
#pragma once

#include "battle/skills/buff_gfx.h"
#include "battle/skills/buffs.h"
#include "battle/skills/skill.h"
#include "battle/units/highlight.h"
#include "config/tables/HeroTemplate.h"
#include "core/battle_info.h"
#include "framework/attribute_variable.h"
#include "scene/battle_scene.h"
#include "ui/widget_kinds.h"

namespace Client::Battle {

enum class CampType { E_Null = -1, E_Attacker, E_Defender };

}

namespace Client::Battle::Unit {

class Army;
class BattleSoul;
class Soldier;
using BattleSoulRef = std::shared_ptr<BattleSoul>;

class BattleUnit : public Unit {
public:
    using UnitSnapshot = Report::UnitSnapshot;

    BattleUnit();
    ~BattleUnit() override;

    // Set-up. What isn't configured is logged and ends it there.
    void SetBattleHeroInfo(int64_t ownerPlayerID, CampType camp, PlayerUIPosType side, int hp,
                           const base::Shared<UnitSnapshot>& snapshot, const Framework::ResourceGroupRef& group);
    void SetBattleHeroInfoForGFXView(const std::string& cardName, int heroId,
                                     const Framework::ResourceGroupRef& group);  // only its model
    void InitBattlePos();                                                        // to where it walks in from
    void StartBeginMove(float beginMoveTime);
    void BeginMove(float deltaTime);
    void FinishBeginMove();
    void Tick(float deltaTime) override;
    void Destroy() override;

    std::shared_ptr<BattleUnit> Reference() { return std::static_pointer_cast<BattleUnit>(shared_from_this()); }

    // Who it is.
    int64_t OwnerPlayerID = 0;
    const std::string& HeroName() const { return screen_->Name; }
    const std::string& Icon() const { return screen_->Icon; }
    CampType Camp() const { return camp_; }
    Client::PlayerUIPosType PlayerUIPosType() const { return side_; }
    int Level() const { return level_; }
    bool IsMeleeUnit() const { return range_ == 1; }
    void SetRange(int range) { range_ = range; }
    int Pos = 0;  // on the scene: 0 to 5 below, 6 to 11 above, the front row first
    bool IsFront() const { return Pos < 12 && Pos % 6 < 3; }
    void SetUIPos(int uiPos) { screen_->UIPos = uiPos; }
    struct BattlePose {
        Vector3 position{0, 0, 0};
        float eulerY = 0;
    };
    const BattlePose& OriginPose() const { return originPose_; }  // in its place
    Vector3 GetOriginDirection() const;
    void ResetRotation() { SetEulerAngle(originPose_.eulerY); }
    LogicData::BattleUnitFightBoradLogicData& ScreenData() { return *screen_; }
    LogicData::ActionBattleUnitLogicData ActionBarEntry() const;

    // How it is.
    bool IsDead() const { return isDead_; }
    bool IsStun() const;
    float GetCurrentHP(bool absolute) const;  // or the share that is left
    float GetHPMax() const { return hp_.Max(); }
    void SetHP(int hp, bool fireEvent);
    int AliveSoldierCount() const { return aliveSoldierCount_; }
    void SetAliveSoldierCount(int count);
    int MinorInjurySoldierCount() const { return minorInjurySoldierCount_; }
    void SetMinorInjurySoldierCount(int count) { screen_->MinorInjurySoldierCount = minorInjurySoldierCount_ = count; }
    int SP() const { return sp_; }  // of its shield
    int CurCD() const { return curCD_; }
    int TotalCD() const { return totalCD_; }
    void InitBeginCD();  // counts to the first use of the first active skill
    void AddBattleUnitCurCD() { SyncBattleUnitCD(std::min(CurCD() + 1, TotalCD()), TotalCD()); }
    void SyncBattleUnitCD(int curCD, int totalCD);
    void RefreshBattleUnitCDData();  // on the screen

    // Clips. Some wait for others to end.
    void PlayAnimation(ActionType actionType) override;
    void PlayAnimationEnd() override;
    void SetAnimationSpeed(float speed) override;
    void TryPlayIdle();
    float CrossFadeTime(ActionType actionType) const;

    // Its army.
    Army* BattleArmy() const { return battleArmy_.get(); }
    std::weak_ptr<BattleUnit> BattleArmyGFXTarget;  // whom the soldiers attack
    bool DoesArmyFollow() const { return doesArmyFollow_; }
    void SetArmyMoveAndRotateFlag(bool follows);
    void SoldierNeedAttack(float seconds);
    float GetSoldierAttackStartTime(ActionType type) const;
    float GetActionIntervalTime(ActionType type, int index) const;

    // What the report's effects do to it (battle_unit_effects.cpp).
    void HandleDamageEffect(const Report::DamageData& data, const Report::DamageEffect& effect);
    void HandleHealEffect(const Report::HealEffect& effect);
    void HandleVampireEffect(const Report::VampireEffect& effect);
    void HandleHealFail();
    void HandleShieldEffect(int sp) { sp_ = sp; }
    void HandleStates(Constant::SkillStateEffectType type, bool add);
    void HandleDieEvent();
    void TryToShowBuffNameByActive(const Report::BaseEffect& effect);
    void TryPlayBattleSoulEffectShow(const Report::BaseEffect& effect);
    void PlaySingleGFXAction(const Report::BaseEffect& effect);
    void ShowNumber(Constant::DamageNumType type, int num, int typeID, int index, const std::string& typeDesc);

    // The soul that it carries, which stands beside it once it is loaded.
    int BattleSoulID() const { return battleSoulID_; }  // 0 without one
    const BattleSoulRef& BattleSoul() const { return battleSoul_; }
    void LoadBattleSoul(int soulID, const Framework::ResourceGroupRef& group);
    void DestoryBattleSoul();

    // Its skills and buffs.
    SkillProcessor& GetSkillPorcessor() { return skillProcessor_; }
    BuffProcessor& GetBuffProcessor() { return buffProcessor_; }
    std::weak_ptr<BattleUnit> MeleeSkillTarget;  // whom it runs to, or stands before; none at home

    // Effect actions (battle_unit_gfx.cpp).
    BuffGFX& GetBuffGFX() { return buffGFX_; }
    Highlight& GetHighlight() { return highlight_; }
    void SetBattleUnitHiding(bool hidden);
    void FrameChange(float timeScale, float lastTime) override;
    void SetBlackScreenLayer(int layer, bool alsoChangeArmyLayer) override;
    void ResetBlackScreenLayer() override;
    void HideBattleUnit(bool alsoHideSoldiers) override;
    void ShowBattleUnit() override;

    // The board above its head.
    void ShowFightBoradUI();
    void RefreshFightBoradUI();
    void ReleaseFightBoradUI();

private:
    void OnModelLoad() override;
    void SetActionMap() override;
    void MakeParent();
    bool LoadHeroModel(int heroId, const Framework::ResourceGroupRef& group);  // whether it is configured
    void LoadArmy(int soldierId, const Framework::ResourceGroupRef& group);
    void StandIn(const BattlePose& pose);
    void UpdateDie(float deltaTime);
    void UpdateArmyAttack(float deltaTime);

    Constant::DamageNumType DamageTypeOf(const Report::DamageData& data, int shownHP, bool isShownByBuff) const;
    void Gain(double hp, double soldiers, double wounded);
    void OnHit(int gethitEffectId);

    void InitFightBoradUI();
    void PlaceFightBoradUI();

    // Who it is.
    base::Shared<GameConfiguration::HeroTemplate> heroTemplate_;
    CampType camp_ = CampType::E_Null;
    Client::PlayerUIPosType side_ = Client::PlayerUIPosType::E_Null;
    int level_ = 0;
    int range_ = 0;
    int battleSoulID_ = 0;
    BattleSoulRef battleSoul_;
    std::map<ActionType, float> animCrossFadeTimeDic_;
    std::shared_ptr<TransformObject> parent_;  // of it and its army

    // How it is.
    Framework::RangeAttributeVariable_int hp_{0, 100, 100, 1, 0, 1, 0};
    int maxSoldierCount_ = 0, aliveSoldierCount_ = 0, minorInjurySoldierCount_ = 0;
    int curCD_ = 0, totalCD_ = 0;
    // As its board shows it; scripts write there, too.
    const std::shared_ptr<LogicData::BattleUnitFightBoradLogicData> screen_ =
        std::make_shared<LogicData::BattleUnitFightBoradLogicData>();
    int sp_ = 0;
    bool isDead_ = false;
    Framework::Counter dieTimer_{0};
    std::map<Constant::SkillStateEffectType, int> statesDic_;  // below 0 when one was taken before it was given
    SkillProcessor skillProcessor_;
    BuffProcessor buffProcessor_;

    std::shared_ptr<Army> battleArmy_;
    bool doesArmyFollow_ = false;
    std::optional<Framework::Counter> soldierAttackStart_;

    BattlePose bornPose_, originPose_;
    float beginMoveSpeed_ = 0;

    BuffGFX buffGFX_;
    Highlight highlight_;
    bool isArmyHighlighted_ = false;

    bool canShowFightBoradUI_ = false;
    std::shared_ptr<XUI::XUIScene> fightBoradUI_;
};

}  // namespace Client::Battle::Unit
