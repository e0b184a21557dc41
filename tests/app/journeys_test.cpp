// Journeys of a player through the client, from the buttons that he presses to what he sees.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "audio/audio_source_manager.h"
#include "config/tables/BackgroundMusicTemplate.h"
#include "engine/audio/sound_list.h"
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

    ASSERT_TRUE(player.Press("ButtonBattle"));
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

}  // namespace
}  // namespace Client
