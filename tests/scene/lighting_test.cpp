/*
 * Checks how lighting sets are blended, applied to the scene and chosen over time. The fixture
 * supplies tagged lights, a clock that can be set, and tables that name the world map's sets by
 * time of day. Frame advances the engine, lets finished loads arrive and then updates the
 * lighting, in that order. The first tests call a set directly; the later ones go through
 * SceneRenderManager, which keeps the current source of light. Most expected values follow from
 * linear blends between simple numbers.
 */
#include "config/config_data_manager.h"
#include "config/tables/SceneLightParamData.h"
#include "core/world_picture.h"
#include "engine/scene.h"
#include "framework/visual/screen_effects.h"
#include "resources/back_ends.h"
#include "resources/resource_modules.h"
#include "scene/take_over.h"
#include "scene/world_scene_render_param.h"
#include "tests/engine/assets/asset_folder.h"

namespace {

using namespace base;
using engine::FogMode, engine::Light, engine::QualitySettings, engine::RenderSettings;
using engine::SceneObject, engine::ShadowProjection;

LightParam& NewSet() {
    return engine::Asset::Make<LightParam>();
}
// A lighting set that is recognised by its light's intensity.
LightParam& NewSet(float intensity) {
    LightParam& set = NewSet();
    set.directLight.DLIntensity = intensity;
    return set;
}

ScriptWrapper Effect(const std::string& name, bool enabled, std::vector<std::pair<std::string, std::string>> values) {
    ScriptWrapper script{.ScriptName = name, .Enabled = enabled};
    // Each value is a piece of JSON text, so a string needs quotes of its own, as in "\"far\"".
    for (auto& [field, value] : values) script.Values.push_back({.FieldName = field, .Value = value});
    return script;
}
ScreenEffectParam Effects(std::vector<ScriptWrapper> scripts) {
    ScreenEffectParam param;
    param.Scripts = std::make_shared<std::vector<ScriptWrapper>>(std::move(scripts));
    return param;
}

class LightingTest : public engine::AssetTest {
protected:
    LightingTest() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        SceneRenderManager::Instance().Init();
    }
    // The tables are shared, so what LightWorld puts there must not reach the next test.
    ~LightingTest() override { ConfigDataManager::Instance().Release(); }

    Light& AddLight(const char* tag, bool active = true) {
        SceneObject& object = SceneObject::Create(tag, nullptr, active);
        object.SetTag(tag);
        return object.Add<Light>();
    }
    void Frame(double seconds = 0.1) {
        engine.Step(seconds);
        Client::ResourceAgent::Instance().Update();
        SceneRenderManager::Instance().LateUpdate();
    }
    void SetTime(int hour, int minute = 0) {
        // Hours past 24 run into the next day: 32 is 8:00 on January 2nd. The same moment is then
        // given to DateTimeUtil in Unix seconds, so that the host's clock and the synchronised
        // time agree.
        engine.GetHost().utcTicks = (DateTime(2020, 1, 1, 0, minute) + TimeSpan::FromHours(hour)).Ticks();
        DateTimeUtil::Sync(int(engine.GetHost().utcTicks / TICKS_PER_SECOND - UNIX_EPOCH_SECONDS), 0, 1);
    }
    std::shared_ptr<WorldSceneRenderParam> LightWorld(
        const std::vector<std::pair<std::string, std::string>>& pathsAndTimes) {
        auto config = MakeShared<GameConfiguration::SceneLightParamData>();
        for (auto& [path, time] : pathsAndTimes) {
            auto& entry =
                config->WorldmapRenderParams.emplace_back(MakeShared<GameConfiguration::WorldmapRenderParamPair>());
            entry->Path = path;
            entry->TimeOfDay = time;
        }
        // The table has to be in place before Prepare, which starts from its entries.
        ConfigDataManager::Instance().SceneLightParamDataRef = config;
        auto world = std::make_shared<WorldSceneRenderParam>();
        world->Prepare();
        Await([&] {
            Client::ResourceAgent::Instance().Update();
            return world->IsLoaded();
        });
        return world;
    }
    // Begins the time-lapse effect at noon. The test must have written its settings and the lighting set "day".
    std::shared_ptr<WorldSceneRenderParam> BeginQuickChange() {
        SetTime(12);
        auto world = LightWorld({{"day", "6:00"}, {"day", "18:00"}});
        // Loaded beforehand, so that the effect needn't wait for its settings when it starts.
        Load<QuickChangeRenderParams>(QuickChangeRenderStateMachine::QuickChangeRenderParamsPath);
        world->SetQuickChange();
        // Two frames of no length let the effect get going without using up any of its time, so a
        // test can count its steps from 0.
        Frame(0);
        Frame(0);
        return world;
    }
};

