// Effect, interface and world sounds: what plays, and which sound ends when there are too many.
#include "engine/scene.h"
#include "tests/audio/audio_test.h"

namespace {

using testing::ElementsAre;

class EffectSoundTest : public AudioTest {
protected:
    // Goes through the steps in the order a script would: add, load, play. Play comes before the
    // clip has to be there, so the sound may start some ticks later. The caller shares ownership
    // and can still ask the player about its state after the controller has destroyed it.
    std::shared_ptr<SFXSoundPlayer> Player(const std::string& clip) {
        GameConfiguration::SFXKeyFrame keyFrame;
        keyFrame.AudioClipPath = "sounds/" + clip;
        keyFrame.MinDistance = 3;
        auto player = std::make_shared<SFXSoundPlayer>(keyFrame);
        effects.AddSFXSoundPlayer(*player);
        player->Load();
        player->Play();
        return player;
    }
    SFXSoundController& effects = hub.SFXSoundController;
};

TEST_F(EffectSoundTest, PlaysAtItsPlaceAndEndsByItself) {
    auto player = Player("one");
    Await([&] { return Tick(), player->IsPlaying(); });
    auto* source = player->QarnGameObject()->Get<engine::AudioSource>();
    EXPECT_EQ(source->spatialBlend, 1);
    EXPECT_EQ(source->minDistance, 3);
    hub.SetSFXPitch(2);
    // The pitch reaches a sound that is already playing.
    EXPECT_EQ(source->pitch, 2);
    // The test hands the player its time itself, at most 10 steps of 0.1. The player has to notice
    // in that time that its clip is over, and then destroy itself.
    for (int i = 0; i < 10 && !player->IsDestroyed(); ++i) {
        Tick();
        player->Tick(0.1f);
    }
    EXPECT_TRUE(player->IsPlayEnded());
    EXPECT_TRUE(player->IsDestroyed());
}

TEST_F(EffectSoundTest, OneTooManyEndsTheOldest) {
    SetLimits(2);
    // With a limit of 2 the third player pushes out the first. Serials count from 1 in the order
    // of adding, which is how the oldest is known.
    auto first = Player("one"), second = Player("two"), third = Player("three");
    EXPECT_TRUE(log.Has(base::LogLevel::Warning, "SFXSound count over limit, replace the oldest: SFXSoundPlayer"));
    EXPECT_TRUE(first->IsDestroyed());
    EXPECT_EQ(third->Serial, 3);
    // Destroying a player directly works, but is logged as an error because the controller is
    // meant to do it.
    second->Destroy();
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "SFXSoundPlayer not Destroy by manager!"));
    EXPECT_TRUE(second->IsDestroyed());
    hub.Fini();
    EXPECT_TRUE(third->IsDestroyed());
}

TEST_F(EffectSoundTest, SceneSoundsCountAndStartAgainWhenEnabled) {
    SetLimits(1);
    // Created inactive, so that the fields below are set before activation starts the sound.
    engine::SceneObject& object = engine::SceneObject::Create("Bell", nullptr, false);
    auto& bell = object.Add<MBAudioSourcePlayer>();
    bell.audioClip = Clip("one");
    bell.startTime = 0.5f;
    bell.isLoop = true;
    object.SetActive(true);
    // Still short of the start time of 0.5, so nothing may be heard yet.
    Run(0.4);
    EXPECT_TRUE(Heard().empty());
    Run(2);
    EXPECT_THAT(Heard(), ElementsAre("one"));
    auto player = Player("two");  // replaces the bell's sound
    Tick();
    EXPECT_FALSE(object.Get<engine::AudioSource>()->IsPlaying());
    bell.SetEnabled(false);
    // Enabling starts the sound afresh, with its delay. As the limit is 1, the bell now takes the
    // place of the player that had replaced it.
    bell.SetEnabled(true);
    Run(1);
    EXPECT_TRUE(object.Get<engine::AudioSource>()->IsPlaying());
    EXPECT_TRUE(player->IsDestroyed());
    bell.SetEnabled(false);
    bell.SetEnabled(true);
    // Disabled while the new start is still waiting out its delay. The run of 1 second goes past
    // that moment, so a start that wasn't called off would be heard.
    bell.SetEnabled(false);
    Run(1);
    EXPECT_FALSE(object.Get<engine::AudioSource>()->IsPlaying());
}

