/*
 * Checks what audio sources hand to the sound device: first the list of sounds in the last frame
 * with their volumes and directions, then recorded samples, and finally a file that OpenAL writes.
 * Time passes only through the engine's steps. The frame in which a source starts or goes on
 * doesn't move its clip yet, so the expected times lag one step behind. The recorder tests throw
 * away the samples around a change, since volumes glide to their new value, and measure
 * afterwards.
 */
#include "engine/audio/audio_source.h"

#include <gmock/gmock.h>

#include <fstream>

#include "engine/audio/sound_list.h"
#include "engine/graphics/camera.h"
#include "engine/scene_object.h"
#include "tests/engine/assets/asset_folder.h"

namespace engine {
namespace {

using namespace base;
using testing::ElementsAre;
using testing::FloatEq;
using testing::FloatNear;

// A square wave, which is equally loud at every moment.
AudioClip& Tone(float seconds, int channels = 1) {
    std::vector<int16_t> samples(size_t(seconds * RECORDING_FREQUENCY) * size_t(channels));
    // Dividing by the channels gives the moment, so the channels of one moment are equal. The sign
    // changes every 50 moments. 16384 is half of what 16 bits hold, which is the loudness of 0.5
    // that the recorder tests expect.
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = i / size_t(channels) / 50 % 2 ? 16384 : -16384;
    return Asset::Make<AudioClip>(samples, channels, RECORDING_FREQUENCY);
}

class AudioSourceTest : public AssetTest {
protected:
    // Makes a new object for each call, so a test can have as many sources as it needs. Without a
    // clip the source is left with none.
    AudioSource& Source(AudioClip* clip = nullptr, const Vector3& position = {}) {
        SceneObject& object = SceneObject::Create("Source");
        object.GetTransform().SetPosition(position);
        auto& source = object.Add<AudioSource>();
        source.SetClip(clip);
        return source;
    }
    // Gives -1, which is no volume, unless exactly one sound was heard. A missing sound thus
    // differs from a silent one, whose volume is 0.
    float OnlyVolume() {
        const auto& sounds = Sound::LastFrame();
        return sounds.size() == 1 ? sounds[0].volume : -1;
    }
};

TEST_F(AudioSourceTest, TakesTheTimeOfItsClip) {
    AudioSource& source = Source(&Tone(1));
    source.Play();
    engine.Step(0.3);
    // The step in which it starts leaves the clip at 0; the next one moves it by 0.3.
    EXPECT_EQ(source.Time(), 0);
    engine.Step(0.3);
    EXPECT_THAT(source.Time(), FloatEq(0.3f));
    source.Pause();
    engine.Step(0.3);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_TRUE(Sound::LastFrame().empty());
    source.UnPause();
    source.pitch = 2;
    // Of these two frames the first only resumes the clip. The second moves it at double pitch:
    // 0.3 + 2 * 0.3 = 0.9.
    engine.StepFrames(2, 0.3);
    EXPECT_THAT(source.Time(), FloatEq(0.9f));
    // 0.9 + 0.6 is beyond the clip's one second, so it ends and its time returns to 0.
    engine.Step(0.3);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(source.Time(), 0);

    source.loop = true;
    source.Play();
    // The pitch is still 2: after the starting frame come two of 0.6, and 1.2 wraps around to 0.2.
    engine.StepFrames(3, 0.3);
    EXPECT_THAT(source.Time(), FloatNear(0.2f, 1e-5f));
    source.GetObject().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
    source.GetObject().SetActive(true);  // playOnAwake is set unless a test changes it
    EXPECT_TRUE(source.IsPlaying());
    source.GetObject().Destroy();
    engine.Step(0.1);
    EXPECT_TRUE(Sound::LastFrame().empty());
}

TEST_F(AudioSourceTest, OneShotsPlayBesideItsClip) {
    AudioSource& source = Source(&Tone(1));
    source.Play();
    source.PlayOneShot(Tone(0.5f), 0.25f);
    engine.Step(0.1);
    ASSERT_EQ(Sound::LastFrame().size(), 2u);
    EXPECT_EQ(Sound::LastFrame()[1].volume, 0.25f);
    // By now the shot's half second is over, while the clip, which lasts a second, still plays.
    engine.Step(0.6);
    EXPECT_EQ(OnlyVolume(), 1);
    source.PlayOneShot(Tone(0.5f));
    // Stop ends the shot too, or the source would still count as playing.
    source.Stop();
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSourceTest, WithoutEarsTheMainCameraHears) {
    SceneObject& eye = SceneObject::Create("Eye");
    eye.SetTag("MainCamera");
    eye.Add<Camera>();
    eye.GetTransform().SetPosition({100, 0, 0});
    AudioSource& source = Source(&Tone(9));
    source.spatialBlend = 1;
    // This is 1 away from the camera but about 100 from the origin, so the full volume shows whose
    // place counts.
    source.GetTransform().SetPosition({100, 0, 1});
    source.Play();
    engine.Step(0.01);
    EXPECT_EQ(OnlyVolume(), 1);
}

TEST_F(AudioSourceTest, FadesWithTheDistanceAndSoundsFromItsPlace) {
    SceneObject& ears = SceneObject::Create("Ears");
    ears.Add<AudioListener>();
    // The sources below share this z, so that their x is the distance to the ears.
    ears.GetTransform().SetPosition({0, 0, 10});
    ears.GetTransform().SetEuler({0, 180, 0});
    AudioSource& source = Source(&Tone(9));
    source.minDistance = 2;
    source.maxDistance = 12;
    source.Play();
    struct Case {
        float blend;
        AudioRolloffMode mode;
        float x, volume;
    };
    constexpr auto LOGARITHMIC = AudioRolloffMode::Logarithmic, LINEAR = AudioRolloffMode::Linear;
    // Logarithmic volume is the minimum distance over the distance: 2 / 8 = 0.25. Beyond the
    // maximum it stays at 2 / 12. Linear volume falls from 1 at 2 to 0 at 12, so 7 gives 0.5. A
    // blend of 0.5 lies halfway between that and the full volume: 0.75.
    for (auto [blend, mode, x, volume] :
         {Case{0, LOGARITHMIC, 100, 1}, Case{1, LOGARITHMIC, 1, 1}, Case{1, LOGARITHMIC, 8, 0.25f},
          Case{1, LOGARITHMIC, 100, 2 / 12.0f}, Case{1, LINEAR, 7, 0.5f}, Case{1, LINEAR, 100, 0},
          Case{0.5f, LINEAR, 7, 0.75f}}) {
        source.spatialBlend = blend;
        source.rolloffMode = mode;
        source.GetTransform().SetPosition({x, 0, 10});
        engine.Step(0.01);
        EXPECT_THAT(OnlyVolume(), FloatNear(volume, 1e-5f)) << blend << " at " << x;
        // A sound that isn't spatial at all has no direction.
        EXPECT_EQ(Sound::LastFrame()[0].direction.has_value(), blend > 0);
    }
    source.spatialBlend = 1;
    engine.Step(0.01);
    EXPECT_THAT(Sound::LastFrame()[0].direction->x, FloatNear(-1, 1e-5f));  // the listener looks backwards
}

TEST_F(AudioSourceTest, IsHeardEverywhereWithoutDistancesOrWithoutEnd) {
    AudioSource& source = Source(&Tone(9), {0, 0, 5});
    source.spatialBlend = 1;
    // With these distances the plain formulas break down: the minimum over the distance would be 0
    // / 5, which is silence, and the linear one with an endless maximum would divide infinity by
    // infinity.
    source.minDistance = source.maxDistance = 0;
    source.Play();
    engine.Step(0.01);
    EXPECT_EQ(OnlyVolume(), 1);
    source.rolloffMode = AudioRolloffMode::Linear;
    source.maxDistance = std::numeric_limits<float>::infinity();
    engine.Step(0.01);
    EXPECT_EQ(OnlyVolume(), 1);
}

TEST_F(AudioSourceTest, MixerGroupsGovernTheVolume) {
    Write("sounds/main.mixer.json", R"({"groups": [{"name": "Music", "volume": 0.5, "groups": [
        {"name": "Theme", "volume": 0.5}]}, {"name": "Effects"}]})");
    auto* mixer = Load<AudioMixer>("sounds/main");
    ASSERT_TRUE(mixer);
    auto themes = mixer->FindMatchingGroups("Music/Theme");
    ASSERT_EQ(themes.size(), 1u);
    EXPECT_EQ(themes[0]->Path(), "Master/Music/Theme");
    // A path finds the group itself and those below it, here Music and Music/Theme.
    EXPECT_EQ(mixer->FindMatchingGroups("Music").size(), 2u);
    EXPECT_TRUE(mixer->FindMatchingGroups("Speech").empty());

    AudioSource& source = Source(&Tone(1));
    source.outputAudioMixerGroup = themes[0];
    source.volume = 0.8f;
    source.Play();
    engine.Step(0.01);
    // The volumes along the path are multiplied with the source's own: 0.8 * 0.5 * 0.5 = 0.2.
    EXPECT_THAT(OnlyVolume(), FloatEq(0.2f));
    source.mute = true;
    engine.Step(0.01);
    // A muted source stays in the list with volume 0; if it were left out, this would be -1.
    EXPECT_EQ(OnlyVolume(), 0);
}

