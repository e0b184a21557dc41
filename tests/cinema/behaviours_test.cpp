/*
 * Plays small cinemas on a Stage and checks the behaviours that sit on their actors: values that
 * grow up to a limit, what the controllers change in the client, and touches that turn into
 * events. A test prepares the hero template, writes a cinema file with settings and optional
 * tracks, starts it and steps the clock. The copy that plays is reached through Hero(), so
 * components have to be on the template before the load. What the client was asked to do gathers
 * in client.told, which std::exchange reads and empties.
 */
#include <gtest/gtest.h>

#include "cinema/behaviours/controllers.h"
#include "cinema/behaviours/process_model.h"
#include "cinema/behaviours/progress.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/physics.h"
#include "tests/cinema/stage.h"

namespace Cinema {
namespace {

class BehavioursTest : public testing::Test, public Stage {};

TEST_F(BehavioursTest, ValuesRunToTheirLimits) {
    auto& progress = hero.Add<LightProgress>();
    progress.speed = 4;
    progress.limitMax = 6;
    hero.GetTransform().Find("Head")->GetObject().Add<engine::Light>().range = 5;
    for (const char* name : {"Custom/Special/Rune", "Custom/Particles/Additive"}) {
        auto& material = engine::Asset::Make<engine::Material>(*engine::Shader::Find(name));
        material.SetFloat("_Progress", 0.9f);
        material.SetMainTextureOffset({0.3f, 0.95f});
        hero.Add<engine::MeshRenderer>().SetSharedMaterial(&material);
    }
    auto& rune = hero.Add<ParticleProgress>();
    rune.speed = 1;
    rune.limitMax = 2;
    hero.Add<UVProgress>().speed = 1;
    Write(R"("length": 100)");
    Start();
    Step(0.4);
    Step(0.4);
    // One step of 0.4 s at speed 4 adds 1.6, which takes the range from 5 to 6.6. That is beyond
    // the limit of 6, so a value that passes its limit is not cut back to it, and the other step
    // adds nothing.
    EXPECT_FLOAT_EQ(Hero().Find("Head")->GetObject().Get<engine::Light>()->range, 6.6f);
    auto renderers = Hero().GetObject().GetAll<engine::MeshRenderer>();
    // These two do end at exactly 1, although 0.9 and 0.95 plus 0.4 would be 1.3 and 1.35.
    EXPECT_EQ(renderers[0]->OwnMaterial()->GetFloat("_Progress"), 1);
    EXPECT_EQ(renderers[1]->OwnMaterial()->MainTextureOffset(), base::Vector2(0.3f, 1));
    EXPECT_FLOAT_EQ(renderers[0]->SharedMaterial()->GetFloat("_Progress"), 0.9f) << "others use it, too";
}

TEST_F(BehavioursTest, ACinemaThatIsCutShortLeavesTheInterfaceAsItWas) {
    hero.Add<CinemaUIController>();
    Write(R"("length": 100)", R"(
        {"object": "Hero/hero", "component": "CinemaUIController", "member": "blackScreen",
         "keys": [{"frame": 1, "value": true}, {"frame": 90, "value": false}]},
        {"object": "Hero/hero", "component": "CinemaUIController", "member": "showMainUI",
         "keys": [{"frame": 1, "value": false}, {"frame": 90, "value": true}]})");
    Start();
    Step(0.1, 3);
    EXPECT_EQ(std::exchange(client.told, ""), "mask noui ");
    EXPECT_EQ(client.maskAlpha, 1) << "whatever an earlier fade has left";
    // The keys at frame 90 that would undo both changes have not been reached, so nomask and ui
    // come from the ending itself.
    unit->Stop();
    EXPECT_EQ(std::exchange(client.told, ""), "nomask ui ");
}

TEST_F(BehavioursTest, ACinemaThatIsCutShortGivesBackWhatAScriptHid) {
    hero.Add<CinemaUIController>();
    Write(R"("length": 100)");
    Start();
    Step(0.1, 3);
    // No track is involved here: what was hidden through direct calls has to be given back as
    // well.
    Hero().GetObject().Get<CinemaUIController>()->ShowTopMask(true);
    Hero().GetObject().Get<CinemaUIController>()->ShowMainUI(false);
    unit->Stop();
    EXPECT_EQ(std::exchange(client.told, ""), "mask noui nomask ui ");
}

// The event ends the cinema or jumps to another frame. Tracks that come later in the file must not apply their values
// of the frame that was left.
TEST_F(BehavioursTest, AnEventMayEndTheSceneThatItBelongsTo) {
    hero.Add<CinemaController>();
    hero.Add<CinemaUIController>();
    hero.GetTransform().Find("Head")->GetObject().Add<engine::Light>();
    Write(R"("fps": 10, "length": 100)", R"(
        {"object": "Hero/hero", "component": "CinemaController", "member": "TagName",
         "keys": [{"frame": 50, "value": "after"}]},
        {"object": "Hero/hero", "component": "CinemaController", "member": "EvtName",
         "keys": [{"frame": 0, "value": "skip"}]},
        {"object": "Hero/hero", "component": "CinemaUIController", "member": "blackScreen",
         "keys": [{"frame": 0, "value": true}, {"frame": 50, "value": false}]},
        {"object": "Hero/hero", "component": "CinemaUIController", "member": "showMainUI",
         "keys": [{"frame": 0, "value": false}, {"frame": 50, "value": true}]},
        {"object": "Hero/hero/Head", "component": "Light", "member": "intensity",
         "keys": [{"frame": 0, "value": 8}, {"frame": 50, "value": 1}]})");
    auto& lamp = engine::SceneObject::Create("lamp of the game").Add<engine::Light>();
    lamp.intensity = 1;
    for (bool endsAll : {true, false}) {
        SCOPED_TRACE(endsAll);
        Load();
        // Binding and registering come between Load and Play because the event is already in frame
        // 0. The lamp stands in for the hero's head and isn't part of the cinema, so its intensity
        // can still be read afterwards. A late track of frame 0 would leave it at 8.
        unit->Bind("Hero/hero/Head", &lamp.GetTransform());
        unit->evtNotify.Register(
            "skip", [&] { endsAll ? unit->Finish() : unit->cmdParse.ExeCmd("GotoTag", {std::string("after")}); });
        unit->Play();
        Step(0.1, 7);
        EXPECT_EQ(unit->IsPlay(), !endsAll);
        // The tracks of frame 0 would have added mask and noui. Only the undoing is told, whether
        // the cinema was finished or went on at frame 50.
        EXPECT_EQ(std::exchange(client.told, ""), "nomask ui ");
        EXPECT_EQ(lamp.intensity, 1);
    }
}

TEST_F(BehavioursTest, TouchesBecomeEvents) {
    engine::SceneObject::NameLayer(9, "Touch");
    engine::Screen::Get().SetResolution(100, 100);
    hero.Add<ProcessModelMore>();
    hero.Add<engine::SphereCollider>();
    hero.GetTransform().SetLocalPosition({0, 0, 10});
    hero.SetLayer(9);
    client.assets["camera"] = &engine::SceneObject::CreateTemplate("camera");
    dynamic_cast<engine::SceneObject&>(*client.assets["camera"]).Add<engine::Camera>();
    Write(R"("length": 100)", "", [](CinemaData& data) {
        auto actor = data.mActorList.emplace_back(std::make_shared<ActorData>());
        actor->mName = "Camera";
        actor->mResData->mPath = "camera";
    });
    std::string told;
    for (const char* name : {"MouseDown", "MouseUp"}) unit->evtNotify.Register(name, [&, name] { told += name; });
    // Catches the command that GotoSongShou leads to, with the tag as its first argument.
    unit->cmdParse.Register("GotoTag", [&](auto& args) { told += std::get<std::string>(args[0]); });
    Start();

    // The screen is 100 by 100 pixels, so (50, 50) is its centre and meets the hero, 10 units
    // along z, while x = 5 misses him.
    for (float x : {5.0f, 50.0f}) {
        engine::Input::MovePointer({x, 50});
        engine::Input::Press(engine::Input::POINTER);
        Step(0.1);
        engine::Input::Release(engine::Input::POINTER);
        Step(0.1);
    }
    EXPECT_EQ(std::exchange(told, ""), "MouseDownMouseUp") << "only where the hero is";
    engine::Input::SetHasTouchScreen(true);
    engine::Input::BeginTouch(0, {50, 50});
    Step(0.1, 2);
    engine::Input::MoveTouch(0, {51, 50});
    Step(0.1);
    engine::Input::EndTouch(0);
    Step(0.1);
    // A touch that is held, moved by one pixel and lifted gives one MouseDown but two MouseUp, so
    // a listener has to cope with an up that has no down of its own.
    EXPECT_EQ(std::exchange(told, ""), "MouseDownMouseUpMouseUp");
    Hero().GetObject().Send("GotoSongShou");
    EXPECT_EQ(told, "songshou_more");
}

}  // namespace
}  // namespace Cinema