// Scripts may add a sound player and destroy it without removing it first, or drop one while it loads.
TEST_F(EffectSoundTest, PlayersMayGoWithoutAWord) {
    SetLimits(1);
    auto& bell = engine::SceneObject::Create("Bell").Add<MBAudioSourcePlayer>();
    effects.AddSFXSoundPlayer(bell);
    bell.GetObject().Destroy();
    Tick();
    // Changing the pitch concerns the sounds that are registered, so it must cope with the bell
    // that is gone. Nor may the bell count any more: with a limit of 1, the next player has to fit
    // in without a warning.
    hub.SetSFXPitch(3);
    auto player = Player("one");
    EXPECT_FALSE(log.Has(base::LogLevel::Warning, "over limit"));
    effects.DestroySFXSoundPlayer(*player);

    GameConfiguration::SFXKeyFrame keyFrame;
    keyFrame.AudioClipPath = "sounds/two";
    // The only owner is a temporary, so the player is gone at the end of this statement while its
    // load may be under way. The run below lets the load finish without it.
    std::make_shared<SFXSoundPlayer>(keyFrame)->Load();
    Run(1);
    EXPECT_TRUE(Heard().empty());
}

TEST_F(AudioTest, InterfaceSoundsShareAFewSources) {
    SetLimits(2);
    auto& sounds = hub.UISoundController;
    engine::SceneObject& parent = engine::SceneObject::Create("Sounds");
    sounds.SetUISoundAudioSourceParent(&parent.GetTransform());
    engine::AudioClip *one = Clip("one"), *two = Clip("two"), *three = Clip("three");
    sounds.UISoundPlay(nullptr);
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "AudioSourceManager::UISoundPlay null AudioClip"));
    sounds.UISoundPlay(one);
    Tick();
    sounds.UISoundPlay(two);
    // Third sound at a limit of 2: it takes over AudioSource0 from the first, which has the lowest
    // serial.
    sounds.UISoundPlay(three);
    EXPECT_TRUE(log.Has(base::LogLevel::Warning,
                        "UISound count over limit, replace the oldest: Serial = 1, "
                        "AudioSource = AudioSource0, AudioClip = one, ClipLength = "));
    Tick();
    EXPECT_THAT(Heard(), ElementsAre("three", "two"));
    EXPECT_EQ(parent.GetTransform().ChildCount(), 2);
    // Long enough for both sounds to end. Their sources let go of the clips but stay under the
    // parent, so the next sound needs no third one.
    Run(2);
    for (auto* transform : parent.GetTransform().Children())
        EXPECT_FALSE(transform->GetObject().Get<engine::AudioSource>()->Clip());
    sounds.UISoundPlay(one);
    EXPECT_EQ(parent.GetTransform().ChildCount(), 2);

    for (auto* transform : parent.GetTransform().Children()) transform->GetObject().Destroy();
    sounds.UISoundPlay(three);  // on a new source
    Tick();
    EXPECT_THAT(Heard(), ElementsAre("three"));
}

