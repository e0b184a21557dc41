// A hero in a battle, with the soldiers around it.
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

    // Set-up. If a record of the hero, its profession or its camp is missing, that is logged and the set-up ends there.
    void SetBattleHeroInfo(int64_t ownerPlayerID, CampType camp, PlayerUIPosType side, int hp,
                           const base::Shared<UnitSnapshot>& snapshot, const Framework::ResourceGroupRef& group);
    void SetBattleHeroInfoForGFXView(const std::string& cardName, int heroId,
                                     const Framework::ResourceGroupRef& group);  // only loads the model
    void InitBattlePos();  // moves it to the point from which it walks in
    void StartBeginMove(float beginMoveTime);
    void BeginMove(float deltaTime);
    void FinishBeginMove();
    void Tick(float deltaTime) override;
    void Destroy() override;

    std::shared_ptr<BattleUnit> Reference() { return std::static_pointer_cast<BattleUnit>(shared_from_this()); }

    // Identity.
    int64_t OwnerPlayerID = 0;
    const std::string& HeroName() const { return screen_->Name; }
    const std::string& Icon() const { return screen_->Icon; }
    CampType Camp() const { return camp_; }
    Client::PlayerUIPosType PlayerUIPosType() const { return side_; }
    int Level() const { return level_; }
    bool IsMeleeUnit() const { return range_ == 1; }
    void SetRange(int range) { range_ = range; }
    int Pos = 0;  // place on the scene: 0 to 5 on the lower side, 6 to 11 on the upper one, the front row first
    bool IsFront() const { return Pos < 12 && Pos % 6 < 3; }
    void SetUIPos(int uiPos) { screen_->UIPos = uiPos; }
    struct BattlePose {
        Vector3 position{0, 0, 0};
        float eulerY = 0;
    };
    const BattlePose& OriginPose() const { return originPose_; }  // at its own place on the scene
    Vector3 GetOriginDirection() const;
    void ResetRotation() { SetEulerAngle(originPose_.eulerY); }
    LogicData::BattleUnitFightBoradLogicData& ScreenData() { return *screen_; }
    LogicData::ActionBattleUnitLogicData ActionBarEntry() const;

    // State.
    bool IsDead() const { return isDead_; }
    bool IsStun() const;
    float GetCurrentHP(bool absolute) const;  // hit points if `absolute`, otherwise from 0 to 1
    float GetHPMax() const { return hp_.Max(); }
    void SetHP(int hp, bool fireEvent);
    int AliveSoldierCount() const { return aliveSoldierCount_; }
    void SetAliveSoldierCount(int count);
    int MinorInjurySoldierCount() const { return minorInjurySoldierCount_; }
    void SetMinorInjurySoldierCount(int count) { screen_->MinorInjurySoldierCount = minorInjurySoldierCount_ = count; }
    int SP() const { return sp_; }  // shield points
    int CurCD() const { return curCD_; }
    int TotalCD() const { return totalCD_; }
    void InitBeginCD();  // starts the initial cooldown of the hero's first active skill
    void AddBattleUnitCurCD() { SyncBattleUnitCD(std::min(CurCD() + 1, TotalCD()), TotalCD()); }
    void SyncBattleUnitCD(int curCD, int totalCD);
    void RefreshBattleUnitCDData();  // in the UI

    // Animation clips. PlayAnimation ignores an action that may not interrupt the clip that is playing.
    void PlayAnimation(ActionType actionType) override;
    void PlayAnimationEnd() override;
    void SetAnimationSpeed(float speed) override;
    void TryPlayIdle();
    float CrossFadeTime(ActionType actionType) const;

    // Its army.
    Army* BattleArmy() const { return battleArmy_.get(); }
    std::weak_ptr<BattleUnit> BattleArmyGFXTarget;  // the soldiers' target
    bool DoesArmyFollow() const { return doesArmyFollow_; }
    void SetArmyMoveAndRotateFlag(bool follows);
    void SoldierNeedAttack(float seconds);
    float GetSoldierAttackStartTime(ActionType type) const;
    float GetActionIntervalTime(ActionType type, int index) const;

    // Applying the report's effects (mostly in battle_unit_effects.cpp).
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

    // The hero's soul: a companion that stands beside it once LoadBattleSoul has loaded its model.
    int BattleSoulID() const { return battleSoulID_; }  // 0 if it has none
    const BattleSoulRef& BattleSoul() const { return battleSoul_; }
    void LoadBattleSoul(int soulID, const Framework::ResourceGroupRef& group);
    void DestoryBattleSoul();

    // Its skills and buffs.
    SkillProcessor& GetSkillPorcessor() { return skillProcessor_; }
    BuffProcessor& GetBuffProcessor() { return buffProcessor_; }
    std::weak_ptr<BattleUnit> MeleeSkillTarget;  // set while the hero runs to the target, attacks and runs back

    // The hero's appearance, as far as visual effects change it (battle_unit_gfx.cpp).
    BuffGFX& GetBuffGFX() { return buffGFX_; }
    Highlight& GetHighlight() { return highlight_; }
    void SetBattleUnitHiding(bool hidden);
    void FrameChange(float timeScale, float lastTime) override;
    void SetBlackScreenLayer(int layer, bool alsoChangeArmyLayer) override;
    void ResetBlackScreenLayer() override;
    void HideBattleUnit(bool alsoHideSoldiers) override;
    void ShowBattleUnit() override;

    // The panel above its head, with health bar and buffs.
    void ShowFightBoradUI();
    void RefreshFightBoradUI();
    void ReleaseFightBoradUI();

private:
    void OnModelLoad() override;
    void SetActionMap() override;
    void MakeParent();
    bool LoadHeroModel(int heroId, const Framework::ResourceGroupRef& group);  // false if it isn't configured
    void LoadArmy(int soldierId, const Framework::ResourceGroupRef& group);
    void StandIn(const BattlePose& pose);
    void UpdateDie(float deltaTime);
    void UpdateArmyAttack(float deltaTime);

    Constant::DamageNumType DamageTypeOf(const Report::DamageData& data, int shownHP, bool isShownByBuff) const;
    void Gain(double hp, double soldiers, double wounded);
    void OnHit(int gethitEffectId);

    void InitFightBoradUI();
    void PlaceFightBoradUI();

    // Identity.
    base::Shared<GameConfiguration::HeroTemplate> heroTemplate_;
    CampType camp_ = CampType::E_Null;
    Client::PlayerUIPosType side_ = Client::PlayerUIPosType::E_Null;
    int level_ = 0;
    int range_ = 0;
    int battleSoulID_ = 0;
    BattleSoulRef battleSoul_;
    std::map<ActionType, float> animCrossFadeTimeDic_;
    std::shared_ptr<TransformObject> parent_;  // common parent of the hero and its army

    // State.
    Framework::RangeAttributeVariable_int hp_{0, 100, 100, 1, 0, 1, 0};
    int maxSoldierCount_ = 0, aliveSoldierCount_ = 0, minorInjurySoldierCount_ = 0;
    int curCD_ = 0, totalCD_ = 0;
    // What the UI shows of the hero. Scripts may change it, too.
    const std::shared_ptr<LogicData::BattleUnitFightBoradLogicData> screen_ =
        std::make_shared<LogicData::BattleUnitFightBoradLogicData>();
    int sp_ = 0;
    bool isDead_ = false;
    Framework::Counter dieTimer_{0};
    std::map<Constant::SkillStateEffectType, int> statesDic_;  // times added minus times removed; may be negative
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
