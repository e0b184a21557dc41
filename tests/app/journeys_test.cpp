// Journeys of a player through the client, from the buttons that he presses to what he sees.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "audio/audio_source_manager.h"
#include "audio/setting_game_manager.h"
#include "base/format.h"
#include "battle/battle_manager.h"
#include "battle/gfx/unit_effects.h"
#include "battle/units/battle_unit_manager.h"
#include "bridges/java_bridge.h"
#include "config/tables/BackgroundMusicTemplate.h"
#include "console/console_manager.h"
#include "core/game_state.h"
#include "core/net/net_message_manager.h"
#include "core/net_data_manager.h"
#include "engine/audio/audio_clip.h"
#include "engine/audio/audio_source.h"
#include "engine/audio/sound_list.h"
#include "engine/canvas/button.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/raycaster.h"
#include "engine/canvas/scroll_rect.h"
#include "engine/canvas/text.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/settings.h"
#include "engine/input.h"
#include "engine/scene.h"
#include "engine/time.h"
#include "framework/helpers/extensions.h"
#include "net/messages/KickOut.h"
#include "scene/input/input_manager.h"
#include "tests/app/player.h"
#include "ui/controls/toggle.h"
#include "ui/manager.h"
#include "ui/text/rich_text.h"
#include "ui/text/words_filter.h"
#include "worldmap/camera/world_map_camera.h"
#include "worldmap/scene/events.h"

namespace Client {
namespace {

// Meant for the end of a journey, since it sees the errors gathered up to the call. On failure the
// matcher prints the errors themselves.
void ExpectNoErrors(const Player& player) {
    EXPECT_THAT(player.Errors(), testing::IsEmpty());
}

// Opens a page from the map.
bool Opens(Player& player, const std::string& page) {
    // Each step runs only if the one before it succeeded. For "Mail" it awaits the map, presses
    // "ButtonMail" and awaits "XUIWindowMail", so a caller needn't wait for the map first, but
    // must have closed other pages that hide it.
    return player.Await("XUIMainCity") && player.Press("Button" + page) && player.Await("XUIWindow" + page);
}

// Chooses a battle, whose page opens when all is loaded.
bool ChoosesBattle(Player& player, const char* battle) {
    // Returns as soon as the battle is pressed. A caller that needs the battle itself still has to
    // await "XUIMainFight".
    return Opens(player, "Battles") && player.Press(battle);
}

// An empty answer means that no piece is chosen or that the last sound frame was empty. Any sound
// in that frame is enough, so this tells which piece is chosen rather than how loud it is.
std::string Music() {
    auto* music = AudioSourceManager::Instance().BackgroundMusicController.BGMusicTemplate();
    return music && !engine::Sound::LastFrame().empty() ? music->Name : "";
}

// Gives the names of the audible clips, each followed by a space, such as "march sword ". Sounds
// at volume 0 are left out, so an empty text means silence, and a sound without a clip counts as
// "?".
std::string Heard() {
    std::string heard;
    for (auto& sound : engine::Sound::LastFrame())
        if (sound.volume > 0) heard += (sound.clip ? sound.clip->Name() : "?") + " ";
    return heard;
}

// The active root objects of the scene, and settings of the camera, shadows, time and sound.
std::vector<std::string> World() {
    std::vector<std::string> world;
    for (auto* root : engine::Scene::Roots())
        if (root->GetObject().IsActive()) world.push_back(root->Name());
    // The order of the roots may differ between two moments, so the names are sorted. The settings
    // are added afterwards and keep their places at the end, which lets two results be compared as
    // a whole.
    std::ranges::sort(world);
    const auto* eye = engine::Camera::Main();
    const auto& quality = engine::QualitySettings::Get();
    world.push_back(base::Format("lens {0} {1} {2}", eye->fieldOfView, eye->farClipPlane, eye->cullingMask));
    world.push_back(base::Format("shadows {0} {1}", quality.shadowDistance, int(quality.shadowProjection)));
    world.push_back(base::Format("time {0}, pitch {1}, ears {2}", engine::Time::Scale(),
                                 AudioSourceManager::Instance().SFXPitch(), engine::AudioListener::All().size()));
    return world;
}

// The map is first moved away from where it began. The place noted then can be found again after
// the battle only if it was really restored, not merely set to its starting value.
TEST(Journeys, ABattleFromTheMapToTheMap) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    ASSERT_TRUE(player.Until([] { return Music() == "The valley"; }));
    player.Drag({600, 300}, {700, 300});
    engine::Input::TurnWheel(-3);
    // The place is compared exactly later, so the camera must have come to rest before it is
    // noted.
    player.Wait(3);
    const auto* eye = engine::Camera::Main();
    const auto place = eye->GetTransform().Position();
    player.Wait(5);  // until everything on the map has loaded
    const auto world = World();

    ASSERT_TRUE(ChoosesBattle(player, "Battle1"));
    ASSERT_TRUE(player.Await("XUIMainFight"));
    const auto battle = eye->GetTransform().Position();
    EXPECT_NE(battle, place);
    // The same drag as on the map, and the wheel turned the other way. Here neither may move the
    // camera.
    player.Drag({600, 300}, {700, 300});
    engine::Input::TurnWheel(3);
    player.Wait(1);
    EXPECT_EQ(eye->GetTransform().Position(), battle) << "fingers move the map only while it is seen";
    // The answering blow takes 60 of the 1800 points, which leaves 1740, and 174 soldiers, one for
    // ten points.
    EXPECT_TRUE(player.Sees("You   1740 / 1800   soldiers 174")) << "after the first blow is answered";
    EXPECT_TRUE(player.Sees("Aldric"));
    EXPECT_TRUE(player.Until([] { return Music() == "To arms"; }));
    // World() lists the time scale and the pitch of the effects, so if the battle leaves either of
    // them changed, the comparison at the end fails.
    player.RunScript("Client.Battle.ClientBattleManager.Instance.CurSpeedLevel = 1");
    EXPECT_TRUE(player.Sees("Victory"));