// Tells sounds apart by place: each is played for an owner of its own at a different x, and its
// source is found there again. The numbers in the tests are therefore both names and positions,
// and they rise in the order of playing.
class WorldSoundTest : public AudioTest {
protected:
    // Plays the group for a new owner at x = `place`. Places() lists the x of all sounds that are playing.
    void Play(int place, const WorldAudioGroup& group) {
        owners[place] = &engine::SceneObject::Create("Owner");
        owners[place]->GetTransform().SetPosition({float(place), 0, 0});
        auto& player = owners[place]->Add<WorldAudioPlayer>();
        player.worldAudioGroups = {group};
        player.PlayAudio(group.name);
    }
    static std::vector<int> Places() {
        std::vector<int> places;
        for (auto* source : engine::Scene::FindAll<engine::AudioSource>())
            if (source->IsPlaying()) places.push_back(int(source->GetTransform().Position().x));
        std::ranges::sort(places);
        return places;
    }
    // A looping sound ends only by being stopped, so the places don't change merely because time
    // passes. The group bears the name of its clip, and by default gives way when the limit is
    // reached.
    WorldAudioGroup Group(const std::string& clip, WorldAudioPlayMode mode = WorldAudioPlayMode::PlayWhenNotLimit) {
        WorldAudioGroup group;
        group.name = clip;
        group.audioClip = Clip(clip);
        group.playMode = mode;
        group.isLoop = true;
        return group;
    }
    std::map<int, base::Ref<engine::SceneObject>> owners;
    static constexpr auto FORCED = WorldAudioPlayMode::PlayAnyway;
};

TEST_F(WorldSoundTest, MakeRoomOrStayAway) {
    SetLimits(2);
    WorldAudioGroup plain = Group("one"), forced = Group("one", FORCED), spared = Group("one", FORCED);
    spared.onlySucuide = true;
    Play(1, spared);
    Play(2, plain);
    // Both places are taken and a plain group doesn't force its way in, so 3 isn't heard.
    Play(3, plain);
    EXPECT_THAT(Places(), ElementsAre(1, 2));
    Play(4, spared);  // the older `spared` sound stays while there is another to stop
    EXPECT_THAT(Places(), ElementsAre(1, 4));
    // Now 1 and 4 are left, both spared, and there is no other to stop. The older one goes, so 5
    // takes the place of 1.
    Play(5, forced);
    EXPECT_THAT(Places(), ElementsAre(4, 5));

    WorldAudioGroup single = Group("one");
    single.isSingle = true;
    // A single sound that doesn't force its way stays out while its clip is already playing.
    Play(6, single);
    EXPECT_THAT(Places(), ElementsAre(4, 5));
    single.playMode = FORCED;
    Play(7, single);  // stops the oldest sound that has the same clip
    EXPECT_THAT(Places(), ElementsAre(5, 7));

    hub.Fini();
    EXPECT_THAT(Places(), ElementsAre());
    hub.Init();
    Play(8, plain);
    EXPECT_THAT(Places(), ElementsAre(8)) << "those before the reset take no room";
}

TEST_F(WorldSoundTest, EndWithTheirOwnersAndUseTheirSourcesAgain) {
    Play(1, Group("one"));
    Play(2, Group("two"));
    owners[1]->Destroy();
    // The sound ends together with its owner, without a tick in between.
    EXPECT_THAT(Places(), ElementsAre(2));
    // The source of the ended sound isn't destroyed but waits as an inactive object at the root of
    // the scene. The next sound has to wake this very source instead of making a new one.
    engine::AudioSource* idle = nullptr;
    for (auto* root : engine::Scene::Roots())
        if (!root->GetObject().IsActive()) idle = root->GetObject().Get<engine::AudioSource>();
    ASSERT_TRUE(idle);
    WorldAudioGroup once = Group("three");
    once.isLoop = false;
    Play(3, once);
    EXPECT_TRUE(idle->IsPlaying());
    Run(1);
    // A sound that doesn't loop gives its source back by itself when the clip is over.
    EXPECT_FALSE(idle->GetObject().IsActive());
    EXPECT_THAT(Places(), ElementsAre(2));
    // A name without a group plays nothing and leaves the owner's current sound alone.
    owners[2]->Get<WorldAudioPlayer>()->PlayAudio("unknown");
    EXPECT_THAT(Places(), ElementsAre(2));
}

}  // namespace
