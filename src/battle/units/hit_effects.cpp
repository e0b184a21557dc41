#include "battle/units/hit_effects.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "base/text.h"
#include "config/config_data_manager.h"
#include "engine/time.h"
#include "framework/helpers/linq.h"

namespace Client::Battle {

using namespace base;

BattleGethitEffect::BattleGethitEffect(int battleGethitEffectId, std::shared_ptr<Unit::Army> targetArmy,
                                       std::shared_ptr<Unit::Soldier> castSoldier, bool isAttacker)
    : data_(ConfigDataManager::Instance().GetBattleGethitEffectTemplate(battleGethitEffectId)),
      targetArmy_(std::move(targetArmy)),
      castSoldier_(std::move(castSoldier)),
      isAttacker_(isAttacker) {
    if (!data_) {
        log::Error(Format("BattleGethitEffectId {0} is invalid!", battleGethitEffectId));
        return;
    }
    interactiveEffects_ =
        LinqUtils::Linq::OrderBy(data_->BattleSceneInteractiveEffects, [](auto& effect) { return effect->StartTime; });
    const float last = interactiveEffects_.empty() ? 0 : interactiveEffects_.back()->StartTime;
    timer_.Redefine(data_->StartTime + last + 1);
}

void BattleGethitEffect::Play() {
    if (isPlaying_ || !data_) return;
    isPlaying_ = true;
    if (data_->StartTime <= 0) React();
}

void BattleGethitEffect::Tick(float deltaTime) {
    if (!isPlaying_) return;
    const bool isOver = timer_.Increase(deltaTime);
    if (!hasReacted_ && timer_.Current() >= data_->StartTime) React();
    BeginDueEffects();
    isPlaying_ &= !isOver;
}

void BattleGethitEffect::React() {
    hasReacted_ = true;
    if (targetArmy_) targetArmy_->OnHit(data_->Id);
    if (castSoldier_)
        for (int action : {data_->GFXActionId, data_->CameraShakeActionId})
            castSoldier_->TryPlayGFXAction(action, {.Receivers = {{castSoldier_}}});
    BeginDueEffects();
}

void BattleGethitEffect::BeginDueEffects() {
    if (!hasReacted_) return;
    for (; nextEffect_ < interactiveEffects_.size(); ++nextEffect_) {
        auto& effect = *interactiveEffects_[nextEffect_];
        if (timer_.Current() < effect.StartTime + data_->StartTime) return;
        BattleSceneInteractiveEffectManager::Instance().Begin(effect, isAttacker_);
    }
}

BattleGethitEffectManager::EffectRef BattleGethitEffectManager::CreateHitEffect(
    int battleGethitEffectId, std::shared_ptr<Unit::Army> targetArmy, std::shared_ptr<Unit::Soldier> castSoldier,
    bool isAttacker) {
    return battleGethitEffects_.emplace_back(std::make_shared<BattleGethitEffect>(
        battleGethitEffectId, std::move(targetArmy), std::move(castSoldier), isAttacker));
}

void BattleGethitEffectManager::Update() {
    if (battleGethitEffects_.empty()) return;
    for (auto& effect : std::vector(battleGethitEffects_)) effect->Tick(engine::Time::Delta());
    std::erase_if(battleGethitEffects_, [](auto& effect) { return effect->CanDestroy(); });
}

void BattleSceneInteractiveEffectManager::SetInteractiveAnimations(const Animations& animations) {
    ResetBattleSceneInteractiveEffect();
    static constexpr const char* MARKERS[2][2] = {{"attacker_big_", "attacker_small_"},
                                                  {"defender_big_", "defender_small_"}};
    for (auto& animation : animations) {
        if (!animation) continue;
        animation->playOnAwake = false;
        animation->Stop();
        const std::string& name = animation->GetObject().Name();
        [&] {
            for (int side = 0; side < 2; ++side)
                for (int size = 0; size < 2; ++size)
                    if (name.find(MARKERS[side][size]) != std::string::npos)
                        return void(things_[side][size].push_back({animation, ""}));
        }();
    }
}

void BattleSceneInteractiveEffectManager::Begin(const GameConfiguration::BattleSceneInteractiveEffectData& effect,
                                                bool isAttacker) {
    using Type = GameConfiguration::Constant::BattleSceneInteractiveType;
    const std::string prefix = ToLower(effect.GameObjectNamePrefix);
    if (prefix != "big" && prefix != "small") return;
    const int size = prefix == "small";
    auto& own = things_[isAttacker ? 0 : 1][size];
    auto& other = things_[isAttacker ? 1 : 0][size];
    if (effect.InteractiveType != Type::Our_Side) Play(other, effect.OtherSide_ActionName);
    if (effect.InteractiveType != Type::Other_Side) Play(own, effect.OurSide_ActionName);
}

// What is destroyed stays so.
void BattleSceneInteractiveEffectManager::Play(std::vector<Thing>& things, const std::string& clip) {
    if (clip.empty()) return;
    for (auto& thing : things) {
        if (!thing.animation || !thing.animation->HasClip(clip) || ToLower(thing.clip) == "destroy_01") continue;
        if (thing.clip == clip && thing.animation->IsPlaying(clip)) continue;
        thing.clip = clip;
        thing.animation->Play(clip);
    }
}

void BattleSceneInteractiveEffectManager::ResetBattleSceneInteractiveEffect() {
    for (auto& side : things_)
        for (auto& things : side) things.clear();
}

DESCRIBE(MBBattleSceneInteractiveAnimCollector, "MBBattleSceneInteractiveAnimCollector") {
    type.base<engine::Component>();
    MEMBERS(interactiveAnimations);
}

}  // namespace Client::Battle
