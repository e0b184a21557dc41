/*
 * Plays out a heavy hit over time and animates objects of the scene along with it. An effect does
 * nothing until Play; then Tick waits for the start time, and React sets off the army, the
 * caster's actions and the scene animations that are due. Those go through Begin, which picks
 * objects by side and size from the lists that SetInteractiveAnimations has filled by name. Update
 * ticks the effects and drops the finished ones.
 */
#include "battle/units/hit_effects.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "base/text.h"
#include "config/config_data_manager.h"
#include "engine/time.h"

namespace Client::Battle {

using namespace base;

BattleGethitEffect::BattleGethitEffect(int battleGethitEffectId, std::shared_ptr<Unit::Army> targetArmy,
                                       std::shared_ptr<Unit::Unit> caster, bool isAttacker)
    : data_(ConfigDataManager::Instance().GetBattleGethitEffectTemplate(battleGethitEffectId)),
      targetArmy_(std::move(targetArmy)),
      caster_(std::move(caster)),
      isAttacker_(isAttacker) {
    if (!data_) {
        log::Error(Format("BattleGethitEffectId {0} is invalid!", battleGethitEffectId));
        return;
    }
    interactiveEffects_.Set(data_->BattleSceneInteractiveEffects);
    // A StartTime of 0.5 and a latest start of 2 give 3.5 seconds, so the last animation begins
    // one second before the effect ends.
    timer_.Redefine(data_->StartTime + interactiveEffects_.LatestStart() + 1);
}

void BattleGethitEffect::Play() {
    if (isPlaying_ || !data_) return;
    isPlaying_ = true;
    if (data_->StartTime <= 0) React();
}

void BattleGethitEffect::Tick(float deltaTime) {
    if (!isPlaying_) return;
    // The result is kept until the end, so a long frame that runs out the timer still reacts and
    // begins what is due.
    const bool isOver = timer_.Increase(deltaTime);
    if (!hasReacted_ && timer_.Current() >= data_->StartTime) React();
    BeginDueEffects();
    // Combined with &= so that a Stop during React isn't undone.
    isPlaying_ &= !isOver;
}

void BattleGethitEffect::React() {
    hasReacted_ = true;
    if (targetArmy_) targetArmy_->OnHit(data_->Id);
    if (caster_)
        for (int action : {data_->GFXActionId, data_->CameraShakeActionId})
            caster_->TryPlayGFXAction(action, {.Receivers = {{caster_}}});
    interactiveEffects_.Restart();
    BeginDueEffects();
}

void BattleGethitEffect::BeginDueEffects() {
    // Effects count from the reaction: with a StartTime of 0.5, a timer at 1.2 means 0.7.
    interactiveEffects_.Fire(timer_.Current() - data_->StartTime, [this](auto& effect) {
        BattleSceneInteractiveEffectManager::Instance().Begin(*effect, isAttacker_);
    });
}

BattleGethitEffectManager::EffectRef BattleGethitEffectManager::CreateHitEffect(int battleGethitEffectId,
                                                                                std::shared_ptr<Unit::Army> targetArmy,
                                                                                std::shared_ptr<Unit::Unit> caster,
                                                                                bool isAttacker) {
    return battleGethitEffects_.emplace_back(std::make_shared<BattleGethitEffect>(
        battleGethitEffectId, std::move(targetArmy), std::move(caster), isAttacker));
}

void BattleGethitEffectManager::Update() {
    if (battleGethitEffects_.empty()) return;
    // A copy is ticked because a reaction may lead to effects being created or removed, which
    // would break a loop over the list itself.
    for (auto& effect : std::vector(battleGethitEffects_)) effect->Tick(engine::Time::Delta());
    std::erase_if(battleGethitEffects_, [](auto& effect) { return effect->CanDestroy(); });
}

void BattleSceneInteractiveEffectManager::SetInteractiveAnimations(const Animations& animations) {
    ResetBattleSceneInteractiveEffect();
    // The marker may stand anywhere in the name, in lower case as written: "gate_defender_small_2"
    // goes to things_[1][1]. An object without a marker is stopped above but not registered.
    static constexpr std::tuple<const char*, int, int> MARKERS[] = {
        {"attacker_big_", 0, 0}, {"attacker_small_", 0, 1}, {"defender_big_", 1, 0}, {"defender_small_", 1, 1}};
    for (auto& animation : animations) {
        if (!animation) continue;
        animation->playOnAwake = false;
        animation->Stop();
        const std::string& name = animation->GetObject().Name();
        for (auto [marker, side, size] : MARKERS) {
            if (name.find(marker) == std::string::npos) continue;
            things_[side][size].push_back({animation, ""});
            break;
        }
    }
}

void BattleSceneInteractiveEffectManager::Begin(const GameConfiguration::BattleSceneInteractiveEffectData& effect,
                                                bool isAttacker) {
    using Type = GameConfiguration::Constant::BattleSceneInteractiveType;
    const std::string prefix = ToLower(effect.GameObjectNamePrefix);
    if (prefix != "big" && prefix != "small") return;
    const int size = prefix == "small";
    // With isAttacker false and the prefix "small", own is things_[1][1] and other is
    // things_[0][1]. A type that is neither Our_Side nor Other_Side plays both.
    auto& own = things_[isAttacker ? 0 : 1][size];
    auto& other = things_[isAttacker ? 1 : 0][size];
    if (effect.InteractiveType != Type::Our_Side) Play(other, effect.OtherSide_ActionName);
    if (effect.InteractiveType != Type::Other_Side) Play(own, effect.OurSide_ActionName);
}

// Objects that have played "destroy_01" stay destroyed and play nothing else.
void BattleSceneInteractiveEffectManager::Play(std::vector<Thing>& things, const std::string& clip) {
    if (clip.empty()) return;
    for (auto& thing : things) {
        if (!thing.animation || !thing.animation->HasClip(clip) || ToLower(thing.clip) == "destroy_01") continue;
        // A clip still running isn't started over, but one that has ended can play again.
        if (thing.clip == clip && thing.animation->IsPlaying(clip)) continue;
        thing.clip = clip;
        thing.animation->Play(clip);
    }
}

// This forgets the last clips too, so objects registered again no longer count as destroyed.
void BattleSceneInteractiveEffectManager::ResetBattleSceneInteractiveEffect() {
    for (auto& side : things_)
        for (auto& things : side) things.clear();
}

DESCRIBE(MBBattleSceneInteractiveAnimCollector, "MBBattleSceneInteractiveAnimCollector") {
    type.base<engine::Component>();
    MEMBERS(interactiveAnimations);
}

}  // namespace Client::Battle
