/*
 * Runs the modules that put the world map on the screen: models, territory edges, attack routes
 * and the squares of the scene, followed by smaller components and the editor's tools. Tests make
 * their calls, let Frame play one frame after another, and then look at what the engine holds:
 * objects, renderers and the draw commands of the last frame. The managers are shared instances,
 * so a test that wants a fresh start calls Fini and then Start again.
 */
#include <gtest/gtest.h>

#include "audio/world_sounds.h"
#include "base/log.h"
#include "config/config_data_manager.h"
#include "config/tables/WorldConstant.h"
#include "engine/animation/animation.h"
#include "engine/audio/audio_clip.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/test_host.h"
#include "framework/scene/scene_manager.h"
#include "framework/timer.h"
#include "framework/tween/tweens.h"
#include "tests/worldmap/made_assets.h"
#include "worldmap/data/model_offset.h"
#include "worldmap/editor/map_gizmos.h"
#include "worldmap/editor/map_tools.h"
#include "worldmap/scene/area_mask.h"
#include "worldmap/scene/events.h"
#include "worldmap/scene/map_components.h"
#include "worldmap/scene/territory_edges.h"

using namespace base;
using namespace engine;
using Framework::ResourceManager;

namespace Worldmap {
namespace {

class WorldTest : public testing::Test {
protected:
    WorldTest() {
        // The camera looks down on the ground between -5 and 5.
        camera.SetTag("MainCamera");
        camera.GetTransform().SetPosition({0, 10, 0});
        camera.GetTransform().SetRotation(FromEuler(90, 0, 0));
        // A parallel projection, so the height of a thing doesn't change whether it is in view; a
        // model at x = 7 or 20 is outside.
        camera.Add<Camera>().orthographic = true;
        camera.Get<Camera>()->SetAspect(1);
    }
    // One frame, with the module's LateUpdate.
    void Frame(Framework::IModule& module) {
        // Assets arrive and due timers fire first, so the module finds both done in its
        // LateUpdate. Step comes last because it draws what the module has put up.
        resources.Update();
        Framework::TimerManager::Instance().Update();
        module.LateUpdate();
        engine.Step(0.1);
    }
    void Start(Framework::IModule& module) {
        module.Init();
        // Starting may wait for assets, which takes frames. The limit of five keeps a module that
        // never gets ready from hanging the test.
        for (int i = 0; i < 5 && !module.IsInited(); ++i) Frame(module);
        ASSERT_TRUE(module.IsInited());
    }
    static std::vector<DrawCommand> Drawn() {
        std::vector<DrawCommand> drawn;
        for (auto& command : Graphics::LastFrame())
            if (auto* draw = std::get_if<DrawCommand>(&command)) drawn.push_back(*draw);
        return drawn;
    }

