/*
 * Checks that the work of the world map's modules depends on what is in view or has changed, not
 * on the size of the map. Each function builds a world of its own around a MovingCamera: it starts
 * the module, adds objects, loads them, and returns the seconds of a frame or of a change. The
 * figures divide two such times, and the ratio at the end compares loading a map with copying its
 * bytes.
 */
#include "bench/ratio.h"
#include "config/config_data_manager.h"
#include "config/tables/WorldConstant.h"
#include "engine/graphics/camera.h"
#include "engine/test_host.h"
#include "tests/worldmap/made_assets.h"
#include "worldmap/data/map_controller.h"
#include "worldmap/data/utility.h"
#include "worldmap/scene/territory_edges.h"

namespace Worldmap {
namespace {

using base::Vector3;

// A camera that moves to and fro over a square map with something on every unit of the ground, so that it always sees
// the same amount.
class MovingCamera {
public:
    MovingCamera() {
        camera_.SetTag("MainCamera");
        camera_.Add<engine::Camera>().orthographic = true;
        camera_.Get<engine::Camera>()->orthographicSize = 8;
        camera_.GetTransform().SetRotation(base::FromEuler(90, 0, 0));
    }
    // Each call puts the camera at the other of two places, x = 15 or 16, so no LateUpdate finds
    // it where the last one left it.
    double SecondsOf(Framework::IModule& module) {
        return bench::Seconds([&] {
            isAside_ = !isAside_;
            camera_.GetTransform().SetPosition({isAside_ ? 16 : 15, 10, 15});
            module.LateUpdate();
        });
    }
    // Init may wait for assets, which only arrive while they are updated here.
    void Start(Framework::IModule& module) {
        module.Init();
        while (!module.IsInited()) assets_.Update();
    }
    // Waits until all that was added has loaded.
    void Load() {
        for (int i = 0; i < 3; ++i) assets_.Update();
    }

private:
    // Must stay first: the members below are created inside this engine.
    engine::TestEngine engine_;
    MadeAssets& assets_ = Framework::ResourceManager::Make<MadeAssets>();
    engine::SceneObject& camera_ = engine::SceneObject::Create("camera");
    bool isAside_ = false;
};

// Puts the models on a grid, one per unit: with a side of 316, number 317 stands at x = 1, z = 1.
// `another` names one more model, which is added without a transform.
double SecondsAmongModels(int side, const char* another = nullptr) {
    MovingCamera camera;
    auto& models = ModelManager::Instance();
    camera.Start(models);
    if (another) models.Add(another);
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
    // Each route leads 3 units along x and 2 along z, so neighbours overlap.
    for (int i = 0; i < side * side; ++i) {
        const Vector3 start(i % side, 0, i / side);
        routes.Add(start, start + Vector3(3, 0, 2), 0);
    }
    return camera.SecondsOf(routes);
}

// Moves 1,000 heroes along the x axis, at z = `height`: the camera sees them at 15, but not at 1000.
double SecondsOfMarch(float height) {
    MovingCamera camera;
    auto& models = ModelManager::Instance();
    camera.Start(models);
    std::vector<std::shared_ptr<Model>> heroes(1000);
    for (auto& hero : heroes) hero = models.Add("tree");
    float way = 0;
    auto march = [&] {
        // Goes up in steps of 0.01 and returns to 0 after reaching 1, so each call really moves
        // the heroes while they stay near x = 15.
        way = way < 1 ? way + 0.01f : 0;
        for (auto& hero : heroes)
            hero->SetTransform({15 + way, 0, height}, base::Quaternion(1, 0, 0, 0), Vector3(0.5f));
    };
    march();
    camera.Load();
    // The result isn't needed. These frames let the module settle which heroes are in view before
    // the moves alone are timed.
    camera.SecondsOf(models);
    return bench::Seconds(march);
}

// On a map that has borders around `lands` cells, replaces the borders of 500 neighbouring cells, rebuilds their meshes
// and lists those in view for drawing.
double SecondsOfNewBorders(int lands) {
    MovingCamera camera;
    auto rules = base::MakeShared<GameConfiguration::WorldConstant>();
    rules->HexagonEdgeWidth = 0.1f;
    // Set before the module starts, so that it finds the width of the edges.
    ConfigDataManager::Instance().WorldConstantRef = rules;
    auto& edges = GroundHexagonEdgeMngr::Instance();
    camera.Start(edges);
    camera.Load();
    constexpr int COLUMN = 400, BATCH = 500;
    auto add = [&](int first, int count) {
        // Numbers the cells row by row: cell 1,000 is row 2, column 200.
        for (int i = first; i < first + count; ++i)
            edges.AddHexagonEdge(63, Utility::GetCellPosition(i / COLUMN, i % COLUMN), 0);
    };
    add(0, lands);
    edges.BuildMesh();
    int next = 0;
    const double seconds = bench::Seconds([&] {
        // Wraps around to the first cell, so the batches keep hitting cells that already have
        // borders. `lands` must be a multiple of BATCH, or the last batch would go beyond it and
        // the map would grow.
        next = (next + BATCH) % lands;
        add(next, BATCH);
        edges.BuildMesh();
        edges.LateUpdate();
    });
    ConfigDataManager::Instance().Release();
    return seconds;
}

bench::Figure borders("world map, 500 new lands among 100,000 to 500 among 10,000", 1.5,
                      [] { return SecondsOfNewBorders(100'000) / SecondsOfNewBorders(10'000); });
bench::Figure always("world map, a frame with a model that is never culled to one without", 1.1,
                     [] { return SecondsAmongModels(100, "tower") / SecondsAmongModels(100); });
// Far below 1, so heroes out of sight must cost little more than half as much to move.
bench::Figure march("world map, moving heroes out of sight to moving them in sight", 0.55,
                    [] { return SecondsOfMarch(1000) / SecondsOfMarch(15); });
// The sides give 99,856 and 1,024 models. Even the smaller grid surrounds the camera.
bench::Figure models("world map, a frame among 100,000 models to one among 1,000", 1.3,
                     [] { return SecondsAmongModels(316) / SecondsAmongModels(32); });
bench::Figure routes("world map, a frame among 100,000 marches to one among 1,000", 1.3,
                     [] { return SecondsAmongRoutes(316) / SecondsAmongRoutes(32); });

bench::Ratio file("world map, loading 4 million cells to a copy of the file", 1.2, [] {
    MapController map;
    // 2,000 by 2,000 cells make the 4 million; the cities and states add lists of records to the
    // file.
    map.Reset(2000, 2000);
    for (int i = 0; i < 1000; ++i) map.GetMapData().Cities.push_back({{i, i}, uint32_t(i)});
    for (uint32_t i = 0; i < 60; ++i) map.GetMapData().States.push_back({i, std::vector<Point>(1000)});
    auto bytes = std::make_shared<std::string>(map.Write());
    auto loaded = std::make_shared<MapController>();
    auto copy = std::make_shared<std::string>();
    // Like Load, the copy keeps the old data until the new data is complete.
    return bench::Measurement{[=] { loaded->Load(*bytes); }, [=] { *copy = std::string(*bytes); }};
});

}  // namespace
}  // namespace Worldmap
