// The client's way to the login, with its files on a server that the test runs.
#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "app/game.h"
#include "app/java_calls.h"
#include "app/startup/distribution.h"
#include "app/startup/entry.h"
#include "app/startup/start_states.h"
#include "base/json.h"
#include "base/log.h"
#include "bridges/distribution_manager.h"
#include "core/net_data_manager.h"
#include "engine/assets/text_asset.h"
#include "engine/files.h"
#include "engine/input.h"
#include "engine/scene.h"
#include "engine/test_host.h"
#include "resource_server.h"
#include "resources/optional_resources.h"
#include "resources/resource_manager.h"

namespace Client {
namespace {

namespace fs = std::filesystem;
using base::Json, base::LogLevel;
using engine::Files::Write, engine::Files::Read;
using sample::HttpServer;

// Runs the client's start up to the login against a resource server inside the test. The
// constructor lays out the folders: data is what the app ships, art is what the pack tool turns
// into bundles, and files is what the server offers. Begin makes a new engine with Main in it, the
// Until methods step frames until something shows, and the tests then look at requests, log lines
// and message boxes. Downloads under home stay from one Begin to the next, as on a phone. The
// game's singletons outlive an engine, so End has to shut the modules down before the engine goes.
class Start : public testing::Test {
protected:
    // The client ships without bundles. The server has bundles with the scripts, the tables, the world map and a note:
    // a text file that the tests change.
    Start() {
        const std::string sample = SAMPLE_DATA;
        for (const char* folder : {"Config", "Quality", "Resources", "scenes"})
            fs::create_directory_symlink(sample + "/" + folder, data + "/" + folder);
        // These go into art and not into data, so that the client can get them only as bundles.
        for (const char* folder : {"Lua64", "VersionedData", "worldmap"})
            fs::create_directory_symlink(sample + "/Resources/" + folder, art + "/" + folder);
        Ship("AppInfo/appinfo.json", {{"appVersion", "1.2"}, {"startUrl", server.Url()}});
        // An empty list says that the app brings no bundles, so they must come from the server.
        Ship("AppInfo/innerfiles.json", {{"Assets", Json::array()}});
        Write(files + "/distribution.json", Json{{"DevelopmentMode", true}, {"Version", "check"}}.dump());
        Pack("the first note");
    }
    ~Start() override { End(); }

    void Ship(const std::string& file, const Json& content) { Write(data + "/" + file, content.dump()); }
    // The options are appended to the command as they are, so they have to begin with a space.
    void Pack(const std::string& note, const std::string& options = "") {
        Write(art + "/notes/note.txt", note);
        // Finds the tool beside the running test program, whatever the working directory is.
        const fs::path tool = fs::read_symlink("/proc/self/exe").parent_path() / "tools/pack";
        // Lies outside art and files, so it is neither packed nor served. Tests whose app ships
        // bundles copy it over the app's own list.
        const std::string inner = home + "/inner.json";
        // A failure here is recorded and leaves Pack, but the calling test runs on.
        ASSERT_EQ(std::system((tool.string() + " " + art + " " + files + " --inner-files " + inner + options).c_str()),
                  0);
    }