    ASSERT_TRUE(player.Await("XUIMainCity"));
    EXPECT_EQ(engine::Camera::Main(), eye);
    EXPECT_EQ(eye->GetTransform().Position(), place);
    EXPECT_TRUE(player.Until([] { return Music() == "The valley"; }));
    // The same pause as before the first snapshot, so that both show a map that has had time to
    // load.
    player.Wait(5);
    EXPECT_EQ(World(), world);
    ExpectNoErrors(player);
}

TEST(Journeys, BattlesToChooseFrom) {
    using namespace GFXProcessor::GFXAction;
    Player player;
    // Awaits the map first, so the second call also waits until the battle before it has led home.
    auto choose = [&](const char* battle) {
        return player.Await("XUIMainCity") && ChoosesBattle(player, battle) && player.Await("XUIMainFight");
    };
    ASSERT_TRUE(choose("Battle2"));
    EXPECT_TRUE(player.Sees("The earth itself fights for the valley!")) << "the cut-in of the hero's skill";
    // The dark screen lasts for just a part of the skill, so it is polled for. The scaling of the
    // units is then checked without another wait, because both must hold at the same moment.
    EXPECT_TRUE(player.Until([] { return BattleBlackScreenManager::Instance().isBlackScreening(); }));
    EXPECT_TRUE(BattleUnitScaleManager::Instance().isBattleUnitScaling());
    EXPECT_TRUE(player.Sees("Victory"));

    ASSERT_TRUE(choose("Battle3"));
    EXPECT_TRUE(player.Sees("Touch here when you are ready."));
    // Five seconds are enough for blows to fall if the battle ran on. The thieves must still have
    // their full 800, and the battle goes on after the guide's button is pressed.
    player.Wait(5);
    EXPECT_TRUE(player.Sees("Thieves   800 / 800")) << "it waits";
    EXPECT_TRUE(player.Press("ButtonGuide"));
    EXPECT_TRUE(player.Sees("Out of the shadow"));
    EXPECT_TRUE(player.Until([] { return BattleUnitHideManager::Instance().isBattleUnitHiding(); }));
    EXPECT_TRUE(player.Sees("Blessed"));
    EXPECT_TRUE(player.Sees("Victory"));
    ExpectNoErrors(player);
}

TEST(Journeys, ABattleIsSkippedAndTheNextOneIsWhole) {
    Player player;
    ASSERT_TRUE(ChoosesBattle(player, "Battle1"));
    // The page counts as open while it is still hidden, so IsOpen is asked directly. That is the
    // moment in which the button must not react.
    ASSERT_TRUE(player.Until([] { return XUI::XUIManager::GetUI("XUIMainFight")->IsOpen(); }));
    EXPECT_FALSE(player.Press("ButtonSkip")) << "the pages are hidden while the heroes walk to their places";
    ASSERT_TRUE(player.Sees("Round 1 of"));
    base::Ref<engine::Transform> fireball;
    // The skip has to come while a fireball is in flight, for the test then checks what becomes of
    // an effect whose battle has ended.
    ASSERT_TRUE(player.Until([&] {
        engine::Scene::Walk([&](engine::SceneObject& object) {
            if (object.Name().starts_with("fireball") && object.IsActiveInTree()) fireball = &object.GetTransform();
            return true;
        });
        return bool(fireball);
    }));
    ASSERT_TRUE(player.Press("ButtonSkip"));
    // The unscaled clock is used because a skip may change the speed of the game's time. Victory
    // must show within one second of this clock.
    const double skipped = engine::Time::UnscaledNow();
    EXPECT_TRUE(player.Sees("Victory"));
    EXPECT_LT(engine::Time::UnscaledNow() - skipped, 1);
    const auto place = fireball->Position();
    player.Wait(0.3);
    EXPECT_NE(fireball->Position(), place) << "it hangs in the air";
    EXPECT_FALSE(player.Press("ButtonSkip"));

    // The second battle runs to its end without a skip, and what the first one left behind would
    // show in the counts below.
    ASSERT_TRUE(ChoosesBattle(player, "Battle1"));
    ASSERT_TRUE(player.Await("XUIMainFight"));
    ASSERT_TRUE(player.Sees("Victory"));
    player.Wait(1);
    // Adding a bool counts the matches. A board left from the skipped battle, or one that stays
    // over a dead unit, makes boards differ from living.
    int boards = 0, numbers = 0, living = 0;
    engine::Scene::Walk([&](engine::SceneObject& object) {
        boards += object.IsActiveInTree() && object.Name().starts_with("XUISceneFight");
        numbers += object.IsActiveInTree() && object.Name().starts_with("XUISceneDamageNum");
        return true;
    });
    for (auto& unit : Battle::Unit::BattleUnitManager::Instance().GetAllBattleUnits()) living += !unit->IsDead();
    EXPECT_EQ(boards, living);
    EXPECT_EQ(numbers, 0) << "they have been seen";
    ExpectNoErrors(player);
}

// Each pass begins with the checks for the reset made in the pass before it, and the first pass
// shows that they hold on a fresh start. The reset on the last page is followed by the await after
// the loop.
TEST(Journeys, AResetOnAnyPageGivesAllBack) {
    Player player;
    for (std::string page : {"Battles", "Heroes", "Market", "Talk", "Mail", "Wheel"}) {
        ASSERT_TRUE(player.Await("XUIMainCity")) << page;
        EXPECT_TRUE(player.Until([] { return Music() == "The valley"; }));
        // The nine letters of "scoundrel" become nine stars, which also shows that the list of
        // words is loaded again after a reset.
        EXPECT_EQ(XUI::XUIWordsFilterManager::Instance().ReplaceKeyWord("You scoundrel", '*'), "You *********");
        ASSERT_TRUE(Opens(player, page));
        player.RunScript("Client.GameStateManager.Instance:Change(Client.ResetState())");
        // Gives the reset time to begin. Otherwise the next await might be met by a map page that
        // is about to be closed.
        player.Wait(1);
    }
    ASSERT_TRUE(player.Await("XUIMainCity"));
    ASSERT_TRUE(player.Press("ButtonShrine"));
    ASSERT_TRUE(player.Sees("A soul sleeps in this stone"));
    // Set by hand, so that the last check can tell whether a reset clears it. The reset now falls
    // into a cutscene, during which the camera of the map may have been changed or switched off.
    Battle::ClientBattleManager::Instance().IsNewbieBattle = true;
    player.RunScript("Client.GameStateManager.Instance:Change(Client.ResetState())");
    player.Wait(1);
    ASSERT_TRUE(player.Await("XUIMainCity"));
    EXPECT_NE(engine::Camera::Main()->cullingMask, 0) << "the world is seen";
    EXPECT_FALSE(Battle::ClientBattleManager::Instance().IsNewbieBattle) << "each battle is seen from his own side";
    ExpectNoErrors(player);
}

// Expects that nothing else covers the middle of any control on the page.
void ExpectInReach(const std::string& page) {
    // A page without controls would pass the loop untested, so an empty list is a failure of its
    // own.
    const auto controls = XUI::XUIManager::GetUI(page)->XUIObject()->GetAllBelow<engine::Selectable>(false);
    EXPECT_FALSE(controls.empty()) << page;
    for (auto* control : controls) {
        // Corners 0 and 2 lie opposite each other, so half their sum is the middle: (100, 40) and
        // (300, 80) give (200, 60). The result is used as a point on the screen.
        const auto corners = static_cast<engine::RectTransform&>(control->GetTransform()).WorldCorners();
        const auto hits = engine::GraphicRaycaster::RaycastAll(base::Vector2(corners[0] + corners[2]) / 2.0f);
        // The topmost hit may be a picture or label below the control, so kinship is asked for
        // instead of equality. A hit on anything else means that something covers the control.
        EXPECT_TRUE(!hits.empty() && hits[0].object->GetTransform().IsChildOf(control->GetTransform()))
            << page << ", " << control->Name();
    }
}

TEST(Journeys, EveryControlIsInReach) {
    struct Held {
        int width, height, phone;
    };
    // Wide, very wide, upright and small screens, the last one on a weak phone. Each pass makes a
    // new player, so no page or layout is carried over from the size before.
    for (auto [width, height, phone] : {Held{1280, 720, Player::STRONG},
                                        {2400, 1080, Player::STRONG},
                                        {720, 1280, Player::STRONG},
                                        {480, 800, Player::WEAK}}) {
        SCOPED_TRACE(width);
        Player player("worldmap", nullptr, phone);
        engine::Screen::Get().SetResolution(width, height);
        ASSERT_TRUE(player.Await("XUIMainCity"));
        ExpectInReach("XUIMainCity");
        // Market comes last and is left open, because the steps after the loop go on from there to
        // its "Gems" tab.
        for (std::string page : {"Battles", "Heroes", "Talk", "Mail", "Wheel", "Market"}) {
            ASSERT_TRUE(Opens(player, page));
            ExpectInReach("XUIWindow" + page);
            // The point near the corner of the screen must belong to the page, so that a touch
            // there doesn't reach the map. Nothing is claimed about this for Heroes.
            if (page != "Heroes") EXPECT_FALSE(Input::InputManager::CheckByPosition({5, 5})) << "the map hears it";
            if (page != "Market") ASSERT_TRUE(player.Press("ButtonBack"));
        }
        ASSERT_TRUE(player.Press("Gems"));
        // One frame lets the new tab take its place before its controls are looked for.
        player.Frame();
        ExpectInReach("XUIWindowMarket");
        ASSERT_TRUE(player.Press("ButtonMerchant") && player.Await("XUIDialogMerchant"));
        ExpectInReach("XUIDialogMerchant");
        // Both pages have to be closed, since ChoosesBattle begins by awaiting the map.
        ASSERT_TRUE(player.Press("ButtonClose") && player.Press("ButtonBack"));
        ASSERT_TRUE(ChoosesBattle(player, "Battle1") && player.Sees("Round 1 of"));
        ExpectInReach("XUIMainFight");
        ExpectNoErrors(player);
    }
}

TEST(Journeys, PagesThatWereOpenBeforeBeginAnew) {
    Player player;
    auto isShown = [](const std::string& page) { return XUI::XUIManager::GetUI(page)->IsOpen(); };
    // The first pass leaves with Mira chosen and the shade button pressed. The second pass must
    // find the first hero chosen again, as if the page had never been open.
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(Opens(player, "Heroes"));
        EXPECT_TRUE(player.Sees("He held the bridge."));
        // Counts the toggles that are on. If the choice of the last visit survived beside the new
        // one, there would be two.
        int chosen = 0;
        for (auto* hero : XUI::XUIManager::GetUI("XUIWindowHeroes")->XUIObject()->GetAllBelow<XUI::XUIToggle>(false))
            chosen += hero->IsOn();
        EXPECT_EQ(chosen, 1);
        ASSERT_TRUE(player.Press("Mira"));
        EXPECT_TRUE(player.Sees("She is first over every wall."));
        ASSERT_TRUE(player.Press("ButtonShade"));
        EXPECT_TRUE(player.Sees("In the light"));
        ASSERT_TRUE(player.Press("ButtonBack"));
    }
    ASSERT_TRUE(Opens(player, "Market"));
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(player.Press("Picture"));
        player.Wait(1);
        EXPECT_TRUE(isShown("XUITipsGoods"));
        // A touch near the corner, away from the tip, closes it. The second pass shows that it can
        // be opened again afterwards.
        player.Tap({5, 5});
        player.Wait(1);
        EXPECT_FALSE(isShown("XUITipsGoods"));
    }
    // The dialog is closed once by its button and once by the escape key, and it must open again
    // after the first way for the second to be tried.
    for (bool byKey : {false, true}) {
        ASSERT_TRUE(player.Press("ButtonMerchant") && player.Await("XUIDialogMerchant"));
        if (byKey)
            engine::Input::Press("escape");
        else
            player.Press("ButtonClose");
        // The frame lies between press and release so that the client can notice the key. After a
        // close by button the release has nothing to undo.
        player.Frame();
        engine::Input::Release("escape");
        player.Wait(1);
        EXPECT_FALSE(isShown("XUIDialogMerchant"));
    }
    ASSERT_TRUE(player.Press("ButtonBack") && Opens(player, "Talk") && player.Press("ButtonVoice"));
    player.Wait(1);
    ASSERT_TRUE(player.Press("ButtonVoice") && player.Sees("Listen"));
    // The cast to a reference throws if another bridge is in place, so a wrong setup ends the test
    // here instead of passing unnoticed.
    auto& phone = dynamic_cast<ScriptedJava&>(JavaBridge::Instance());
    phone.after["StartPlayback"] = {{"IsPlayFinished", 0}};  // the message is long
    ASSERT_TRUE(player.Press("ButtonPlay") && player.Sees("..."));
    // He leaves while the message plays, and no report of its end ever comes. The page must
    // therefore put the label back by itself and let the message be played again.
    ASSERT_TRUE(player.Press("ButtonBack") && Opens(player, "Talk"));
    EXPECT_TRUE(player.Sees("Listen")) << "though he left while the message played";
    EXPECT_TRUE(player.Press("ButtonPlay") && player.Sees("..."));
    ExpectNoErrors(player);
}

