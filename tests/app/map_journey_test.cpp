// The player looks around on the map.
#include <gtest/gtest.h>

#include "engine/files.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/settings.h"
#include "engine/input.h"
#include "engine/transform.h"
#include "framework/scene/scene_manager.h"
#include "scene/take_over.h"
#include "tests/app/player.h"
#include "ui/manager.h"
#include "ui/text/rich_text.h"
#include "worldmap/camera/world_map_camera.h"
#include "worldmap/data/map_data_manager.h"
#include "worldmap/data/utility.h"

namespace Client {
namespace {

base::Vector3 Eye() {
    return engine::Camera::Main()->GetTransform().Position();
}

// Counts things, not commands: a command draws one thing and also those in `others`, so one with
// four others adds five. Entries of other kinds add nothing.
size_t ThingsInSight() {
    size_t things = 0;
    for (auto& command : engine::Graphics::LastFrame())
        if (auto* draw = std::get_if<engine::DrawCommand>(&command)) things += 1 + draw->others.size();
    return things;
}

TEST(MapJourney, TheMapFollowsTheFingerAndStaysInSight) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    auto followsFinger = [&] {
        const base::Vector3 before = Eye();
        player.Drag({600, 300}, {700, 300});
        // The camera goes against the finger: a stroke of 100 pixels to the right has to lower its
        // x by more than 0.5. A camera that moves the other way gives false, too.
        return before.x - Eye().x > 0.5f;
    };
    EXPECT_TRUE(followsFinger());
    for (const base::Vector2& way : {base::Vector2(500, 0), {-500, 0}, {0, 250}, {0, -250}}) {
        const base::Vector2 middle(640, 360);
        // Each stroke is centred on the screen; the first way runs from (390, 360) to (890, 360).
        // Twenty of them add up to 10000 pixels sideways or 5000 up or down, and each way starts
        // where the last one left the camera.
        for (int i = 0; i < 20; ++i) player.Drag(middle - way / 2.0f, middle + way / 2.0f);
        player.Wait(2);
        EXPECT_GT(ThingsInSight(), 100u) << way.x << ", " << way.y;
    }

    // Drag can't be used here, because it lifts the finger by itself. The page has to open while
    // the pointer is still down, so that the release comes when the page already lies over the
    // map.
    engine::Input::MovePointer({600, 300});
    engine::Input::Press(engine::Input::POINTER);
    player.Frame();
    engine::Input::MovePointer({700, 300});
    player.Frame();
    player.RunScript("XUI.XUIManager.OpenUI('XUIWindowMail')");
    ASSERT_TRUE(player.Await("XUIWindowMail"));
    engine::Input::Release(engine::Input::POINTER);
    player.Frame();
    ASSERT_TRUE(player.Press("ButtonBack"));
    ASSERT_TRUE(player.Await("XUIMainCity"));
    EXPECT_TRUE(followsFinger()) << "after a page that opened under it";

    ASSERT_TRUE(player.Press("ButtonShrine"));
    // Sees waits for the words, so the cutscene is running by the time the script finishes it.
    ASSERT_TRUE(player.Sees("A soul sleeps in this stone"));
    player.RunScript("Cinema.CinemaManager.Instance:FindCinema('awakening'):Finish()");
    ASSERT_TRUE(player.Await("XUIMainCity"));
    for (int i = 0; i < 10; ++i) player.Drag({900, 300}, {300, 300});
    player.Wait(2);
    EXPECT_GT(ThingsInSight(), 100u) << "after a cutscene, too";

    // Both are references and show the current settings after the zoom, while the pair below holds
    // copies of the old values. If the pair held references as well, each value would be compared
    // with itself.
    const auto& fog = engine::RenderSettings::Get().fogEndDistance;
    const auto& shadows = engine::QualitySettings::Get().shadowDistance;
    const std::pair before(fog, shadows);
    // The frame is part of the loop's step, so each of the five turns of the wheel gets a frame of
    // its own.
    for (int i = 0; i < 5; ++i, player.Frame()) engine::Input::TurnWheel(1);
    player.Wait(1);
    EXPECT_NE(fog, before.first) << "it follows the zoom";
    EXPECT_NE(shadows, before.second);

    const std::string quality = player.Engine().GetHost().WritableFolder() + "/QualityConfig.json";
    EXPECT_TRUE(engine::Files::Exists(quality)) << "for the next start";

