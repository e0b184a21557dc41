/*
 * Follows a unit's buffs through the battle report and shows them as effects, floating names and
 * icons. BuffProcessor keeps one counted entry per buff UID, and the Buff inside chooses the
 * effect action and plays it through the owner's BuffGFX. Changes to the entries end in
 * BuffDicChange, which rebuilds the owner's icon lists from scratch. The count may drop below zero
 * when a removal is reported before its addition, and a buff gets an icon only while its count is
 * positive.
 */
#include "battle/skills/buffs.h"

#include "base/format.h"
#include "base/log.h"
#include "battle/battle_manager.h"
#include "battle/gfx/gfx.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleSkillEffectTemplate.h"
#include "core/net_data_manager.h"

namespace Client::Battle {

using GameConfiguration::Constant;

Constant::DamageNumType NameTypeOf(const GameConfiguration::BattleBuffTemplate& buff) {
    if (buff.Type == Constant::BuffType::E_Harmful) return Constant::DamageNumType::TextDeBuffName;
    if (buff.Type == Constant::BuffType::E_Others) return Constant::DamageNumType::TextOtherBuffName;
    return Constant::DamageNumType::BuffName;
}

Buff::Buff(int64_t buffUID, int buffID, Unit::BattleUnit& owner)
    : BuffUID(buffUID),
      BuffID(buffID),
      owner_(owner),
      template_(ConfigDataManager::Instance().GetBattleBuffTemplate(buffID)) {
    // The buff is kept and counted all the same, so users of Template() must check for null.
    if (!template_) base::log::Error(base::Format("BuffID : {0} is invalid!!!!!!!", buffID));
}

// The data of the skill that added the buff take precedence over the buff's template.
int Buff::ActionID(bool isActive) const {
    const int own = !data_ ? 0 : isActive ? data_->ActiveBuffGFXActionId : data_->AddBuffGFXActionId;
    // Both 0 and -1 mean that the skill sets no action: with a template value of 7, skill data of
    // 0 or -1 give 7, while 5 gives 5.
    if (own != 0 && own != -1) return own;
    if (!template_) return 0;
    return isActive ? template_->ActiveBuffGFXActionId : template_->AddBuffGFXActionId;
}

// Picks the entry of the skill effect's AddBuffData that the report names by index. With 2
// entries, 0 and 1 are valid and 2 is logged. On any failure data_ keeps its earlier value.
void Buff::TakeData(const Report::AddBuffEffect& effect) {
    auto* skillEffect = ConfigDataManager::Instance().GetBattleSkillEffectTemplate(effect.effectId);
    if (!skillEffect) return;
    auto& data = skillEffect->AddBuffData;
    if (data.IsNull())
        base::log::Error(
            base::Format("battleSkillEffectTemplate.AddBuffData = null ！ skilleffectID : {0}", effect.effectId));
    else if (effect.index >= 0 && effect.index < int(data.size()))
        data_ = data[effect.index];
    else
        base::log::Error(
            base::Format("AddBuffEffect : 服务器下发的技能效果ID ：{0}，对应的AddBuffData索引值：{1} 非法！！！",
                         effect.effectId, effect.index));
}

void Buff::HandleClientEffectReportByBuff(const Report::BaseEffect& baseEffect, bool disableGFXCastPlay) {
    if (!ConfigDataManager::Instance().GetBattleSkillEffectTemplate(baseEffect.effectId)) return;
    auto* add = dynamic_cast<const Report::AddBuffEffect*>(&baseEffect);
    // Must come before ActionID, which reads the data taken here.
    if (add) TakeData(*add);
    const int action = ActionID(!add);
    auto& shown = owner_.GetBuffGFX();
    if (!add) shown.StopBuffGFXAction(action);  // the action starts anew whenever the buff does something
    if (!add || shownAction_ == 0) shown.PlayBuffGFXAction(action, disableGFXCastPlay);
    // Remembered because a later addition may replace data_, and removal must stop the action that
    // was started.
    if (add && shownAction_ == 0) shownAction_ = action;
}

void Buff::RemoveBuffGFXAction() {
    // The reset to 0 keeps a second call from giving up another buff's share of the action, and
    // lets a later addition start one again.
    owner_.GetBuffGFX().StopBuffGFXAction(std::exchange(shownAction_, 0));
}

// Finds or creates the entry. One that RemoveBuff created has a count but no Buff yet; the Buff is
// added here and the count is kept.
BuffProcessor::BuffInfo& BuffProcessor::InfoOf(int64_t buffUID, int buffID) {
    auto& info = buffDic_[buffUID];
    if (!info) info = std::make_shared<BuffInfo>();
    if (!info->buff) info->buff.emplace(buffUID, buffID, owner_);
    return *info;
}

// Null if the UID is unknown. The entry returned may still lack its Buff.
std::shared_ptr<BuffProcessor::BuffInfo> BuffProcessor::GetBuffByUID(int64_t buffUID) const {
    auto* info = buffDic_.Find(buffUID);
    return info ? *info : nullptr;
}

std::shared_ptr<BuffProcessor::BuffInfo> BuffProcessor::GetBuffByBuffID(int buffID) const {
    for (auto& [uid, info] : buffDic_)
        if (info->buff && info->buff->BuffID == buffID) return info;
    return nullptr;
}

void BuffProcessor::AddBuff(const Report::AddBuffEffect& effect) {
    BuffInfo& info = InfoOf(effect.buffUid, effect.buffId);
    // True only if the count goes from 0 to 1. After an early removal it goes from -1 to 0, so no
    // name is shown and the action is stopped again below.
    const bool isFirst = info.BuffCounter++ == 0;
    info.AddRound = Battle().RoundNum();
    info.buff->RemainRound = effect.remainRound;
    info.buff->HandleClientEffectReportByBuff(effect, !isFirst);
    if (isFirst) ShowName(*info.buff, effect.effectId);
    if (info.BuffCounter < 1) info.buff->RemoveBuffGFXAction();  // the report has removed it already
    BuffDicChange(true);
}

// The skill effect decides first: E_Hide suppresses the name and E_Show forces it. Any other value
// leaves the choice to the template's UIFlyTextShow.
void BuffProcessor::ShowName(const Buff& buff, int effectId) const {
    using Show = Constant::SkillEffectControlBuffFlyTextShowType;
    auto* skillEffect = ConfigDataManager::Instance().GetBattleSkillEffectTemplate(effectId);
    if (!skillEffect || !buff.Template() || skillEffect->AddBuffUIFlyTextShowType == Show::E_Hide) return;
    if (skillEffect->AddBuffUIFlyTextShowType != Show::E_Show && !buff.Template()->UIFlyTextShow) return;
    owner_.ShowNumber(NameTypeOf(*buff.Template()), 0, buff.BuffID, 1, buff.Data() ? buff.Data()->Name.Get() : "");
}

void BuffProcessor::RemoveBuff(const Report::RemoveBuffEffect& effect) {
    auto& info = buffDic_[effect.buffUid];
    // An unknown UID gets an entry as well, with a count of -1, so that the addition that follows
    // cancels out.
    if (!info) info = std::make_shared<BuffInfo>();
    // After two additions, the first removal leaves 1 and the second 0, and only the second stops
    // the action.
    const bool isGone = --info->BuffCounter == 0 && info->buff;
    if (isGone) info->buff->RemoveBuffGFXAction();
    BuffDicChange(true);
}

void BuffProcessor::HandleClientEffectReportByBuff(const Report::BaseEffect& baseEffect, int buffID) {
    // An ID of 0 stands for no buff.
    auto info = buffID == 0 ? nullptr : GetBuffByBuffID(buffID);
    if (info) info->buff->HandleClientEffectReportByBuff(baseEffect, false);
}

// Plays no action and shows no name. AddRound stays -1, by which BuffDicChange recognizes buffs
// from before the battle.
void BuffProcessor::SyncBeginBuff(const Report::AddBuffEffect& effect) {
    BuffInfo& info = InfoOf(effect.buffUid, effect.buffId);
    ++info.BuffCounter;
    info.buff->RemainRound = effect.remainRound;
    info.buff->TakeData(effect);
    BuffDicChange(false);
}

// Sets one member of a buff and refreshes the icons. Unlike InfoOf, it creates no entry for an
// unknown UID.
template <class Value>
void BuffProcessor::Change(int64_t buffUID, Value Buff::*member, Value value) {
    auto info = GetBuffByUID(buffUID);
    if (!info || !info->buff) return;
    (*info->buff).*member = value;
    BuffDicChange(true);
}
void BuffProcessor::SyncBuffRemainRound(int64_t buffUID, int remainRound) {
    Change(buffUID, &Buff::RemainRound, remainRound);
}
void BuffProcessor::SetBuffIsEffective(int64_t buffUID, bool isEffective) {
    Change(buffUID, &Buff::IsEffectTive, isEffective);
}

// Stops the actions only; entries, counts and icons stay as they are.
void BuffProcessor::Destroy() {
    for (auto& [uid, info] : buffDic_)
        if (info->buff) info->buff->RemoveBuffGFXAction();
}

// Fills both lists in step, so the same index means the same buff in each.
void BuffProcessor::BuffDicChange(bool refreshBattleInfo) {
    auto& screen = owner_.ScreenData();
    screen.BuffList.clear();
    screen.BuffLogicDataList.clear();
    for (auto& [uid, info] : buffDic_) {
        if (info->BuffCounter < 1 || !info->buff) continue;
        const Buff& buff = *info->buff;
        if (!buff.Template() || !buff.Template()->IsShowIcon) continue;
        // Buffs from before the battle need the template's consent to show an icon.
        if (info->AddRound == -1 && !buff.Template()->ShowIconInZeroRound) continue;
        auto shown = std::make_shared<LogicData::BattleUnitBuffLogicData>();
        shown->BuffID = buff.BuffID;
        shown->BuffCounter = info->BuffCounter;
        shown->RemainRound = buff.RemainRound;
        if (buff.Data()) {
            shown->BuffName = buff.Data()->Name.Get();
            shown->BuffDescription = buff.Data()->Description.Get();
        }
        screen.BuffList.push_back(buff.BuffID);
        screen.BuffLogicDataList.push_back(shown);
    }
    owner_.RefreshFightBoradUI();
    if (refreshBattleInfo) NetDataManager::Instance().BattleInfo.RefreshBuffInfo();
}

}  // namespace Client::Battle