TEST_F(LightingTest, BlendsEveryGroup) {
    LightParam &from = NewSet(), &to = NewSet(), &blend = NewSet();
    from.ambientLight = {Color::BLACK, Color::WHITE, false};
    to.ambientLight = {Color::WHITE, Color::BLACK, true};
    from.directLight = {Color::BLACK, 0, FromEuler(0, 0, 0), 0, 0, 0};
    to.directLight = {Color::WHITE, 1, FromEuler(0, 90, 0), 1, 1, 1};
    from.waterLight = {Color::BLACK, 0, FromEuler(0, 0, 0)};
    to.waterLight = {Color::WHITE, 1, FromEuler(0, 90, 0)};
    from.sceneEffect = Effects({Effect("ScreenEffect.RadialBlur", true, {{"Range", "0"}})});
    to.sceneEffect = Effects({Effect("ScreenEffect.RadialBlur", true, {{"Range", "1"}})});
    from.shadow = {100, ShadowProjection::CloseFit};
    to.shadow = {200, ShadowProjection::StableFit};
    from.fog = {false, Color::BLACK, FogMode::Linear, 10, 20, 0};
    to.fog = {true, Color::WHITE, FogMode::Exponential, 30, 60, 1};

    struct Case {
        float rate, distance, turn, fogStart;
        bool ambient, fogAndProjection;
    };
    // Rates are limited to 0 and 1, as -1 and 2 show. At 0.25 the distance is 100 + 0.25 * 100 =
    // 125. Switches can't be blended: ambient light changes over at 0.5 itself, fog and shadow
    // projection only above it.
    for (auto [rate, distance, turn, fogStart, ambient, fogAndProjection] :
         {Case{-1, 100, 0, 10, false, false}, Case{0.25f, 125, 22.5f, 15, false, false},
          Case{0.5f, 150, 45, 20, true, false}, Case{0.51f, 151, 45.9f, 20.2f, true, true},
          Case{2, 200, 90, 30, true, true}}) {
        SCOPED_TRACE(rate);
        LightParam::Lerp(blend, from, &to, rate);
        EXPECT_FLOAT_EQ(blend.shadow.ShadowDistance, distance);
        EXPECT_NEAR(ToEuler(blend.directLight.DLRotation).y, turn, 0.01f);
        EXPECT_NEAR(ToEuler(blend.waterLight.DLRotation).y, turn, 0.01f);
        const auto& sun = blend.directLight;
        // Each of these members runs from 0 to 1, so it must equal the limited rate. The ground
        // colour runs the other way and is therefore subtracted from 1.
        for (float share :
             {blend.ambientLight.SkyColor.r, 1 - blend.ambientLight.GroundColor.r, sun.DLColor.r, sun.DLIntensity,
              sun.DLShadowStrength, sun.DLShadowBias, sun.DLShadowNormalBias, blend.waterLight.DLColor.r,
              blend.waterLight.DLIntensity, blend.fog.FogColor.r, blend.fog.FogDensity,
              float(std::get<double>(blend.sceneEffect.Scripts->at(0).Values.at(0).OriginValue))})
            EXPECT_NEAR(share, Clamp01(rate), 1e-5f);
        EXPECT_FLOAT_EQ(blend.fog.FogStartDistance, fogStart);
        EXPECT_EQ(blend.ambientLight.Enable, ambient);
        EXPECT_EQ(blend.fog.FogEnable, fogAndProjection);
        EXPECT_EQ(blend.fog.FogMode, fogAndProjection ? FogMode::Exponential : FogMode::Linear);
        EXPECT_EQ(blend.shadow.ShadowProjection,
                  fogAndProjection ? ShadowProjection::StableFit : ShadowProjection::CloseFit);
    }
    // Without a target the result is a copy of the source, even at rate 1.
    LightParam::Lerp(blend, from, nullptr, 1);
    EXPECT_EQ(blend.shadow.ShadowDistance, 100);
}

