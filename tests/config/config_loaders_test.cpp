/*
 * Runs the loaders of configuration files first by themselves, then beneath the module that loads
 * a whole version of the game's data. A test writes small files, starts loading and steps frames
 * through Await until IsValid() or IsInited() turns true, because loading is spread over frames.
 * ConfigLoader::Make also makes its loader the current ConfigLoader::Instance(), so the Versions
 * fixture makes one before any version is loaded. The module and the managers of texts and tables
 * are singletons that outlive a test, so a test that sets an agent of its own has to take it out
 * again.
 */
#include "config/config_loaders.h"

#include <gmock/gmock.h>

#include "config/config_data_manager.h"
#include "config/localization.h"
#include "config/tables/AudioConstConfig.h"
#include "config/tables/CostTemplate.h"
#include "config/tables/RechargePackageTemplate.h"
#include "config/versioned_data.h"
#include "tests/engine/assets/asset_folder.h"

namespace {

using namespace Framework;
using base::LogLevel;
using testing::ElementsAre;

class Loaders : public engine::AssetTest {
protected:
    // Records written one after another form the content of a table file, since each brings its
    // own length in front.
    static std::string Costs(std::vector<int> ids) {
        CodedOutputStream output;
        for (int id : ids) {
            GameConfiguration::CostTemplate cost;
            cost.Id = id;
            output.WriteConfiguration(cost);
        }
        return {output.Bytes().begin(), output.Bytes().end()};
    }
    // With the default version, "ConfigList.txt" goes to
    // VersionedData/101001/Config/ConfigList.txt.
    void WriteConfig(const std::string& file, std::string_view bytes, int version = 101001) {
        Write("VersionedData/" + std::to_string(version) + "/Config/" + file, bytes);
    }
    // Steps the engine, then updates the managers by hand. Tests also call it once after a wait,
    // because assets are released only after the files have become available.
    void Frame() {
        engine.Step(0.01);
        ResourceManager::Instance().Update();
        ResourceGroupManager::Instance().Update();
        WWWLoader::Instance().Update();
    }
    // Hides the base's Await so that a frame runs before each check of the condition, without
    // which nothing would load while waiting.
    void Await(const std::function<bool()>& condition) {
        engine::AssetTest::Await([&] {
            Frame();
            return condition();
        });
    }
    // Keeps a file that isn't found ("none") apart from one that is found but empty ("").
    static std::string TextOf(const std::shared_ptr<const std::string>& bytes) { return bytes ? *bytes : "none"; }
};

TEST_F(Loaders, AnInstalledGamesFilesComeFromTheContainersOfTheList) {
    // The list mixes both line endings, an empty line and a name with an extension. "first.asset"
    // still leads to the folder first.container, just as the bare "second" leads to
    // second.container.
    WriteConfig("ConfigList.txt", "first.asset\r\n\r\nsecond\n");
    WriteConfig("first.container/a.bytes", "A");
    // The doubled extension falls away as a whole: the file is found as "b".
    WriteConfig("second.container/b.bytes.bytes", "B");
    WriteConfig("unlisted.container/c.bytes", "C");
    auto loader = ConfigLoader::Make<RuntimeConfigLoader>();
    loader->Init();
    // Init() only starts the loading, so the loader can't be valid before frames have run.
    EXPECT_FALSE(loader->IsValid());
    Await([&] { return loader->IsValid(); });
    EXPECT_EQ(TextOf(loader->Find("a")), "A");
    EXPECT_EQ(TextOf(loader->Find("b")), "B");
    EXPECT_FALSE(loader->Find("c"));
    // After one more frame no asset may be left: the loader must have released the list and the
    // containers by itself.
    Frame();
    EXPECT_TRUE(ResourceManager::Instance().AssetNames().empty());

    // Fini() drops the files as well as the validity, and the same loader can be started again
    // afterwards.
    loader->Fini();
    EXPECT_FALSE(loader->IsValid());
    EXPECT_FALSE(loader->Find("a"));
    loader->Init();
    Await([&] { return loader->IsValid(); });
    EXPECT_EQ(TextOf(loader->Find("a")), "A");
}

TEST_F(Loaders, WithoutAListNothingIsValidAndTheLogSaysWhy) {
    auto loader = ConfigLoader::Make<RuntimeConfigLoader>();
    // The first round has no list at all, the second one a list with nothing but an empty line.
    // Both must end in the same error.
    for (const char* list : {"", "\r\n"}) {
        if (*list) WriteConfig("ConfigList.txt", list);
        // Each round has its own capture, so the error of the first round can't end the wait of
        // the second.
        base::LogCapture inner;
        loader->Init();
        Await([&] {
            return inner.Has(LogLevel::Error, "加载Config文件列表失败: VersionedData/101001/Config/ConfigList");
        });
        EXPECT_FALSE(loader->IsValid());
    }
}

TEST_F(Loaders, TwoFilesOfOneNameAreAnError) {
    WriteConfig("ConfigList.txt", "first\nsecond");
    // Files are found by name without their container, so one name in two containers would be
    // ambiguous. The loader reports this and stays invalid instead of picking one.
    WriteConfig("first.container/a.bytes", "A");
    WriteConfig("second.container/a.bytes", "B");
    auto loader = ConfigLoader::Make<RuntimeConfigLoader>();
    loader->Init();
    Await([&] { return log.Has(LogLevel::Exception, "Two configuration files have the name a.bytes"); });
    // The assets have to be released after a failure too.
    Frame();
    EXPECT_FALSE(loader->IsValid());
    EXPECT_TRUE(ResourceManager::Instance().AssetNames().empty());
}

TEST_F(Loaders, TheLoaderMadeLastIsTheCurrentOne) {
    // Nothing has been made yet in this test, so Instance() creates an EditorConfigLoader itself
    // and logs that.
    EXPECT_TRUE(dynamic_cast<EditorConfigLoader*>(&ConfigLoader::Instance()));
    EXPECT_TRUE(log.Has(LogLevel::Info, "new EditorConfigLoader()"));
    // This loader is valid as soon as Init() returns, without a frame in between.
    ConfigLoader::Instance().Init();
    EXPECT_TRUE(ConfigLoader::Instance().IsValid());

    // Replacing the current loader works, but is logged as an error that names the old and the new
    // type.
    auto loader = ConfigLoader::Make<RuntimeConfigLoader>();
    EXPECT_EQ(&ConfigLoader::Instance(), loader.get());
    EXPECT_TRUE(log.Has(LogLevel::Error, "ConfigLoader changed:EditorConfigLoader->RuntimeConfigLoader"));
}

TEST_F(Loaders, DevelopersLoadLooseFiles) {
    // Loose files lie in a folder per version below VersionedConfig, with neither list nor
    // containers.
    const std::string folder = engine.GetHost().dataFolder + "/Assets/StreamingAssets/VersionedConfig/101001/";
    engine::Files::Write(folder + "a.bytes", "A");
    engine::Files::Write(folder + "empty.bytes", "");
    engine::Files::Write(folder + "notes.txt", "");
    std::vector<std::shared_ptr<ConfigLoader>> loaders{std::make_shared<EditorConfigLoader>(),
                                                       std::make_shared<StreamingAssetsEditorConfigLoader>()};
    for (auto& loader : loaders) {
        base::LogCapture inner;
        loader->Init();
        Await([&] { return loader->IsValid(); });
        EXPECT_EQ(TextOf(loader->Find("a")), "A");
        // An empty file counts as found. TextOf would give "none" if the loader had left it out.
        EXPECT_EQ(TextOf(loader->Find("empty")), "");
        // notes.txt lies in the same folder but lacks the .bytes ending, so it isn't offered.
        EXPECT_FALSE(loader->Find("notes"));
        // Both loaders log under the name EditorConfigLoader, so one text serves for the two.
        EXPECT_TRUE(inner.Has(LogLevel::Error, "EditorConfigLoader load asset error "));
        loader->Fini();
        EXPECT_FALSE(loader->IsValid());
    }
}

TEST_F(Loaders, ScriptsParseFilesOfTheLoader) {
    WriteConfig("ConfigList.txt", "tables");
    // Holds the number 7 in four bytes, lowest first. The length is given because the literal
    // contains zeros and would otherwise end after its first byte.
    WriteConfig("tables.container/number.bytes", std::string("\x07\0\0\0", 4));
    auto loader = ConfigLoader::Make<RuntimeConfigLoader>();
    loader->Init();
    Await([&] { return loader->IsValid(); });

    // Keeps the reader alive beyond the callback, so that its position can be checked afterwards.
    std::shared_ptr<CodedInputStream> kept;
    int number = 0;
    // For an unknown name the callback isn't called at all, not even with a null reader.
    loader->LoadConfigData("unknown", [&](auto) { ADD_FAILURE(); });
    loader->LoadConfigData("number", [&](auto reader) {
        number = reader->ReadInt();
        kept = reader;
    });
    EXPECT_EQ(number, 7);
    EXPECT_TRUE(kept->ReachedLimit());
    // A long needs eight bytes and the file has four. The error passes through LoadConfigData to
    // the caller.
    EXPECT_THROW(loader->LoadConfigData("number", [&](auto reader) { reader->ReadLong(); }), CodedStreamError);
}

TEST_F(Loaders, ScriptsParseSingleFilesOutsideTheRegistry) {
    Write("some/number.bytes", std::string("\x07\0\0\0", 4));
    auto& files = LuaConfigLoader::Instance();
    // IsValid() stays false before and after the loads of this loader, so the waits below watch
    // what the callback has parsed instead.
    EXPECT_FALSE(files.IsValid());
    // The rounds are a first load, a repeated one and one after a reset.
    for (int round = 0; round < 3; ++round) {
        std::string parsed;
        auto parse = [&](std::string path, std::shared_ptr<CodedInputStream> reader) {
            parsed = path + " " + std::to_string(reader->ReadInt());
        };
        if (round == 2) {  // the game is reset while a file is loading
            // A null callback is allowed. Clear() then drops the load in progress, and the request
            // that follows has to start anew rather than wait for it.
            files.LoadResource("some/number", nullptr);
            ResourceGroupManager::Instance().Clear();
        }
        files.LoadResource("some/number", parse);
        Await([&] { return !parsed.empty(); });
        EXPECT_EQ(parsed, "some/number 7");
        EXPECT_FALSE(files.IsValid());
    }
    Frame();
    EXPECT_TRUE(ResourceManager::Instance().AssetNames().empty());

    bool isParsed = false;  // becomes true although the loader is destroyed at once
    std::make_unique<LuaConfigLoader>()->LoadResource("some/number", [&](auto, auto) { isParsed = true; });
    Await([&] { return isParsed; });
    Frame();
    EXPECT_TRUE(ResourceManager::Instance().AssetNames().empty());
}

// Another resource group is complete in the same frame. Its callback runs first, while the loader's own group is
// complete but not released yet.
TEST_F(Loaders, ScriptsAskForMoreFilesWhenTheLastOnesHaveJustCome) {
    Write("some/number.bytes", std::string("\x07\0\0\0", 4));
    Write("some/other.bytes", std::string("\x08\0\0\0", 4));
    auto& files = LuaConfigLoader::Instance();
    bool isParsed = false;
    // The wait below ends only if this request, made from within another group's callback, is
    // carried out and not lost with the group that has just finished.
    auto askForMore = [&](auto) { files.LoadResource("some/other", [&](auto, auto) { isParsed = true; }); };
    ResourceGroupManager::Instance().Create(askForMore)->LoadAsync("some/number");
    files.LoadResource("some/number", nullptr);
    Await([&] { return isParsed; });
}

// Offers two versions whose texts and tables differ, so what is shown tells which version it came
// from. 101001 is the one used while none is chosen.
class Versions : public Loaders {
protected:
    Versions() {
        for (int version : {101001, 2}) {
            const std::string folder = "VersionedData/" + std::to_string(version);
            WriteConfig("ConfigList.txt", "tables", version);
            // Version 2 gets costs with the ids 2 and 3, version 101001 those with 101001 and
            // 101002.
            WriteConfig("tables.container/costtemplate.bytes", Costs({version, version + 1}), version);
            Write(folder + "/Localize/Localize.txt", "key:version\n" + std::to_string(version));
            Write(folder + "/Localize/Localize_10.txt", "key:version\nEnglish " + std::to_string(version));
        }
        // The returned pointer isn't needed, as the loader lives on as the current one.
        ConfigLoader::Make<RuntimeConfigLoader>();
        // -1 means that no language is chosen, which leads to Localize.txt.
        LocalizationManager::Instance().SetInitLanguage(-1);
    }
    // Joins the text of the key "version" and the ids of the loaded costs. Version 2 gives "2 2
    // 3"; with nothing loaded the key answers for itself and the result is "version".
    std::string Shown() {
        std::string shown = LocalizationManager::Get("version");
        for (auto& cost : ConfigDataManager::Instance().CostTemplates) shown += " " + std::to_string(cost.Id);
        return shown;
    }
    VersionedDataModule& module = VersionedDataModule::Instance();
};

// Notes "+name" when it is started and "-name" when it is released, and is ready when the test
// says so. It holds references, so the notes and the flag must outlive it.
struct NotedAgent final : IVersioned {
    NotedAgent(std::string name, std::string& notes, bool& isReady) : name(name), notes(notes), isReady(isReady) {}
    void Init() override { notes += "+" + name; }
    bool IsInited() override { return isReady; }
    void Release() override { notes += "-" + name; }
    std::string name;
    std::string& notes;
    bool& isReady;
};

TEST_F(Versions, OnlyTheDefaultTextsAreThereUntilAVersionIsChosen) {
    module.Init();
    Await([&] { return module.IsInited(); });
    // No ids follow the text: Init() alone loads texts but no tables.
    EXPECT_EQ(Shown(), "101001");
    EXPECT_EQ(module.CurrnetVersion(), 101001);

    module.LoadVersionedData(2);
    // The old texts are gone as soon as LoadVersionedData returns, before the new ones have come.
    EXPECT_EQ(Shown(), "version");
    Await([&] { return module.IsInited(); });
    EXPECT_EQ(Shown(), "2 2 3");

    // -1 takes the choice back. The default texts return and the tables of version 2 are gone.
    module.LoadVersionedData(-1);
    Await([&] { return module.IsInited(); });
    EXPECT_EQ(Shown(), "101001");
}

TEST_F(Versions, AVersionThatIsReplacedWhileItLoadsLeavesNothing) {
    // Each round replaces the version one frame later than the round before, so that the change
    // meets different stages of loading.
    for (int frames = 0; frames < 12; ++frames) {
        module.LoadVersionedData(101001);
        for (int i = 0; i < frames; ++i) {
            // Called for its effect: IsInited() is also what moves loading on from one kind of
            // data to the next.
            module.IsInited();
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        module.LoadVersionedData(2);
        Await([&] { return module.IsInited(); });
        EXPECT_EQ(Shown(), "2 2 3");
    }
}

TEST_F(Versions, DataLoadOneKindAfterTheOther) {
    std::string notes;
    std::array<bool, VersionedDataModule::KINDS> isReady{};
    for (int kind = 0; kind < VersionedDataModule::KINDS; ++kind)
        module.SetAgent(VersionedDataModule::Kind(kind),
                        std::make_unique<NotedAgent>(std::to_string(kind), notes, isReady[kind]));
    module.LoadVersionedData(2);
    // Choosing a version first releases all kinds in order and doesn't start one yet.
    EXPECT_EQ(std::exchange(notes, ""), "-0-1-2-3");
    EXPECT_EQ(module.GetProgress(), 0);
    for (int kind = 0; kind < VersionedDataModule::KINDS; ++kind) {
        // The first call starts the next kind. The second must not start it again, so the notes
        // hold a single "+".
        EXPECT_FALSE(module.IsInited());
        EXPECT_FALSE(module.IsInited());
        EXPECT_EQ(std::exchange(notes, ""), "+" + std::to_string(kind));
        // A kind counts as soon as it has been started: with kind 0 running but not ready,
        // progress is already 0.25.
        EXPECT_EQ(module.GetProgress(), 0.25f * float(kind + 1));
        isReady[kind] = true;
    }
    EXPECT_TRUE(module.IsInited());
    EXPECT_EQ(module.GetProgress(), 1);
    // The version is loaded already, so nothing is released or started.
    module.LoadVersionedData(2);
    EXPECT_EQ(notes, "");
    // The agents refer to locals of this test and must not stay in the module.
    for (int kind = 0; kind < VersionedDataModule::KINDS; ++kind)
        module.SetAgent(VersionedDataModule::Kind(kind), nullptr);
}

TEST_F(Versions, AnAgentThatFailsToEndLeavesTheNextStartWhole) {
    struct Broken final : IVersioned {
        void Init() override {}
        bool IsInited() override { return true; }
        // The exception must not keep the module from releasing the other kinds, nor from starting
        // again, which is why the test starts twice.
        void Release() override { throw std::runtime_error("script"); }
    };
    module.SetAgent(VersionedDataModule::Scripts, std::make_unique<Broken>());
    for (int start = 0; start < 2; ++start) {
        module.Init();
        module.LoadVersionedData(2);
        Await([&] { return module.IsInited(); });
        EXPECT_EQ(Shown(), "2 2 3");
        module.Fini();
        EXPECT_EQ(Shown(), "version");
    }
    module.SetAgent(VersionedDataModule::Scripts, nullptr);
}

TEST_F(Versions, EachLanguageHasItsFile) {
    struct Case {
        int language;
        std::string path;
    };
    // The languages -1, 6 and 40 share the file without a number, while 10 has its own.
    for (auto& [language, path] : {Case{-1, "Localize"}, {6, "Localize"}, {40, "Localize"}, {10, "Localize_10"}}) {
        LocalizationManager::Instance().SetInitLanguage(language);
        EXPECT_EQ(LocalizationManager::Instance().GetResourcePath(), "VersionedData/101001/Localize/" + path);
    }
    module.Init();
    Await([&] { return module.IsInited(); });
    EXPECT_EQ(Shown(), "English 101001");

    // There is no file for language 7. The failure is logged, then the texts of Localize.txt are
    // taken, hence "101001" without "English".
    LocalizationManager::Instance().SetInitLanguage(7);
    module.Init();
    Await([&] {
        return log.Has(LogLevel::Error, "Failed to Find Resource: VersionedData/101001/Localize/Localize_7.txt");
    });
    Await([&] { return module.IsInited(); });
    EXPECT_EQ(Shown(), "101001");
}

// Uses the plain fixture, in which no file is written. The module must still finish, or the game
// would wait forever.
TEST_F(Loaders, WithoutAnyTextsPlayersSeeTheirKeys) {
    VersionedDataModule& module = VersionedDataModule::Instance();
    module.Init();
    Await([&] { return module.IsInited(); });
    EXPECT_EQ(LocalizationManager::Get("version"), "version");
}

TEST_F(Versions, TheSampleDataLoad) {
    // Has to come before the first load, which then reads the sample files instead of those the
    // fixture wrote.
    engine.GetHost().dataFolder = SAMPLE_DATA;
    struct Case {
        int language;
        std::string packageName;
    };
    for (auto& [language, packageName] : {Case{40, "一袋宝石"}, {10, "A pouch of gems"}}) {
        LocalizationManager::Instance().SetInitLanguage(language);
        module.LoadVersionedData(101001);
        Await([&] { return module.IsInited(); });
        auto& tables = ConfigDataManager::Instance();
        // Asserts because the next line dereferences the result.
        ASSERT_TRUE(tables.GetRechargePackageTemplate(1));
        EXPECT_EQ(tables.GetRechargePackageTemplate(1)->Name.Get(), packageName);
        EXPECT_EQ(tables.AudioConstConfigRef->UISoundPlayLimit, 6);
        // Without this the second round would ask for the version already loaded, and the texts
        // would stay in the first language.
        module.Fini();
    }
    LocalizationManager::Instance().SetInitLanguage(-1);
    EXPECT_FALSE(log.Has(LogLevel::Error, ""));
}

}  // namespace