// All three play buttons have the same name, so this test finds them itself and touches them by
// their places instead of by Press.
TEST(Journeys, ATouchOnAnotherVoiceMessageLetsThatOneBeHeard) {
    Player player;
    ASSERT_TRUE(Opens(player, "Talk"));
    // One press begins a recording and the next ends it, so six presses make three messages. The
    // wait stands in the loop's step and thus follows each press.
    for (int i = 0; i < 6; ++i, player.Wait(2)) ASSERT_TRUE(player.Press("ButtonVoice"));
    auto& phone = dynamic_cast<ScriptedJava&>(JavaBridge::Instance());
    phone.after["StartPlayback"] = {{"IsPlayFinished", 0}};  // the messages are long
    auto transforms = XUI::XUIManager::GetUI("XUIWindowTalk")->XUIObject()->GetAllBelow<engine::RectTransform>(false);
    std::erase_if(transforms, [](auto* each) { return each->Name() != "ButtonPlay"; });
    ASSERT_EQ(transforms.size(), 3);
    auto tap = [&](int row) {
        const auto corners = transforms[size_t(row)]->WorldCorners();
        player.Tap(base::Vector2(corners[0] + corners[2]) / 2.0f);
    };
    // Gives the rows whose label is "...", the sign of a message that is playing. A list is
    // returned, so that two messages playing at once are noticed as well as none.
    auto heard = [&] {
        player.Wait(1);
        std::vector<int> rows;
        for (int row = 0; row < 3; ++row)
            if (transforms[size_t(row)]->Find("Words")->GetObject().Get<engine::Text>()->GetText() == "...")
                rows.push_back(row);
        return rows;
    };
    // The touch on row 2 comes while row 0 still plays, so it has to end one message and begin the
    // other.
    for (int row : {0, 2}) {
        tap(row);
        EXPECT_THAT(heard(), testing::ElementsAre(row));
    }
    // No pause of a second lies between these two touches, so the second may come before the first
    // message has properly begun.
    tap(0);
    tap(1);
    EXPECT_THAT(heard(), testing::ElementsAre(1)) << "the last one that he touched";
    ExpectNoErrors(player);
}