TEST_F(LightingTest, LeavesToACinemaWhatItHasTakenOver) {
    Light& sun = AddLight(DirectLightParam::LIGHT_TAG);
    Light& water = AddLight(WaterLightParam::LIGHT_TAG);
    const RenderSettings& settings = RenderSettings::Get();
    LightParam& set = NewSet(3);
    set.waterLight.DLIntensity = 3;
    set.ambientLight = {Color::WHITE, Color::WHITE, true};
    set.shadow.ShadowDistance = 77;
    set.fog.FogEnable = true;

    TakeOver& taken = TakeOver::Get();
    // With the parts taken, Apply must leave each of them as it is; a new light has intensity 1.
    for (auto part : {ClientPart::Light, ClientPart::Ambient, ClientPart::Shadow, ClientPart::Fog}) taken.Take(part);
    set.Apply();
    EXPECT_TRUE(sun.intensity == 1 && water.intensity == 1 && !settings.fog);
    EXPECT_TRUE(settings.ambientSkyColor != Color::WHITE && QualitySettings::Get().shadowDistance != 77);
    // The parts are independent: these three follow the set again while both lights stay
    // untouched. ClientPart::Light covers the sun and the water alike.
    for (auto part : {ClientPart::Ambient, ClientPart::Shadow, ClientPart::Fog}) taken.Give(part);
    set.Apply();
    EXPECT_TRUE(sun.intensity == 1 && water.intensity == 1 && settings.fog);
    EXPECT_TRUE(settings.ambientSkyColor == Color::WHITE && QualitySettings::Get().shadowDistance == 77);
    taken.Give(ClientPart::Light);
    set.Apply();
    EXPECT_TRUE(sun.intensity == 3 && water.intensity == 3);
}

TEST_F(LightingTest, DrivesTheFirstLightThatShinesUntilItIsGone) {
    Light& off = AddLight(DirectLightParam::LIGHT_TAG, false);
    Light& sun = AddLight(DirectLightParam::LIGHT_TAG);
    NewSet(2).Apply();
    // The lamp made first shines now, but the one already in use is kept. A new search comes only
    // when that one has been destroyed.
    off.GetObject().SetActive(true);
    NewSet(3).Apply();
    EXPECT_TRUE(off.intensity == 1 && sun.intensity == 3);
    sun.GetObject().Destroy();
    NewSet(4).Apply();
    EXPECT_EQ(off.intensity, 4);

    DirectLightParam seen;
    // Reads the values back from the light in the scene, and reports false if there is no such
    // light.
    EXPECT_TRUE(seen.GetData());
    EXPECT_EQ(seen.DLIntensity, 4);
    EXPECT_FALSE(WaterLightParam().GetData());
}

TEST_F(LightingTest, TheMapsShadowsAndFogFollowItsZoom) {
    auto& set = engine::Asset::Make<WorldExtendLightParam>();
    set.shadow.ShadowDistance = 5;
    set.shadowDistanceCurve = Curve::Linear(0, 100, 1, 200);
    set.fogStartDistanceCurve = Curve::Linear(0, 10, 1, 20);
    set.fogEndDistanceCurve = Curve::Linear(0, 30, 1, 50);
    EXPECT_EQ(set.Shadow().ShadowDistance, 5);
    // Without this function the set uses its plain values, hence the 5 above. At 0.5 the curves
    // give 150 for the shadow and 15 and 40 for the fog.
    WorldExtendLightParam::CameraValue = [] { return 0.5f; };
    LightParam& blend = NewSet();
    LightParam::Copy(blend, set);
    // The function is static and would affect other tests. The set still answers with the fog end
    // found at 0.5, as the last line shows.
    WorldExtendLightParam::CameraValue = nullptr;
    EXPECT_FLOAT_EQ(blend.shadow.ShadowDistance, 150);
    EXPECT_FLOAT_EQ(blend.fog.FogStartDistance, 15);
    EXPECT_FLOAT_EQ(set.Fog().FogEndDistance, 40);
}

