/*
 * Builds a hero from configuration records and a snapshot, walks it onto the scene with its
 * soldiers, and runs its clips, counters and head panel until it dies. Set-up makes a common
 * parent for hero and army, loads both and fills screen_, the data that the UI shows.
 * InitBattlePos then needs the side and Pos to find the two poses between which StartBeginMove,
 * BeginMove and FinishBeginMove take the hero, in that order. Tick drives the army, the delayed
 * soldier attack and the time until a dead body is hidden.
 */
#include "battle/units/battle_unit.h"

#include "base/format.h"
#include "base/log.h"
#include "battle/battle_manager.h"
#include "battle/units/army.h"
#include "battle/units/battle_soul.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleSkillTemplate.h"
#include "config/tables/CardTemplate.h"
#include "config/tables/HeroTitleTemplate.h"
#include "config/tables/ModelTemplate.h"
#include "config/tables/OptionalDefaultConfig.h"
#include "core/net_data_manager.h"
#include "resources/optional_resources.h"
#include "ui/fight_boards.h"
#include "ui/manager.h"
#include "utils/client_events.h"

namespace Client::Battle::Unit {

using namespace base;
using XUI::XUIFightBoardManager;

static void LogInvalid(const char* what, int id) {
    log::Error(Format("{0}{1} is invalid !!!", what, id));
}

BattleUnit::BattleUnit()
    : skillProcessor_(*this), buffProcessor_(*this), buffGFX_(*this), highlight_(*QarnGameObject()) {}

BattleUnit::~BattleUnit() = default;

// Set-up.

void BattleUnit::SetBattleHeroInfo(int64_t ownerPlayerID, CampType camp, Client::PlayerUIPosType side, int hp,
                                   const Shared<UnitSnapshot>& snapshot, const Framework::ResourceGroupRef& group) {
    OwnerPlayerID = ownerPlayerID;
    // The parent must exist before LoadArmy runs, because the army is attached to it.
    MakeParent();
    camp_ = camp;
    side_ = side;
    level_ = snapshot->level;
    range_ = snapshot->range;
    if (!snapshot->souls.empty() && snapshot->souls[0]) battleSoulID_ = snapshot->souls[0]->id;
    auto& tables = ConfigDataManager::Instance();
    auto* card = tables.GetCardTemplate(snapshot->cardId);
    if (!card) return LogInvalid("CardTemplate ID : ", snapshot->cardId);
    screen_->Name = card->ItemName.Get();
    if (!LoadHeroModel(card->HeroId, group)) return;
    if (!tables.GetProfessionTemplate(snapshot->professionId))
        return LogInvalid("ProfessionTemplate ID : ", snapshot->professionId);
    if (!tables.GetCampTemplate(snapshot->campTemplateId))
        return LogInvalid("CampTemplate ID : ", snapshot->campTemplateId);
    screen_->Icon = card->Icon;
    LoadArmy(snapshot->soldierTemplateId, group);

    hp_.Redefine(0, hp, hp, 1, 0, 1, 0);
    screen_->PlayerUIPosType = int(side_);
    screen_->CurHP = screen_->MaxHP = hp;
    maxSoldierCount_ = Report::Whole(Report::AttributeOf(*snapshot, Constant::HeroAttributeType::SOL_NUM));
    screen_->MaxSoldierCount = maxSoldierCount_;
    screen_->ProfessionId = snapshot->professionId;
    screen_->CampTemplateId = snapshot->campTemplateId;
    if (auto* title = tables.GetHeroTitleTemplate(snapshot->titleTemplateId)) screen_->TitleTemplateId = title->Id;
    screen_->UnitSnapshot = snapshot;
    NetDataManager::Instance().BattleInfo.BattleUnitFightBoradDic[ID] = screen_;
    // Needs the army and maxSoldierCount_ from the steps above: the count equals the maximum here,
    // so the army is told a share of 1. InitBeginCD in turn reads the snapshot from screen_.
    SetAliveSoldierCount(maxSoldierCount_);
    InitBeginCD();
}

void BattleUnit::SetBattleHeroInfoForGFXView(const std::string& cardName, int heroId,
                                             const Framework::ResourceGroupRef& group) {
    screen_->Name = cardName;
    MakeParent();
    LoadHeroModel(heroId, group);
}

void BattleUnit::MakeParent() {
    if (parent_) return;
    parent_ = std::make_shared<TransformObject>();
    parent_->AttachChild(this);
}

bool BattleUnit::LoadHeroModel(int heroId, const Framework::ResourceGroupRef& group) {
    auto& tables = ConfigDataManager::Instance();
    heroTemplate_ = Shared<GameConfiguration::HeroTemplate>(tables.GetHeroTemplate(heroId));
    if (!heroTemplate_) return LogInvalid("HeroTemplate ID : ", heroId), false;
    auto* model = tables.GetModelTemplate(heroTemplate_->ModelId);
    if (!model) return LogInvalid("ModelTemplate ID: ", heroTemplate_->ModelId), false;
    // The fade times are read before a default model may replace this one, so they come from the
    // hero's configured model in either case.
    for (auto& fade : model->ModelAnimCrossFadeTimeData)
        if (fade->ActionType != ActionType::None) animCrossFadeTimeDic_[fade->ActionType] = fade->CrossFadeTime;
    if (!OptionalResourceManager::Instance().IsValid(model->ModelPath)) {
        auto* byDefault = tables.GetModelTemplate(tables.OptionalDefaultConfigRef->DefaultHeroModelId);
        if (byDefault) model = byDefault;
    }
    LoadModel(model->ModelPath, group);
    return true;
}

void BattleUnit::LoadArmy(int soldierId, const Framework::ResourceGroupRef& group) {
    if (battleArmy_) battleArmy_->Destroy();
    battleArmy_ = std::make_shared<Army>(*this);
    battleArmy_->LoadSoldier(soldierId, group);
    parent_->AttachChild(battleArmy_.get());
}

// Both numbers are one higher than a count from zero. With a BeginCoolDown of 2 the display starts
// at 1 of 3, and two calls of AddBattleUnitCurCD bring it to 3 of 3, where it stays. Entries
// without a known active skill are passed over; if none is left, the cooldown doesn't change.
void BattleUnit::InitBeginCD() {
    if (!screen_->UnitSnapshot) return;
    for (auto& entry : screen_->UnitSnapshot->skills) {
        auto* skill = !entry ? nullptr : FindSkill({entry->skillGroupId, entry->skillGroupIndex});
        if (skill && skill->Type == Constant::SkillType::E_ActiveSkill)
            return SyncBattleUnitCD(1, skill->BeginCoolDown + 1);
    }
}

void BattleUnit::SetActionMap() {
    // Cleared first so that no action of an earlier hero remains. If the template lists an action
    // type twice, the later name wins.
    actionsMap_.clear();
    if (heroTemplate_)
        for (auto& action : heroTemplate_->Actions) actionsMap_[action->ActionType] = action->ActionName;
    Unit::SetActionMap();
}

void BattleUnit::OnModelLoad() {
    Unit::OnModelLoad();
    if (heroTemplate_) ShowWeapons(heroTemplate_->Weapons, heroTemplate_->UseWeaponType);
    highlight_.SetObjects(*QarnGameObject());
}

void BattleUnit::InitBattlePos() {
    auto scene = Scene::SceneManager::Instance().GetCurScene<Scene::BattleScene>();
    if (!scene) return;
    if (scene->BattleUnitRootT && parent_)
        parent_->QarnGameObject()->GetTransform().SetParent(scene->BattleUnitRootT.Get());
    auto poseOf = [](auto& place) { return BattlePose{{place.PosX, place.PosY, place.PosZ}, place.EulerY}; };
    if (auto* place = scene->GetBattleUnitPos(side_, Pos)) {
        originPose_ = poseOf(*place);
        SetScale(place->Scale, Space::Self);
    }
    // The starting points follow the twelve battle places in the numbering, so the hero at place 4
    // walks in from point 16.
    if (auto* place = scene->GetBattleUnitBeginMovePos(Pos + 12)) {
        bornPose_ = poseOf(*place);
        StandIn(bornPose_);
    }
    if (battleArmy_) battleArmy_->ResetStates();
}

void BattleUnit::StandIn(const BattlePose& pose) {
    SetEulerAngle(pose.eulerY);
    SetBattlePosition(pose.position);
}

void BattleUnit::StartBeginMove(float beginMoveTime) {
    // The speed covers the whole way in the given time: 6 units in 2 seconds make 3 units per
    // second. The time is a divisor and must be above zero.
    beginMoveSpeed_ = glm::distance(bornPose_.position, originPose_.position) / beginMoveTime;
    SetArmyMoveAndRotateFlag(true);
}

void BattleUnit::BeginMove(float deltaTime) {
    const Vector3 way = originPose_.position - bornPose_.position;
    // The check avoids normalizing a zero vector, which has no direction, when both poses have the
    // same position. Nothing here stops at the goal; FinishBeginMove puts the hero exactly there.
    if (way != Vector3(0)) SetBattlePosition(GetPosition() + glm::normalize(way) * (deltaTime * beginMoveSpeed_));
    if (!CheckAnimationPlaying(ActionType::Run)) PlayAnimation(ActionType::Run);
}

void BattleUnit::FinishBeginMove() {
    // Idle has to come first, because PlayAnimation accepts Clamor only while Idle is playing. The
    // hero also takes its final pose before the flag is cleared, since clearing it sends the
    // soldiers to their places.
    PlayAnimation(ActionType::Idle);
    StandIn(originPose_);
    SetArmyMoveAndRotateFlag(false);
    PlayAnimation(ActionType::Clamor);
    if (battleArmy_) battleArmy_->SetIsClamor(true);
}

BattleUnit::Vector3 BattleUnit::GetOriginDirection() const {
    return FromEuler({0, originPose_.eulerY, 0}) * FORWARD;
}

// Every frame.

void BattleUnit::Tick(float deltaTime) {
    if (battleArmy_) battleArmy_->Tick(deltaTime);
    UpdateDie(deltaTime);
    UpdateArmyAttack(deltaTime);
    if (fightBoradUI_ && fightBoradUI_->IsOpen()) PlaceFightBoradUI();
    Unit::Tick(deltaTime);
}

void BattleUnit::Destroy() {
    // Makes a second call harmless to the members below. The parent goes last, after the army and
    // the hero that were attached to it.
    if (IsDestroyed()) return;
    skillProcessor_.Destroy();
    buffProcessor_.Destroy();
    buffGFX_.Clear();
    if (battleArmy_) battleArmy_->Destroy();
    ReleaseFightBoradUI();
    DestoryBattleSoul();
    Unit::Destroy();
    if (parent_) parent_->Destroy();
}

// Clips.

void BattleUnit::PlayAnimation(ActionType actionType) {
    using enum Constant::ModelActionType;
    // A dead hero accepts no clip but Die, so that later effects can't make it stand up. This
    // holds only if its model has a state for Die.
    if (!animation_ || (isDead_ && actionType != Die && statesMap_.contains(Die))) return;
    // An action that the hero or the model lacks is replaced by Idle. If Idle itself is lacking,
    // nothing is played, which also ends the recursion.
    if (!actionsMap_.contains(actionType) || !statesMap_.contains(actionType))
        return actionType == Idle ? void() : PlayAnimation(Idle);
    const std::string& clip = actionsMap_[actionType];
    auto* state = StateOf(actionType);
    if (!state)
        return log::Error(
            Format("PlayAnimation Error !!! _heroTemplate.ModelId : {0} ,Animation Name : {1} is Invalid !!! ",
                   heroTemplate_ ? heroTemplate_->ModelId : 0, clip));

    auto isPlaying = [&](std::initializer_list<ActionType> actions) {
        return std::any_of(actions.begin(), actions.end(), [&](auto action) { return CheckAnimationPlaying(action); });
    };
    switch (actionType) {
        case Idle:
            // Idle waits until a running attack, skill, hit or clamor clip has had its full time.
            // In all other cases it starts at once.
            if (isPlaying({Attack, Skill, Hit, Clamor}) && animationCounter_.IsNotExceed()) return;
            animation_->Play(clip);
            return;
        case Run:
        case Dizzy:
        case Die:
        case Gather:
            // These four interrupt whatever is playing and have no set end, so they return before
            // the counter would be given the clip's length.
            animationCounter_.Infinity();
            animation_->Play(clip);
            return;
        case Attack:
        case Skill:
            // An attack or skill may cut short a hit or a run, but not another attack or skill.
            // The cross-fade takes 0 seconds if the model names no time for the action.
            if (!isPlaying({Idle, Hit, Run, SpecialHit, SpecialHit2, Clamor})) return;
            animation_->CrossFade(clip, CrossFadeTime(actionType));
            break;
        case Hit:
            // A hit yields to more important clips: a hero that is struck during its own attack
            // goes on attacking.
            if (!isPlaying({Idle, Clamor})) return;
            animation_->Play(clip);
            break;
        case Attack01:
        case Attack02:
        case Skill01:
        case Skill02:
            if (!isPlaying({Idle, Hit, SpecialHit, SpecialHit2, Clamor})) return;
            animation_->Play(clip);
            break;
        case Clamor:
            if (!isPlaying({Idle})) return;
            animation_->Play(clip);
            break;
        case AttackPose:
            animation_->Play(clip);
            break;
        default:
            return;
    }
    // Reached only when a clip with an end has just been started. Until its length has passed, the
    // Idle case above can hold back.
    animationCounter_.Redefine(state->Length());
}

float BattleUnit::CrossFadeTime(ActionType actionType) const {
    auto fade = animCrossFadeTimeDic_.find(actionType);
    return fade == animCrossFadeTimeDic_.end() ? 0 : fade->second;
}

void BattleUnit::PlayAnimationEnd() {
    // Stun outranks movement, so a stunned hero stays dizzy even if IsMoving is set.
    PlayAnimation(IsStun() ? ActionType::Dizzy : IsMoving ? ActionType::Run : ActionType::Idle);
}

void BattleUnit::TryPlayIdle() {
    PlayAnimation(IsStun() ? ActionType::Dizzy : ActionType::Idle);
}

void BattleUnit::SetAnimationSpeed(float speed) {
    Unit::SetAnimationSpeed(speed);
    if (battleArmy_) battleArmy_->SetAnimationSpeed(speed);
}

// The army.

void BattleUnit::SetArmyMoveAndRotateFlag(bool follows) {
    if (battleArmy_) {
        battleArmy_->SetIsMoving(follows);
        // Soldiers are sent to their places only when following ends, not on each call with false.
        // The old flag is needed for this comparison, so it is overwritten last.
        if (doesArmyFollow_ && !follows) battleArmy_->TakePlaces();
    }
    doesArmyFollow_ = follows;
}

void BattleUnit::SoldierNeedAttack(float seconds) {
    // A new request replaces one that is still waiting; the soldiers then attack once, after the
    // new delay.
    soldierAttackStart_.emplace(seconds);
}

void BattleUnit::UpdateArmyAttack(float deltaTime) {
    if (!soldierAttackStart_ || !soldierAttackStart_->Increase(deltaTime)) return;
    // Cleared before the attack so that one request leads to one attack. The target is looked up
    // only now, and is null if it has ceased to exist during the delay.
    soldierAttackStart_.reset();
    if (battleArmy_) battleArmy_->DoAttack(BattleArmyGFXTarget.lock());
}

float BattleUnit::GetSoldierAttackStartTime(ActionType type) const {
    return heroTemplate_ ? IntervalOf(heroTemplate_->SoldierAttackStartTimes, type) : 0;
}

float BattleUnit::GetActionIntervalTime(ActionType type, int index) const {
    return heroTemplate_ ? IntervalOf(heroTemplate_->IntervalTimes, type, index) : 0;
}

// The battle soul.

void BattleUnit::LoadBattleSoul(int soulID, const Framework::ResourceGroupRef& group) {
    // The old soul goes first, even if the new one turns out not to be configured. In that case
    // the hero is left without a soul.
    DestoryBattleSoul();
    auto soul = std::make_shared<class BattleSoul>();
    if (soul->LoadSoul(*this, soulID, group))
        battleSoul_ = soul;
    else
        soul->Destroy();
}

void BattleUnit::DestoryBattleSoul() {
    if (auto soul = std::exchange(battleSoul_, nullptr)) soul->Destroy();
}

// What the UI shows.

LogicData::ActionBattleUnitLogicData BattleUnit::ActionBarEntry() const {
    return {.ID = ID, .Name = HeroName(), .Icon = Icon(), .PlayerUIPosType = int(side_), .IsDead = isDead_};
}

float BattleUnit::GetCurrentHP(bool absolute) const {
    const auto hp = float(hp_.Value());
    // As a share, 50 of 200 hit points give 0.25. A maximum of zero gives 0 instead of a division
    // by zero.
    return absolute ? hp : hp_.Max() > 0 ? hp / hp_.Max() : 0;
}

void BattleUnit::SetHP(int hp, bool fireEvent) {
    hp_.SetValue(hp);
    // Without the event, only hp_ changes: screen_ and the panel keep the former value until a
    // later call fires one.
    if (!fireEvent) return;
    screen_->CurHP = hp_.Value();
    RefreshFightBoradUI();
    ClientEventManager::Instance().FireEvent(std::make_shared<HPChangedEvent>(OwnerPlayerID),
                                             ClientEventManager::Usage::Immediate);
}

void BattleUnit::SetAliveSoldierCount(int count) {
    screen_->AliveSoldierCount = aliveSoldierCount_ = count;
    // A share of 30 out of 120 soldiers is passed on as 0.25. For a dead hero, or one without
    // soldiers, it is 0, whatever the count.
    const int all = isDead_ ? 0 : maxSoldierCount_;
    if (battleArmy_) battleArmy_->ResetSoldierCount(all ? float(count) / float(all) : 0);
}

void BattleUnit::SyncBattleUnitCD(int curCD, int totalCD) {
    // Equal numbers cause no refresh. RefreshBattleUnitCDData can still be called directly to
    // force one.
    if (CurCD() == curCD && TotalCD() == totalCD) return;
    curCD_ = curCD;
    totalCD_ = totalCD;
    RefreshBattleUnitCDData();
}

void BattleUnit::RefreshBattleUnitCDData() {
    screen_->CurCD = curCD_;
    screen_->TotalCD = totalCD_;
    NetDataManager::Instance().BattleInfo.RefreshBattleHeroCD();
}

// Death.

void BattleUnit::HandleDieEvent() {
    constexpr float STAYS = 3;  // seconds that the body is seen after the death clip
    // Only the first call has an effect, so the hero enters the list of the dead once. The flag is
    // set before the steps below because SetAliveSoldierCount and PlayAnimation read it.
    if (std::exchange(isDead_, true)) return;
    PlayAnimation(ActionType::Die);
    SetAliveSoldierCount(0);
    SetHP(0, true);  // after the soldier count, because this fires the event that passes both numbers to the UI
    // A death clip of 1.5 seconds keeps the body in view for 4.5 seconds. UpdateDie counts this
    // time.
    dieTimer_.Redefine(GetAnimationLength(ActionType::Die) + STAYS);
    ReleaseFightBoradUI();
    ClientBattleManager::Instance().DeadBattleUnitList.push_back(
        std::static_pointer_cast<BattleUnit>(shared_from_this()));
    NetDataManager::Instance().BattleInfo.BattleUnitDie(ID);
}

void BattleUnit::UpdateDie(float deltaTime) {
    // The timer is tested before it is advanced, so the body is hidden once, in the frame in which
    // the time runs out.
    if (isDead_ && dieTimer_.IsNotExceed() && dieTimer_.Increase(deltaTime)) SetActive(false);
}

// The panel above the unit's head.

void BattleUnit::ShowFightBoradUI() {
    canShowFightBoradUI_ = true;
    RefreshFightBoradUI();
}

void BattleUnit::RefreshFightBoradUI() {
    // The panel is made on first need, but only while it is allowed. ReleaseFightBoradUI withdraws
    // the permission, so an effect that changes the hit points of a dead hero doesn't bring the
    // panel back.
    if (!fightBoradUI_ && canShowFightBoradUI_) InitFightBoradUI();
    if (fightBoradUI_) fightBoradUI_->Refresh();
}

void BattleUnit::InitFightBoradUI() {
    fightBoradUI_ = XUIFightBoardManager::Create();
    fightBoradUI_->Context()->SetStringParameter("heroID", std::to_string(ID));
    // The hero's ID and the position are set before the panel opens, so that it doesn't open
    // unbound or in the wrong place.
    PlaceFightBoradUI();
    XUI::XUIManager::OpenUI(fightBoradUI_);
}

void BattleUnit::PlaceFightBoradUI() {
    // The caller must make sure that there is a panel. If the model has no head node, the panel
    // stays where it was.
    if (auto head = GetUnitNode(HEAD)) fightBoradUI_->SetPosition(head->GetTransform().Position());
}

void BattleUnit::ReleaseFightBoradUI() {
    canShowFightBoradUI_ = false;
    auto board = std::exchange(fightBoradUI_, nullptr);
    if (!board) return;
    board->Close();
    XUIFightBoardManager::Release(board);
}

}  // namespace Client::Battle::Unit
