// Journeys of a player through the client, from the buttons that he presses to what he sees.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "audio/audio_source_manager.h"
#include "config/tables/BackgroundMusicTemplate.h"
#include "engine/audio/sound_list.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/raycaster.h"
#include "engine/graphics/camera.h"
#include "engine/scene.h"
#include "tests/app/player.h"

namespace Client {
namespace {

void ExpectNoErrors(const Player& player) {
    EXPECT_THAT(player.Errors(), testing::IsEmpty());
}

std::string Music() {
    auto* music = AudioSourceManager::Instance().BackgroundMusicController.BGMusicTemplate();
    return music && !engine::Sound::LastFrame().empty() ? music->Name : "";
}

TEST(Journeys, ABattleFromTheMapToTheMap) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    ASSERT_TRUE(player.Until([] { return Music() == "The valley"; }));
    const auto* eye = engine::Camera::Main();
    const auto place = eye->GetTransform().Position();
    const float lens = eye->fieldOfView;

    ASSERT_TRUE(player.Press("ButtonBattles"));
    ASSERT_TRUE(player.Await("XUIWindowBattles"));
    ASSERT_TRUE(player.Press("Battle1"));
    ASSERT_TRUE(player.Await("XUIMainFight"));
    EXPECT_TRUE(player.Sees("You   1740 / 1800   soldiers 174")) << "after the first blow is answered";
    EXPECT_TRUE(player.Sees("Aldric"));
    EXPECT_TRUE(player.Until([] { return Music() == "To arms"; }));
    EXPECT_TRUE(player.Sees("Victory"));

    ASSERT_TRUE(player.Await("XUIMainCity"));
    EXPECT_EQ(engine::Camera::Main(), eye);
    EXPECT_EQ(eye->GetTransform().Position(), place);
    EXPECT_EQ(eye->fieldOfView, lens);
    EXPECT_TRUE(player.Until([] { return Music() == "The valley"; }));
    ExpectNoErrors(player);
}

TEST(Journeys, AResetInTheMiddleOfAllGivesAllBack) {
    Player player;
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(player.Await("XUIMainCity"));
        EXPECT_TRUE(player.Until([] { return Music() == "The valley"; }));
        ASSERT_TRUE(player.Press("ButtonMail"));
        ASSERT_TRUE(player.Await("XUIWindowMail"));
        EXPECT_TRUE(player.Sees("Smoke beyond the ridge"));
        player.RunScript("Client.GameStateManager.Instance:Change(Client.ResetState())");
        player.Wait(1);
    }
    // The second start tells whom it replaces.
    EXPECT_THAT(player.Errors(), testing::Each(testing::HasSubstr("ConfigLoader changed")));
}

TEST(Journeys, WidgetsInTheWorldTakeTouches) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    const auto& eye = *engine::Camera::Main();
    for (const char* layer : {"XUIRootScene/LayerScene", "XUIRootBoard/LayerBoard"}) {
        auto& sign = engine::SceneObject::Create("Sign", &engine::Scene::Find(layer)->GetTransform());
        sign.Add<engine::SpriteImage>();
        auto& place = *sign.Get<engine::RectTransform>();
        place.SetSize({40, 40});
        place.SetPosition(eye.GetTransform().Position() + eye.GetTransform().Forward() * 5.0f);
        place.SetRotation(eye.GetTransform().Rotation());
        player.Frame();
        const auto hits = engine::GraphicRaycaster::RaycastAll(base::Vector2(eye.WorldToScreen(place.Position())));
        ASSERT_FALSE(hits.empty()) << layer;
        EXPECT_EQ(hits[0].object, &sign);
        sign.Destroy();
    }
}

}  // namespace
}  // namespace Client