TEST_F(AudioSourceTest, TheMostImportantAreHeard) {
    AudioClip& clip = Tone(1);
    // Two sources more than can be heard. The one with priority 0 comes next to last but has to be
    // first in the list, and the quiet one has to give way to louder ones of the same priority.
    for (size_t i = 0; i < Sound::MOST_SOUNDS + 2; ++i) {
        AudioSource& source = Source(&clip);
        source.priority = i == Sound::MOST_SOUNDS ? 0 : 128;
        source.volume = i == 5 ? 0.5f : 1;
        source.Play();
    }
    engine.Step(0.1);
    ASSERT_EQ(Sound::LastFrame().size(), Sound::MOST_SOUNDS);
    // The numbers count from 1, so this is the source made at index MOST_SOUNDS.
    EXPECT_EQ(Sound::LastFrame()[0].number, Sound::MOST_SOUNDS + 1);
    for (auto& sound : Sound::LastFrame()) EXPECT_EQ(sound.volume, 1);
}

class SoundRecorderTest : public AudioSourceTest {
protected:
    // The average loudness on the left and on the right since the last call.
    std::vector<float> Loudness() {
        std::vector<float> sums(2);
        // Left and right alternate, so each side has half of the samples; hence the factor 2. For
        // 8820 samples of 0.5, a side gets 4410 * 0.5 * 2 / 8820 = 0.5. Without samples both sums
        // stay 0.
        for (size_t i = 0; i < samples.size(); ++i) sums[i % 2] += std::fabs(samples[i]) * 2 / float(samples.size());
        samples.clear();
        return sums;
    }
    // The recorder device writes here, left and right in turn. Loudness empties it, so that the
    // next measurement starts afresh.
    std::vector<float> samples;
};

