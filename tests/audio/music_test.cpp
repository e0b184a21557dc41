/*
 * Plays sets of background music through three audio sources and checks which clip each source
 * plays, and when it falls silent. A test registers a set from JSON under an id, starts it with
 * Play, and then runs frames until the sources are where they should be. Next and AwaitPlaying run
 * those frames themselves, while Playing merely looks at a source. A clip may still be loading
 * when Play returns, so the tests wait for a name to appear and don't expect it at once.
 */
#include "engine/time.h"
#include "tests/audio/audio_test.h"

namespace {

using testing::ElementsAre;
using namespace GameConfiguration;

class MusicTest : public AudioTest {
protected:
    MusicTest() {
        auto source = [](const char* name) { return &engine::SceneObject::Create(name).Add<engine::AudioSource>(); };
        keynote = source("Keynote"), mainTheme = source("Main"), minorTheme = source("Minor");
        hub.BackgroundMusicController.SetBackgroundMusicAudioSource(keynote, mainTheme, minorTheme);
    }

    // Registers the set under `id`, which is written after the JSON and so wins over an id in it.
    // The result is the object that was registered, so a test can still extend it before it is
    // played.
    static base::Shared<BackgroundMusicTemplate> AddSet(int id, const char* json) {
        auto set = base::MakeShared<BackgroundMusicTemplate>();
        base::FromJson(base::ParseJson(json, "set"), *set);
        set->Id = id;
        ConfigDataManager::Instance().BackgroundMusicTemplates.Add(set);
        return set;
    }
    static std::string Playing(const engine::AudioSource* source) {
        return source->IsPlaying() ? source->Clip()->Name() : "";
    }
    // Runs until the source plays another clip or falls silent, and returns the clip's name, empty for silence.
    std::string Next(const engine::AudioSource* source) {
        // Compares names, so a clip followed by itself isn't noticed. After 100 ticks the
        // unchanged name comes back, which makes the caller's check fail instead of hanging. The
        // sleep gives loading some real time between the ticks.
        const std::string before = Playing(source);
        for (int i = 0; i < 100 && Playing(source) == before; ++i) {
            Tick();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return Playing(source);
    }

    // Each source must play its clip at some moment, but not all at once: while one loads, another may have ended.
    void AwaitPlaying(std::map<engine::AudioSource*, std::string> wanted) {
        // `wanted` is a copy from which each source is struck off as soon as it has been seen with
        // its clip, so a source that has already moved on still counts.
        Await([&] {
            Tick();
            std::erase_if(wanted, [](auto& each) { return Playing(each.first) == each.second; });
            return wanted.empty();
        });
    }

    BackgroundMusicController& music = hub.BackgroundMusicController;
    engine::AudioSource *keynote, *mainTheme, *minorTheme;
};

TEST_F(MusicTest, PlaysItsQueueThenRandomTracksWithPauses) {
    AddSet(1, R"({"MainThemeQueues": [{"BGMusicData": {"AudioClipPath": "sounds/one"}},
                                      {"BGMusicData": {"AudioClipPath": "sounds/two"}}],
                  "MainThemeSilents": [{"BGMusicSilentData": {"SilentSeconds": 2}}],
                  "MainThemeRandomRule": {"BGMusicList": [{"AudioClipPath": "sounds/two"},
                                                          {"AudioClipPath": "sounds/three"}],
                                          "BGMusicSilentList": [{"SilentSeconds": 1}]},
                  "MinorThemeRule": {"BGMusicData": {"AudioClipPath": "sounds/three"}}})");
    music.Play(1, false);
    AwaitPlaying({{mainTheme, "one"}, {minorTheme, "three"}});
    AwaitPlaying({{mainTheme, "two"}});
    // The queue is over and the set's silence of 2 seconds begins.
    EXPECT_EQ(Next(mainTheme), "");
    // The clock is read when the silence has already begun, and read again once a track is heard,
    // so the difference covers the pause alone.
    const double start = engine::Time::Now();
    std::string track = Next(mainTheme);
    EXPECT_GE(engine::Time::Now() - start, 2);
    EXPECT_EQ(Playing(minorTheme), "");  // the minor theme has ended with the queue, for good
    // Each round hears the current track out, then the pause of 1 second, then another track. A
    // track must not follow itself, so with two on the list they have to alternate, whichever came
    // first.
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(Next(mainTheme), "");
        const std::string next = Next(mainTheme);
        EXPECT_NE(next, track);
        track = next;
    }
    music.Stop();
    // Longer than either pause of the set, so music that was merely between two tracks would be
    // heard again.
    Run(3);
    EXPECT_TRUE(Heard().empty());
}

