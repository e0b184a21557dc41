// Reactions to a heavy hit: soldiers are thrown back, an effect plays, the camera shakes, and objects of the scene move
// or break.
#pragma once

#include "battle/gfx/gfx_action.h"
#include "battle/units/army.h"
#include "config/tables/BattleGethitEffectTemplate.h"
#include "framework/module.h"

namespace Client::Battle {

class BattleGethitEffect {
public:
    BattleGethitEffect(int battleGethitEffectId, std::shared_ptr<Unit::Army> targetArmy,
                       std::shared_ptr<Unit::Unit> caster, bool isAttacker);

    void Play();
    void Tick(float deltaTime);
    void Stop() { isPlaying_ = false, timer_.Exceed(); }
    bool IsPlaying() const { return isPlaying_ && hasReacted_; }
    bool CanDestroy() const { return !isPlaying_ && timer_.IsExceed(); }

private:
    void React();
    void BeginDueEffects();

    base::Shared<GameConfiguration::BattleGethitEffectTemplate> data_;  // null if the id is unknown
    GFXProcessor::GFXAction::Track<GameConfiguration::BattleSceneInteractiveEffectData> interactiveEffects_;
    std::shared_ptr<Unit::Army> targetArmy_;
    std::shared_ptr<Unit::Unit> caster_;  // plays the reaction's effect actions
    // Whether the unit that was hit stands on the upper side of the battlefield. OurSide_ActionName is then played by
    // scene objects with "attacker" in their names, otherwise by those with "defender".
    bool isAttacker_;
    Framework::Counter timer_{0};
    bool isPlaying_ = false;
    bool hasReacted_ = false;
};

class BattleGethitEffectManager final : public Framework::IModule {
public:
    static BattleGethitEffectManager& Instance() { return engine::Current().Service<BattleGethitEffectManager>(); }
    using EffectRef = std::shared_ptr<BattleGethitEffect>;

    EffectRef CreateHitEffect(int battleGethitEffectId, std::shared_ptr<Unit::Army> targetArmy,
                              std::shared_ptr<Unit::Unit> caster, bool isAttacker);
    void DestroyHitEffect(EffectRef effect) { std::erase(battleGethitEffects_, effect); }
    void DestroyAllHitEffect() { battleGethitEffects_.clear(); }

    void Fini() override { DestroyAllHitEffect(); }
    void Update() override;

private:
    std::vector<EffectRef> battleGethitEffects_;
};

// Animates objects of the battle scene when a unit takes a heavy hit. The objects are grouped by side and size.
class BattleSceneInteractiveEffectManager {
public:
    static BattleSceneInteractiveEffectManager& Instance() {
        return engine::Current().Service<BattleSceneInteractiveEffectManager>();
    }
    using Animations = std::vector<base::Ref<engine::Animation>>;

    void SetInteractiveAnimations(const Animations& animations);
    void Begin(const GameConfiguration::BattleSceneInteractiveEffectData& effect, bool isAttacker);
    void ResetBattleSceneInteractiveEffect();

private:
    struct Thing {
        base::Ref<engine::Animation> animation;
        std::string clip;  // the last one played
    };
    static void Play(std::vector<Thing>& things, const std::string& clip);
    std::vector<Thing> things_[2][2];  // first index: attacker, defender; second: big, small
};

// Component of the battle scene that registers its animated objects with the manager.
class MBBattleSceneInteractiveAnimCollector final : public engine::Component {
public:
    BattleSceneInteractiveEffectManager::Animations interactiveAnimations;

protected:
    void OnCreate() override {
        BattleSceneInteractiveEffectManager::Instance().SetInteractiveAnimations(interactiveAnimations);
    }
};

}  // namespace Client::Battle
