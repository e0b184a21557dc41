/*
 * Tests how QualityManager picks render and memory levels from a JSON configuration and a
 * simulated device, and what that does to the screen and the stored settings. A typical test
 * changes the device or the JSON and calls Start, which saves the configuration and steps the
 * engine until Init has logged its result. The chosen render level is stored, so a test that
 * starts the client twice must clear it in between. The last test is about unset texts being null.
 */
#include "core/quality_manager.h"

#include "base/json.h"
#include "base/log.h"
#include "bridges/distribution_manager.h"
#include "bridges/purchase_manager.h"
#include "core/net_data_manager.h"
#include "core/safe_area.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/graphics/screen.h"
#include "engine/storage.h"
#include "engine/test_host.h"
#include "framework/single.h"

namespace Client {
namespace {

using base::Json;

class Quality : public testing::Test {
protected:
    Quality() {
        engine.GetHost().dataFolder = engine.GetHost().WritableFolder() + "/data";
        device.platform = engine::Platform::Android;
        device.isHandheld = true;
        device.model = "Good Phone 7";
        device.processorCount = 8;
        device.memorySize = 3900;
        engine::GraphicsInfo::Get().name = "Fast GPU";
        screen.SetResolution(1080, 2160);
        screen.dpi = 400;
        // The device fits level 1 but not level 2: its memory size of 3900 counts as 4096, just
        // what level 1 asks for and half of what level 2 does.
        render = {{"Platforms",
                   {{{"Platform", 11},
                     {"Levels",
                      {{{"Level", 0}, {"MinimumProcessorCount", 2}, {"DPI", 200}, {"TargetFrameRate", 30}},
                       {{"Level", 1}, {"MinimumMemorySize", 4096}, {"DPI", 300}, {"ScreenEffectLevel", 1}},
                       {{"Level", 2}, {"MinimumMemorySize", 8192}, {"DPI", 500}, {"antiAliasing", 4}}}}}}}};
        // The entry for platform 1 comes first and has nothing but level 0, so a result of Medium
        // also shows that the device's own platform was found.
        memory = {
            {"Platforms",
             {{{"Platform", 1}, {"Levels", {{{"Level", 0}}}}},
              {{"Platform", 11},
               {"Levels",
                {{{"Level", 0}, {"TextureLevel", 1}},
                 {{"Level", 1}, {"MinimumMemorySize", 4000}, {"UICache", true}, {"WorldmapModelCache", true}}}}}}}};
    }