TEST(Journeys, NamesOverHeroesCanBeReadWhenThePhoneIsTurned) {
    Player player;
    ASSERT_TRUE(ChoosesBattle(player, "Battle1"));
    ASSERT_TRUE(player.Sees("Aldric"));
    // Reads the scale of the parent of the first label with this name. If there is none, 0 is
    // returned, which fits neither expectation.
    auto scale = [] {
        for (auto* text : XUI::XUIManager::XUIRootScene()->GetAllBelow<engine::Text>(false))
            if (text->GetText() == "Aldric") return text->GetTransform().Parent()->LocalScale().x;
        return 0.0f;
    };
    EXPECT_FLOAT_EQ(scale(), 1);
    engine::Screen::Get().SetResolution(720, 1280);
    player.Wait(0.2);
    // On a screen 720 wide and 1280 high the names must grow by 1280 / 720 = 16 / 9, about 1.78,
    // or they would be too small to read.
    EXPECT_FLOAT_EQ(scale(), 16.0f / 9);
}

TEST(Journeys, ATapBesideTheMapChoosesNoCell) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    WorldMapCameraTools::GetInstance()->MoveTo(1, 2);
    player.Wait(1);
    // Two points on the map and two just past its edges. A miss follows a hit, so a mark that
    // stays from the cell chosen before fails the test too.
    for (auto [x, z, isCell] :
         {std::tuple{0.0f, 3.0f, true}, {-1.5f, 3.0f, false}, {3.0f, -1.4f, false}, {3.0f, 0.3f, true}}) {
        // The ray starts at height 5 and goes straight down, so x and z alone decide which cell is
        // meant.
        Worldmap::Event::OnPickup({{x, 5, z}, -base::UP});
        player.Frame();
        // The mark is looked for among the drawing commands of the last frame, so the test depends
        // on what is drawn and not on what the map believes to be chosen.
        const bool isMarked = std::ranges::any_of(engine::Graphics::LastFrame(), [](auto& command) {
            auto* draw = std::get_if<engine::DrawCommand>(&command);
            return draw && draw->material && draw->material->Name().ends_with("chosen");
        });
        EXPECT_EQ(isMarked, isCell) << x << " " << z;
    }
}

// Two thumbs that tap different goods during a slow frame ask both questions at once.
TEST(Journeys, AQuestionShowsWhatYesMeans) {
    Player player;
    ASSERT_TRUE(Opens(player, "Market") && player.Press("BuyBanner") && player.Sees("A banner for 100 gold?"));
    // The script changes the words and opens the page while the first question is still on it, as
    // the second thumb would. The page must show the new words, or a yes would buy something else
    // than it says.
    player.RunScript(
        "local question = XUI.XUIManager.GetUI('XUIMessageBoxBuy') "
        "question.ContextLuaTable = { words = 'A tower?' } XUI.XUIManager.OpenUI(question)");
    EXPECT_TRUE(player.Sees("A tower?"));
    ExpectNoErrors(player);
}

TEST(Journeys, LongMessagesAreReadWhole) {
    Player player;
    ASSERT_TRUE(Opens(player, "Talk"));
    // The text has 15 characters and is repeated 60 times, which makes 900, far more than one line
    // holds.
    player.RunScript(
        "local page = XUI.XUIManager.GetUI('XUIWindowTalk') "
        "page:GetComponent('Field', 'InputField').text = ('Smoke at 12,9. '):rep(60)");
    ASSERT_TRUE(player.Press("ButtonSay") && player.Sees("You: Smoke"));
    // A text that needs more height than its own rectangle has would be cut off or run into its
    // neighbour.
    for (auto* words : XUI::XUIManager::GetUI("XUIWindowTalk")->XUIObject()->GetAllBelow<XUI::XUIRichText>(false))
        EXPECT_LE(words->PreferredHeight(), words->GetRectTransform().Size().y);
    ExpectNoErrors(player);
}

// Early in a start there may be no state yet, so the empty text stands for that and the function
// can be polled from the beginning.
std::string State() {
    auto state = GameStateManager::Instance().CurrentState();
    return state ? state->Name() : "";
}

