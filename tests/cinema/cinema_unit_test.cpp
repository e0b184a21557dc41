/*
 * Drives CinemaUnit through loading, fading, playing and ending, and compares what it asks of the
 * client with an expected text. A test writes the cinema file, loads it, lets client.Answer()
 * deliver the waiting requests and moves time on with Step(). In client.told, mask and nomask
 * stand for the black screen, and take and give with a number for a part of the client. Many tests
 * call Destroy, Play or GotoFrame from inside the unit's own events, because the unit has to stay
 * consistent when its state changes in the middle of a step.
 */
#include "cinema/cinema_unit.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/format.h"
#include "engine/graphics/light.h"
#include "tests/cinema/stage.h"

namespace Cinema {
namespace {

class CinemaUnitTest : public testing::Test, public Stage {
protected:
    // Adds the names of the unit's events to `client.told`.
    void Listen() {
        for (const char* name : {"OnLoadFinish", "PrePlayFinish", "AftPlay", "PreDestroy", "AftDestroy"})
            unit->evtNotify.Register(name, [this, name] { client.told += std::string(name) + " "; });
    }
};

TEST_F(CinemaUnitTest, FromBlackToBlack) {
    // A length of 0.3 s at 10 frames a second reaches frame 3. Going to black before the actors
    // load and coming back from black after the end take 0.5 s each.
    Write(R"("fps": 10, "length": 0.3, "hideClientUI": true, "preScreenBlack": true, "halfPreScreenBlackTime": 0.5,
             "aftScreenBlack": true, "halfAftScreenBlackTime": 0.5, "disableClientCamera": true)");
    Listen();
    unit->AutoDestroy();  // applies to the current cinema only, and there is none yet
    unit->Play("cinema");
    EXPECT_FALSE(unit->IsPlay());
    // Delivers the file alone. With a fade to black the actors come later, which is why a second
    // Answer follows further down.
    client.Answer();
    EXPECT_EQ(std::exchange(client.told, ""), "mask ");

    Step(0.25);
    EXPECT_FLOAT_EQ(client.maskAlpha, 0.5f);
    Step(0.25);
    EXPECT_EQ(std::exchange(client.told, ""), "nomask mask ");
    Step(0.1, 3);
    EXPECT_FALSE(unit->IsDone()) << "stays black until the actors are there";
    client.Answer();
    EXPECT_EQ(std::exchange(client.told, ""), "OnLoadFinish ");
    // The actor is there but stays hidden until playing begins with the next step.
    EXPECT_FALSE(Hero().GetObject().IsActiveInTree());

    Step(0.1);
    EXPECT_EQ(std::exchange(client.told, ""), "nomask take6 take0 PrePlayFinish ");
    EXPECT_TRUE(Hero().GetObject().IsActiveInTree());
    // Now there is a current cinema, so this call counts, unlike the one before Play.
    unit->AutoDestroy();
    Step(0.1, 3);
    EXPECT_EQ(unit->Frame(), 3);
    EXPECT_EQ(client.told, "");
    Step(0.1);
    // The fourth step passes the last frame. The unit is destroyed at once, yet the fade goes on
    // without the loaded data: 0.3 s of its 0.5 s later the alpha is 1 - 0.6 = 0.4.
    EXPECT_EQ(std::exchange(client.told, ""), "AftPlay give6 give0 mask PreDestroy AftDestroy clear ");
    EXPECT_FLOAT_EQ(client.maskAlpha, 1);
    EXPECT_EQ(client.loaded, 0);
    Step(0.3);
    EXPECT_FLOAT_EQ(client.maskAlpha, 0.4f);
    Step(0.3);
    EXPECT_EQ(client.told, "nomask ");
    EXPECT_FALSE(unit->IsPlay());
}

TEST_F(CinemaUnitTest, LeavesTheCameraAlsoWhileItIsStillLoading) {
    for (bool takesCamera : {true, false}) {
        Write(base::Format(R"("fps": 10, "length": 1, "disableClientCamera": {0})", takesCamera ? "true" : "false"));
        unit->Play("cinema");
        // The file has not come yet, so it is still open whether the cinema takes the camera. The
        // request is kept until the answer: a cinema that takes the camera then doesn't play, the
        // other one does.
        unit->LeaveCamera();
        client.Answer();
        EXPECT_EQ(unit->IsPlay(), !takesCamera);
        unit->Play("cinema");
        client.Answer();
        EXPECT_TRUE(unit->IsPlay()) << "when it is asked for again";
        unit->Destroy();
    }
}

TEST_F(CinemaUnitTest, IsBlackAtOnceWhenThatTakesNoTime) {
    // No halfPreScreenBlackTime is given, so the way to black takes no time.
    Write(R"("fps": 10, "length": 0.1, "preScreenBlack": true, "aftScreenBlack": true, "halfAftScreenBlackTime": 0.1)");
    Start();
    Step(0.1, 4);
    EXPECT_EQ(client.maskAlpha, 0) << "has faded back";
    unit->Play("cinema");
    client.Answer();
    EXPECT_TRUE(client.isMasked && client.maskAlpha == 1) << "even if a frame is drawn before its first update";
    Step(0.1);
    // The Answer above brought only the file. The actors have yet to come, so the screen has to
    // stay black.
    EXPECT_FALSE(unit->IsDone());
    EXPECT_EQ(client.maskAlpha, 1);
    unit->Destroy();  // otherwise the unfinished load would keep the cinema's data in memory
}

TEST_F(CinemaUnitTest, StaysBlackWhileAnotherFadesBack) {
    Write(R"("fps": 10, "length": 9, "preScreenBlack": true, "aftScreenBlack": true, "halfAftScreenBlackTime": 1)");
    // Both units share the client's one mask. The loop lets next go black once after the first
    // cinema has begun to fade back and once before that.
    auto next = std::make_shared<CinemaUnit>();
    for (bool isBlackFirst : {false, true}) {
        SCOPED_TRACE(isBlackFirst);
        Start();
        if (!isBlackFirst) unit->Stop();
        next->Play("cinema");
        client.Answer();
        next->Update();
        if (isBlackFirst) unit->Stop();
        // These 1.5 s are longer than the fade back of 1 s, so unit is through with it while next
        // still waits for its actors. The end of that fade must not take the mask away from next.
        Step(0.5, 3);
        EXPECT_FALSE(unit->IsPlay() || next->IsDone());
        EXPECT_TRUE(client.isMasked && client.maskAlpha == 1);
        client.Answer();
        next->Update();
        EXPECT_FALSE(client.isMasked);
        next->Destroy();
    }
    Start();
    next->Play("cinema");
    client.Answer();
    next->Update();
    unit->Stop();
    unit->Destroy();
    EXPECT_TRUE(client.isMasked) << "also when the other one is gone at once";
    next->Destroy();
}

// A cinema that begins while another fades back continues from the current darkness, whichever of them is updated first
// and however long each fades.
TEST_F(CinemaUnitTest, TheNextOneGoesOnFromTheDark) {
    auto fades = [](const char* toBlack, const char* back) {
        return base::Format(R"("fps": 10, "length": 0.1, "preScreenBlack": true, "halfPreScreenBlackTime": {0},
                               "aftScreenBlack": true, "halfAftScreenBlackTime": {1})",
                            toBlack, back);
    };
    struct Case {
        const char *back, *toBlack;
        int late;  // frames between the end of the first cinema and the start of the next
    };
    for (auto [back, toBlack, late] : {Case{"0.2", "1", 0}, {"1", "0.2", 0}, {"0.5", "1", 2}})
        for (bool isNextFirst : {false, true}) {
            SCOPED_TRACE(base::Format("{0} s back, {1} s to black, {2}", back, toBlack, isNextFirst));
            auto next = std::make_shared<CinemaUnit>();
            // Both files go by the same name, so the first is loaded before the second is written
            // over it.
            Write(fades("0", back));
            Load();
            Write(fades(toBlack, "0.3"));
            next->Load("cinema");
            client.Answer();
            // Negative until the first cinema has ended, then the number of frames left before
            // next starts, and 0 from its start on.
            int wait = -1;
            bool hasBegun = false;
            unit->evtNotify.Register("AftPlay", [&, late = late] {
                if ((wait = late) == 0) next->Play();
            });
            next->evtNotify.Register("PrePlayFinish", [&] { hasBegun = true; });
            unit->Play();
            float darkness = 1;
            for (int i = 0; i < 50; ++i) {
                engine.Step(0.1);
                // A start that comes late leaves some frames in which the first cinema fades back,
                // so next begins from a screen that is only partly dark.
                if (wait > 0 && --wait == 0) next->Play();
                (isNextFirst ? next : unit)->Update();
                (isNextFirst ? unit : next)->Update();
                // Between the start of next and its first frame the screen may only get darker.
                // The comparison is with the alpha of the frame before, or with 1 when next starts
                // straight from AftPlay, where the screen is fully black.
                if (next->IsPlay() && !hasBegun) EXPECT_TRUE(client.isMasked && client.maskAlpha >= darkness) << i;
                if (wait >= 0) darkness = client.maskAlpha;
            }
            EXPECT_TRUE(hasBegun);
            EXPECT_FALSE(unit->IsPlay() || next->IsPlay() || client.isMasked);
            unit->Destroy();
        }
}

TEST_F(CinemaUnitTest, TheClockCountsWholeFrames) {
    Write(R"("fps": 30, "length": 100)");
    Start();
    // The first step counts as one frame however long it is; 0.5 s would otherwise be 15 frames.
    Step(0.5);
    EXPECT_EQ(unit->Frame(), 1) << "nothing is left out of the beginning";
    Step(0.05);
    EXPECT_EQ(unit->Frame(), 2) << "33333 microseconds, and 16667 of the next frame";
    // 16700 microseconds and the 16667 kept from the last step make 33367: one frame, and 34 left
    // over.
    Step(0.0167);
    EXPECT_EQ(unit->Frame(), 3);
    unit->Pause();
    // 100000 microseconds and the 34 left over hold three times 33333, so the frame goes from 3 to
    // 6 in spite of the pause.
    Step(0.1);
    EXPECT_EQ(unit->Frame(), 6) << "only sounds pause";
}

// The clock counts in microseconds, so a frame can't be shorter than one microsecond.
TEST_F(CinemaUnitTest, HasUpToAMillionFramesInASecond) {
    Write(R"("fps": 1000000, "length": 0.01)");
    Start();
    // As the first step counts as one frame only, a tiny one gets that out of the way. The 0.002 s
    // after it are 2000 frames, and the tolerance allows for rounding.
    Step(0.000005);
    Step(0.002);
    EXPECT_NEAR(unit->Frame(), 2000, 10);
    EXPECT_ANY_THROW(Write(R"("fps": 1000001)"));
}

TEST_F(CinemaUnitTest, EndsAfterItsLastFrame) {
    struct Case {
        const char* settings;
        int frames;
    };
    // 1.99 s at 10 frames a second are 19.9 frames, which count as 20, and a length of 0 still
    // gives one frame. After one step less than that the cinema must be playing, and two steps
    // later it must be over.
    for (auto [settings, frames] : {Case{R"("fps": 10, "length": 1.99)", 20}, {R"("fps": 10, "length": 0)", 1}}) {
        Write(settings);
        Start();
        Step(0.1, frames - 1);
        EXPECT_TRUE(unit->IsPlay()) << settings;
        Step(0.1, 2);
        EXPECT_FALSE(unit->IsPlay()) << settings;
    }
}

TEST_F(CinemaUnitTest, ATrackSaysWhereItGoesOn) {
    hero.Add(*base::Type::Find("Cinema.CinemaController"));
    // The key at frame 2 leads to frame 2 itself and must not hold the cinema there. The key at
    // frame 4 leads back to 1, so the step after 4 gives 1 and not 5.
    Write(R"("fps": 10, "length": 100)", R"(
        {"object": "Hero/hero", "component": "CinemaController", "member": "GotoFrame",
         "keys": [{"frame": 2, "value": 2}, {"frame": 4, "value": 1}]},
        {"object": "Hero/hero", "component": "CinemaController", "member": "TagName",
         "keys": [{"frame": 0, "value": "intro"}, {"frame": 50, "value": "loop"}]},
        {"object": "Hero/hero", "component": "CinemaController", "member": "EvtName",
         "keys": [{"frame": 3, "value": "third"}]})");
    Start();
    int events = 0;
    unit->evtNotify.Register("third", [&] { ++events; });
    std::vector<int> frames;
    for (int i = 0; i < 6; ++i) {
        Step(0.1);
        frames.push_back(unit->Frame());
    }
    EXPECT_THAT(frames, testing::ElementsAre(1, 2, 3, 4, 1, 2));
    EXPECT_EQ(events, 1);

    // A tag that no key names leaves the frame as it is.
    unit->cmdParse.ExeCmd("GotoTag", {std::string("nowhere")});
    EXPECT_EQ(unit->Frame(), 2);
    unit->cmdParse.ExeCmd("GotoTag", {std::string("loop")});
    EXPECT_EQ(unit->Frame(), 50);
}

TEST_F(CinemaUnitTest, JumpsInACircleComeToAnEnd) {
    hero.Add(*base::Type::Find("Cinema.CinemaController"));
    Write(R"("fps": 10, "length": 100)", R"(
        {"object": "Hero/hero", "component": "CinemaController", "member": "EvtName",
         "keys": [{"frame": 5, "value": "there"}, {"frame": 9, "value": "back"}]})");
    Start();
    // Each handler jumps from inside the other's jump, from 5 to 9 and from 9 back to 5. Without a
    // bound the call of GotoFrame below would not return; it has to give up with a single message.
    unit->evtNotify.Register("there", [&] { unit->GotoFrame(9); });
    unit->evtNotify.Register("back", [&] { unit->GotoFrame(5); });
    base::LogCapture log;
    unit->GotoFrame(5);
    EXPECT_EQ(log.Count("cinema jumps from frame to frame without an end"), 1);
}

// An event handler may destroy the cinema in the middle of a frame.
TEST_F(CinemaUnitTest, MayEndAtAnyMoment) {
    hero.Add(*base::Type::Find("Cinema.CinemaController"));
    for (const char* event : {"OnLoadFinish", "PrePlayFinish", "now", "AftPlay", "PreDestroy"}) {
        Write(R"("fps": 10, "length": 1, "disableClientFog": true)", R"(
            {"object": "Hero/hero", "component": "CinemaController", "member": "EvtName",
             "keys": [{"frame": 3, "value": "now"}]},
            {"object": "Hero", "component": "Transform", "member": "Position",
             "keys": [{"frame": 0, "value": [0, 0, 0], "isBetween": true}, {"frame": 9, "value": [9, 0, 0]}]})");
        client.told.clear();
        unit->evtNotify.Register(event, [&] { unit->Destroy(); });
        Load();
        // When OnLoadFinish has destroyed the cinema, nothing is left to play. No part of the
        // client was taken in that case, so told stays empty.
        if (unit->IsDone()) unit->Play();
        Step(0.1, 20);
        // Reaching the last frame doesn't destroy the unit by itself, so this call brings
        // PreDestroy about. For a cinema that its handler has already destroyed it is a second
        // Destroy, which must not give the fog back twice.
        unit->Destroy();
        EXPECT_FALSE(unit->IsPlay()) << event;
        EXPECT_EQ(client.loaded, 0) << event;
        EXPECT_EQ(client.told, std::string_view(event) == "OnLoadFinish" ? "" : "take2 give2 ") << event;
    }
}

TEST_F(CinemaUnitTest, APageThatClosesForItMayEndIt) {
    Write(R"("hideClientUI": true, "disableClientCamera": true)");
    // Destroy arrives while the client is being taken over. Both parts must still be given back,
    // each of them once.
    client.onTakeOver = [&] { unit->Destroy(); };
    Start();
    EXPECT_FALSE(unit->IsPlay());
    EXPECT_EQ(client.told, "take6 take0 give6 give0 ");
}

// Scripts start the next cinema in an event handler of the one that ends, however it ends.
TEST_F(CinemaUnitTest, WhoeverHearsOfItsEndMayBeginAnother) {
    Write(R"("fps": 10, "length": 0.2, "disableClientFog": true)");
    for (const char* event : {"AftPlay", "PreDestroy", "AftDestroy"})
        for (const char* way : {"destroyed", "finished", "missing"}) {
            SCOPED_TRACE(base::Format("{0}, {1}", event, way));
            const bool isMissing = way == std::string_view("missing");
            // A missing file doesn't get as far as playing, so there is no AftPlay to wait for.
            if (isMissing && event == std::string_view("AftPlay")) continue;
            int plays = 0, ends = 0;
            unit->evtNotify.Register("PrePlayFinish", [&] { ++plays; });
            unit->evtNotify.Register(event, [&] {
                // The end of the second cinema is heard here as well. Without this line each end
                // would begin yet another cinema.
                if (++ends > 1) return;
                unit->Play("cinema");
                // AutoDestroy holds for the current cinema only, so the new one needs a call of
                // its own.
                unit->AutoDestroy();
            });
            unit->Play(isMissing ? "missing" : "cinema");
            unit->AutoDestroy();
            for (int i = 0; i < 10; ++i, Step(0.1)) {
                client.Answer();
                // Ends the first cinema by hand at frame 1. The second is left to run out, and its
                // AutoDestroy then destroys it.
                if (unit->Frame() == 1 && ends == 0)
                    way == std::string_view("finished") ? unit->Finish() : unit->Destroy();
            }
            // The handlers are registered once and hear both cinemas, so a cinema that is begun
            // from a handler keeps the listeners. A missing file counts as an end but not as a
            // play.
            EXPECT_EQ(plays, isMissing ? 1 : 2);
            EXPECT_EQ(ends, 2) << "each is told of once";
            EXPECT_FALSE(unit->IsPlay());
            EXPECT_EQ(client.loaded, 0);
        }

    Start();
    // Play without a path would restart the very cinema that is being destroyed. With a path, as
    // above, a new one is loaded.
    unit->evtNotify.Register("AftPlay", [&] { unit->Play(); });
    unit->Destroy();
    EXPECT_FALSE(unit->IsPlay() || unit->GetTransform()) << "what is ending can't begin anew";
}

// Even if a listener destroys the cinema once more while it ends, all listeners are removed.
TEST_F(CinemaUnitTest, ForgetsItsListenersInTheEnd) {
    Write(R"("aftScreenBlack": true, "halfAftScreenBlackTime": 1)");
    for (const char* event : {"AftPlay", "PreDestroy", "AftDestroy"}) {
        int heard = 0;
        unit->evtNotify.Register("anything", [&] { ++heard; });
        unit->evtNotify.Register(event, [&] { unit->Destroy(); });
        Start();
        // Finish also destroys the unit, so the handler's Destroy runs inside another ending. No
        // time passes before Notify, so the fade of 1 s is still on and must not keep the
        // listeners.
        unit->Finish();
        unit->evtNotify.Notify("anything");
        EXPECT_EQ(heard, 0) << event;
    }
}

TEST_F(CinemaUnitTest, WhatCantBeLoaded) {
    struct Case {
        const char *path, *error;
    };
    engine::TextAsset text("no cinema at all");
    client.assets["text"] = &text;
    client.assets["object"] = &hero;
    // The text asset holds no cinema and the hero is no text at all, yet both give the same parse
    // error. Only the beginning is compared, because more may follow the path.
    for (auto [path, error] : {Case{"", " CinemaUnit.resLoaderRT.LoadAsync() return null"},
                               {"missing", "load cinema failed asset invalid:missing"},
                               {"text", "parse cinema data failed:text "},
                               {"object", "parse cinema data failed:object "}}) {
        std::string told;
        unit->Load(path, [&](const std::shared_ptr<CinemaLoadRes>& result) { told = result->error; });
        client.Answer();
        EXPECT_THAT(told, testing::StartsWith(error));
        EXPECT_EQ(unit->Error(), told);
        EXPECT_FALSE(unit->IsDone());
        // A failed load leaves nothing behind that a Play without a path could start.
        unit->Play();
        EXPECT_FALSE(unit->IsPlay());
    }
}

TEST_F(CinemaUnitTest, ALoadThatLeadsToAnotherIsToldToItsOwnCaller) {
    Write("");
    auto tell = [&](const char* name) {
        return [this, name](const std::shared_ptr<CinemaLoadRes>& result) {
            client.told += std::string(name) + (result->error.empty() ? " is there, " : " is missing, ");
        };
    };
    // Starts another load before the caller of the first has been told. The two callbacks must be
    // kept apart, or the first caller would hear the result of the second load.
    unit->evtNotify.Register("OnLoadFinish", [&] { unit->Load("nowhere", tell("the second")); });
    unit->Load("cinema", tell("the first"));
    client.Answer();
    EXPECT_EQ(client.told, "the first is there, the second is missing, ");
}

TEST_F(CinemaUnitTest, AnotherCinemaInTheMiddleOfOne) {
    Write(R"("fps": 10, "length": 1, "disableClientFog": true, "aftScreenBlack": true, "halfAftScreenBlackTime": 1)");
    Start();
    unit->Play("cinema");
    // A Play in the middle gives the fog back at once and leaves out the fade that the file asks
    // for, so no mask is told.
    EXPECT_EQ(std::exchange(client.told, ""), "take2 give2 ");
    client.Answer();
    Step(0.1);
    client.Answer();
    Step(0.1);
    EXPECT_EQ(std::exchange(client.told, ""), "take2 ");
    unit->Finish();
    unit->Play("cinema");
    // Finish gives the fog back, begins the fade and releases the cinema. The nomask at the end
    // comes from Play, which cuts the fade of 1 s short.
    EXPECT_EQ(std::exchange(client.told, ""), "give2 mask clear nomask ") << "nothing is left of the fade";
    client.Answer();
    EXPECT_TRUE(unit->IsPlay());
    unit->Destroy();
}

TEST_F(CinemaUnitTest, AFileThatComesTooLate) {
    Write("");
    bool isTold = false;
    unit->Load("cinema", [&](auto) { isTold = true; });
    unit->Destroy();
    base::LogCapture log;
    // The file arrives after Destroy. It has to be released at once, and the callback of the
    // abandoned load must not be called, now or by the next load.
    client.Answer();
    EXPECT_TRUE(log.Has(base::LogLevel::Info, "load cinema success after destroy"));
    EXPECT_EQ(client.loaded, 0);

    unit->Play("cinema");
    client.Answer();
    Step(0.1);
    client.Answer();
    EXPECT_TRUE(unit->IsDone());
    EXPECT_FALSE(isTold) << "nor of another one";
}

TEST_F(CinemaUnitTest, WaitsForActorsThatLoadMore) {
    hero.Add<CinemaAssetLoader>();
    Write("");
    unit->LoadAndPlay("cinema");
    client.Answer();
    EXPECT_FALSE(unit->IsDone());
    auto* loader = Hero().GetObject().Get<CinemaAssetLoader>();
    // The actor has come, but its own loader still holds up IsDone and with it the start.
    // Reporting twice must do no more than reporting once.
    loader->SetDone(true);
    loader->SetDone(true);
    EXPECT_TRUE(unit->IsDone());
    EXPECT_TRUE(unit->IsPlay());

    Load();
    EXPECT_FALSE(unit->IsDone());
    unit->AttachActor("Hero", &engine::SceneObject::Create("guest").GetTransform());
    EXPECT_TRUE(unit->IsDone()) << "nobody waits for one who has been replaced";
}

TEST_F(CinemaUnitTest, StandsWhereTheFileAndTheGameWantIt) {
    Write(
        R"("rootPosition": [0, 0, 1], "pivotPosition": [5, 0, 0], "pivotRotation": [0, 90, 0], "pivotScale": [2, 2, 2])");
    Load();
    EXPECT_EQ(unit->GetTransform()->Name(), "Cinema_cinema");
    EXPECT_EQ(unit->GetActor("Hero")->Path(), "Cinema_cinema/pivot/root/Hero");
    // The root's (0, 0, 1) is scaled by 2 to (0, 0, 2), turned by 90 degrees around y to (2, 0, 0)
    // and moved by the pivot to (7, 0, 0). The parent's height of 10 is added to that below.
    EXPECT_LT(distance(Hero().Position(), base::Vector3(7, 0, 0)), 1e-5f);
    auto& place = engine::SceneObject::Create("place").GetTransform();
    place.SetPosition({0, 10, 0});
    unit->SetParent(&place);
    EXPECT_LT(distance(Hero().Position(), base::Vector3(7, 10, 0)), 1e-5f);
    unit->Destroy();
    // Nothing is loaded at this moment, so the unit has to keep the parent for the next Load.
    unit->SetParent(&place);
    Load();
    EXPECT_LT(distance(Hero().Position(), base::Vector3(7, 10, 0)), 1e-5f) << "chosen before the load";
}

TEST_F(CinemaUnitTest, TheGameHasDataOfItsOwnInTheFile) {
    // Has to be set before Load. The object made here is filled from the userData entry, which is
    // JSON inside a string: [3, 4] gives x = 3, while a missing entry or null leaves x at 0.
    GlobalObject::Instance().UserDataCreator = [] { return std::make_shared<UserData<base::Vector2>>(); };
    for (auto [written, x] :
         {std::pair{R"("userData": "[3, 4]")", 3.0f}, {"", 0.0f}, {R"("userData": "null")", 0.0f}}) {
        Write(written);
        Load();
        EXPECT_EQ(dynamic_cast<UserData<base::Vector2>&>(*unit->GetUserData()).Get().x, x);
    }
}

TEST_F(CinemaUnitTest, OthersTakeTheActorsPlace) {
    const char* const MOVES = R"({"object": "Hero/guest/Hat", "component": "Transform", "member": "Position",
                                  "keys": [{"frame": 0, "value": [7, 0, 0]}]},
                                 {"object": "Hero/hero", "component": "Transform", "member": "Position",
                                  "keys": [{"frame": 0, "value": [8, 0, 0]}]},
                                 {"object": "Hero/hero", "component": "Light", "member": "intensity",
                                  "keys": [{"frame": 0, "value": 8}]})";
    hero.Add<engine::Light>().intensity = 1;
    Write("", MOVES);
    Load();
    auto& other = engine::SceneObject::Create("other").GetTransform();
    // The tracks of Hero/hero now move the other object, and the hero is hidden so that the two
    // don't appear together.
    unit->Bind("Hero/hero", &other);
    EXPECT_FALSE(Hero().GetObject().IsActive());
    unit->GotoFrame(0);
    EXPECT_EQ(other.LocalPosition().x, 8);
    // Bound to nobody, the tracks have no target. They must not fall back on the hidden hero,
    // whose light would then go from 1 to 8.
    unit->Bind("Hero/hero", nullptr);
    unit->GotoFrame(0);
    EXPECT_EQ(Hero().GetObject().Get<engine::Light>()->intensity, 1) << "nothing is moved then";
    unit->UnBind("Hero/hero");
    EXPECT_TRUE(Hero().GetObject().IsActive());
    EXPECT_TRUE(other.GetObject().IsActive());

    // This object is called hero, too, so the path Hero/hero leads to it once it is attached to
    // the actor.
    auto& guest = engine::SceneObject::Create("hero").GetTransform();
    // There is no actor of this name, so the guest stays without a parent.
    unit->AttachActor("Nobody", &guest);
    // Attaching the unit's own root below one of its actors would make a circle in the tree, so
    // the call must change nothing.
    unit->AttachActor("Hero", unit->GetTransform());
    EXPECT_EQ(unit->GetActor("Hero")->ChildCount(), 1) << "what he stands on can't stand on him";
    EXPECT_EQ(guest.Parent(), nullptr);
    unit->AttachActor("Hero", &guest);
    EXPECT_EQ(guest.Parent(), unit->GetActor("Hero"));
    unit->GotoFrame(0);
    EXPECT_EQ(guest.LocalPosition().x, 8) << "the track has found him";
    // An actor is found by the current name of its node, so a new name counts at once.
    unit->ActorNodes()[0]->SetName("Boss");
    EXPECT_EQ(unit->GetActor("Boss")->Name(), "Boss");
    // The Ref turns false when its object is destroyed. An object handed to AttachActor therefore
    // belongs to the cinema from then on.
    base::Ref<engine::Transform> watched = &guest;
    unit->Destroy();
    EXPECT_FALSE(watched) << "goes with the cinema";
}

}  // namespace
}  // namespace Cinema