    base::LogCapture log;
    player.Wait(40);
    EXPECT_EQ(log.Count("The link to the server is given up"), 0) << "he only looked";

    player.RunScript("Client.NetDataManager.Instance.RuntimeCameraDt.WorldCameraInputEnable = false");
    // False means that the camera's x fell by no more than 0.5 during the same stroke that moved
    // it before.
    EXPECT_FALSE(followsFinger()) << "a guide has locked it";
    player.RunScript("Client.GameStateManager.Instance:Change(Client.ResetState())");
    // Await returns as soon as it finds the page open. This second gives the reset time to begin,
    // so that the page from before it isn't taken for the new one.
    player.Wait(1);
    ASSERT_TRUE(player.Await("XUIMainCity"));
    EXPECT_TRUE(followsFinger()) << "after a reset, too";
}

TEST(MapJourney, TheMapStaysAsItIsWhileOthersHaveItsCamera) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    player.Wait(1);
    auto squares = [] { return Framework::SceneManager::Instance().Viewer()->VisibleCount(); };
    const int atHome = squares();
    // With no squares at home, the comparisons below would hold even for an empty map.
    ASSERT_GT(atHome, 0);

    player.RunScript("Client.Battle.ClientBattleManager.Instance:BattleReplay(1)");
    ASSERT_TRUE(player.Await("XUIMainFight"));
    EXPECT_EQ(squares(), atHome) << "in a battle";
    player.RunScript("Client.GameStateManager.Instance:Change(Client.WorldState())");
    ASSERT_TRUE(player.Await("XUIMainCity"));

    player.RunScript("local c = Cinema.LuaCinemaUnit() c:PlayCinema('arrival') c:AutoDestroy()");
    // The cutscene may take the camera some frames after the script has run. Only from then on
    // does moving the camera count as the cutscene's doing.
    ASSERT_TRUE(player.Until([] { return TakeOver::Get().Has(ClientPart::Camera); }));
    engine::Camera::Main()->GetTransform().SetPosition(Eye() + base::UP * 10.0f);  // as a track of a cutscene might
    player.Frame();
    EXPECT_EQ(squares(), atHome) << "in a cutscene";
}

TEST(MapJourney, ACutsceneThatOutlastsItsBattleLeavesTheMapWhole) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    // Turns the wheel by one step in each of ten frames, lets two seconds pass and counts what is
    // in sight then. The pointer is put in the middle of the screen first.
    auto thingsAfterWheel = [&](float turn) {
        engine::Input::MovePointer({640, 360});
        for (int i = 0; i < 10; ++i, player.Frame()) engine::Input::TurnWheel(turn);
        player.Wait(2);
        return ThingsInSight();
    };
    const size_t fromAfar = thingsAfterWheel(-1);
    // This also leaves the camera close to the ground. The last check turns the wheel back, so it
    // can only reach the first count if the wheel still works after the cutscene.
    EXPECT_LT(thingsAfterWheel(1), fromAfar / 2);

    player.RunScript("Client.Battle.ClientBattleManager.Instance:BattleReplay(1)");
    ASSERT_TRUE(player.Await("XUIMainFight"));
    player.RunScript("local c = Cinema.LuaCinemaUnit() c:PlayCinema('arrival') c:AutoDestroy()");
    ASSERT_TRUE(player.Until([] { return TakeOver::Get().Has(ClientPart::Camera); }));
    // The battle is left while the cutscene still holds the camera. The next line waits until it
    // is given back, since the wheel is tested after that.
    player.RunScript("Client.GameStateManager.Instance:Change(Client.WorldState())");
    ASSERT_TRUE(player.Until([] { return !TakeOver::Get().Has(ClientPart::Camera); }));
    ASSERT_TRUE(player.Await("XUIMainCity"));
    EXPECT_NEAR(thingsAfterWheel(-1), fromAfar, 10);
}

TEST(MapJourney, ABattleIsSeenAlthoughACutsceneWasPlaying) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    ASSERT_TRUE(player.Press("ButtonShrine"));
    ASSERT_TRUE(player.Await("XUIWindowSubtitle"));
    player.RunScript("Client.Battle.ClientBattleManager.Instance:BattleReplay(1)");
    ASSERT_TRUE(player.Await("XUIMainFight"));
    // Here the cutscene comes first and the battle second, the reverse of the test above. Neither
    // the camera nor the interface may still be taken when the battle's page is open.
    EXPECT_FALSE(TakeOver::Get().Has(ClientPart::Camera) || TakeOver::Get().Has(ClientPart::Interface));
    EXPECT_TRUE(player.Sees("Round 1 of 3"));
}