TEST_F(LightingTest, DrivesEffectsOnTheCameraByTheirNames) {
    using ScreenEffect::RadialBlur;
    SceneObject& camera = SceneObject::Create("camera");
    camera.SetTag("MainCamera");
    auto& eye = camera.Add<engine::Camera>();

    // Each mistake costs only itself: an unknown effect, an unknown field, broken JSON and a value
    // of the wrong type. Range and Point still reach the component.
    auto from = Effects(
        {Effect("NoSuchEffect", true, {}),
         Effect("ScreenEffect.RadialBlur", true,
                {{"Range", "0.2"}, {"Point", "true"}, {"None", "1"}, {"CenterX", "{"}, {"CenterY", "\"far\""}})});
    auto to =
        Effects({Effect("ScreenEffect.RadialBlur", false,
                        {{"Range", "0.4"}, {"Point", "false"}, {"None", "1"}, {"CenterX", "1"}, {"CenterY", "1"}}),
                 Effect("ScreenEffect.ScreenFade", true, {{"FadeColor", R"({"r": 1, "a": 0.5})"}})});
    from.Apply();
    auto* blur = camera.Get<RadialBlur>();
    ASSERT_TRUE(blur);
    EXPECT_TRUE(blur->IsEnabled() && blur->Point && blur->Range == 0.2f);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "RadialBlur.None: there is no such field"));
    EXPECT_EQ(log.Count("RadialBlur.CenterY: "), 1);

    // Range becomes 0.2 + 0.25 * 0.2 = 0.25. Switches keep their old state until 0.5. An effect
    // that only the target has appears at once, in full.
    ScreenEffectParam::Lerp(from, to, 0.25f).Apply();
    EXPECT_TRUE(blur->IsEnabled() && blur->Point);
    EXPECT_FLOAT_EQ(blur->Range, 0.25f);
    EXPECT_EQ(camera.Get<ScreenEffect::ScreenFade>()->FadeColor, Color(1, 0, 0, 0.5f));
    ScreenEffectParam::Lerp(from, to, 0.5f).Apply();
    EXPECT_TRUE(!blur->IsEnabled() && !blur->Point);

    // If the target has no Scripts, which list the effects, the result keeps those of `from`.
    ScreenEffectParam none;
    EXPECT_EQ(ScreenEffectParam::Lerp(from, none, 1).Scripts, from.Scripts);

    SceneObject& preview = SceneObject::Create("preview");
    preview.SetTag("PreviewCamera");
    // While the returned handle exists, the world picture is hidden and effects go to the preview
    // camera.
    auto hidden = WorldPicture::Instance().Hide();
    Effects({Effect("ScreenEffect.RadialBlur", true, {})}).Apply();
    EXPECT_TRUE(preview.Get<RadialBlur>());
    hidden = nullptr;
    // The handle has been let go, so this tests a second reason for the preview camera: a main
    // camera that draws no layers.
    eye.cullingMask = 0;
    Effects({Effect("ScreenEffect.ScreenFade", true, {})}).Apply();
    EXPECT_TRUE(preview.Get<ScreenEffect::ScreenFade>());
}

TEST_F(LightingTest, ABattleGoesThroughItsSets) {
    Light& sun = AddLight(DirectLightParam::LIGHT_TAG);
    auto& manager = SceneRenderManager::Instance();
    auto world = std::make_shared<CharViewSceneRenderParam>();
    world->Prepare();

    auto battle = std::make_shared<BattleSceneRenderParam>();
    // Without a container of sets the battle fails to prepare, and the lighting that was current
    // stays so.
    battle->Prepare();
    EXPECT_TRUE(log.Has(LogLevel::Error, "Failed to Find GameObject name \"LightParam\"."));
    EXPECT_EQ(manager.Param(), world);
    auto& container = SceneObject::Create("LightParam").Add<LightParamBehaviour>();
    container.param = {&NewSet(10), &NewSet(20), &NewSet(30)};
    battle->Prepare();
    EXPECT_EQ(manager.Param(), battle);

    // The first set is shown at once, as there is nothing to blend from. Later switches only begin
    // a blend.
    battle->SwitchToNext();
    EXPECT_EQ(sun.intensity, 10);
    battle->SwitchToNext();
    Frame();
    EXPECT_EQ(sun.intensity, 10);  // Speed is still 0
    battle->Speed = 2;
    // At speed 2 a whole blend takes 0.65 s, so 0.325 s gives the middle of 10 and 20. The 0.065 s
    // further down are a tenth, which leads from 20 to 21.
    Frame(0.325);
    EXPECT_NEAR(sun.intensity, 15, 0.01f);
    // A new blend starts from the target of the last one.
    battle->SwitchToNext();
    Frame(0.065);
    EXPECT_NEAR(sun.intensity, 21, 0.01f);
    Frame(10);
    EXPECT_EQ(sun.intensity, 30);
    // After the last set comes the first again.
    battle->SwitchToNext();
    Frame(10);
    EXPECT_EQ(sun.intensity, 10);

    battle->Dispose();
    // A second Dispose must do no harm, and the world's lighting returns.
    battle->Dispose();
    EXPECT_EQ(manager.Param(), world);
    manager.Fini();
    EXPECT_FALSE(manager.Param());
}