TEST(Journeys, EveryBattleLeadsHome) {
    Player player;
    // The battle is forced in during the login animation, before the map has ever been seen, and
    // must still end on the map.
    ASSERT_TRUE(player.Until([] { return State() == "LoginAnimState"; }));
    player.RunScript("Client.GameStateManager.Instance:Change(Client.BattleLoadingState())");
    ASSERT_TRUE(player.Await("XUIMainFight")) << "while the city still waits for answers";
    ASSERT_TRUE(player.Await("XUIMainCity"));

    ASSERT_TRUE(ChoosesBattle(player, "Battle3") && player.Await("XUIMainFight"));
    ASSERT_TRUE(player.Sees("Touch here when you are ready."));
    // The replay begins while the other battle waits for its guide, so the client goes from a
    // battle to loading without passing the map.
    player.RunScript("Client.Battle.ClientBattleManager.Instance:BattleReplay(1)");
    ASSERT_TRUE(player.Until([] { return State() == "BattleLoadingState"; }));
    EXPECT_TRUE(player.Sees("You   1740 / 1800   soldiers 174")) << "one battle follows another";
    // The link is lost before the battle ends. The state and the page are then checked without a
    // wait between them, so the way home can't depend on an answer of the server.
    player.LoseLink();
    ASSERT_TRUE(player.Press("ButtonSkip"));
    EXPECT_TRUE(player.Sees("Victory"));
    ASSERT_TRUE(player.Until([] { return State() == "WorldState"; }));
    EXPECT_TRUE(XUI::XUIManager::GetUI("XUIMainCity")->IsOpen()) << "at once, whatever the link does";
}

TEST(Journeys, ABattleIsHeardFromItsFirstBlowToItsEnd) {
    Player player;
    ASSERT_TRUE(ChoosesBattle(player, "Battle1") && player.Await("XUIMainFight"));
    // A sound is seen in many frames, so the blows are kept by their number and each counts once.
    // The volume is overwritten each time, so the last one heard is what is compared with 0.5.
    std::map<uint64_t, float> blows;
    int silentFrames = 0;
    // The condition also gathers the sounds, each time it is asked, and ends when the battle's
    // state is left. One look without the march counts as silence.
    ASSERT_TRUE(player.Until([&] {
        for (auto& sound : engine::Sound::LastFrame())
            if (sound.clip->Name() == "sword") blows[sound.number] = sound.volume;
        silentFrames += Heard().find("march") == std::string::npos;
        return State() != "BattleState";
    }));
    EXPECT_EQ(blows.size(), 11) << "ten blows and an answer, each once";
    for (auto [number, volume] : blows) EXPECT_GT(volume, 0.5f);
    EXPECT_EQ(silentFrames, 0);
}

TEST(Journeys, TabsAndBackButtonsClick) {
    Player player;
    ASSERT_TRUE(Opens(player, "Market"));
    for (auto* button : {"Gems", "ButtonBack"}) {
        // The click that opened the page must have died away, or it would be taken for the one of
        // the button tested here.
        player.Wait(0.5);
        EXPECT_EQ(Heard().find("click"), std::string::npos);
        ASSERT_TRUE(player.Press(button));
        // The press is heard in the frame that follows it. For "ButtonBack" the page is closed by
        // that same press, and its click must be heard nevertheless.
        player.Frame();
        EXPECT_NE(Heard().find("click"), std::string::npos) << button;
    }
}

TEST(Journeys, ABattleIsSeenHoweverThePhoneIsHeld) {
    Player player;
    engine::Screen::Get().SetResolution(360, 640);
    ASSERT_TRUE(player.Await("XUIMainCity"));
    ASSERT_TRUE(ChoosesBattle(player, "Battle1") && player.Await("XUIMainFight"));
    // The phone is turned during the battle, upright to lying and back to a narrower shape, and
    // the camera gets 0.2 seconds to adapt each time.
    for (base::Vector2 size : {base::Vector2(360, 640), {640, 360}, {360, 800}}) {
        engine::Screen::Get().SetResolution(int(size.x), int(size.y));
        player.Wait(0.2);
        for (auto& unit : Battle::Unit::BattleUnitManager::Instance().GetAllBattleUnits()) {
            // In viewport terms the screen goes from 0 to 1 both ways, so a unit outside these
            // bounds can't be seen.
            const auto place = engine::Camera::Main()->WorldToViewport(unit->GetPosition());
            EXPECT_TRUE(place.x > 0 && place.x < 1 && place.y > 0 && place.y < 1) << size.x << " x " << size.y;
        }
        // An upright screen needs a wider angle to hold the units. At 360 x 800 anything below 120
        // degrees will do, at 640 x 360 it must stay below 45.
        EXPECT_LT(engine::Camera::Main()->fieldOfView, size.x < size.y ? 120 : 45);
    }
}

TEST(Journeys, ACutsceneIsHeardFromItsCamera) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    player.RunScript("local c = Cinema.LuaCinemaUnit() c:PlayCinema('arrival') c:AutoDestroy()");
    EXPECT_TRUE(player.Until([] {
        // Sounds grow weaker with distance, so a loud horn shows that the ears are near the
        // cutscene and not left behind on the map.
        return std::ranges::any_of(engine::Sound::LastFrame(),
                                   [](auto& sound) { return sound.clip->Name() == "horn" && sound.volume > 0.8f; });
    }));
}

TEST(Journeys, ACutsceneCutShortLeavesTheMapAsItWas) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    ASSERT_TRUE(player.Until([] { return Music() == "The valley"; }));
    const auto* eye = engine::Camera::Main();
    // light refers to the settings in use and is read again at the end, while fog and sky are
    // copies of their values from before the cutscene.
    const auto& light = engine::RenderSettings::Get();
    const auto fog = light.fogColor, sky = light.ambientSkyColor;
    const int seen = eye->cullingMask;
    player.Wait(5);
    const auto world = World();

    ASSERT_TRUE(player.Press("ButtonShrine"));
    // A cutscene may take over by changing what the camera of the map sees or by switching it off,
    // so either counts as its beginning. Its end, below, requires both to be as before.
    ASSERT_TRUE(player.Until([&] { return eye->cullingMask != seen || !eye->IsActiveAndEnabled(); }));
    player.Wait(2);
    EXPECT_FALSE(player.Press("ButtonMail")) << "the pages are hidden";
    EXPECT_EQ(Heard(), "") << "a cutscene has its own music";
    player.RunScript("Cinema.CinemaManager.Instance:FindCinema('awakening'):Finish()");
    ASSERT_TRUE(player.Until([&] { return eye->cullingMask == seen && eye->IsActiveAndEnabled(); }));
    player.Wait(2);
    EXPECT_EQ(light.fogColor, fog);
    EXPECT_EQ(light.ambientSkyColor, sky);
    EXPECT_TRUE(player.Until([] { return Music() == "The valley"; }));
    // With the two seconds above this makes at least five, as before the first snapshot.
    player.Wait(3);
    EXPECT_EQ(World(), world);
    EXPECT_TRUE(player.Press("ButtonMail"));
    EXPECT_TRUE(player.Await("XUIWindowMail"));
    ExpectNoErrors(player);
}