TEST_F(SoundRecorderTest, HearsWhatPlays) {
    Sound::SetDevice(MakeSoundRecorder(samples));
    AudioSource& source = Source(&Tone(1, 2));
    source.Play();
    engine.Step(0.1);
    EXPECT_EQ(samples.size(), 2u * 4410);
    // The step in which the source starts is recorded, but it is still silent.
    EXPECT_THAT(Loudness(), ElementsAre(0, 0));
    engine.Step(0.5);
    EXPECT_THAT(Loudness(), ElementsAre(FloatNear(0.5f, 0.02f), FloatNear(0.5f, 0.02f)));
    source.volume = 0.5f;
    engine.StepFrames(2, 0.05);  // the volume changes smoothly
    Loudness();
    engine.Step(0.1);
    EXPECT_THAT(Loudness(), ElementsAre(FloatNear(0.25f, 0.02f), FloatNear(0.25f, 0.02f)));
    source.Stop();
    engine.StepFrames(2, 0.1);  // the sound fades out smoothly
    Loudness();
    engine.Step(0.1);
    EXPECT_THAT(Loudness(), ElementsAre(FloatNear(0, 0.001f), FloatNear(0, 0.001f)));
}

TEST_F(SoundRecorderTest, HearsWhatBeganAtPitch0OnceItRises) {
    Sound::SetDevice(MakeSoundRecorder(samples));
    AudioSource& source = Source(&Tone(0.3f));
    for (const char* voice : {"new", "used again"}) {
        source.pitch = 0;
        source.Play();
        engine.StepFrames(2, 0.1);
        EXPECT_THAT(Loudness(), ElementsAre(0, 0)) << voice;
        source.pitch = 1;
        // The tone sounds for 0.3 of these 0.5 seconds, which makes an average of about 0.3. It
        // also ends here, so the second round starts the same source anew.
        engine.StepFrames(5, 0.1);
        EXPECT_GT(Loudness()[0], 0.2f) << voice;
    }
}

TEST_F(SoundRecorderTest, OneChannelIsAsLoudAsTwo) {
    Sound::SetDevice(MakeSoundRecorder(samples));
    for (int channels : {1, 2}) {
        Source(&Tone(0.4f, channels)).Play();
        engine.StepFrames(2, 0.1);
        Loudness();
        engine.Step(0.1);
        EXPECT_THAT(Loudness(), ElementsAre(FloatNear(0.5f, 0.02f), FloatNear(0.5f, 0.02f))) << channels;
        // Lets the tone of 0.4 seconds run out, or it would add to the next round.
        engine.StepFrames(4, 0.1);
    }
}

