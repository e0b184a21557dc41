// Keeps a hero bright while the scene is darkened, by moving the hero and the effects of its cast to another layer.
#pragma once

#include "battle/units/unit.h"

namespace Client::Battle::Unit {

class Highlight {
public:
    explicit Highlight(const engine::SceneObject& hero) : originLayer_(hero.Layer()) {}
    // Sets the objects to highlight: the hero and all its current children. Those added later aren't included.
    void SetObjects(engine::SceneObject& hero);
    void SetLayer(int layer);
    void Reset();
    int OriginLayer() const { return originLayer_; }

    void Collect(const GFXRef& gfx);  // adds an effect of the current cast
    void ForgetGFX() { gfxs_.clear(); }

private:
    void SetLayerOfObjects(int layer) const;
    void SetLayerOfGFXs(int layer) const;

    std::vector<base::Ref<engine::SceneObject>> objects_;
    std::vector<std::weak_ptr<GFXProcessor::GFX>> gfxs_;
    const int originLayer_;
    std::optional<int> layer_;  // set while the hero is highlighted
};

}  // namespace Client::Battle::Unit
