#include "bench/ratio.h"
#include "engine/graphics/camera.h"
#include "engine/test_host.h"
#include "tests/worldmap/made_assets.h"
#include "worldmap/data/map_controller.h"

namespace Worldmap {
namespace {

using base::Vector3;

// A camera that goes to and fro over a square map with something on every unit of the ground. Wherever it looks, it
// sees as much.
class MovingCamera {
public:
    MovingCamera() {
        camera_.SetTag("MainCamera");
        camera_.Add<engine::Camera>().orthographic = true;
        camera_.Get<engine::Camera>()->orthographicSize = 8;
        camera_.GetTransform().SetRotation(base::FromEuler(90, 0, 0));
    }
    double SecondsOf(Framework::IModule& module) {
        return bench::Seconds([&] {
            isAside_ = !isAside_;
            camera_.GetTransform().SetPosition({isAside_ ? 16 : 15, 10, 15});
            module.LateUpdate();
        });
    }
    // Until what was added is there.
    void Start(Framework::IModule& module) {
        module.Init();
        while (!module.IsInited()) assets_.Update();
    }
    void Load() {
        for (int i = 0; i < 3; ++i) assets_.Update();
    }

private:
    engine::TestEngine engine_;
    MadeAssets& assets_ = Framework::ResourceManager::Make<MadeAssets>();
    engine::SceneObject& camera_ = engine::SceneObject::Create("camera");
    bool isAside_ = false;
};

double SecondsAmongModels(int side) {
    MovingCamera camera;
    auto& models = ModelManager::Instance();
    camera.Start(models);
    for (int i = 0; i < side * side; ++i)
        models.Add("tree")->SetTransform({i % side, 0, i / side}, base::Quaternion(1, 0, 0, 0), Vector3(0.5f));
    camera.Load();
    return camera.SecondsOf(models);
}

double SecondsAmongRoutes(int side) {
    MovingCamera camera;
    auto& routes = AttackRouteManager::Instance();
    camera.Start(routes);
    routes.MaximumVisibleCount = 0;
    for (int i = 0; i < side * side; ++i) {
        const Vector3 start(i % side, 0, i / side);
        routes.Add(start, start + Vector3(3, 0, 2), 0);
    }
    return camera.SecondsOf(routes);
}

bench::Figure models("world map, a frame among 100,000 models to one among 1,000", 1.5,
                     [] { return SecondsAmongModels(316) / SecondsAmongModels(32); });
bench::Figure routes("world map, a frame among 100,000 marches to one among 1,000", 1.5,
                     [] { return SecondsAmongRoutes(316) / SecondsAmongRoutes(32); });

bench::Ratio file("world map, loading 4 million cells to a copy of the file", 2.5, [] {
    MapController map;
    map.Reset(2000, 2000);
    for (int i = 0; i < 1000; ++i) map.GetMapData().Cities.push_back({{i, i}, uint32_t(i)});
    for (uint32_t i = 0; i < 60; ++i) map.GetMapData().States.push_back({i, std::vector<Point>(1000)});
    auto bytes = std::make_shared<std::string>(map.Write());
    auto loaded = std::make_shared<MapController>();
    auto copy = std::make_shared<std::string>();
    // Both hold the old one until the new one is there.
    return bench::Measurement{[=] { loaded->Load(*bytes); }, [=] { *copy = std::string(*bytes); }};
});

}  // namespace
}  // namespace Worldmap
