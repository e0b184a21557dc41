/*
 * Plays actions made of key frames and casts between a caster and a receiver, and checks what
 * happens when. Units and callbacks leave notes, which the tests compare after letting time run.
 * The last two tests drive the managers for scaling and for the black screen by hand: both fade
 * in, hold and fade out, and a tick that ends one phase also counts for the next.
 */
#include "tests/battle/gfx_fixture.h"

namespace Client::GFXProcessor::GFXAction {
namespace {

template <class KeyFrame>
Shared<KeyFrame> At(float startTime, float duration) {
    auto keyFrame = MakeShared<KeyFrame>();
    keyFrame->StartTime = startTime;
    keyFrame->DurationTime = duration;
    return keyFrame;
}

class Actions : public GFXTest {
protected:
    // OnHit gets the count before the index, but the note puts the index first: "hit 0/1" is the
    // first of one hit. Hits are noted on the caster, whoever is hit.
    GFXActionRef Play(int id, std::vector<Battle::Unit::GFXCastReceiver> receivers, bool toAll = false) {
        auto action = GFXActionManager::Instance().CreateGFXAction(
            id, caster,
            {.Receivers = std::move(receivers),
             .ReachAll = toAll,
             .OnHit = [this](auto&, int count, int index) { caster->Note(Format("hit {0}/{1}", index, count)); },
             .OnCastEffect = [this](auto&) { caster->Note("cast effect"); },
             .OnEffect = [this](auto&) { ++effects; }});
        action->Play();
        return action;
    }
    GFXActionRef Play(int id) { return Play(id, {{receiver}}); }
    float TimeOf(int id) { return GFXAction(id, caster, {}).EffectiveTime(); }
    int effects = 0;
};

TEST_F(Actions, LastAsLongAsWhatTheyShow) {
    Action(1, {});
    EXPECT_EQ(TimeOf(1), 5);
    Cast(10, 2)->FlyEffect = Flight(1);
    // The key frame is over at 1 + 1 = 2, before the cast is, so it doesn't make the action
    // longer.
    Action(2, {10})->BattleUnitHideKeyFrames = {At<BattleUnitHideKeyFrame>(1, 1)};
    EXPECT_FLOAT_EQ(TimeOf(2), 2 + 10.5f + 1);
    auto area = MakeShared<MomentAOEEffectData>();
    area->GFXPath = "spark";
    // The area's two times, 1 + 1 = 2, come first, and then the longer of the two hit effects
    // counts. The cast effect's 4 is not added.
    area->EffectiveTime1 = area->EffectiveTime2 = 1;
    auto cast = Cast(11);
    cast->MomentAOEEffect = area;
    cast->HitEffect = Effect(1);
    cast->HitAttachEffect = Effect(3);
    cast->CastEffect = Effect(4);
    Action(3, {11});
    EXPECT_FLOAT_EQ(TimeOf(3), 2 + 3.5f + 1);
}

TEST_F(Actions, FireWhatIsDueInOrder) {
    auto action = Action(1, {});
    action->BattleUnitHideKeyFrames = {At<BattleUnitHideKeyFrame>(0, 0.2f)};
    // Listed out of order, the key frames still fire by their start times. The one with a duration
    // of 0 leaves no note.
    action->FrameChangeKeyFrames = {At<FrameChangeKeyFrame>(0.5f, 1), At<FrameChangeKeyFrame>(0, 0),
                                    At<FrameChangeKeyFrame>(0.1f, 1)};
    action->FrameChangeKeyFrames[0]->TimeScale = 3;
    action->FrameChangeKeyFrames[2]->TimeScale = 2;
    auto playing = Play(1);
    EXPECT_EQ(caster->notes, (std::vector<std::string>{"hidden"}));
    Run(0.2f);
    EXPECT_EQ(caster->notes, (std::vector<std::string>{"hidden", "frame change 2", "shown"}));
    // At speed 0 time stands still, so the next 3 seconds bring nothing.
    GFXActionManager::Instance().Speed = 0;
    Run(3);
    EXPECT_EQ(caster->notes.size(), 3u);
    GFXActionManager::Instance().Speed = 1;
    // 0.2 + 1.1 = 1.3 is before the end of the last key frame at 0.5 + 1 = 1.5, and the 0.4
    // further down goes past it.
    Run(1.1f);
    EXPECT_EQ(caster->notes.back(), "frame change 3");
    EXPECT_TRUE(playing->IsPlaying());
    Run(0.4f);
    EXPECT_FALSE(playing->IsPlaying());
}

TEST_F(Actions, UnknownIdsAreLogged) {
    Action(1, {99});
    Play(1);
    EXPECT_TRUE(log.Has(LogLevel::Error, "找不到 id = 99 的GFXCastTemplate"));
    // Even an unknown id gives an action that can be played and run.
    Play(2);
    EXPECT_TRUE(log.Has(LogLevel::Error, "GFXActionId 2 is invalid !!!"));
    Run(0.1f);
}

TEST_F(Actions, CastFlyAndHit) {
    Preload();
    Action(5, {})->FrameChangeKeyFrames = {At<FrameChangeKeyFrame>(0, 1)};
    auto cast = Cast(10);
    cast->CastEffect = Effect(1, "hand");
    // At a speed of 10 the receiver, 10 away, is reached after 1 second: not yet at 0.9, but at
    // 1.1.
    cast->FlyEffect = Flight(10);
    cast->HitEffect = Effect(1, "hand");
    cast->HitGFXActionId = 5;
    // A cast without effects plays no cast cinema and leaves no hit note, but its hit cinema still
    // plays, before that of cast 10.
    Cast(11);
    Action(1, {11, 10});
    std::string cinemas;
    GFXCaster::GFXSubCasterManager::Instance().PlayPostProcessingCinema = [&](int id, bool isCast) {
        cinemas += Format("{0}{1} ", id, isCast ? "cast" : "hit");
    };

    Play(1);
    EXPECT_EQ(caster->Count("cast effect"), 1);
    EXPECT_EQ(cinemas, "10cast ");
    EXPECT_EQ(caster->hand->ChildCount(), 1);
    Run(0.9f);
    EXPECT_EQ(caster->Count("hit 0/1"), 0);
    Run(0.2f);
    EXPECT_EQ(caster->Count("hit 0/1"), 1);
    EXPECT_EQ(receiver->notes, (std::vector<std::string>{"frame change 0"}));
    EXPECT_EQ(cinemas, "10cast 11hit 10hit ");
    EXPECT_EQ(effects, 3);  // flight, cast and hit
    Run(5);
    EXPECT_EQ(receiver->hand->ChildCount(), 0);
}

TEST_F(Actions, SoundsFollowTheUnitAndEndWithTheAction) {
    Write("sword.ogg", engine::Files::Read("sample/sounds/sword.ogg"));
    auto sound = MakeShared<SFXKeyFrame>();
    sound->AudioClipPath = "sword";
    Action(1, {})->SFXKeyFrames = {sound};
    auto playing = Play(1);
    // The source is looked up anew on each call, as it may not be there until the clip is loaded
    // and is gone after Stop.
    auto source = [&] { return caster->QarnGameObject()->GetBelow<engine::AudioSource>(false); };
    Await([&] {
        ResourceAgent::Instance().Update();
        return source() && source()->IsPlaying();
    });
    playing->Stop();
    EXPECT_EQ(source(), nullptr);
}

TEST_F(Actions, ReachOneReceiverOrAll) {
    auto cast = Cast(10);
    cast->HitEffect = Effect(1);
    cast->FlyEffect = Flight(100, 0.5f);
    Action(1, {10});
    // The second entry has no unit. Reaching all gives as many hits as there are entries, 3;
    // otherwise there is just 1.
    const std::vector<Battle::Unit::GFXCastReceiver> receivers{{receiver}, {}, {caster}};
    Play(1, receivers);
    Run(0.3f);
    EXPECT_EQ(caster->Count("hit 0/1"), 1);
    caster->notes.clear();

    Play(1, receivers, true);
    Run(0.7f);
    EXPECT_EQ(caster->Count("hit 0/1"), 3);
    caster->notes.clear();

    Play(1, {}, true);
    Run(1);
    EXPECT_EQ(caster->Count("hit 0/1"), 0);
}

TEST_F(Actions, AreasHitAfterTheirFirstTime) {
    Preload();
    auto area = MakeShared<MomentAOEEffectData>();
    area->GFXPath = "spark";
    area->GFXAttachPoint = "hand";
    area->EffectiveTime1 = 0.5f;
    area->EffectiveTime2 = 1;
    auto cast = Cast(10);
    cast->MomentAOEEffect = area;
    cast->HitEffect = Effect(1);
    Action(1, {10});
    Play(1);
    Run(0.4f);
    EXPECT_EQ(caster->Count("hit 0/1"), 0);
    const auto particles = receiver->QarnGameObject()->GetAllBelow<engine::ParticleSystem>(false);
    // ASSERT ends the test here if the list is empty, as the next line reads its first element.
    ASSERT_EQ(particles.size(), 1u);
    EXPECT_EQ(particles[0]->GetTransform().Position(), Vector3(0, 1, 10));
    Run(0.2f);
    EXPECT_EQ(caster->Count("hit 0/1"), 1);
}

TEST_F(Actions, UnitsGrowAndShrinkAgain) {
    auto keyFrame = At<BattleUnitScaleKeyFrame>(0, 1);
    keyFrame->FadeInTime = keyFrame->FadeOutTime = 0.2f;
    keyFrame->ScaleFactor = 1.5f;
    auto& scale = BattleUnitScaleManager::Instance();
    caster->SetScale(2, Framework::Space::Self);
    // The goal is 2 * 1.5 = 3. The unit grows in its own Tick, to 2.5 after half of the 0.2
    // seconds, while the manager's Tick counts the phases and sets the final size.
    scale.Begin(caster, keyFrame);
    scale.Begin(receiver, keyFrame);
    EXPECT_TRUE(log.Has(LogLevel::Error, "战斗单位缩放效果正在运行"));
    caster->Tick(0.1f);
    EXPECT_NEAR(caster->GetScale().x, 2.5f, 1e-4f);
    scale.Tick(0.25f);  // ends the phase; the next one advances by the same 0.25 seconds
    EXPECT_EQ(caster->GetScale(), Vector3(3));
    // The hold lasts 1 second: 0.25 + 0.7 = 0.95 is still within it, and 0.1 more begins the
    // shrinking.
    scale.Tick(0.7f);
    EXPECT_EQ(caster->GetScale(), Vector3(3));
    scale.Tick(0.1f);
    caster->Tick(0.1f);
    EXPECT_NEAR(caster->GetScale().x, 2.5f, 1e-4f);
    scale.Tick(0.15f);
    EXPECT_EQ(caster->GetScale(), Vector3(2));
    EXPECT_FALSE(scale.isBattleUnitScaling());
}

TEST_F(Actions, TheScreenDarkensBehindTheUnit) {
    auto keyFrame = At<BlackScreenKeyFrame>(0, 1);
    keyFrame->FadeInTime = 0.2f;
    keyFrame->FadeOutTime = 0.4f;
    auto& black = BattleBlackScreenManager::Instance();
    black.Begin(caster, keyFrame);  // does nothing without a camera
    auto& camera = engine::SceneObject::Create("Main Camera");
    camera.SetTag("MainCamera");
    camera.Add<engine::Camera>();
    // There is a camera now, but no plane below it, so the error is logged and nothing begins.
    black.Begin(caster, keyFrame);
    EXPECT_TRUE(log.Has(LogLevel::Error, "PlaneForBlackScreen"));
    EXPECT_FALSE(black.isBlackScreening());

    auto add = [&](const char* name) -> engine::SceneObject& {
        return engine::SceneObject::Create(name, &camera.GetTransform(), false);
    };
    add("CameraForBlackScreen");
    add("PlaneUIForBlackScreen");
    auto& plane = add("PlaneForBlackScreen").Add<engine::MeshRenderer>();
    plane.SetSharedMaterial(&engine::Asset::Make<engine::Material>(*engine::Shader::Find("Unlit Transparent")));
    auto alpha = [&] { return plane.OwnMaterial()->MainColor().a; };

    engine::SceneObject::NameLayer(20, "BattleUnitForBlackScreen");
    black.Begin(caster, keyFrame);
    EXPECT_TRUE(plane.GetObject().IsActive());
    // Half of the fade-in gives half of the full alpha, 100 / 255. The unit is brought to the
    // front only once the fade-in is over.
    black.Tick(0.1f);
    EXPECT_NEAR(alpha(), 50 / 255.0f, 1e-5f);
    EXPECT_TRUE(caster->notes.empty());
    black.Tick(0.1f);
    EXPECT_FLOAT_EQ(alpha(), 100 / 255.0f);
    EXPECT_EQ(caster->notes, (std::vector<std::string>{"in front"}));
    // The tick before gave the hold its first 0.1 seconds, so this makes 0.95 of 1.
    black.Tick(0.85f);
    black.Tick(0.1f);  // ends the phase; the next one advances by the same 0.1 seconds
    // The fade-out is now at 0.1 + 0.1 = 0.2 of 0.4 seconds, hence half the alpha. Another 0.2
    // ends it, which puts the unit back and hides the plane.
    black.Tick(0.1f);
    EXPECT_NEAR(alpha(), 50 / 255.0f, 1e-5f);
    black.Tick(0.2f);
    EXPECT_EQ(caster->notes.back(), "back");
    EXPECT_FALSE(plane.GetObject().IsActive());
}

}  // namespace
}  // namespace Client::GFXProcessor::GFXAction
