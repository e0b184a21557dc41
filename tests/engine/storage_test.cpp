/*
 * Runs the engine on the real file system and checks what is left for the next run: stored values,
 * the id of the device and plain files. Start() ends one run and begins another in the same
 * folder, so whatever is read after it has been through the disk. Some tests put damaged files or
 * folders in the way between two runs, to see that a client still starts and says what went wrong.
 */
#include "engine/storage.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <future>

#include "base/log.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/test_host.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

// Runs the client several times on one device.
class StorageTest : public testing::Test {
protected:
    StorageTest() { Start(); }
    ~StorageTest() override { engine.reset(); }

    void Start() {
        // The old engine has to go first, as it writes its unsaved values when it ends. Assigning
        // alone would create the new one before that.
        engine.reset();
        engine = std::make_unique<Engine>(MakeSystemHost(folder, folder));
    }

    TestHost owner;  // owns the folder
    const std::string folder = owner.WritableFolder();
    const std::string file = folder + "/storage.json";
    std::unique_ptr<Engine> engine;
};

TEST_F(StorageTest, ValuesOutlastTheRunWithTheirKinds) {
    Storage::SetInt("level", -3);
    Storage::SetFloat("volume", 0.1f);
    Storage::SetFloat("whole", 2);
    Storage::SetText("name", "Zoë \"\n\xff");
    Storage::SetText("gone", "x");
    // "gone" reaches the file in this run, so its deletion in the next has to be written as well.
    Start();
    Storage::Delete("gone");
    Start();
    EXPECT_EQ(Storage::GetInt("level"), -3);
    EXPECT_EQ(Storage::GetFloat("volume"), 0.1f);
    EXPECT_EQ(Storage::GetFloat("whole"), 2);
    EXPECT_EQ(Storage::GetText("name"), "Zoë \"\n\uFFFD") << "what is no text is replaced, not lost";
    EXPECT_FALSE(Storage::Has("gone"));

    EXPECT_EQ(Storage::GetInt("gone", 5), 5);
    // A float without a fraction stays a float on disk, so asking for an int gives the default.
    EXPECT_EQ(Storage::GetInt("whole", 5), 5) << "of another kind";
    EXPECT_THROW(Storage::SetFloat("volume", NAN), std::invalid_argument);
}

TEST_F(StorageTest, WritesWhenPausedAndOnRequest) {
    Storage::SetInt("a", 1);
    // Setting a value doesn't write it at once.
    EXPECT_FALSE(fs::exists(file));
    engine->SetPaused(true);
    EXPECT_NE(Files::Read(file).find("\"a\": 1"), std::string::npos);
    Storage::SetInt("a", 2);
    EXPECT_TRUE(Storage::Flush());
    EXPECT_NE(Files::Read(file).find("\"a\": 2"), std::string::npos);
}

TEST_F(StorageTest, AClientThatDiesLosesSomeSecondsAtMost) {
    for (int second = 0; second < 10; ++second) {
        Storage::SetInt("second", second);
        engine->Step(1);
        // Reads the file itself, as this is all that a killed client would leave. Without a file
        // it counts as -1, so the first write must have come by second 4: 3 - (-1) is still
        // allowed.
        const int kept = fs::exists(file) ? base::ParseJson(Files::Read(file), file).at("second").get<int>() : -1;
        EXPECT_LE(second - kept, 4);
    }
    // Gives the last change time to be written before the time of the file is taken.
    engine->Step(5);
    const auto written = fs::last_write_time(file);
    engine->Step(5);
    EXPECT_EQ(fs::last_write_time(file), written) << "nothing has changed";
}