    // Members are made in this order: the engine has to exist before the resources and the camera
    // are created, and it is the last of them to go.
    TestEngine engine;
    LogCapture log;
    MadeAssets& resources = ResourceManager::Make<MadeAssets>();
    SceneObject& camera = SceneObject::Create("camera");
};

class ModelsTest : public WorldTest {
protected:
    ModelsTest() { Start(models); }
    std::shared_ptr<Model> Add(const std::string& path, float x) {
        auto model = models.Add(path);
        model->SetTransform({x, 0, 0}, Quaternion(1, 0, 0, 0), Vector3(1));
        return model;
    }
    void Frames(int count = 2) {
        while (count-- > 0) Frame(models);
    }
    ModelManager& models = ModelManager::Instance();
};

TEST_F(ModelsTest, SoundsAreHeardWhereTheModelStands) {
    // What is added to the template comes along with the clones made of it later.
    auto& tree = dynamic_cast<SceneObject&>(*resources.assets["tree"]);
    tree.Add<WorldAutomaticallyPlayer>().wolrdAudioGroup.audioClip =
        &Asset::Make<AudioClip>(std::vector<int16_t>(1000), 1, 1000);
    // Out of view at x = 7: a sound doesn't wait for the camera to see its model.
    Add("tree", 7);
    Frames();
    auto* sound = Scene::FindFirst<AudioSource>();
    ASSERT_TRUE(sound);
    EXPECT_EQ(sound->GetTransform().Position(), Vector3(7, 0, 0));
}

TEST_F(ModelsTest, WhatIsSetBeforeTheTemplateArrivesTakesEffect) {
    auto model = Add("tree", 2);
    // Name and tint have no object to act on yet; the model keeps them and applies them once its
    // clone exists.
    model->SetName("oak");
    model->SetTintColor(Color(1, 0, 0));
    auto ring = model->AddProjector("chosen");
    ASSERT_TRUE(ring);
    EXPECT_FALSE(model->AddProjector("unknown"));
    EXPECT_FALSE(model->Loaded());
    Frames();
    ASSERT_TRUE(model->Loaded());
    SceneObject* object = Scene::Find("Worldmap/oak");
    ASSERT_TRUE(object);
    EXPECT_EQ(object->GetTransform().Position(), Vector3(2, 0, 0));
    EXPECT_EQ(object->Get<MeshRenderer>()->PropertyBlock().GetColor("_TintColor"), Color(1, 0, 0));
    EXPECT_EQ(model->AABB(), (Bounds{{2, 0, 0}, {0.5f, 0.5f, 0.5f}}));

    auto drawn = Drawn();
    ASSERT_EQ(drawn.size(), 2u) << "the model and its ring";
    EXPECT_EQ(drawn[1].layer, 9);
    EXPECT_TRUE(drawn[1].block.HasProperty("_ScaleAndOffset"));
    EXPECT_EQ(drawn[1].block.GetVector("_Model"), Vector4(2, 0, 0, 1)) << "the picture lies relative to it";
    model->RemoveProjector(ring);
    Frames(1);
    EXPECT_EQ(Drawn().size(), 1u);
}

TEST_F(ModelsTest, OnlyWhatTheCameraSeesIsShown) {
    auto inView = Add("tree", 0), outside = Add("tree", 20), tower = Add("tower", 20);
    // Finds a model by its place, so it can't tell outside from tower, which share x = 20. That is
    // why outside gets a name and is checked through its own renderer.
    auto isShown = [](const std::shared_ptr<Model>& model) {
        for (auto* renderer : Scene::FindAll<MeshRenderer>())
            if (renderer->IsEnabled() && renderer->GetTransform().Position() == model->Position()) return true;
        return false;
    };
    outside->SetName("outside");
    Frames();
    auto renderer = Scene::Find("outside")->Get<MeshRenderer>();
    EXPECT_TRUE(isShown(inView) && tower->DisableCulling());
    EXPECT_FALSE(renderer->IsEnabled());

    outside->SetTransform({1, 0, 0}, Quaternion(1, 0, 0, 0), Vector3(1));
    Frames(1);
    EXPECT_TRUE(renderer->IsEnabled());
    outside->SetVisible(false);
    EXPECT_FALSE(renderer->IsEnabled());
    // The camera leaves, but culling is worked out frame by frame: SetVisible goes by the last
    // result, when the model was in view.
    camera.GetTransform().SetPosition({100, 10, 0});
    outside->SetVisible(true);
    EXPECT_TRUE(renderer->IsEnabled()) << "until the next frame finds it out of view";
    Frames(1);
    EXPECT_FALSE(renderer->IsEnabled() || isShown(inView));
    EXPECT_TRUE(isShown(tower));
}

TEST_F(ModelsTest, OneOutOfSightMovesWithItsObject) {
    auto hero = Add("tree", 20);
    hero->SetName("hero");
    Frames();
    Transform& object = Scene::Find("hero")->GetTransform();
    auto moveTo = [&](float x) { hero->SetTransform({x, 0, 0}, Quaternion(1, 0, 0, 0), Vector3(1)); };
    // Even for a culled model, the object, the bounds and the ray test follow the new place at
    // once, without a frame in between.
    moveTo(30);
    EXPECT_EQ(object.Position().x, 30) << "what hangs on it may be seen, heard or shine";
    EXPECT_EQ(hero->AABB(), (Bounds{{30, 0, 0}, {0.5f, 0.5f, 0.5f}}));
    EXPECT_EQ(models.Intersect({{30, 10, 0}, {0, -1, 0}}), hero);
    moveTo(2);
    Frames(1);
    EXPECT_EQ(object.Position().x, 2);
    EXPECT_TRUE(object.GetObject().Get<MeshRenderer>()->IsEnabled());
    moveTo(3);
    EXPECT_EQ(object.Position().x, 3);
}

TEST_F(ModelsTest, OneThatHasShrunkAwayComesBackInItsSize) {
    auto hero = Add("tree", 0);
    hero->SetName("hero");
    Frames();
    Transform& object = Scene::Find("hero")->GetTransform();
    // The object is changed without the model knowing. Showing it again has to write the model's
    // own scale and rotation, and not just the new position.
    object.SetLocalScale(Vector3(0));  // as a tween does
    object.SetEuler({0, 0, 90});
    hero->SetVisible(false);
    hero->SetTransform({2, 0, 0}, Quaternion(1, 0, 0, 0), Vector3(1));
    hero->SetVisible(true);
    EXPECT_EQ(object.LocalScale(), Vector3(1));
    EXPECT_EQ(object.Rotation(), Quaternion(1, 0, 0, 0));
}

TEST_F(ModelsTest, ARingIsThereBeforeItsModel) {
    // The delay of 5 seconds is far longer than the three frames of 0.1 played here, so the one
    // thing drawn is the ring, at the place set on the model.
    auto model = models.DelayedAdd("tree", 5);
    model->AddProjector("chosen");
    Frames();
    model->SetTransform({4, 0, 0}, Quaternion(1, 0, 0, 0), Vector3(1));
    Frames(1);
    ASSERT_EQ(Drawn().size(), 1u);
    EXPECT_EQ(Drawn()[0].matrix[3].x, 4);
}

TEST_F(ModelsTest, DelaysShowAndRemoveLater) {
    // Frames last 0.1 seconds: after 3 the clone exists but is hidden, after 8 the 0.55 seconds
    // have passed. The removal after 0.25 seconds likewise falls between the first frame and the
    // fifth.
    auto model = models.DelayedAdd("tree", 0.55f);
    Frames(3);
    auto* renderer = Scene::FindFirst<MeshRenderer>();
    ASSERT_TRUE(renderer);
    EXPECT_FALSE(renderer->IsEnabled());
    Frames(5);
    EXPECT_TRUE(renderer->IsEnabled());
    models.DelayedRemove(model, 0.25f);
    Frames(1);
    EXPECT_TRUE(model->Loaded());
    Frames(4);
    EXPECT_FALSE(model->Loaded());
    // Removing a model that is already gone changes nothing.
    models.Remove(model);
    EXPECT_FALSE(Scene::FindFirst<MeshRenderer>());
}

TEST_F(ModelsTest, ARayHitsTheNearest) {
    auto first = Add("tree", 0), same = Add("tree", 0), high = Add("tree", 0);
    high->SetTransform({0, 3, 0}, Quaternion(1, 0, 0, 0), Vector3(1));
    Ray down{{0, 10, 0}, {0, -1, 0}};
    EXPECT_EQ(models.Intersect(down), nullptr);
    Frames();
    EXPECT_EQ(models.Intersect(down), high);
    high->SetVisible(false);
    // first and same are equally far away, and the one added earlier wins. The box reaches 0.5
    // above the ground, so the ray from 10 travels 9.5.
    EXPECT_EQ(models.Intersect(down), first);
    EXPECT_FLOAT_EQ(first->Intersect(down).value(), 9.5f);
    EXPECT_EQ(models.Intersect({{5, 10, 0}, {0, -1, 0}}), nullptr);
}

TEST_F(ModelsTest, TweensOfTheGroupPlay) {
    auto& tree = dynamic_cast<SceneObject&>(*resources.assets["tree"]);
    for (int group : {1, 2}) {
        auto& tween = tree.Add<Framework::TweenScale>();
        tween.tweenGroup = group;
        // Disabled in the template, so a tween found enabled later was started by PlayTween.
        tween.SetEnabled(false);
    }
    auto model = Add("tree", 0);
    model->PlayTween(2);
    Frames();
    std::string playing;
    for (auto* tween : Scene::FindAll<Framework::TweenScale>())
        if (tween->IsEnabled()) playing += std::to_string(tween->tweenGroup);
    EXPECT_EQ(playing, "2");
}

TEST_F(ModelsTest, SoundsWaitForTheModel) {
    auto& tree = dynamic_cast<SceneObject&>(*resources.assets["tree"]);
    WorldAudioGroup wind;
    wind.name = "wind";
    wind.audioClip = &Asset::Make<AudioClip>(std::vector<int16_t>(1000), 1, 1000);
    tree.Add<WorldAudioPlayer>().worldAudioGroups = {wind};
    // There is no clone to play it yet; the request is kept until the template arrives.
    Add("tree", 0)->PlayAudio("wind");
    EXPECT_FALSE(Scene::FindFirst<AudioSource>());
    Frames();
    EXPECT_TRUE(Scene::FindFirst<AudioSource>());
}

TEST_F(ModelsTest, AWrongTemplateAndAResetLeaveNothingBehind) {
    // A material can't be cloned into a model, so it is reported and the model stays unloaded.
    auto wrong = models.Add("Worldmap/Edge/EdgeMat");
    auto model = Add("tree", 0), late = Add("tree", 1);
    Frames();
    EXPECT_TRUE(log.Has(LogLevel::Error, "无效的大地图模型资源: Worldmap/Edge/EdgeMat"));
    // Still on its way when Fini runs, and it must not turn up after the restart either.
    models.Add("tree");
    models.Fini();
    EXPECT_FALSE(models.IsInited() || model->Loaded() || wrong->Loaded());
    Start(models);
    Frames();
    EXPECT_FALSE(Scene::FindFirst<MeshRenderer>());
}

TEST_F(ModelsTest, WithoutTheirRootThereAreNone) {
    models.Root()->Destroy();
    auto model = models.Add("tree");
    Frames();
    EXPECT_FALSE(model->Loaded());
    // Reported once, although two frames have gone by.
    EXPECT_EQ(log.Count("missing or destroyed"), 1);
}

class EdgesTest : public WorldTest {
protected:
    EdgesTest() {
        // BuildMesh takes the width and height of the strips from these rules and throws without
        // them, so they have to be there before a test builds.
        auto rules = MakeShared<GameConfiguration::WorldConstant>();
        rules->HexagonEdgeWidth = 0.1f;
        rules->HexagonEdgeHeightBias = 0.05f;
        ConfigDataManager::Instance().WorldConstantRef = rules;
        Start(edges);
    }
    ~EdgesTest() override { ConfigDataManager::Instance().Release(); }
    MeshData Built() {
        edges.BuildMesh();
        Frame(edges);
        auto drawn = Drawn();
        // Anything but a single mesh gives empty data, so a check on the vertices also fails when
        // there are several.
        return drawn.size() == 1 ? drawn[0].mesh->Data() : MeshData();
    }
    GroundHexagonEdgeMngr& edges = GroundHexagonEdgeMngr::Instance();
};

TEST_F(EdgesTest, StripsRunAlongTheSides) {
    const Vector3 center(3, 7, 4);
    edges.AddHexagonEdge(63, center, 0);
    MeshData whole = Built();
    // Six strips of 4 vertices and 6 indices. In each strip two vertices lie on the rim, 0.5 from
    // the centre, then two further in at 0.5 - 0.1 = 0.4. The height is the bias of 0.05; the 7 of
    // the centre plays no part.
    EXPECT_EQ(whole.vertices.size(), 24u);
    EXPECT_EQ(whole.subMeshes.at(0).indices.size(), 36u);
    for (size_t i = 0; i < whole.vertices.size(); ++i) {
        EXPECT_FLOAT_EQ(whole.vertices[i].y, 0.05f);
        Vector2 out(whole.vertices[i].x - 3, whole.vertices[i].z - 4);
        EXPECT_NEAR(glm::length(out), i % 4 < 2 ? 0.5f : 0.4f, 1e-5) << i;
    }

    edges.AddHexagonEdge(1, center, 9, Color(1, 0, 0));  // replaces all six strips by a single one on the northern side
    MeshData one = Built();
    ASSERT_EQ(one.vertices.size(), 4u);
    const float top = 4 + 0.4330127f;
    // With no strips on the sides next to it, the inner corners lie on those sides instead of at
    // 0.4 from the centre: 0.1 along a side that slopes by 60 degrees is 0.05 in x and 0.0866025
    // in z.
    const Vector3 corners[] = {{2.75f, 0.05f, top},
                               {3.25f, 0.05f, top},
                               {2.75f - 0.05f, 0.05f, top - 0.0866025f},
                               {3.25f + 0.05f, 0.05f, top - 0.0866025f}};
    for (int i = 0; i < 4; ++i) EXPECT_LT(glm::distance(one.vertices[i], corners[i]), 1e-5f) << i;
    EXPECT_EQ(one.colors.at(0), (Color32{255, 0, 0, 255}));
    // Picture 9 of a sheet with 8 columns and 2 rows: 9 = 1 * 8 + 1. The corner is moved in by
    // 1/16 of the column and 1/64 of the row.
    EXPECT_FLOAT_EQ(one.uvs.at(0).x, 0.125f + 0.125f * 0.0625f) << "second column";
    EXPECT_FLOAT_EQ(one.uvs.at(0).y, 0.5f + 0.5f * 0.015625f) << "second row";
}

TEST_F(EdgesTest, EachSquareOfTheGroundHasItsOwn) {
    auto built = [&] {
        edges.BuildMesh();
        Frame(edges);
        std::vector<const Mesh*> meshes;
        for (auto& draw : Drawn()) meshes.push_back(draw.mesh.Get());
        return meshes;
    };
    edges.AddHexagonEdge(63, {1, 0, 1}, 0);
    edges.AddHexagonEdge(63, {-1, 0, 1}, 0);
    edges.AddHexagonEdge(63, {50, 0, 1}, 0);
    auto& tables = ConfigDataManager::Instance();
    // A build that fails has to keep what was added, so that the next one, with the rules back,
    // still finds it.
    const auto rules = std::exchange(tables.WorldConstantRef, nullptr);
    EXPECT_ANY_THROW(edges.BuildMesh());
    tables.WorldConstantRef = rules;
    const auto first = built();
    ASSERT_EQ(first.size(), 2u) << "the third is out of sight";
    // Falls into the same square as the edge at x = -1. That mesh grows by one strip, from 24 to
    // 28 vertices, once it is built again.
    edges.AddHexagonEdge(1, {-2, 0, 1}, 0);
    Frame(edges);
    EXPECT_EQ(Drawn()[1].mesh->Data().vertices.size(), 24u) << "nothing shows before it is built";
    const auto second = built();
    ASSERT_EQ(second.size(), 2u);
    EXPECT_EQ(second[0], first[0]) << "only the changed one is made anew";
    EXPECT_EQ(second[1]->Data().vertices.size(), 28u);

    // 3000 hexagons of 24 vertices are 72000, too many for one mesh. Their square is split in two,
    // which with the untouched square makes three meshes.
    for (int i = 0; i < 3000; ++i) edges.AddHexagonEdge(63, {0.001f * float(i), 0, 2}, 0);
    const auto crowded = built();
    ASSERT_EQ(crowded.size(), 3u);
    for (const Mesh* mesh : crowded) EXPECT_LT(mesh->Data().vertices.size(), 65000u);
    edges.ClearHexagonEdge();
    EXPECT_TRUE(built().empty());
}

TEST_F(EdgesTest, OnesThatAreBuiltLateInAFrameDontBlink) {
    edges.AddHexagonEdge(63, {1, 0, 1}, 0);
    ASSERT_FALSE(Built().vertices.empty());
    // The mesh is replaced after the module's LateUpdate but before the step that draws. That
    // frame has to show the new mesh with its 2 * 24 = 48 vertices and not lose the edges.
    edges.LateUpdate();
    edges.AddHexagonEdge(63, {2, 0, 1}, 0);
    edges.BuildMesh();
    engine.Step(0.1);
    ASSERT_EQ(Drawn().size(), 1u);
    EXPECT_EQ(Drawn()[0].mesh->Data().vertices.size(), 48u);
}

class RoutesTest : public WorldTest {
protected:
    RoutesTest() {
        Event::SetAttackRouteVisibleCallback([this](int id) { news += "+" + std::to_string(id); });
        Event::SetAttackRouteInvisibleCallback([this](int id) { news += "-" + std::to_string(id); });
    }
    AttackRouteManager& routes = AttackRouteManager::Instance();
    std::string news;
};

TEST_F(RoutesTest, AreToldOfAndThenDrawn) {
    // Refused before the module is started. Afterwards the type picks one of the two materials of
    // MadeAssets, so 2 and -1 are refused as well. None of these uses up an id: seen gets 1.
    EXPECT_EQ(routes.Add({}, {1, 0, 0}, 0), nullptr);
    Start(routes);
    EXPECT_EQ(routes.Add({}, {1, 0, 0}, 2), nullptr);
    EXPECT_EQ(routes.Add({}, {1, 0, 0}, -1), nullptr);
    // The second route is out of view, although its axis-aligned bounding box reaches into the view.
    camera.GetTransform().SetRotation(FromEuler(90, 45, 0));
    // Turned by 45 degrees, the view on the ground is a diamond where |x| + |z| stays below 5 *
    // sqrt(2), about 7.07. The second route runs along x + z = 9, while the near corner of its box
    // is (-1, -1).
    auto seen = routes.Add({-1, 0, 3}, {1, 0, 3}, 0), beside = routes.Add({-1, 0, 10}, {10, 0, -1}, 1);
    seen->SetProgress(0.25f);
    EXPECT_FALSE(seen->InternalVisible());
    // The first frame finds the route in view and reports it; drawing follows with the next.
    Frame(routes);
    EXPECT_EQ(std::exchange(news, ""), "+1");
    EXPECT_TRUE(Drawn().empty());
    Frame(routes);
    auto drawn = Drawn();
    ASSERT_EQ(drawn.size(), 1u);
    EXPECT_EQ(drawn[0].block.GetVector("_Param"), Vector4(10, 0.25f, 0, 0));
    // The mesh is one unit long in z and centred, so the local 0.5 is the end of the route.
    EXPECT_LT(glm::distance(TransformPoint(drawn[0].matrix, {0, 0, 0.5f}), Vector3(1, 0, 3)), 1e-5f);
    // Squared, and without the camera's height: the middle of the route is 3 away from the point
    // under the camera.
    EXPECT_NEAR(seen->InternalDistance(), 9, 1e-4);
    EXPECT_FALSE(beside->InternalVisible());

    // Hidden routes make no news. What the camera changed meanwhile is reported in the first frame
    // after they are shown again.
    routes.SetVisible(false);
    camera.GetTransform().SetPosition({50, 10, 0});
    Frame(routes);
    EXPECT_TRUE(news.empty() && Drawn().empty());
    routes.SetVisible(true);
    Frame(routes);
    EXPECT_EQ(std::exchange(news, ""), "-1");
    camera.GetTransform().SetPosition({0, 10, 0});
    Frame(routes);
    routes.Remove(seen);
    Frame(routes);
    EXPECT_EQ(std::exchange(news, ""), "+1") << "a removed route is no news";

    // Fini undoes SetVisible(false) too, so the new route is reported, with a sign and one digit.
    routes.SetVisible(false);
    routes.Fini();
    Start(routes);
    routes.Add({-1, 0, 3}, {1, 0, 3}, 0);
    Frame(routes);
    EXPECT_EQ(news.size(), 2u) << "a reset shows them again";
}

TEST_F(RoutesTest, NewsComeInTheOrderOfAddingWhateverFails) {
    Start(routes);
    // The factor 7 shuffles the places, z = -4, 3, 1, -1 and so on, so the order of adding differs
    // from that of place or distance.
    for (int i = 0; i < 9; ++i) routes.Add({0, 0, float(i * 7 % 9) - 4}, {1, 0, float(i * 7 % 9) - 4}, 0);
    Event::SetAttackRouteVisibleCallback([this](int id) {
        news += std::to_string(id);
        if (id == 3) throw std::runtime_error("no such march");
    });
    Frame(routes);
    EXPECT_EQ(news, "123456789");
    EXPECT_TRUE(log.Has(LogLevel::Exception, "no such march"));
}

TEST_F(RoutesTest, WhoRemovesARouteHearsNoMoreOfIt) {
    Start(routes);
    std::vector<std::shared_ptr<AttackRoute>> added;
    for (int i = 0; i < 4; ++i) added.push_back(routes.Add({0, 0, 0}, {1, 0, 0}, 0));
    auto remove = [&](int id) {
        news += std::to_string(id);
        // Ids start at 1 and the vector at 0, so added[id] is the route with the next id: 1
        // removes 2 and 3 removes 4, which leaves 13. Later 5 removes 6.
        if (id % 2) routes.Remove(added[size_t(id)]);  // the route that would be reported next
    };
    Event::SetAttackRouteVisibleCallback(remove);
    Event::SetAttackRouteInvisibleCallback(remove);
    Frame(routes);
    EXPECT_EQ(std::exchange(news, ""), "13");
    Event::SetAttackRouteVisibleCallback(nullptr);
    for (int i = 0; i < 2; ++i) added.push_back(routes.Add({0, 0, 0}, {1, 0, 0}, 0));
    Frame(routes);
    camera.GetTransform().SetPosition({50, 10, 0});
    Frame(routes);
    EXPECT_EQ(news, "135");
}

TEST_F(RoutesTest, TheNearestAreDrawnAndTheScriptsMayChangeThem) {
    Start(routes);
    std::shared_ptr<AttackRoute> first;
    for (int i = 0; i <= 100; ++i) {
        auto route = routes.Add({-1, 0, 0.01f * float(i)}, {1, 0, 0.01f * float(i)}, 0);
        if (i == 0) first = route;
    }
    int added = 0;
    Event::SetAttackRouteVisibleCallback([&](int) {
        // Removes a route while the reporting is under way. The others must still be reported,
        // which makes 101 with the removed one.
        if (added++ == 0) routes.Remove(first);
    });
    Frame(routes);
    EXPECT_EQ(added, 101);
    // Distance decides which are drawn: the route at z = 0 is gone, so those at 0.01, 0.02 and
    // 0.03 are the nearest.
    routes.MaximumVisibleCount = 3;
    Frame(routes);
    auto drawn = Drawn();
    ASSERT_EQ(drawn.size(), 3u);
    for (auto& draw : drawn) EXPECT_LT(draw.matrix[3].z, 0.035f);
    // A negative maximum means no limit.
    routes.MaximumVisibleCount = -1;
    Frame(routes);
    EXPECT_EQ(Drawn().size(), 100u);
    routes.Fini();
    Start(routes);
    Frame(routes);
    EXPECT_TRUE(Drawn().empty());
}

TEST_F(WorldTest, SquaresOfTheSceneAreNews) {
    auto& scene = Framework::SceneManager::Instance();
    scene.Init();
    scene.SetVisible(true);
    scene.Defered(false);
    camera.GetTransform().SetPosition({100, 10, 100});
    int came = 0, went = 0;
    auto count = [&](const Bounds&) { ++came; };
    Event::SetSceneNodeVisibleCallback(count);
    Event::SetSceneNodeVisibleCallback(count);  // setting it twice changes nothing
    Event::SetSceneNodeInvisibleCallback([&](const Bounds&) { ++went; });
    scene.Messager()->Process();
    scene.LateUpdate();
    EXPECT_EQ(came, scene.Viewer()->VisibleCount());
    EXPECT_GT(came, 0);
    // Taken off before the squares go out of view, so their news reaches nobody.
    Event::SetSceneNodeInvisibleCallback(nullptr);
    scene.SetVisible(false);
    scene.Messager()->Process();
    scene.LateUpdate();
    EXPECT_EQ(went, 0);
    scene.Fini();
}

TEST_F(WorldTest, ManySquaresBringACleanUp) {
    auto& scene = Framework::SceneManager::Instance();
    scene.Init();
    Event::SetSceneNodeInvisibleCallback([](const Bounds&) {});
    scene.Messager()->Process();
    auto count = [&](int squares) {
        // Sent straight to the messager instead of moving the camera over so many squares. The
        // count goes on between the calls: 8191 + 1 = 8192 brings the clean-up.
        Framework::SceneNodeInvisible news(Bounds{});
        while (squares-- > 0) scene.Messager()->SendDirectly(news);
        engine.Step(0.1);
        resources.Update();
        return resources.cleanups;
    };
    EXPECT_EQ(count(8191), 0);
    EXPECT_EQ(count(1), 1);
    scene.Fini();
}

TEST_F(WorldTest, ModelOffsetsComeFromAnAsset) {
    std::vector<int> meshes;
    auto read = [&] {
        WorldModelOffsetReader::Read(
            [&](std::vector<ModelOffsetInfo>& infos) { meshes.push_back(infos.at(0).meshId); });
    };
    read();
    resources.Update();
    resources.Update();
    EXPECT_TRUE(log.Has(LogLevel::Warning, "Failed to Find Resource at: Worldmap/Offset/WorldModelOffset"));
    // Drops the failed resource, so that the next read asks for the path again instead of meeting
    // the old failure.
    resources.Clear();
    auto& offsets = Asset::Make<WorldModelOffset>();
    offsets.infos = {{7, {0, 1, 0}}};
    resources.assets["Worldmap/Offset/WorldModelOffset"] = &offsets;
    read(), read();
    resources.Update();
    resources.Update();
    EXPECT_EQ(meshes, (std::vector{7, 7}));
}

TEST_F(WorldTest, ComponentsPlaceTheirObjects) {
    auto& marker = SceneObject::Create("marker").Add<PointPosSetter>();
    // Switching it off and on makes the component place its object: one column of 0.75 to the left
    // and half a cell up.
    marker.SetEnabled(false);
    marker.SetEnabled(true);
    EXPECT_LT(glm::distance(marker.GetTransform().Position(), Vector3(-0.75f, 0, 0.4330127f)), 1e-5f);

    auto& pattern = SceneObject::CreateTemplate("stone");
    pattern.Add<RandomPosition>().randomBounds = {{1, 0, 0}, {0.5f, 0, 0.5f}};
    auto &one = pattern.Clone(), &other = pattern.Clone();
    const Vector3 place = one.GetTransform().Position();
    EXPECT_EQ(place, other.GetTransform().Position());
    EXPECT_TRUE((Bounds{{1, 0, 0}, {0.5f, 0, 0.5f}}).Contains(place));
    // The place is worked out anew from the bounds, so a second call doesn't add to the first.
    one.Get<RandomPosition>()->RandomPos();
    EXPECT_LT(glm::distance(one.GetTransform().Position(), place), 1e-5f) << "in the same frame, the same way";
}

TEST_F(WorldTest, PalettesHoldTheAreasColours) {
    auto& texture = Asset::Make<Texture2D>(4, 4);
    const Color red(1, 0, 0);
    // The texture has 4 * 4 = 16 pixels, so 16 and -1 fall outside and are skipped. Number 5 goes
    // to column 5 % 4 = 1 and row 3 - 5 / 4 = 2, counted from the other end than in
    // SetPaletteArray, whose entry 1 is in row 0.
    AreaMaskUtility::FillPalette({{5, red}, {16, red}, {-1, red}}, texture);
    EXPECT_EQ(texture.GetPixel(1, 2), red);
    EXPECT_EQ(std::count(texture.Pixels().pixels.begin(), texture.Pixels().pixels.end(), ToColor32(red)), 1);
    AreaMaskUtility::SetPaletteArray({red, red}, texture);
    EXPECT_EQ(texture.GetPixel(1, 0), red);
    EXPECT_EQ(texture.GetPixel(2, 0), Color(1, 1, 1, 0));
}

TEST_F(WorldTest, ToolsDrawAPartOfTheMap) {
    struct Agent final : ICellRenderAgent {
        bool IsValid() const override { return true; }
        void DrawMapCell(const Point& point) override {
            ++cells;
            last = point;
            MapRenderer::DrawCell(HPoint(point), 1);
        }
        void DrawCursorInCell(const HPoint& cell, const Color&, float) override { cell.DrawGizmos(); }
        void DrawGizmosSelectCell(const HPoint& cell, const Color&, float) override { cell.DrawGizmos(); }
        int cells = 0;
        Point last;
    };
    auto agent = std::make_shared<Agent>();
    auto& renderer = MapRenderer::Instance();
    auto& helper = SceneObject::Create("helper").Add<MapEditor::MapEditorHelper>();
    EXPECT_EQ(MapEditor::MapEditorHelper::Instance(), &helper);
    helper.SetCellRenderAgent(agent);
    // The part drawn is 64 by 64 cells and begins at column 10, so the last cell is (10 + 63, 63).
    // With six vertices for each of the 4096 cells the mesh has 24576.
    helper.viewportX = 10;
    engine.Step(0.1);
    engine.Step(0.1);
    EXPECT_EQ(agent->cells, 4096) << "once, as nothing has changed since";
    EXPECT_EQ(agent->last, Point(73, 63));
    auto mesh = renderer.GetObject().Get<MeshFilter>()->mesh;
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->Data().vertices.size(), 24576u);

