// Marches on the world map, drawn as straight strips that show their progress. Only those nearest to the point that the
// main camera looks at are drawn.
#pragma once

#include "engine/graphics/material.h"
#include "engine/graphics/mesh.h"
#include "framework/module.h"
#include "resources/resource_manager.h"
#include "worldmap/scene/ground_index.h"

namespace Worldmap {

// A data asset: the material of each type of route.
class AttackRouteConfig final : public engine::Asset {
public:
    std::vector<base::Ref<engine::Material>> Materials;
};

class AttackRoute : public GroundIndex::Item {
public:
    using IsObject = void;
    static constexpr float WIDTH = 0.2f;

    AttackRoute(int id, const base::Vector3& start, const base::Vector3& end, base::Ref<engine::Material> material);

    int Id() const { return id_; }
    void SetProgress(float progress) { progress_ = progress; }
    bool InternalVisible() const { return isVisible_; }
    // The squared distance from the point that the camera looks at to the nearest point of the route; the largest float
    // while the route is out of view.
    float InternalDistance() const { return distance_; }

    // Updates InternalVisible and InternalDistance; returns whether the route is in view.
    bool Cull(std::span<const base::Plane> planes, const base::Vector3& focus);
    void Leave();  // marks the route as out of view
    void Draw(const engine::Mesh& strip) const;
    base::Bounds AABB() const;

private:
    float SquaredDistanceTo(const base::Vector3& point) const;

    int id_;
    base::Vector3 start_, end_;
    float length_;
    base::Matrix4 place_;    // from the route's space (along z, its middle at the origin) to the world
    base::Matrix4 toRoute_;  // the inverse of place_
    base::Ref<engine::Material> material_;
    float progress_ = 0;
    bool isVisible_ = false;
    float distance_ = std::numeric_limits<float>::max();
};

class AttackRouteManager final : public Framework::IModule {
public:
    // Routes lie at slightly different heights, so that crossing ones don't flicker.
    static constexpr int MAXIMUM_LAYER_COUNT = 100;
    static constexpr float LAYER_OFFSET = 0.001f;
    static constexpr int DEFAULT_MAXIMUM_VISIBLE_COUNT = 300;
    static constexpr std::string_view RESOURCE_PATH = "Worldmap/AttackRoute/Config";
    static AttackRouteManager& Instance() { return engine::Current().Service<AttackRouteManager>(); }

    int MaximumVisibleCount = 0;  // routes drawn in a frame; unlimited if negative

    int AllocId() { return lastId_ = lastId_ == std::numeric_limits<int>::max() ? 0 : lastId_ + 1; }

    // Returns null if the type has no material, or if the materials haven't loaded yet.
    std::shared_ptr<AttackRoute> Add(const base::Vector3& start, const base::Vector3& end, int type);
    void Remove(const std::shared_ptr<AttackRoute>& route);
    void SetVisible(bool visible) { visible_ = visible; }  // while hidden, there are no events either

    void Init() override;
    bool IsInited() override { return bool(config_); }
    void Fini() override;
    void LateUpdate() override;

private:
    void OnLoaded(Framework::ResourceRef resource);

    Framework::ResourceRef resource_;
    base::Ref<AttackRouteConfig> config_;
    base::Ref<engine::Mesh> strip_;

    std::unordered_map<int, std::shared_ptr<AttackRoute>> routes_;  // by id
    GroundIndex index_;
    bool visible_ = true;
    int layerCounter_ = 0;
    int lastId_ = 0;
};

}  // namespace Worldmap