TEST_F(MusicTest, TheKeynoteLoopsOnUnderTheNextSet) {
    AddSet(1, R"({"LoopKeynoteBGM": {"AudioClipPath": "sounds/one"}})");
    AddSet(2, R"({"MainThemeRandomRule": {"BGMusicList": [{"AudioClipPath": "sounds/two"}]}})");
    music.Play(1, false);
    EXPECT_EQ(Next(keynote), "one");
    // With false the keynote is left alone, even though set 2 has none of its own. The same set
    // played with true, further down, silences it.
    music.Play(2, false);
    EXPECT_EQ(Next(mainTheme), "two");
    Run(3);
    EXPECT_EQ(Playing(keynote), "one");
    music.Play(3, true);  // no such template, so the music plays on
    EXPECT_TRUE(log.Has(base::LogLevel::Warning, "BackgroundMusicManager::Play _bgMusicTemplate is null"));
    EXPECT_EQ(Playing(keynote), "one");
    music.Play(2, true);
    EXPECT_EQ(Playing(keynote), "");
}

TEST_F(MusicTest, AllOfItComesBackAfterAReset) {
    auto set = AddSet(1, R"({"LoopKeynoteBGM": {"AudioClipPath": "sounds/one"},
                  "MainThemeQueues": [{"BGMusicData": {"AudioClipPath": "sounds/two"}}],
                  "MinorThemeRule": {"BGMusicData": {"AudioClipPath": "sounds/three"}}})");
    // The minor theme ends with the queue, so a long queue gives it the time to load.
    for (int i = 0; i < 10000; ++i) set->MainThemeQueues.push_back(set->MainThemeQueues[0]);
    // The first round resets music that is being heard. The second resets after a single tick of
    // the hub, without waiting for a clip, so that loads under way are cut off too.
    for (bool isStillLoading : {false, true}) {
        SCOPED_TRACE(isStillLoading);
        music.Play(1, true);
        hub.Tick();
        if (!isStillLoading) AwaitPlaying({{keynote, "one"}, {mainTheme, "two"}, {minorTheme, "three"}});
        // With the clips destroyed and the managers shut down, nothing loaded earlier can carry
        // the music over the reset.
        for (const char* name : {"one", "two", "three"}) Clip(name)->Destroy();
        AudioClipManager::Instance().Fini();
        hub.Fini();
        Client::ResourceAgent::Instance().Fini();
        // No Play follows, so the controller itself has to remember the set and start all three
        // sources again.
        hub.Init();
        AwaitPlaying({{keynote, "one"}, {mainTheme, "two"}, {minorTheme, "three"}});
    }
}

TEST_F(MusicTest, ASingleTrackReportsItsEnd) {
    AddSet(7,
           R"({"MainThemePlaySingle": true, "MainThemeQueues": [{"BGMusicData": {"AudioClipPath": "sounds/one"}}]})");
    std::vector<int> ended;
    music.onBGMMainThemePlaySingleEnd = [&](int id) { ended.push_back(id); };
    music.Play(7, false);
    EXPECT_EQ(Next(mainTheme), "one");
    Run(3);
    // One report with the id of the set, and no second one while the silence goes on.
    EXPECT_THAT(ended, ElementsAre(7));
    EXPECT_EQ(Playing(mainTheme), "");
    // Replay takes no id: it starts the set that was played last, although that one has already
    // ended.
    music.Replay();
    EXPECT_EQ(Next(mainTheme), "one");
}

TEST_F(MusicTest, FollowsTheSettingsWhileItPlays) {
    AddSet(1, R"({"LoopKeynoteBGM": {"AudioClipPath": "sounds/one"}})");
    music.Play(1, false);
    // The name doesn't matter here; the call waits until the keynote is running.
    Next(keynote);
    int changes = 0;
    hub.BGMusicVolumeChanged.Add([&] { ++changes; });
    hub.SetBGMusicVolume(0.5f);
    // No tick lies between the call and the check, so a running source must get the new volume at
    // once.
    EXPECT_EQ(keynote->volume, 0.5f);
    hub.SetBGMusicVolume(-0.5f);
    hub.SetBGMusicVolume(-0.5f);
    EXPECT_EQ(keynote->volume, 0);
    // Each of the three calls raises the event, even the last, which repeats the value before it.
    // The volume itself stops at 0.
    EXPECT_EQ(changes, 3);
    hub.SetBGMusicMute(true);
    EXPECT_TRUE(keynote->mute);
}

// Two audio sources share a cached clip, which must stay loaded when the first of them stops.
TEST_F(MusicTest, AClipStaysForAsLongAsAnybodyPlaysIt) {
    AddSet(1, R"({"LoopKeynoteBGM": {"AudioClipPath": "sounds/one"}})");
    AddSet(2, R"({"MainThemeQueues": [{"BGMusicData": {"AudioClipPath": "sounds/one"}}]})");
    music.Play(1, false);
    AwaitPlaying({{keynote, "one"}});
    music.Play(2, false);
    AwaitPlaying({{keynote, "one"}, {mainTheme, "one"}});
    music.SwitchLoopKeynote(nullptr);
    // Time for a release to take effect, while the main theme still needs the clip.
    Run(0.3);
    EXPECT_THAT(Framework::ResourceManager::Instance().AssetNames(), testing::Contains("sounds/one"));
    EXPECT_TRUE(AudioClipManager::Instance().HasAudioClip("sounds/one"));
    music.Stop();
    // Once the last user stops, the clip has to be gone without another tick.
    EXPECT_FALSE(AudioClipManager::Instance().HasAudioClip("sounds/one"));
}

}  // namespace
