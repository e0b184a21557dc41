// Assets of the world map that tests and measurements make in code.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/physics.h"
#include "engine/scene_object.h"
#include "resources/resource_manager.h"
#include "worldmap/scene/attack_routes.h"
#include "worldmap/scene/model_manager.h"

namespace Worldmap {

// Tests add to the map and to the templates before they ask for a path; a request looks its path
// up in CreateResource.
struct MadeAssets final : Framework::ResourceManager {
    MadeAssets() {
        auto& config = engine::Asset::Make<ModelProjectorConfig>();
        config.Resources = {{"chosen", &material}};
        auto& routes = engine::Asset::Make<AttackRouteConfig>();
        // Two materials, so routes of type 0 and 1 are accepted and 2 is refused.
        routes.Materials = {&material, &material};
        auto& tower = MakeTemplate("tower");
        tower.SetTag("DisableCulling");
        assets = {{"Worldmap/Projector/Config", &config},
                  {"Worldmap/AttackRoute/Config", &routes},
                  {"Worldmap/Edge/EdgeMat", &material},
                  {"tree", &MakeTemplate("tree")},
                  {"tower", &tower}};
    }

    // Members are ready before the constructor's body runs, which builds the templates from
    // material and box.
    engine::Material& material = engine::Asset::Make<engine::Material>(*engine::Shader::Find("Unlit"));
    engine::Mesh& box = engine::Asset::Make<engine::Mesh>(engine::MakeBox());
    std::map<std::string, base::Ref<base::Living>> assets;
    int cleanups = 0;

private:
    void DoResourceCollect() override { ++cleanups; }
    struct Entry final : Framework::ResourceInternal {
        Entry(std::string_view path, base::Living* asset) : ResourceInternal(path), asset(asset) {}
        // Reports full progress from the first update on, so tests needn't wait out a load.
        float OnUpdate() override { return 1; }
        void OnClear() override {}
        base::Living* GetAsset() override { return asset; }
        // Borrowed from the map of assets, or null for an unknown path.
        base::Living* asset;
    };
    std::shared_ptr<Framework::ResourceInternal> CreateResource(std::string_view path) override {
        // operator[] adds an empty entry for an unknown path. The resource then has no asset, and
        // the failure shows up with whoever asked for it.
        return std::make_shared<Entry>(path, assets[std::string(path)].Get());
    }
    engine::SceneObject& MakeTemplate(const std::string& name) const {
        auto& made = engine::SceneObject::CreateTemplate(name);
        made.Add<engine::MeshFilter>().mesh = &box;
        made.Add<engine::MeshRenderer>().SetSharedMaterial(&material);
        made.Add<engine::BoxCollider>();
        return made;
    }
};

}  // namespace Worldmap