TEST_F(LightingTest, TheMapFollowsTheTimeOfDay) {
    Light& sun = AddLight(DirectLightParam::LIGHT_TAG);
    Write("morning.data.json", R"({"type": "LightParam", "directLight": {"DLIntensity": 0}})");
    Write("evening.data.json", R"({"type": "WorldExtendLightParam", "directLight": {"DLIntensity": 12}})");
    Write("other.png", Picture({}));
    SetTime(12);
    // The picture is no lighting set and "at night" no time, so two entries remain: 0 at 6:00 and
    // 12 at 18:00.
    auto world = LightWorld({{"morning", "6:00"}, {"other", "7:00"}, {"evening", "18:00:00"}, {"evening", "at night"}});
    ASSERT_EQ(SceneRenderManager::Instance().Param(), world);
    EXPECT_TRUE(log.Has(LogLevel::Error, "evening: \"at night\" is no time of day"));

    struct Case {
        int hour, minute;
        float intensity;
    };
    // By day the intensity is the number of hours since 6:00, so 15:00 gives 9. By night it falls
    // back across midnight: 23:00 gives 12 - 5 = 7 and 1:00 gives 5.
    for (auto [hour, minute, intensity] : {Case{12, 0, 6}, Case{11, 0, 6},  // the light ignores a step back of one hour
                                           Case{12, 1, 6},                  // the light ignores a step of one minute
                                           Case{15, 0, 9}, Case{24 + 8, 0, 2},  // after a night's sleep of the phone
                                           Case{23, 0, 7}, Case{1, 0, 5}, Case{6, 0, 0}}) {
        SCOPED_TRACE(hour);
        SetTime(hour, minute);
        Frame(0);
        EXPECT_NEAR(sun.intensity, intensity, 0.01f);
    }
    // While inactive, the map keeps the light of 6:00 instead of going to the 9 that belongs to
    // 15:00.
    world->SetActive(false);
    SetTime(15);
    Frame(0);
    EXPECT_NEAR(sun.intensity, 0, 0.01f);
    auto next = LightWorld({{"morning", "6:00"}});
    EXPECT_FALSE(world->IsLoaded()) << "the one that was replaced lets go of its sets";
    next->Dispose();

    // Tables have times in several forms.
    auto other = LightWorld({{"morning", "1/1/2020 6:00:00 AM"}, {"evening", "6:00:00.000 PM "}});
    Frame(0);
    EXPECT_NEAR(sun.intensity, 9, 0.01f);
    other->Dispose();
}