TEST(Journeys, APageOpenedDuringACutsceneLeadsBackToTheMap) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    ASSERT_TRUE(player.Press("ButtonShrine"));
    // The subtitles show that the cutscene is running, so the mail page is really opened in the
    // middle of it.
    ASSERT_TRUE(player.Await("XUIWindowSubtitle"));
    player.RunScript("XUI.XUIManager.OpenUI('XUIWindowMail')");
    ASSERT_TRUE(player.Await("XUIWindowMail"));
    player.RunScript("Cinema.CinemaManager.Instance:FindCinema('awakening'):Finish()");
    player.Wait(3);
    ASSERT_TRUE(player.Press("ButtonBack"));
    ASSERT_TRUE(player.Await("XUIMainCity"));
    // Opening the page once more shows that the map's buttons work again and that the page was
    // properly closed.
    EXPECT_TRUE(player.Press("ButtonMail"));
    EXPECT_TRUE(player.Await("XUIWindowMail"));
    ExpectNoErrors(player);
}

TEST(Journeys, ATouchWakesTheSoul) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    ASSERT_TRUE(player.Press("ButtonShrine"));
    ASSERT_TRUE(player.Sees("A soul sleeps in this stone"));
    player.Wait(1);
    player.Tap({640, 400});
    EXPECT_TRUE(player.Sees("Who calls me?"));
    EXPECT_TRUE(player.Sees("The soul is with you"));
    ExpectNoErrors(player);
}

TEST(Journeys, ASoulThatComesBackMovesAtOnce) {
    Player player;
    // The page opens before its model is there, so the test also waits for "shell", in which the
    // soul is looked for later.
    ASSERT_TRUE(Opens(player, "Heroes") && player.Until([] { return engine::Scene::Find("shell"); }));
    // The button switches the soul on and off, so an odd number of presses leaves it there, this
    // time for the second time.
    for (int i = 0; i < 3; ++i) {  // it comes, goes, and comes back
        ASSERT_TRUE(player.Press("ButtonSoul"));
        player.Wait(1);
    }
    const engine::Transform* soul = engine::Scene::Find("shell")->GetTransform().Find("ghost/lantern/body");
    ASSERT_TRUE(soul);
    const auto place = soul->Position();
    // The body must move within 0.3 seconds, which it wouldn't if its animation had stayed halted
    // since the soul went.
    player.Wait(0.3);
    EXPECT_NE(soul->Position(), place);
}

TEST(Journeys, TheWheelTurnsWhenItIsPulled) {
    Player player;
    ASSERT_TRUE(Opens(player, "Wheel"));
    // The wheel is pulled by 120 pixels, straight along y, instead of being pressed.
    player.Drag({560, 420}, {560, 300});
    EXPECT_TRUE(player.Sees("!")) << "the prize";
    ExpectNoErrors(player);
}

// The phone's store, which outlives the client. Each time the client starts, the store offers all unconfirmed purchases
// again.
class Store final : public JavaBridge {
public:
    // chosen_ is a queue of purchases, and its first offered_ entries have been offered since the
    // client started. With a and b paid for, two questions return a and then b; confirming one
    // removes a and leaves offered_ at 1. If the client starts again now, b is offered once more.
    // Whatever has no answer here gives null.
    base::Json CallStatic(const std::string&, const std::string& method, const base::Json& argument) override {
        if (method == "CallGetModelEnable") return true;
        // The list itself is kept, so whatever was not confirmed will be offered again from the
        // front.
        if (method == "CallPurchaseInit") offered_ = 0;
        if (method == "CallPay") chosen_.push_back(base::ParseJson(argument.get<std::string>(), "a purchase")["doid"]);
        // Takes away the oldest purchase, so confirmations must come in the order of the offers,
        // and at least one offer must be open. offered_ shrinks along with the list to go on
        // pointing at the next purchase not yet offered.
        if (method == "CallConfirmPendingPurchase") chosen_.erase(chosen_.begin()), --offered_;
        if (method != "CallGetPurchaserResult" || !isPaid || offered_ == chosen_.size()) return nullptr;
        const std::string product = chosen_[offered_++];
        return base::Json{{"success", true}, {"identifier", product}, {"receipt", "paid for " + product}}.dump();
    }
    // While this is false, purchases are remembered but no receipt is given out. The test uses it
    // to let the payment arrive after the client has ended.
    bool isPaid = false;
    size_t Unconfirmed() const { return chosen_.size(); }

private:
    std::vector<std::string> chosen_;
    size_t offered_ = 0;
};

TEST(Journeys, GemsArePaidForAndDelivered) {
    Player player;
    ASSERT_TRUE(Opens(player, "Market"));
    ASSERT_TRUE(player.Press("Gems"));
    player.Wait(1);
    ASSERT_TRUE(player.Press("BuySmall"));
    EXPECT_TRUE(player.Sees("60 gems, changed into gold")) << "the server has seen the receipt";
    player.Wait(2);
    ASSERT_TRUE(player.Press("BuyLarge")) << "the store has been told that the first ones are delivered";
    EXPECT_TRUE(player.Sees("300 gems, changed into gold"));

    auto store = std::make_shared<Store>();
    // The client first dies and then merely resets itself. In both cases the receipt comes after
    // the new start and must still be delivered.
    for (bool isDead : {true, false}) {
        JavaBridge::SetInstance(store);
        player.Wait(4);
        store->isPaid = false;
        ASSERT_TRUE(player.Press("BuySmall"));
        if (isDead)
            player.StartAgain();
        else
            player.RunScript("Client.GameStateManager.Instance:Change(Client.ResetState())");
        // The same store is put in place again after the start, as a phone's store would still be
        // there with its purchases.
        JavaBridge::SetInstance(store);
        player.Wait(1);
        store->isPaid = true;
        EXPECT_TRUE(player.Sees("60 gems, changed into gold")) << "the client " << (isDead ? "died" : "began anew");
        ASSERT_TRUE(Opens(player, "Market"));
        // Gold alone is not enough: the client must also have confirmed the purchase, or the store
        // would offer it again at each start.
        EXPECT_EQ(store->Unconfirmed(), 0u);
        // Leaves the gems in view, where the next pass presses "BuySmall".
        ASSERT_TRUE(player.Press("Gems"));
    }
    ExpectNoErrors(player);
}