TEST(MapJourney, APlaceInALetterLeadsThere) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    // Strokes to the right bring the camera to a smaller x, so the jump to the letter's place has
    // to raise it again.
    for (int i = 0; i < 3; ++i) player.Drag({300, 300}, {900, 300});
    player.Wait(1);
    const float before = Eye().x;

    ASSERT_TRUE(player.Press("ButtonMail"));
    ASSERT_TRUE(player.Await("XUIWindowMail"));
    ASSERT_TRUE(player.Sees("Smoke beyond the ridge"));
    for (auto* letter : XUI::XUIManager::GetUI("XUIWindowMail")->XUIObject()->GetAllBelow<XUI::XUIRichText>(false)) {
        if (letter->Links().empty() || letter->Links()[0].hrefValue != "12,9") continue;
        // The box is in the text's own coordinates. TransformPoint brings its centre to those of
        // the page, which Tap takes as a place on the screen, as Press does with a button's
        // corners.
        const auto place = letter->Links()[0].boxes.at(0).Center();
        player.Tap(base::Vector2(letter->GetTransform().TransformPoint({place, 0})));
        break;
    }
    ASSERT_TRUE(player.Await("XUIMainCity"));
    EXPECT_GT(Eye().x, before + 2);
    EXPECT_TRUE(player.Errors().empty());

    ASSERT_TRUE(XUI::XUIRichText::CheckPosIsValid({1, 1})) << "the first cell that texts can name";
    player.RunScript("require('Game.World').Show('1,1')");
    // The expected result is zero, so the start value is -1: if nothing were written, the check
    // would fail. Texts count cells from 1 and the camera's logic from 0, so '1,1' leads to (0,
    // 0).
    float x = -1, z = -1;
    WorldMapCameraTools::GetInstance()->GetCameraLogicPos(x, z);
    EXPECT_EQ(base::Vector2(x, z), base::Vector2(0));
}

TEST(MapJourney, ATapOnACityChoosesItsCell) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    const base::Vector3 city = Worldmap::Utility::GetCellPosition(Point(MapDataController::GetPointIndexByCityId(2)));
    // One point is near the ground and one further up the city. Both taps have to choose the same
    // cell, although the line of sight through the higher point may meet the ground elsewhere.
    for (float height : {0.1f, 0.7f}) {
        player.Tap(base::Vector2(engine::Camera::Main()->WorldToScreen(city + base::UP * height)));
        player.Frame();
        // The last command with `_Model` decides. Without one the zeros stay, and they differ from
        // the position of a city that isn't at the origin.
        base::Vector4 ring(0);
        for (auto& command : engine::Graphics::LastFrame())
            if (auto* draw = std::get_if<engine::DrawCommand>(&command); draw && draw->block.HasProperty("_Model"))
                ring = draw->block.GetVector("_Model");
        EXPECT_EQ(base::Vector3(ring), city) << "at the height " << height;
    }
}

TEST(MapJourney, LandFromEdgeToEdgeHasBordersOnAllSides) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    MapController& map = *MapDataManager::Instance().GetController();
    // All cells get the same content, so the land reaches each edge of the map.
    map.Clear(Point::Zero, map.GetMapSize(), MapCell(1, 1));
    for (bool isShown : {false, true}) {
        Framework::SceneManager::Instance().SetVisible(isShown);
        player.Frame();
        player.Frame();
    }
    // Cells count from zero, so the last column of a map that is 26 cells wide is 25.
    const float east = Worldmap::Utility::GetCellPosition(map.GetMapSize() - Point::One).x;
    int west = 0, eastern = 0;
    for (auto& command : engine::Graphics::LastFrame())
        if (auto* draw = std::get_if<engine::DrawCommand>(&command);
            draw && draw->material && draw->material->Name().find("EdgeMat") != std::string::npos)
            for (const base::Vector3& corner : draw->mesh->Data().vertices) {
                // Each comparison adds 1 or 0. Only corners more than 0.3 beyond the outermost
                // columns count, by the same distance on both sides.
                west += corner.x < -0.3f;
                eastern += corner.x > east + 0.3f;
            }
    EXPECT_EQ(west, eastern);
    // Equal counts alone would also be met by 0 and 0, when there are no borders at all.
    EXPECT_GT(west, 20);
}

}  // namespace
}  // namespace Client