TEST_F(LightingTest, AQuickChangeRunsThroughTheDaysAndBack) {
    Light& sun = AddLight(DirectLightParam::LIGHT_TAG);
    Write("day.data.json", R"({"type": "LightParam", "directLight": {"DLIntensity": 1}})");
    Write("RenderParam/quickchange/quickchange.data.json", R"({"type": "QuickChangeRenderParams",
        "lightRotateTargetX": 40, "quickRoundTimes": 2,
        "quickChangePair": [{"hour": 0, "DLIntensity": 5}, {"hour": 24, "DLIntensity": 5}]})");
    auto world = BeginQuickChange();

    struct Case {
        double step;
        float tilt, turn, intensity;
    };
    // The effect takes 3 s: one to go in, one to hold, one to go out. Two rounds are 720 degrees,
    // or 120 for each step. Halfway in, tilt and intensity have done a quarter of their way (10 of
    // 40, and 1 to 2); halfway out they have lost a quarter.
    for (auto [step, tilt, turn, intensity] : {Case{0.5, 10, 120, 2}, Case{0.5, 40, 240, 5}, Case{0.5, 40, 0, 5},
                                               Case{0.5, 40, 120, 5}, Case{0.5, 30, 240, 4}, Case{0.5, 0, 0, 1}}) {
        world->SetQuickChange();                     // does nothing while a quick change is running
        SceneRenderManager::Instance().ShowAgain();  // as after a cutscene that changed the light
        Frame(step);
        EXPECT_NEAR(sun.GetTransform().Euler().x, tilt, 0.01f);
        // The cosine of the difference treats 359.99 and 0 degrees as neighbours.
        EXPECT_NEAR(std::cos(glm::radians(sun.GetTransform().Euler().y - turn)), 1, 0.0001f);
        EXPECT_NEAR(sun.intensity, intensity, 0.001f);
    }
    // A wrong value is put in by hand to show that the map drives the light again once the effect
    // is over.
    sun.intensity = 0;
    Frame(0);
    EXPECT_EQ(sun.intensity, 1);
}

TEST_F(LightingTest, AQuickChangeLeavesACinemaItsFogAndAmbientLight) {
    Write("day.data.json", R"({"type": "LightParam", "ambientLight": {"Enable": true}})");
    Write("RenderParam/quickchange/quickchange.data.json", R"({"type": "QuickChangeRenderParams",
        "quickChangePair": [{"hour": 0, "FogColor": [1, 1, 1, 1], "SkyColor": [1, 1, 1, 1]}]})");
    auto world = BeginQuickChange();

    const auto& settings = RenderSettings::Get();
    for (auto part : {ClientPart::Fog, ClientPart::Ambient}) TakeOver::Get().Take(part);
    Frame(1);
    // Each colour adds 0 or 1, so 0 means that neither was touched and 2 that both were set.
    EXPECT_EQ(settings.fogColor.g + settings.ambientSkyColor.g, 0);
    for (auto part : {ClientPart::Fog, ClientPart::Ambient}) TakeOver::Get().Give(part);
    // The effect is now 1.5 s old and in its holding phase, so the colours come through undiluted.
    Frame(0.5);
    EXPECT_EQ(settings.fogColor.g + settings.ambientSkyColor.g, 2);
}

TEST_F(LightingTest, WithoutItsAssetAQuickChangeLeavesTheLightAlone) {
    Light& sun = AddLight(DirectLightParam::LIGHT_TAG);
    Write("day.data.json", R"({"type": "LightParam", "directLight": {"DLIntensity": 1}})");
    SetTime(12);
    auto world = LightWorld({{"day", "6:00"}, {"day", "18:00"}});
    world->SetQuickChange();
    // The settings file was never written, so the loop runs until the failed load is reported. The
    // effect must then leave the map's light in charge.
    Await([&] {
        Frame(0);
        return log.Has(LogLevel::Warning, "Failed to Find Resource at: RenderParam/quickchange/quickchange");
    });
    Frame(0);
    EXPECT_EQ(sun.intensity, 1);
}

TEST_F(LightingTest, KeysOfAQuickChange) {
    auto& params = engine::Asset::Make<QuickChangeRenderParams>();
    auto at = [&](float hour) { return params.PairAt(hour, {.DLIntensity = -1}).DLIntensity; };
    // Without keys the given default comes back.
    EXPECT_EQ(at(3), -1);
    params.quickChangePair = {{.hour = 6, .DLIntensity = 1}, {.hour = 18, .DLIntensity = 3}};
    // Noon lies midway between the keys, hence 2. Hours outside them take the value of the first
    // key, on either side.
    EXPECT_EQ(at(12), 2);
    EXPECT_EQ(at(20), 1);
    EXPECT_EQ(at(3), 1);
    // Two keys at one hour leave no span to divide by; the later one wins.
    params.quickChangePair = {{.hour = 6, .DLIntensity = 1}, {.hour = 6, .DLIntensity = 3}};
    EXPECT_EQ(at(6), 3);
    // With no duration at all, the speed must be 0 and not the result of a division by zero.
    params.quickInTime = params.quickTickTime = params.quickOutTime = 0;
    EXPECT_EQ(params.lightRotateSpeedY(), 0) << "it is over at once";
}

}  // namespace