// The sample's own store, which this test uses, offers each receipt only once, so the client must keep it.
TEST(Journeys, GemsArriveThoughTheLinkIsLostAndTheClientEnds) {
    Player player;
    ASSERT_TRUE(Opens(player, "Market"));
    ASSERT_TRUE(player.Press("Gems"));
    player.Wait(1);
    // The link goes before the purchase, so the receipt can't be handed over at once and has to
    // outlive the client.
    player.LoseLink();
    ASSERT_TRUE(player.Press("BuySmall"));
    player.Wait(0.1);
    player.StartAgain();
    EXPECT_TRUE(player.Sees("60 gems, changed into gold"));
}

TEST(Journeys, ALinkLostInABattleIsThereAgainAfterwards) {
    Player player;
    ASSERT_TRUE(ChoosesBattle(player, "Battle1"));
    ASSERT_TRUE(player.Await("XUIMainFight"));
    player.LoseLink();
    EXPECT_TRUE(player.Sees("Victory"));
    // The test does nothing to restore the link. That another battle can be begun shows that the
    // client has seen to it.
    ASSERT_TRUE(ChoosesBattle(player, "Battle1"));
    EXPECT_TRUE(player.Await("XUIMainFight"));
}

TEST(Journeys, AfterATunnelThePlayerGoesOnWhereHeWas) {
    constexpr int NOBODY = 1;
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    ASSERT_TRUE(player.Press("ButtonMail") && player.Await("XUIWindowMail"));
    // A reference to the setting itself, so that assigning to it changes where the client tries to
    // connect.
    int& port = NetDataManager::Instance().NetMessageData.HostPort;
    // The port must be changed before the link is lost, or the client could be back on the server
    // before any message is shown.
    const int server = std::exchange(port, NOBODY);
    player.LoseLink();
    ASSERT_TRUE(player.Sees("the server doesn't answer"));
    port = server;
    ASSERT_TRUE(player.Press("ButtonOk"));
    // Being online is not enough, since the waiting page could still lie over the mail that he was
    // reading.
    ASSERT_TRUE(player.Until([] {
        return NetMessageManager::Instance().IsOnline() && !XUI::XUIManager::GetUI("XUILoadingWait")->IsOpen();
    }));
    player.Wait(1);
    EXPECT_TRUE(XUI::XUIManager::GetUI("XUIWindowMail")->IsOpen());
}

TEST(Journeys, WhoeverWasLoggedOutIsToldAndStartsAgainWhenHeLikes) {
    // Declared before the player, whose callback refers to it, so it is destroyed after him. It is
    // atomic because the callback may be called from another thread.
    std::atomic<bool> isElsewhere = false;
    Player player("worldmap", [&]() -> base::Shared<Vortel::IO::Protocol> {
        // exchange clears the flag as it reads it, so the server sends the message once, and the
        // login that follows isn't thrown out again.
        if (!isElsewhere.exchange(false)) return nullptr;
        auto message = base::MakeShared<Vortel::Realm::KickOut>();
        message->reason = int(GameConfiguration::Constant::KickOutReason::LoginOnOtherDevice);
        return message;
    });
    ASSERT_TRUE(player.Await("XUIMainCity"));
    isElsewhere = true;
    ASSERT_TRUE(player.Sees("logged in on another device"));
    // After ten seconds the message must still be waiting for its button. A client that went back
    // by itself would have closed it.
    player.Wait(10);
    ASSERT_TRUE(player.Press("ButtonOk")) << "two phones that log in again by themselves log each other out for ever";
    EXPECT_TRUE(player.Until([] { return State() == "LoadGameState"; }));
    EXPECT_TRUE(player.Await("XUIMainCity"));
    ExpectNoErrors(player);
}

TEST(Journeys, AGuidePointsAtItsButtonAlsoAfterThePhoneWasTurned) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    const auto guide = XUI::XUIManager::GetUI("XUIGuideFinger");
    // Turned and turned back, and then a shape that is neither, so a place worked out just once,
    // when the guide opened, would be wrong.
    for (auto [width, height] : {std::pair{1280, 720}, {720, 1280}, {1280, 720}, {1000, 700}}) {
        engine::Screen::Get().SetResolution(width, height);
        player.Wait(1);
        ASSERT_TRUE(guide->IsOpen()) << width;
        auto placeOf = [](const XUI::XUIWidget& page, const char* name) -> auto& {
            auto* found = Framework::ExtendedTransform::DeepFindEx(&page.XUIObject()->GetTransform(), name);
            return dynamic_cast<engine::RectTransform&>(*found);
        };
        const auto corners = placeOf(*XUI::XUIManager::GetUI("XUIMainCity"), "ButtonBattles").WorldCorners();
        const base::Vector3 arrow = placeOf(*guide, "Arrow").Position();
        EXPECT_NEAR(arrow.x, (corners[0].x + corners[2].x) / 2, 1) << width;
        // The arrow may lie from 1 below the button's corner to 61 above it, because 30 is added
        // and 31 is allowed either way. Sideways it must meet the middle within 1.
        EXPECT_NEAR(arrow.y, corners[1].y + 30, 31) << width;
    }
    ExpectNoErrors(player);
}