    // Starts the client with a saved configuration. If that is broken, it reads the one that it ships with.
    void Start(const std::string& keptConfig) {
        engine::Files::Write(engine.GetHost().WritableFolder() + "/QualityConfig.json", keptConfig);
        Run();
    }
    void Start() { Start(Json{{"Render", render}, {"Memory", memory}}.dump()); }
    // Init is a coroutine and advances with the engine's steps. The line with the memory level
    // serves as the sign that it is through. The log keeps the lines of earlier starts, so Run
    // waits for one more than there were, and gives up after 10000 rounds.
    void Run() {
        const int starts = log.Count("MemoryLevel: ");
        Framework::CoroutineMono::Instance().StartRoutine(manager.Init());
        for (int i = 0; i < 10000 && log.Count("MemoryLevel: ") == starts; ++i) {
            engine.Step(0.01);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_EQ(log.Count("MemoryLevel: "), starts + 1);
    }
    Json& RenderLevelJson(int level) { return render["Platforms"][0]["Levels"][level]; }

    engine::TestEngine engine;
    base::LogCapture log;
    engine::Device& device = engine::Device::Get();
    engine::Screen& screen = engine::Screen::Get();
    QualityManager& manager = QualityManager::Instance();
    Json render, memory;
};

TEST_F(Quality, SuitsTheDevice) {
    Start();
    EXPECT_EQ(manager.GetRenderQuality(), RenderLevel::Medium);
    EXPECT_EQ(manager.GetMemoryLevel(), MemoryLevel::Medium);
    EXPECT_EQ(engine::Storage::GetInt("RenderLevel", -1), 1);
    EXPECT_EQ(ScreenEffect::Overhead::MaximumLevel(), ScreenEffect::Overhead::Level::Low);
    EXPECT_FALSE(screen.mayDim);
    // Level 1 has 300 dots per inch and the screen 400, so the picture is scaled by 300 / 400 =
    // 0.75, and 1080 by 2160 becomes 810 by 1620.
    EXPECT_FLOAT_EQ(manager.GetDPI(), 300);
    EXPECT_FLOAT_EQ(manager.GetResolutionScale(), 0.75f);
    EXPECT_EQ(screen.width, 810);
    EXPECT_EQ(screen.height, 1620);
    auto& environment = NetDataManager::Instance().RuntimeEnvironmentData;
    EXPECT_TRUE(environment.WorldmapModelCache);
    EXPECT_FALSE(environment.UIUnloadOnClose);
    EXPECT_TRUE(environment.UICleanPoolOnClose);
    EXPECT_TRUE(environment.UIModelUnloadOnClose);

    manager.SetRenderQuality(RenderLevel::High, false);
    EXPECT_EQ(engine::QualitySettings::Get().antiAliasing, 4);
    EXPECT_EQ(screen.width, 810);
    EXPECT_EQ(engine::Storage::GetInt("RenderLevel", -1), 2);
}

// The device's names are compared in lower case and without spaces, but the entries are taken as
// written, so the entry "Good Phone 7" doesn't match. A match lifts the device to level 2 despite
// its small memory, and a broken regular expression matches nothing.
TEST_F(Quality, KnowsDevicesByName) {
    struct Case {
        const char* where;
        Json value;
        RenderLevel level;
    };
    for (auto& [where, value, level] :
         {Case{"DeviceWhitelist", {"goodphone7"}, RenderLevel::High},
          Case{"DeviceWhitelist", {"Good Phone 7"}, RenderLevel::Medium},
          Case{"GraphicsWhitelist", {"fastgpu"}, RenderLevel::High},
          Case{"Regex", "DeviceModel<goodphone\\d>.*GraphicsDeviceName<fast", RenderLevel::High},
          Case{"Regex", "goodphone(", RenderLevel::Medium}}) {
        auto before = render;
        RenderLevelJson(2)[where] = value;
        // The level stored by the start before would count as the player's choice and win over the
        // names.
        engine::Storage::Delete("RenderLevel");
        Start();
        EXPECT_EQ(manager.GetRenderQuality(), level) << where << value;
        render = before;
        screen.SetResolution(1080, 2160);
    }
}

TEST_F(Quality, ThePlayersChoiceWinsAndWeakDevicesKeepTheHighest) {
    engine::Storage::SetInt("RenderLevel", 0);
    Start();
    EXPECT_EQ(manager.GetRenderQuality(), RenderLevel::Low);
    // Level 0 asks for 2 processors. A device that fails even there gets the highest level
    // recommended.
    device.processorCount = 1;
    EXPECT_EQ(manager.GetRecommendRenderLevel(), RenderLevel::High);
}

TEST_F(Quality, MemoryCountsInSteps) {
    // Sizes go up to the next multiple of 512, even if they are one already: 2900 gives 6 * 512 =
    // 3072, but 3072 gives 7 * 512 = 3584.
    for (auto [reported, counted] : {std::pair(2900, 3072), {3072, 3584}, {1536, 2048}}) {
        device.memorySize = reported;
        EXPECT_EQ(QualityManager::GetMemorySize(), counted);
    }
}

TEST_F(Quality, TheClientStartsWithABrokenConfigurationAndWithNone) {
    const std::string shipped = engine.GetHost().dataFolder + "/Quality/QualityConfig.json";
    engine::Files::Write(shipped, Json{{"Render", render}, {"Memory", memory}}.dump());
    Start("{\"Render\": ");
    EXPECT_EQ(manager.GetRenderQuality(), RenderLevel::Medium);

    // Otherwise the Medium stored by the first start would be read back and hide what happens
    // without a configuration.
    engine::Storage::Delete("RenderLevel");
    std::remove(shipped.c_str());
    Start("{");
    EXPECT_EQ(manager.GetRenderQuality(), RenderLevel::High);
    EXPECT_EQ(manager.GetMemoryLevel(), MemoryLevel::High);
}

TEST_F(Quality, WhateverTheConfigurationSaysTheClientStarts) {
    for (float dpi : {400.0f, 0.0f})
        for (const Json& odd : {Json(-7), Json(0), Json(1000), Json(1e300)}) {
            screen.SetResolution(1080, 2160);
            screen.dpi = dpi;
            for (auto& [name, value] : RenderLevelJson(1).items()) value = odd;
            // Set after the loop, which overwrites the list of the round before. It names the
            // device, so that this level is chosen whatever its odd minimum of memory says.
            RenderLevelJson(1)["DeviceWhitelist"] = {"goodphone7"};
            memory["Platforms"][1]["Levels"][1] = {{"Level", odd}, {"TextureLevel", odd}};
            engine::Storage::Delete("RenderLevel");
            Start();
            EXPECT_GT(manager.GetDPI(), 0) << odd;
            EXPECT_GT(manager.GetResolutionScale(), 0) << odd;
            EXPECT_LE(manager.GetResolutionScale(), 1) << odd;
            EXPECT_GT(SafeArea::GetSafeArea().width, 0) << odd;
        }
}

TEST_F(Quality, TheSafeAreaIsGivenInPixelsOfThePicture) {
    auto java = std::make_shared<ScriptedJava>();
    JavaBridge::SetInstance(java);
    Start();
    const base::Rect whole{0, 0, 810, 1620};
    EXPECT_EQ(SafeArea::GetSafeArea(), whole);
    // The answers are in pixels of the full screen and are scaled by 0.75 like the picture: 80
    // becomes 60, and 2000 becomes 1500. The second answer lacks two numbers, so the whole picture
    // is used and an error logged.
    java->answers = {{"IsNotchDevice", true}, {"CallGetSafeArea", Json::array({Json{0, 80, 1080, 2000}, Json{1, 2}})}};
    EXPECT_EQ(SafeArea::GetSafeArea(), (base::Rect{0, 60, 810, 1500}));
    EXPECT_EQ(SafeArea::GetSafeArea(), whole);
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "init class com.tessarine.slg.notchinfo.AndroidPTools failed!"));
}

// Scripts take an empty text for true, so a text that isn't set must be null.
TEST(TextsForScripts, AreNoneUntilSomebodyHasSetThem) {
    engine::TestEngine engine;
    base::Json data = base::ToJson(NetMessageData());
    for (const char* name : {"HostName", "ServerName", "ServerID"}) EXPECT_TRUE(data[name].is_null()) << name;
    EXPECT_EQ(data["mac"], "");

    EXPECT_TRUE(base::ToJson(PurchaseManager::Instance().GetProduct("gold"))["localizedPriceString"].is_null());
    auto& account = DistributionManager::Instance();
    EXPECT_FALSE(account.Token().IsNull() || account.ChannelUserId().IsNull());
    // From here until SyncContext, the account has neither text, and scripts must get null for
    // both.
    account.isGuest = false;
    EXPECT_TRUE(account.Token().IsNull() && account.ChannelUserId().IsNull());
    account.SyncContext();
    EXPECT_FALSE(account.Token().IsNull() || account.ChannelUserId().IsNull());
}

}  // namespace
}  // namespace Client
