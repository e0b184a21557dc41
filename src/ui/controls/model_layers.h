// Separates the lights of several models that the interface shows at once, by giving each model a layer of its own.
#pragma once

#include "engine/graphics/light.h"
#include "engine/graphics/renderer.h"

namespace XUI {

// One of the layers that are reserved for such models.
class XUIModelLayer {
public:
    static constexpr int MINIMUM_LAYER_ID = 23, MAXIMUM_LAYER_ID = 30;

    int Id = TakeId();

private:
    static int TakeId();
};

// Attached to a model's root. The first model shown keeps its layers; each further one moves to a reserved layer.
class XUIModelLightSpliter final : public engine::Component {
protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    // An object with its original layer, or a light with its original culling mask.
    template <class T>
    struct Moved {
        base::Ref<T> what;
        int before;
    };
    std::optional<XUIModelLayer> layer_;
    std::vector<Moved<engine::SceneObject>> objects_;
    std::vector<Moved<engine::Light>> lights_;
};

}  // namespace XUI
