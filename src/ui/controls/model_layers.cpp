/*
 * Gives each model that is enabled while another one is shown a layer of its own, and restricts
 * the model's lights to that layer. The engine-wide Layers service counts the shown models and
 * pools the layers. OnEnable records the former layers and masks, and OnDisable writes them back
 * and returns the layer to the pool.
 */
#include "ui/controls/model_layers.h"

#include "engine/scene_object.h"
#include "framework/pool.h"

namespace XUI {

using namespace base;

DESCRIBE(XUIModelLightSpliter, "XUI.XUIModelLightSpliter") {
    type.base<engine::Component>();
}

namespace {

struct Layers {
    int next = XUIModelLayer::MINIMUM_LAYER_ID;
    int modelsShown = 0;
    Framework::Pool<std::optional<XUIModelLayer>> idle{Framework::Pool<std::optional<XUIModelLayer>>::UNLIMITED,
                                                       [] { return XUIModelLayer(); }};

    static Layers& Get() { return engine::Current().Service<Layers>(); }
};

}  // namespace

int XUIModelLayer::TakeId() {
    const int next = Layers::Get().next++;
    if (next <= MAXIMUM_LAYER_ID) return next;
    log::Error("UIModel层级已经分配殆尽!");
    // Beyond the last id the numbers start over, so layers are shared from then on: 31 becomes 8 %
    // 8 + 23 = 23, and 32 becomes 24.
    return (next - MINIMUM_LAYER_ID) % (MAXIMUM_LAYER_ID - MINIMUM_LAYER_ID + 1) + MINIMUM_LAYER_ID;
}

void XUIModelLightSpliter::OnEnable() {
    // The first model leaves layer_ empty, which tells OnDisable that there is nothing to restore.
    if (++Layers::Get().modelsShown == 1) return;
    layer_ = Layers::Get().idle.Spawn();
    for (engine::Renderer* renderer : GetObject().GetAllBelow<engine::Renderer>(false)) {
        engine::SceneObject& object = renderer->GetObject();
        objects_.push_back({&object, object.Layer()});
        object.SetLayer(layer_->Id);
    }
    for (engine::Light* light : GetObject().GetAllBelow<engine::Light>(false)) {
        lights_.push_back({light, light->cullingMask});
        // A mask has one bit per layer, so the light reaches this layer only.
        light->cullingMask = 1 << layer_->Id;
    }
}

void XUIModelLightSpliter::OnDisable() {
    --Layers::Get().modelsShown;
    if (!layer_) return;
    Layers::Get().idle.Recycle(std::exchange(layer_, std::nullopt));
    // In reverse order: an object with two renderers is listed twice, and only its first entry has the original layer.
    for (auto moved = objects_.rbegin(); moved != objects_.rend(); ++moved)
        if (moved->what) moved->what->SetLayer(moved->before);
    for (const auto& moved : lights_)
        if (moved.what) moved.what->cullingMask = moved.before;
    objects_.clear();
    lights_.clear();
}

}  // namespace XUI