TEST_F(StorageTest, DamagedFilesAreSetAside) {
    const std::string deep(1'000'000, '[');
    // Among them are text that is no JSON, JSON that is no object, a value of no known kind and a
    // number beyond 32 bits. The million brackets would exhaust the stack of a parser that calls
    // itself for each level.
    for (const std::string& damaged :
         {std::string(), std::string("{\"a\": 1"), std::string("[1]"), std::string(R"({"a": 1, "b": null})"),
          std::string(R"({"a": 1e3, "b": 3000000000})"), deep, deep + std::string(1'000'000, ']')}) {
        // The running engine has nothing unsaved at this point, so its end in Start() doesn't
        // write over the damaged file.
        Files::Write(file, damaged);
        base::LogCapture log;
        Start();
        // Nothing is taken from a damaged file, not even an entry that could be read.
        EXPECT_FALSE(Storage::Has("a")) << damaged;
        EXPECT_EQ(log.Count("storage.json.damaged"), 1) << damaged;
        EXPECT_EQ(Files::Read(file + ".damaged"), damaged);
        Storage::SetInt("c", 1);
        Start();
        EXPECT_TRUE(Storage::Has("c"));
    }
}

TEST_F(StorageTest, FailureToWriteIsToldAndTriedAgain) {
    Storage::SetInt("a", 1);
    // A folder that isn't empty can't be replaced by a file, so writing fails until it is removed.
    fs::create_directories(file + "/in the way");
    base::LogCapture log;
    EXPECT_FALSE(Storage::Flush());
    EXPECT_TRUE(log.Has(base::LogLevel::Error, file));
    fs::remove_all(file);
    // There is no new change and no Flush(), so the engine has to repeat the failed write on its
    // own within these 65 seconds.
    for (int second = 0; second < 65; ++second) engine->Step(1);
    EXPECT_TRUE(fs::is_regular_file(file)) << "by itself";
}

TEST_F(StorageTest, ClientsThatWriteOneFileAtOnceDontMixTheirs) {
    auto write = [&](char letter) {
        for (int i = 0; i < 20; ++i) Files::Write(folder + "/shared", std::string(100'000, letter));
    };
    auto other = std::async(std::launch::async, write, 'b');
    write('a');
    other.get();
    const std::string kept = Files::Read(folder + "/shared");
    // Whichever write came last, all the letters must be the same and none may be missing.
    EXPECT_EQ(kept, std::string(100'000, kept[0]));
    // No temporary files may be left beside it.
    EXPECT_EQ(Files::List(folder, ""), std::vector<std::string>{"shared"});
}

TEST_F(StorageTest, TheDeviceKeepsItsId) {
    const std::string id = Device::Get().UniqueId();
    EXPECT_EQ(id.size(), 32u);
    Start();
    EXPECT_EQ(Device::Get().UniqueId(), id);
    // An empty file holds no id, so a new one is made.
    Files::Write(folder + "/device-id", "");
    Start();
    const std::string other = Device::Get().UniqueId();
    EXPECT_EQ(other.size(), 32u);
    EXPECT_NE(other, id);

    // An id that couldn't be stored is stored as soon as that is possible.
    const std::filesystem::path file = folder + "/device-id";
    std::filesystem::remove(file);
    // A folder in place of the file keeps the id from being stored. It must still stay the same
    // for the rest of the run and, once the folder is gone, for the next run.
    std::filesystem::create_directory(file);
    Start();
    const std::string late = Device::Get().UniqueId();
    std::filesystem::remove(file);
    EXPECT_EQ(Device::Get().UniqueId(), late);
    Start();
    EXPECT_EQ(Device::Get().UniqueId(), late);
    EXPECT_GT(Device::Get().memorySize, 0);
    EXPECT_FALSE(Device::Get().operatingSystem.empty());
}

TEST_F(StorageTest, FilesAreListedByTheirEnding) {
    for (const char* path : {"b.bin", "a.bin", "a.txt", "deeper/c.bin"}) Files::Write(folder + "/list/" + path, "x");
    using Paths = std::vector<std::string>;
    // The list is sorted, although b was written first. Paths are relative to the folder, and
    // deeper folders are searched only on request.
    EXPECT_EQ(Files::List(folder + "/list", ".bin"), (Paths{"a.bin", "b.bin"}));
    EXPECT_EQ(Files::List(folder + "/list", ".bin", true), (Paths{"a.bin", "b.bin", "deeper/c.bin"}));
    // A folder that doesn't exist gives an empty list and no error.
    EXPECT_EQ(Files::List(folder + "/nowhere", ".bin"), Paths());
}

}  // namespace
}  // namespace engine
