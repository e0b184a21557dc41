// Lifts a hero out of a dark scene: what stands on another layer keeps its light, with the effects of its cast.
#pragma once

#include "battle/units/unit.h"

namespace Client::Battle::Unit {

class Highlight {
public:
    explicit Highlight(const engine::SceneObject& hero) : originLayer_(hero.Layer()) {}
    void SetObjects(engine::SceneObject& hero);  // its own, without what hangs on them later
    void SetLayer(int layer);
    void Reset();
    int OriginLayer() const { return originLayer_; }

    void Collect(const GFXRef& gfx);  // of the cast; those of earlier ones no longer follow the hero
    void ForgetGFX() { gfxs_.clear(); }

private:
    void SetLayerOfObjects(int layer) const;
    void SetLayerOfGFXs(int layer) const;

    std::vector<base::Ref<engine::SceneObject>> objects_;
    std::vector<std::weak_ptr<GFXProcessor::GFX>> gfxs_;
    const int originLayer_;
    std::optional<int> layer_;  // while it is lifted
};

}  // namespace Client::Battle::Unit
