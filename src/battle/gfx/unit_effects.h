// Temporary changes that an effect action makes to its unit and the screen: the scene behind the unit darkens, the unit
// is scaled, or it is hidden. Only one of each kind runs at a time; another one is refused and logged.
#pragma once

#include "battle/units/unit.h"
#include "config/tables/BattleUnitHideKeyFrame.h"
#include "config/tables/BattleUnitScaleKeyFrame.h"
#include "config/tables/BlackScreenKeyFrame.h"
#include "engine/engine.h"
#include "engine/graphics/material.h"

namespace Client::GFXProcessor::GFXAction {

using Battle::Unit::UnitBase;

// Base class of the effects below. Holds the unit and the key frame of the running effect, and times its phases.
template <class KeyFrame, size_t PHASES>
class UnitEffect {
public:
    using UnitRef = std::shared_ptr<UnitBase>;
    using KeyFrameRef = base::Shared<KeyFrame>;

protected:
    bool IsRunning() const { return unit_ != nullptr; }
    UnitRef unit_;
    KeyFrameRef keyFrame_;

    void Start(const UnitRef& unit, const KeyFrameRef& keyFrame, float seconds) {
        unit_ = unit;
        keyFrame_ = keyFrame;
        for (auto& phase : phases_) phase.Redefine(0);
        phases_[0].Redefine(seconds);
    }
    UnitRef Finish() {
        keyFrame_ = nullptr;
        return std::exchange(unit_, nullptr);
    }
    // Advances the phase, and returns true if that ends it. The next phase begins in the same frame, and is advanced by
    // the whole `deltaTime`, too.
    bool Ends(size_t phase, float deltaTime) {
        return phases_[phase].IsNotExceed() && phases_[phase].Increase(deltaTime);
    }
    void BeginPhase(size_t phase, float seconds) { phases_[phase].Redefine(seconds); }
    bool IsIn(size_t phase) const { return phases_[phase].IsNotExceed(); }
    float PartOf(size_t phase) const { return phases_[phase].CurrentNormalized(); }

private:
    std::array<Framework::Counter, PHASES> phases_;
};

class BattleBlackScreenManager final : public UnitEffect<GameConfiguration::BlackScreenKeyFrame, 3> {
public:
    static BattleBlackScreenManager& Instance() { return engine::Current().Service<BattleBlackScreenManager>(); }
    void Begin(const UnitRef& battleUnit, const KeyFrameRef& blackScreenKeyFrame);
    void Tick(float deltaTime);
    void ResetBlackScreen();
    bool isBlackScreening() const { return IsRunning(); }

private:
    bool FindObjects();
    void Show(float alpha);
    void SetActive(bool active);

    // Objects below the main camera, found by name. `material_` belongs to plane_, which darkens what is behind it.
    base::Ref<engine::Transform> camera_, plane_, uiPlane_;
    base::Ref<engine::Material> material_;
};

class BattleUnitScaleManager final : public UnitEffect<GameConfiguration::BattleUnitScaleKeyFrame, 3> {
public:
    static BattleUnitScaleManager& Instance() { return engine::Current().Service<BattleUnitScaleManager>(); }
    void Begin(const UnitRef& battleUnit, const KeyFrameRef& battleUnitScaleKeyFrame);
    void Tick(float deltaTime);
    void ResetBattleUnitScale();
    bool isBattleUnitScaling() const { return IsRunning(); }

private:
    base::Vector3 orgBattleUnitScale_{1, 1, 1};
};

class BattleUnitHideManager final : public UnitEffect<GameConfiguration::BattleUnitHideKeyFrame, 1> {
public:
    static BattleUnitHideManager& Instance() { return engine::Current().Service<BattleUnitHideManager>(); }
    void Begin(const UnitRef& battleUnit, const KeyFrameRef& battleUnitHideKeyFrame);
    void Tick(float deltaTime);
    void ResetBattleUnitHide();
    bool isBattleUnitHiding() const { return IsRunning(); }
};

}  // namespace Client::GFXProcessor::GFXAction
