// Puts the main camera where battles are seen from, and gives its lens back afterwards.
#pragma once

#include "engine/graphics/asset.h"
#include "resources/resource_group.h"

namespace Client {

class BattleCameraConfig final : public engine::Asset {
public:
    base::Vector3 Center{0, 0, 0};  // what it looks at
    base::Vector3 InitPos{0, 0, 0};
    float InitFov = 60;
    float ZFar = 1000;
};

class BattleCamera {
public:
    using IsObject = void;
    static constexpr const char* CONFIG_PATH = "Camera/BattleCameraConfig";
    ~BattleCamera() { Dispose(); }

    static void Load(const std::shared_ptr<BattleCamera>& camera, const Framework::ResourceGroupRef& group);
    void Init(const BattleCameraConfig& config);
    void Dispose();

private:
    static void SetLens(float fieldOfView, float farClipPlane);  // also of the cameras below it
    struct Lens {
        float fieldOfView, farClipPlane;
    };
    std::optional<Lens> before_;
};

}  // namespace Client