TEST_F(SoundRecorderTest, TellsLeftFromRight) {
    Sound::SetDevice(MakeSoundRecorder(samples));
    AudioSource& source = Source(&Tone(5), {3, 0, 0});
    source.spatialBlend = 1;
    // At a distance of 3 the source is still within the minimum, so the sides differ by its
    // direction and not by its fading.
    source.minDistance = 5;
    source.Play();
    engine.StepFrames(2, 0.1);
    auto right = Loudness();
    EXPECT_GT(right[1], 2 * right[0]);
    source.GetTransform().SetPosition({-3, 0, 0});
    engine.Step(0.1);
    Loudness();
    engine.Step(0.1);
    auto left = Loudness();
    EXPECT_GT(left[0], 2 * left[1]);
}

// Here OpenAL's speakers are a file. It reads its configuration only once, so this has to come before the first test.
struct Speakers {
    // mkdtemp replaces the X's in this very string, so afterwards it holds the real path.
    std::string folder = std::filesystem::temp_directory_path() / "speakers-XXXXXX";
    std::string file;
    Speakers() {
        if (!mkdtemp(folder.data())) throw std::runtime_error("Can't make " + folder);
        file = folder + "/heard.wav";
        // The temporary stream is closed at the end of this statement, so the file is complete
        // when its name is put into the environment.
        std::ofstream(folder + "/openal.conf") << "drivers = wave\n[wave]\nfile = " << file;
        setenv("ALSOFT_CONF", (folder + "/openal.conf").c_str(), true);
    }
    ~Speakers() { std::filesystem::remove_all(folder); }
} const speakers;

// A full disk is to these speakers what a pulled plug is to others.
TEST_F(AudioSourceTest, GoesOnWithOtherSpeakersWhenThoseThatPlayAreLost) {
    std::filesystem::remove(speakers.file);
    // Opening /dev/full succeeds, but each write to it fails for want of space.
    std::filesystem::create_symlink("/dev/full", speakers.file);
    Sound::SetDevice(OpenSpeakers());
    // The opened device goes on writing to /dev/full. With the link gone, speakers that are opened
    // anew create an ordinary file under this name.
    std::filesystem::remove(speakers.file);
    AudioSource& source = Source(&Tone(9));
    source.loop = true;
    source.Play();
    Await([] {
        constexpr size_t HEADER = 100;
        const std::string heard = std::filesystem::exists(speakers.file) ? Files::Read(speakers.file) : "";
        // The header has bytes other than 0, so the search begins behind it. In a file shorter
        // than that it finds nothing, and the wait goes on.
        return heard.find_first_not_of('\0', HEADER) != std::string::npos;
    });
}

TEST_F(AudioSourceTest, AreSilentWhileTheAppIsInTheBackground) {
    struct Device final : SoundDevice {
        explicit Device(bool& isPaused) : isPaused(isPaused) {}
        void Play(const std::vector<HeardSound>&, double) override {}
        void SetPaused(bool paused) override { isPaused = paused; }
        // A reference to the test's variable, since Sound takes over the device itself.
        bool& isPaused;
    };
    bool isPaused = false;
    Sound::SetDevice(std::make_unique<Device>(isPaused));
    // Starts with true, because the flag is false beforehand and a missing call would go
    // unnoticed.
    for (bool isAway : {true, false}) {
        engine.SetPaused(isAway);
        EXPECT_EQ(isPaused, isAway);
    }
}

// A clip may be destroyed while it plays, and another one take its place.
TEST_F(SoundRecorderTest, ClipsGoAndCome) {
    Sound::SetDevice(MakeSoundRecorder(samples));
    AudioClip& clip = Tone(5);
    AudioSource& source = Source(&clip);
    source.Play();
    engine.StepFrames(2, 0.1);
    clip.Destroy();
    engine.StepFrames(2, 0.1);
    EXPECT_FALSE(source.IsPlaying());
    Loudness();
    source.SetClip(&Tone(5));
    // One of the five seconds is left. The two frames play half a second of it, and the 0.6 after
    // them reaches the end.
    source.SetTime(4);
    source.Play();
    engine.StepFrames(2, 0.5);
    EXPECT_GT(Loudness()[0], 0.1f);
    engine.Step(0.6);
    EXPECT_FALSE(source.IsPlaying());
}

}  // namespace
}  // namespace engine
