/*
 * Moves the hero's objects to another layer at once, while its effects follow when Collect next
 * adds one during the highlight. Reset returns both to the origin layer.
 */
#include "battle/units/highlight.h"

#include "battle/gfx/gfx.h"

namespace Client::Battle::Unit {

void Highlight::SetObjects(engine::SceneObject& hero) {
    objects_.clear();
    hero.Walk(true, [&](engine::SceneObject& object) {
        objects_.emplace_back(&object);
        return true;
    });
}

void Highlight::SetLayerOfObjects(int layer) const {
    // Objects may have been destroyed since SetObjects, so empty references are skipped.
    for (auto& object : objects_)
        if (object) object->SetLayer(layer);
}
void Highlight::SetLayerOfGFXs(int layer) const {
    for (auto& collected : gfxs_) {
        auto gfx = collected.lock();
        if (gfx && gfx->QarnGameObject()) gfx->QarnGameObject()->SetLayer(layer, true);
    }
}

void Highlight::SetLayer(int layer) {
    layer_ = layer;
    SetLayerOfObjects(layer);
}

void Highlight::Reset() {
    layer_.reset();
    SetLayerOfObjects(originLayer_);
    SetLayerOfGFXs(originLayer_);
}

void Highlight::Collect(const GFXRef& gfx) {
    for (auto& collected : gfxs_)
        if (collected.lock() == gfx) return;
    gfxs_.push_back(gfx);
    // Moves all collected effects, so those from before the highlight join too.
    if (layer_) SetLayerOfGFXs(*layer_);
}

}  // namespace Client::Battle::Unit