    helper.cursorPoint = helper.selectCellPoint = {1, 0};
    engine.Show();
    ASSERT_EQ(Drawn().size(), 1u) << "the helper lines";
    // Twelve vertices for the cell under the cursor and twelve for the selected one.
    EXPECT_EQ(Drawn()[0].mesh->Data().vertices.size(), 24u);
    EXPECT_EQ(agent->cells, 4096);

    // At six vertices a cell this would come to 65004. The drawing is given up, and the mesh from
    // before stays.
    for (int i = 0; i < 10834; ++i) renderer.AddCell({});
    renderer.EndDraw();
    EXPECT_TRUE(log.Has(LogLevel::Info, "[MapRenderer]VertexBuffer overflow!"));
    EXPECT_EQ(mesh->Data().vertices.size(), 24576u);

    MapSettings settings;
    EXPECT_EQ(settings.CurrentFillSetting().title, "New Fill Setting");
    settings.AddFillSetting();
    // An index below zero ends up at the last setting, here 1 of two.
    settings.SetCurrentFillItemIndex(-1);
    EXPECT_EQ(settings.CurrentFillItemIndex(), 1);
    base::FromJson({{"m_currentFillItemIndex", 5}, {"fillSettings", {{{"title", "a"}}, {{"title", "b"}}}}}, settings);
    EXPECT_EQ(settings.CurrentFillSetting().title, "b") << "the last, when what was stored is gone";
    EXPECT_EQ(settings.CurrentFillItemIndex(), 1);
}

TEST_F(WorldTest, HelperLinesShowRingsOfCells) {
    auto& rings = SceneObject::Create("rings").Add<HexPointFillRange>();
    rings.range = 2;
    // Near the centre of HPoint(1, 1), which is (0.75, 0.4330127). The component moves its object
    // there when the helper lines are shown.
    rings.GetTransform().SetPosition({0.8f, 0.4f, 0});
    auto& steps = SceneObject::Create("steps").Add<HexRingIndex>();
    steps.GetTransform().SetPosition(HPoint(2, 1).ToVector());
    engine.Step(0.1);
    EXPECT_EQ(rings.drawCount, 0) << "while the game plays, nothing happens";
    HPoint().DrawGizmos();
    engine.Step(0.1);
    EXPECT_TRUE(Drawn().empty()) << "whoever asks for it";
    engine.Show();
    EXPECT_EQ(rings.drawCount, 6);
    EXPECT_EQ(rings.hexPoint, HPoint(1, 1));
    EXPECT_EQ(rings.GetTransform().Position(), HPoint(1, 1).ToVector());
    EXPECT_EQ(steps.ringIndex, 2);
    ASSERT_EQ(Drawn().size(), 1u);
    // Six cells from rings and one from steps, with 12 vertices each.
    EXPECT_EQ(Drawn()[0].mesh->Data().vertices.size(), 7u * 12);
}

}  // namespace
}  // namespace Worldmap