    // Without a host of its own, a test gets the system's, with data as the app's folder and home
    // as the writable one. No frame runs in here, so a test can still change the server's answers
    // before the client's first step.
    void Begin(std::unique_ptr<engine::Host> host = nullptr) {
        End();
        if (!host) host = engine::MakeSystemHost(data, home);
        engine = std::make_unique<engine::Engine>(std::move(host));
        engine::Scene::Load("scenes/interface.json");
        engine::SceneObject::Create("Client").Add<Main>();
    }
    // A second call does nothing, because the first one has cleared the engine. That lets Begin
    // and the destructor call it at any time.
    void End() {
        if (engine) Game::Instance().Fini();
        engine = nullptr;
    }
    // Checks before it steps, so a condition that already holds costs no frame. By default it
    // gives up after 20000 * 0.005 = 100 seconds of game time. The sleep gives real time to work
    // outside the frames, such as the server's answers.
    bool Until(const std::function<bool()>& condition, double frame = 0.005) {
        for (int i = 0; i < 20000; ++i) {
            if (condition()) return true;
            engine->Step(frame);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    }
    // Looks between frames, so a state that is entered and left within one frame goes unnoticed.
    // There may be no current state yet.
    bool UntilState(const std::string& name) {
        return Until([&] {
            auto state = GameStateManager::Instance().CurrentState();
            return state && state->Name() == name;
        });
    }
    bool UntilBox(double frame = 0.005) {
        return Until([] { return UpdateScreen().IsMessageBoxOpen(); }, frame);
    }
    // Clicks the message box's button as a player does.
    void ClickButton() {
        // Steps of length 0 process the interface and the input without moving the game's time, so
        // a click can't set off a timeout. Press and release get a frame each, because input is
        // read once per frame.
        engine->Step(0);
        auto* caption = UpdateScreen()._messageBoxButton.Get();
        engine::Input::MovePointer(caption->GetTransform().Position());
        engine::Input::Press(engine::Input::POINTER);
        engine->Step(0);
        engine::Input::Release(engine::Input::POINTER);
        engine->Step(0);
    }
    static std::string Title() { return UpdateScreen()._messageBoxTitle->GetText(); }
    // Counts over the whole test, since the server lives as long as the fixture and not just for
    // one Begin.
    int Requests(const std::string& file) { return server.Http().Requests("/Linux/" + file); }

    engine::TestHost folders;
    const std::string home = folders.WritableFolder();
    // The comma expression creates the folder while the member is initialized, so it exists before
    // the constructor's body puts links into it. The members depend on their order: home comes
    // first, and files before the server.
    const std::string data = (fs::create_directory(home + "/data"), home + "/data");
    const std::string art = (fs::create_directory(home + "/art"), home + "/art");
    const std::string files = home + "/files";
    sample::ResourceServer server{files};
    base::LogCapture log;
    std::unique_ptr<engine::Engine> engine;
};

TEST_F(Start, FetchesWhatIsNewAndNothingElse) {
    struct Case {
        const char* note;
        int notes, lists;
    };
    // The numbers are totals so far, not per start. The second start finds the same note and
    // fetches nothing; the third finds another one and fetches the note's bundle and the list a
    // second time.
    for (auto& [note, notes, lists] :
         {Case{"the first note", 1, 1}, {"the first note", 1, 1}, {"another note", 2, 2}}) {
        Pack(note);
        Begin();
        ASSERT_TRUE(UntilState("LoginAccountState"));
        EXPECT_EQ(Requests("notes.bundle"), notes);
        EXPECT_EQ(Requests("lua64_lua.bundle"), 1);
        EXPECT_EQ(Requests("asset.bundle"), lists);
    }
    // One request per start: this small file tells the client whether it needs the list at all.
    EXPECT_EQ(Requests("checksum.txt"), 3);

    GameStateManager::Instance().Change(std::make_shared<ResetState>());
    GameStateManager::Instance().Change("LoginAnimState");  // ignored, because the reset has begun
    // Waiting for the first state makes sure that the login seen next belongs to the new start and
    // not to the old one.
    ASSERT_TRUE(UntilState("InitializationState"));
    ASSERT_TRUE(UntilState("LoginAccountState"));
    EXPECT_EQ(Requests("notes.bundle"), 2);
    for (auto& line : log.Lines()) EXPECT_TRUE(line.level < LogLevel::Error) << line.text;
    const auto& environment = NetDataManager::Instance().RuntimeEnvironmentData;
    EXPECT_EQ(environment.ServerCheckCode, "check");
    EXPECT_EQ(environment.AppVersion, "1.2");
    EXPECT_EQ(environment.ResVersion, "1");
}

TEST_F(Start, AFailureStopsWithABoxWhoseButtonStartsAgain) {
    struct Case {
        const char* file;
        const char* title;
        const char* line;
        const std::string& wrong;
    };
    // One is a sound bundle under the wrong name, the other 5 * 1048576 bytes of text, more than
    // the client accepts as a list.
    const std::string other = Read(files + "/versioneddata_101001_config.bundle"), endless(5 << 20, 'x');
    // The log keeps the lines of earlier cases, so each case needs a text of its own to look for.
    for (auto& [file, title, line, wrong] :
         {Case{"checksum.txt", "Something is missing", "下载远程校验文件失败", other},
          Case{"asset.bundle", "Something is missing", "下载远程资源列表文件失败", other},
          Case{"asset.bundle", "Something is missing", "asset.bundle: the answer is larger than", endless},
          Case{"notes.bundle", "The download has stopped", "its hash is wrong", other}}) {
        Begin();
        const std::string right = Read(files + "/" + file);
        server.Http().Serve(std::string("/Linux/") + file, wrong);
        ASSERT_TRUE(UntilBox());
        EXPECT_EQ(Title(), title);
        EXPECT_TRUE(log.Has(LogLevel::Error, line)) << line;

        // The right file has to be back before the click, because the button starts the download
        // again.
        server.Http().Serve(std::string("/Linux/") + file, right);
        ClickButton();
        EXPECT_FALSE(UpdateScreen().IsMessageBoxOpen());
        ASSERT_TRUE(UntilState("LoginAccountState"));
        End();
        // Without this the next case would find the bundles on disk and not ask for the file that
        // is served wrongly.
        fs::remove_all(home + "/Bundles");
    }
}

TEST_F(Start, AServerThatDoesntAnswerIsNotWaitedForInSilence) {
    Begin();
    // The server begins its answer and then stops, so the connection itself reports no failure.
    server.Http().Serve("/Linux/checksum.txt", "{}", HttpServer::StallsHalfWay);
    ASSERT_TRUE(UntilState("DownLoadRemoteCheckSumState"));
    // The limit is bracketed: no box after 19 seconds, a box after 19 + 2 = 21.
    engine->Step(19);
    EXPECT_FALSE(UpdateScreen().IsMessageBoxOpen());
    engine->Step(2);
    EXPECT_EQ(Title(), "No answer");
    UpdateScreen().CloseMessageBox();
    // Once closed, the box doesn't come back for the same wait, even after as long again.
    engine->Step(21);
    EXPECT_FALSE(UpdateScreen().IsMessageBoxOpen());
}

TEST_F(Start, ALateAnswerCountsAndTheBoxStillStartsAgain) {
    Begin();
    ASSERT_TRUE(UntilState("DownLoadRemoteCheckSumState"));
    // One long frame passes the time limit although the server is well and its answer is on the
    // way.
    engine->Step(21);
    EXPECT_EQ(Title(), "No answer");
    // The start goes on behind the open box. More than ten modules are running when the button is
    // clicked, so the reset has something to undo.
    ASSERT_TRUE(Until([] { return Game::Instance().GetInitedModuleCount() > 10; }));
    ClickButton();
    EXPECT_EQ(GameStateManager::Instance().CurrentState()->Name(), "ResetState");
    ASSERT_TRUE(UntilState("InitializationState"));
    // The reset has shut down every module before the start begins anew.
    EXPECT_EQ(Game::Instance().GetInitedModuleCount(), 0);
    ASSERT_TRUE(UntilState("LoginAccountState"));
}

TEST_F(Start, AnAppThatBringsItsBundlesNeedsNoServer) {
    fs::create_directory_symlink(files, data + "/Bundle");
    fs::copy_file(home + "/inner.json", data + "/AppInfo/innerfiles.json", fs::copy_options::overwrite_existing);
    // Without a startUrl the client has no server to ask and takes the distribution file that the
    // app ships.
    Ship("AppInfo/appinfo.json", Json::object());
    Ship("Distribution/distribution.json", {{"DevelopmentMode", false}});
    Begin();
    ASSERT_TRUE(UntilState("LoginSDKState"));
    EXPECT_TRUE(log.Has(LogLevel::Info, "LoadLocalAssetListState -> DecompressAssetsState"));
    EXPECT_EQ(Requests("asset.bundle"), 0);

    // The bundles are still in the app's folder, but the list no longer names them. With no server
    // either, the start can only stop with a box.
    Ship("AppInfo/innerfiles.json", {{"Assets", Json::array()}});
    GameStateManager::Instance().Change(std::make_shared<ResetState>());
    // Holds right after Change, before another frame has run.
    EXPECT_EQ(UpdateScreen().Text(), "Starting again");
    ASSERT_TRUE(UntilBox());
    // The line says that the app has neither stored resources nor a configured resource server.
    EXPECT_TRUE(log.Has(LogLevel::Error, "app没有存储资源，也没有配置资源服务器"));
}

TEST_F(Start, OfBundlesThatItBringsItFetchesOnlyNewerVersions) {
    // A copy and not a link, because the next Pack changes the server's folder and the app has to
    // keep the older bundles. The list is copied before that Pack for the same reason.
    fs::copy(files, data + "/Bundle");
    fs::copy_file(home + "/inner.json", data + "/AppInfo/innerfiles.json", fs::copy_options::overwrite_existing);
    Pack("a newer note", " --optional worldmap/Edge");
    Begin();
    ASSERT_TRUE(UntilState("LoginAccountState"));
    EXPECT_EQ(Requests("notes.bundle"), 1);
    EXPECT_EQ(Requests("lua64_lua.bundle"), 0);
    // The server now offers this bundle as optional. Its assets are there all the same, because the app ships with it.
    EXPECT_FALSE(Framework::AssetBundleManifest::Find()->BundlesOf("worldmap/edge/edgemat").empty());
    EXPECT_TRUE(OptionalResourceManager::Instance().IsValid("worldmap/edge/edgemat"));

    std::string note;
    auto& resources = Framework::ResourceManager::Instance();
    resources.LoadAsync("notes/note", [&](Framework::ResourceRef resource) {
        if (auto* text = dynamic_cast<engine::TextAsset*>(resource->Asset())) note = text->Text();
    });
    // The callback may come some frames later and writes to the local note, so the test has to
    // wait here.
    EXPECT_TRUE(Until([&] { return !note.empty(); }));
    EXPECT_EQ(note, "a newer note");
}

TEST_F(Start, ADamagedAppSaysSo) {
    fs::copy(files, data + "/Bundle");
    fs::copy_file(home + "/inner.json", data + "/AppInfo/innerfiles.json", fs::copy_options::overwrite_existing);
    // The content no longer fits the list that the app ships. The server's folder keeps its good
    // bundle, since this is a copy.
    Write(data + "/Bundle/notes.bundle", "damaged");
    Begin();
    ASSERT_TRUE(UntilBox());
    EXPECT_TRUE(log.Has(LogLevel::Error, "解压本地资源文件失败: " + data + "/Bundle/notes.bundle"));
    EXPECT_TRUE(log.Has(LogLevel::Info, "Message box: " + Title()));
}

// The phone may delete a downloaded bundle while it isn't in use, and failing storage may cut it short.
TEST_F(Start, ABundleThatIsGoneOrDamagedComesAgain) {
    Begin();
    ASSERT_TRUE(UntilState("LoginAccountState"));
    // The first start made request 1. Round 2 deletes the file and round 3 cuts it to 10 bytes, so
    // the round's number is also the expected total.
    for (int times = 2; times <= 3; ++times) {
        for (auto& file : fs::directory_iterator(home + "/Bundles/notes.bundle"))
            times == 2 ? void(fs::remove(file)) : fs::resize_file(file, 10);
        auto& resources = Framework::ResourceManager::Instance();
        auto note = resources.LoadAsync("notes/note");
        EXPECT_TRUE(Until([&] { return note->IsValid(); }));
        EXPECT_TRUE(note->Asset());
        EXPECT_EQ(Requests("notes.bundle"), times);
        resources.Unload(note);
        // As long as the bundle is open, the next load could be served from it without touching
        // the file on disk, and no request would follow.
        ASSERT_TRUE(Until([] {
            const auto open = Framework::AssetBundleManager::Find()->BundleNames();
            return std::ranges::find(open, "notes.bundle") == open.end();
        }));
    }
}

TEST_F(Start, BundlesThatTheListNamesStayThoughNobodyOpensThem) {
    // The first start downloads, and then the files are made a year old. A start that cleared them
    // out by age would show in the count, at the latest when the third one had to fetch them
    // again.
    for (int start = 0; start < 3; ++start) {
        Begin();
        ASSERT_TRUE(UntilState("LoginAccountState"));
        if (start > 0) continue;
        End();
        for (auto& file : fs::recursive_directory_iterator(home + "/Bundles"))
            if (file.is_regular_file())
                fs::last_write_time(file, file.last_write_time() - std::chrono::hours(24 * 365));
    }
    EXPECT_EQ(Requests("notes.bundle"), 1);
}

TEST_F(Start, AStateThatAScriptEntersAgainBeginsTheStartAnew) {
    Begin();
    ASSERT_TRUE(UntilState("LoginAccountState"));
    // Called directly and not through the manager, so the current state stays what it was. The
    // exception tells the script that this state can't be entered out of turn.
    EXPECT_THROW(DecompressAssetsState().NativeOnEnter(), std::logic_error);
    EXPECT_EQ(GameStateManager::Instance().CurrentState()->Name(), "LoginAccountState");
    // Functions and not finished states, so that each state is built only when its turn comes,
    // after the start before it has ended.
    for (auto make : std::vector<std::function<std::shared_ptr<GameState>()>>{
             [] { return std::make_shared<LoadGameState>(); }, [] { return std::make_shared<DownloadAssetsState>(); },
             [] { return std::make_shared<InitializationState>(); }}) {
        NetDataManager::Instance().LocalAssetData = nullptr;  // the new start mustn't need the last one's data
        GameStateManager::Instance().Change(make());
        ASSERT_TRUE(UntilState("InitializationState"));
        ASSERT_TRUE(UntilState("LoginAccountState"));
    }

    Game::Instance().Fini();
    NetDataManager::Instance().LocalAssetData = nullptr;
    EXPECT_THROW(DecompressAssetsState().NativeOnEnter(), std::logic_error);
    EXPECT_THROW(DownloadAssetsState().NativeOnEnter(), std::logic_error);
}

// The shop that the game came from resets it at a logout, and again, while that starts, for the new account.
TEST_F(Start, GoesOnWhenThePlayerChangesTheAccountMeanwhile) {
    Begin();
    ASSERT_TRUE(UntilState("InitializationState"));
    // Sends the reset while the start is still at its first state. The start has to reach the
    // login all the same.
    engine::SceneObject::Create("Java").Add<QarnImpForAndroidNative>().CallQarnInterfece(
        R"({"methodName": "ResetGame"})");
    ASSERT_TRUE(UntilState("LoginAccountState"));
}

TEST_F(Start, OptionalBundlesAreOnlyKeptUpToDate) {
    Pack("the first note");
    Begin();
    ASSERT_TRUE(UntilState("LoginAccountState"));
    Write(art + "/extras/extra.txt", "later");
    // Both bundles are optional now. The client already has notes, so it fetches the new version,
    // its second request; it doesn't have extras and leaves it alone.
    Pack("another note", " --optional notes --optional extras");
    Begin();
    ASSERT_TRUE(UntilState("LoginAccountState"));
    EXPECT_EQ(Requests("notes.bundle"), 2);
    EXPECT_EQ(Requests("extras.bundle"), 0);
    EXPECT_TRUE(OptionalResourceManager::Instance().IsValid("notes/note"));
    EXPECT_FALSE(OptionalResourceManager::Instance().IsValid("extras/extra"));
}

TEST_F(Start, AnOldClientIsSentToItsUpgrade) {
    Write(files + "/distribution.json", R"({"AppServerUrl": "https://upgrade", "DevelopmentMode": "no flag"})");
    auto host = std::make_unique<engine::TestHost>();
    host->dataFolder = data;
    // Taken before the host is moved. The engine then owns the same object, so the reference holds
    // until that engine ends.
    auto& opened = host->openedUrls;
    Begin(std::move(host));
    ASSERT_TRUE(UntilBox());
    EXPECT_EQ(Title(), "There is a new version");
    ClickButton();
    // The test host records addresses instead of opening them.
    EXPECT_EQ(opened, std::vector<std::string>{"https://upgrade"});
    EXPECT_FALSE(UpdateScreen().IsMessageBoxOpen());

    // An invalid flag changes nothing and doesn't stop the start.
    Write(files + "/distribution.json", R"({"AppServerUrl": "", "DevelopmentMode": "no flag"})");
    StartAgain();
    ASSERT_TRUE(UntilState("LoginAccountState"));
}

TEST_F(Start, WithoutTextsItSpeaksEnglish) {
    // Config is a link, so this removes the link and leaves the sample's folder alone.
    fs::remove(data + "/Config");
    Begin();
    ASSERT_TRUE(UntilBox());
    EXPECT_EQ(Title(), "Failed to Load Localization File");
}

TEST(DistributionTest, AsksForTheConfigurationOfItsVersionAndChannel) {
    engine::TestEngine engine;
    auto java = std::make_shared<ScriptedJava>();
    JavaBridge::SetInstance(java);
    java->answers["CallGetChannel"] = "shop";
    engine.GetHost().dataFolder = "/app";
    // No startUrl is set yet, so the address is that of the file in the app's folder.
    EXPECT_EQ(DownLoadDistributionState::GetDistributionURL(), "/app/Distribution/distribution.json");
    NetDataManager::Instance().appData = {.startUrl = "https://start", .appVersion = "1.2"};
    // The path is made of the start address, the app's version, the platform and the channel that
    // Java answers.
    EXPECT_EQ(DownLoadDistributionState::GetDistributionURL(),
              "https://start/1.2/Linux/shop/distribution.json?timestamp=637134336000000000");

    // 1 << 40 is 1099511627776, too large for 32 bits, so a shortened id would show in the text
    // below. ZoneId 2 appears there as serverName and ServerId 3 as serverId.
    NetDataManager::Instance().roleInfo = {.UserID = 1LL << 40, .ZoneId = 2, .ServerId = 3, .Name = "Ann"};
    UploadClientInfoToDistribution info;
    info.eventName = "login";
    info.Upload();
    EXPECT_EQ(java->asked.back().argument,
              R"({"eventName":"login","serverId":"3","serverName":"2","roleId":"1099511627776","roleName":"Ann",)"
              R"("roleLevel":"0","balance":"0","partyName":"","vipLevel":"0","roleCTime":null,"roleLevelMTime":"-1"})");
}

}  // namespace
}  // namespace Client