TEST(Journeys, EachPlayerHasHisOwnGuideAndThePhoneKeepsItsSettings) {
    Player player;
    auto isGuided = [&] {
        EXPECT_TRUE(player.Await("XUIMainCity"));
        return XUI::XUIManager::GetUI("XUIGuideFinger")->IsOpen();
    };
    EXPECT_TRUE(isGuided());
    // Leaving the map by a script counts as well as pressing the button: the guide goes away, and
    // it doesn't return for this player after a new start.
    player.RunScript("XUI.XUIManager.OpenUI('XUIWindowMail')");
    ASSERT_TRUE(player.Await("XUIWindowMail"));
    EXPECT_FALSE(XUI::XUIManager::GetUI("XUIGuideFinger")->IsOpen()) << "the button that it points at is gone";
    SettingGameManager::Instance().SetSFXVolume(0);
    player.StartAgain();
    EXPECT_FALSE(isGuided());
    EXPECT_EQ(SettingGameManager::Instance().SFXVolume(), 0);
    // The second player hasn't had the guide yet, but finds the volume that the first one chose.
    // The first one, back again, is spared the guide.
    player.HandOver(1002);
    EXPECT_TRUE(isGuided());
    EXPECT_EQ(SettingGameManager::Instance().SFXVolume(), 0);
    player.HandOver(1001);
    EXPECT_FALSE(isGuided());

    // The volume is raised again, so that the silence below can come from the two mutes alone.
    SettingGameManager::Instance().SetSFXVolume(1);
    SettingGameManager::Instance().SetSFXMute(true);
    SettingGameManager::Instance().SetBGMusicMute(true);
    player.StartAgain();
    ASSERT_TRUE(ChoosesBattle(player, "Battle2"));
    std::string heard;
    // Gathers what is heard each time it is asked. It serves both waits, so the sounds are
    // collected from the loading of the battle until its page closes.
    auto isInBattle = [&] { return heard += Heard(), XUI::XUIManager::GetUI("XUIMainFight")->IsOpen(); };
    EXPECT_TRUE(player.Until(isInBattle));
    EXPECT_TRUE(player.Until([&] { return !isInBattle(); }));
    EXPECT_EQ(heard, "");
}

TEST(Journeys, WhoeverLeavesBeforeTheGuideIsThereNeedsNone) {
    Player player("worldmap", nullptr, Player::WEAK);
    // The root is asked for first, since it may not exist this early. IsOpen catches the map
    // before the guide has been loaded, for which the weak phone leaves more time.
    ASSERT_TRUE(
        player.Until([] { return XUI::XUIManager::XUIRoot() && XUI::XUIManager::GetUI("XUIMainCity")->IsOpen(); }));
    player.RunScript("XUI.XUIManager.OpenUI('XUIWindowMail')");
    ASSERT_TRUE(player.Await("XUIWindowMail"));
    EXPECT_FALSE(XUI::XUIManager::GetUI("XUIGuideFinger")->IsOpen());
    ExpectNoErrors(player);
}

TEST(Journeys, AStarDrawnOnTheMapOpensTheConsole) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    // Steps of 144 degrees skip one corner of a pentagon, so five of them, 720 degrees, draw a
    // star and end where they began. Corner 0 is (640, 580), corner 1 about (769, 182).
    auto corner = [](int number) {
        const float turn = glm::radians(144.0f * float(number));
        return base::Vector2(640 + 220 * std::sin(turn), 360 + 220 * std::cos(turn));
    };
    engine::Input::MovePointer(corner(0));
    engine::Input::Press(engine::Input::POINTER);
    // Fifteen lines draw the star three times without lifting the finger. Each line is split into
    // eight moves with a frame after each, so the client sees a stroke and not just the corners.
    for (int line = 0; line < 15; ++line)
        for (int i = 1; i <= 8; ++i, player.Frame())
            engine::Input::MovePointer(corner(line) + (corner(line + 1) - corner(line)) * (float(i) / 8));
    engine::Input::Release(engine::Input::POINTER);
    player.Frame();
    EXPECT_TRUE(DebugConsole::ConsoleManager::Instance().IsOpening());
}

TEST(Journeys, PagesMayGrowFromNothing) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    auto viewOf = [](const char* page) -> engine::Transform& {
        return XUI::XUIManager::GetUI(page)->XUIObject()->GetTransform();
    };
    // An icon of size zero, which lies in front of all buttons.
    auto& icon = engine::SceneObject::Create("Icon", &viewOf("XUIMainCity")).Add<engine::SpriteImage>();
    // A scale of zero can't be inverted, which a search for what lies under a finger has to cope
    // with. The mail button below must still be found.
    icon.GetTransform().SetLocalScale({0, 0, 0});
    player.Wait(0.1);
    ASSERT_TRUE(Opens(player, "Mail"));

    engine::Transform& page = viewOf("XUIWindowMail");
    auto& list = *page.GetObject().GetBelow<engine::ScrollRect>(true);
    const base::Vector2 middle(list.GetTransform().Position());
    player.Drag(middle, middle + base::Vector2(0, 200));
    // The list glides on after the finger has left it, and its place is noted when it has come to
    // rest.
    player.Wait(3);
    const base::Vector2 place = list.content->AnchoredPosition();
    EXPECT_GT(place.y, 100);
    // The page grows from nothing to its full size in steps of a tenth, as an opening animation
    // would do it. The list must neither jump nor forget how far it was scrolled, not even at size
    // zero.
    for (int step = 0; step <= 10; ++step) {
        page.SetLocalScale(base::Vector3(base::Vector2(float(step) / 10), 0));  // z = 0, as in a script's Vector3(s, s)
        player.Wait(0.1);
        EXPECT_NEAR(list.content->AnchoredPosition().y, place.y, 1) << step;
    }
    EXPECT_TRUE(player.Press("ButtonBack"));
    EXPECT_TRUE(player.Await("XUIMainCity"));
    ExpectNoErrors(player);
}

TEST(Journeys, WidgetsInTheWorldTakeTouches) {
    Player player;
    ASSERT_TRUE(player.Await("XUIMainCity"));
    const auto& eye = *engine::Camera::Main();
    // The same check for two layers that lie in the world, where a touch has to be followed along
    // the camera's view.
    for (const char* layer : {"XUIRootScene/LayerScene", "XUIRootBoard/LayerBoard"}) {
        auto& sign = engine::SceneObject::Create("Sign", &engine::Scene::Find(layer)->GetTransform());
        sign.Add<engine::SpriteImage>();
        auto& place = *sign.Get<engine::RectTransform>();
        place.SetSize({40, 40});
        // Five units in front of the camera and turned as it is, so the sign faces the eye and no
        // part of its size is lost by slant.
        place.SetPosition(eye.GetTransform().Position() + eye.GetTransform().Forward() * 5.0f);
        place.SetRotation(eye.GetTransform().Rotation());
        player.Frame();
        const auto hits = engine::GraphicRaycaster::RaycastAll(base::Vector2(eye.WorldToScreen(place.Position())));
        ASSERT_FALSE(hits.empty()) << layer;
        // The sign must come before whatever else lies at this point, since the first hit is the
        // one that gets the touch.
        EXPECT_EQ(hits[0].object, &sign);
        // Without this the next sign would share its place with this one, and the first hit could
        // be either.
        sign.Destroy();
    }
}

}  // namespace
}  // namespace Client
