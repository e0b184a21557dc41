// Several models shown at a time in the interface: each has lamps of its own, which light no other.
#pragma once

#include "engine/graphics/light.h"
#include "engine/graphics/renderer.h"

namespace XUI {

// One of the layers that are kept for such models.
class XUIModelLayer {
public:
    static constexpr int MINIMUM_LAYER_ID = 23, MAXIMUM_LAYER_ID = 30;

    int Id = TakeId();

private:
    static int TakeId();
};

// On a model's root. The first model that is shown keeps its layers; the others move to one of their own.
class XUIModelLightSpliter final : public engine::Component {
protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    // What was there before.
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
