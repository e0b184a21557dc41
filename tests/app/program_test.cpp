// The program itself: its options, its errors and the pictures that it saves. Colours are compared loosely.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "engine/graphics/image.h"
#include "engine/test_host.h"
#include "game_server.h"

namespace {

constexpr const char* COMMON_KEY = "0123456789012345678";

struct Result {
    int code;
    std::string words;
};

// Runs the client as a process of its own with a new home folder, and returns its exit code and
// all it wrote to either output. The options go through a shell as they are, so a caller has to
// quote special characters.
Result RunClient(const std::string& options) {
    // The client is expected next to the test program. The path is absolute, so it still holds
    // when a test changes the current folder.
    static const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "client";
    engine::TestHost folders;
    const std::string home = folders.WritableFolder(), log = home + "/log";
    const int status = std::system(("COMMON_KEY=" + std::string(COMMON_KEY) + " " + program +
                                    " --data " SAMPLE_DATA " --home " + home + " " + options + " >" + log + " 2>&1")
                                       .c_str());
    std::ifstream words(log);
    return {WEXITSTATUS(status), {std::istreambuf_iterator<char>(words), {}}};
}

// The average colour of a part of the picture, whose sides are given in tenths of the picture's size.
base::Vector3 Average(const engine::Image& image, int left, int low, int right, int high) {
    base::Vector3 sum{0, 0, 0};
    int count = 0;
    // Multiplying first keeps the division exact enough for whole pixels: tenths 3 to 7 of 720
    // rows are rows 216 to 503. The upper end is left out, so neighbouring parts don't share
    // pixels.
    for (int y = image.height * low / 10; y < image.height * high / 10; ++y)
        for (int x = image.width * left / 10; x < image.width * right / 10; ++x, ++count) {
            const auto pixel = image.At(x, y);
            sum += base::Vector3(pixel.r, pixel.g, pixel.b);
        }
    return sum / float(count);
}

TEST(Program, SavesPicturesOfWhatItShows) {
    sample::GameServer server({.commonKey = COMMON_KEY});
    engine::TestHost folders;
    const std::string file = folders.WritableFolder() + "/picture.png";
    struct Case {
        const char* what;
        std::array<int, 4> place;
        base::Vector3 color;
    };
    for (auto& [what, place, color] : {Case{"", {3, 3, 7, 7}, {148, 174, 94}},
                                       {"--scene siege", {4, 7, 5, 9}, {170, 205, 235}},
                                       {"--cinema arrival --after 3", {1, 7, 9, 9}, {130, 170, 225}}}) {
        const Result result =
            RunClient("--server 127.0.0.1:" + std::to_string(server.Port()) + " --screenshot " + file + " " + what);
        // All cases write to the same file. Without this stop, a failed run would be judged by the
        // picture of the case before.
        ASSERT_EQ(result.code, 0) << what << result.words;
        std::ifstream stream(file, std::ios::binary);
        const std::vector<uint8_t> png(std::istreambuf_iterator<char>(stream), {});
        const base::Vector3 seen = Average(engine::DecodeImage(png, what), place[0], place[1], place[2], place[3]);
        // The distance covers all three channels together: 20 off in each gives about 35 and
        // passes, 25 off gives about 43 and fails.
        EXPECT_LT(glm::distance(seen, color), 40) << what << ": " << seen.x << " " << seen.y << " " << seen.z;
    }
}

// A cutscene that isn't in cinemalist.txt plays, too.
TEST(Program, PlaysEveryCinemaThatIsThere) {
    sample::GameServer server({.commonKey = COMMON_KEY});
    engine::TestHost folders;
    // `--cinema` stands last, so that each run only appends its name.
    const std::string options = "--server 127.0.0.1:" + std::to_string(server.Port()) + " --after 0.2 --screenshot " +
                                folders.WritableFolder() + "/picture.png --cinema ";
    EXPECT_EQ(RunClient(options + "battle/focus").code, 0);
    // A missing cutscene has to end the program with an error that names where it was looked for.
    const Result result = RunClient(options + "nowhere");
    EXPECT_EQ(result.code, 1);
    EXPECT_NE(result.words.find("Cinema/nowhere"), std::string::npos) << result.words;
}

TEST(Program, SaysWhatThereIsInstead) {
    for (auto& [options, answer] :
         {std::pair{"--scene nowhere", "There is no scene \"nowhere\"; there are animations, "},
          {"--bogus", "--bogus is no option; --help lists them"},
          {"--size big", "--size can't be big"},
          {"--help", "--screenshot FILE"}}) {
        const Result result = RunClient(std::string(options) + " --headless");
        // Asking for help is no error, so it alone ends with 0. The std::string makes this a
        // comparison of texts; two plain pointers would be compared by address.
        EXPECT_EQ(result.code, options == std::string("--help") ? 0 : 1);
        EXPECT_NE(result.words.find(answer), std::string::npos) << result.words;
    }
}

TEST(Program, NamesTheSettingThatIsNoText) {
    engine::TestHost folders;
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(folders.WritableFolder());  // where the client looks for its settings
    // The unnamed stream is closed at the end of this statement, so the file is complete before
    // the client reads it.
    std::ofstream("settings.json") << R"({"appleAppId": 5})";
    const Result result = RunClient("--headless");
    // The folder belongs to the whole test process. It is set back before the checks, so later
    // tests start from the usual place.
    std::filesystem::current_path(before);
    EXPECT_EQ(result.code, 1);
    EXPECT_NE(result.words.find("appleAppId in settings.json"), std::string::npos) << result.words;
}

// The data folder is empty.
TEST(Program, EndsWithAnErrorWhenItCannotStart) {
    engine::TestHost folders;
    // RunClient has already passed a `--data` with the sample. This one follows it, and the test
    // relies on the later one counting.
    const Result result = RunClient("--headless --data " + folders.WritableFolder());
    EXPECT_EQ(result.code, 1);
    EXPECT_FALSE(result.words.empty());
}

}  // namespace
