/*
 * Checks the small data around a player: stored values, JSON objects and dictionaries, and the
 * choice of the game's language. Stored values end up in engine::Storage under keys made of
 * version, store and name, so the fixture gives those tests an engine, which the plain JSON tests
 * do without. The language test joins several of these parts, as it reads a distribution's setting
 * through a JsonWrapper.
 */
#include <gtest/gtest.h>

#include "base/log.h"
#include "config/game_language.h"
#include "config/json_dictionary_data.h"
#include "config/local_storage.h"
#include "engine/device.h"
#include "engine/storage.h"
#include "engine/test_host.h"

namespace {

class LocalData : public testing::Test {
protected:
    engine::TestEngine engine;
};

TEST_F(LocalData, StoresAreKeptApart) {
    auto& global = LocalStorageAgent::Global();
    auto& player = LocalStorageAgent::Player();
    global.SetInt("a", 1);
    player.SetFloat("a", 0.5f);
    // Changes what the same player object refers to: its keys now contain "3#5000000000" instead
    // of "NoPlayer". The second number is larger than 32 bits can hold.
    LocalStorageAgent::SetPlayer(3, 5'000'000'000);
    EXPECT_FALSE(player.HasKey("a"));
    player.SetString("a", "text");
    EXPECT_EQ(engine::Storage::GetInt("__0.1.0__Global__a"), 1);
    EXPECT_EQ(engine::Storage::GetFloat("__0.1.0__NoPlayer__a"), 0.5f);
    EXPECT_EQ(engine::Storage::GetText("__0.1.0__3#5000000000__a"), "text");

    // The version is part of each key. A new one hides the old values without deleting them, so 7,
    // the default, is returned until the version is set back.
    LocalStorageAgent::version() = "0.2.0";
    EXPECT_EQ(global.GetInt("a", 7), 7);
    LocalStorageAgent::version() = "0.1.0";
    EXPECT_EQ(global.GetInt("a", 7), 1);
    global.DeleteKey("a");
    // Deleting a key that is already gone must do no harm.
    global.DeleteKey("a");
    EXPECT_FALSE(global.HasKey("a"));
}

TEST_F(LocalData, KeyValueListsAreReadFromJson) {
    KeyValuesSSDataList lists;
    base::FromJson(base::ParseJson(R"({"list": [{"Key": "a", "Values": ["b", "c"]}, {"Key": "d"}]})", "test"), lists);
    ASSERT_EQ(lists.list.size(), 2u);
    EXPECT_EQ(lists.list[0].Key, "a");
    EXPECT_EQ(lists.list[0].Values, (std::vector<std::string>{"b", "c"}));
    // A member missing from the JSON leaves its field empty and isn't an error.
    EXPECT_TRUE(lists.list[1].Values.empty());
}

TEST(JsonWrapper, HoldsTheMembersOfAnObject) {
    JsonWrapper json;
    json.Add("b", 1, true);
    json.Add("a", "text", false);
    // The last argument tells whether a key that exists is replaced. With false "text" stays; with
    // true, below, null takes the place of 1 and the order of the members is kept.
    json.Add("a", "another", false);
    EXPECT_EQ(json.ToJson(), R"({"b":1,"a":"text"})");
    json.Add("b", nullptr, true);
    EXPECT_EQ(json.ToJson(), R"({"b":null,"a":"text"})");
    // A member that is null is found as null, whereas a missing one gives "" or the default passed
    // in.
    EXPECT_EQ(json.Get("b"), nullptr);
    EXPECT_EQ(json.Get("c"), "");
    EXPECT_EQ(json.Get("c", 5), 5);
    EXPECT_EQ(JsonWrapper(json.ToJson()).Get("a"), "text");
}

TEST(JsonWrapper, FailsWithoutAnObject) {
    // Null, empty, broken and non-object texts can all be wrapped; the failure comes with the
    // first use.
    for (const base::Text& text : {base::Text(nullptr), base::Text(""), base::Text("{"), base::Text("[1]")}) {
        JsonWrapper json(text);
        EXPECT_THROW(json.Get("a"), std::runtime_error);
        EXPECT_THROW(json.Add("a", 1, true), std::runtime_error);
        EXPECT_THROW(json.ToJson(), std::runtime_error);
    }
}

TEST(JsonDictionaryData, WarnsOfTextsThatArentThere) {
    base::LogCapture log;
    JsonDictionaryData texts;
    texts.SetKeyValue("a", "first");
    // The last text set for a key counts.
    texts.SetKeyValue("a", "second");
    EXPECT_EQ(texts.GetByKey("a"), "second");
    EXPECT_TRUE(texts.GetByKey("b").IsNull());
    texts.Clear();
    EXPECT_TRUE(texts.GetByKey("a").IsNull());
    EXPECT_TRUE(log.Has(base::LogLevel::Warning, "未找到键值:a"));
}

TEST_F(LocalData, TheLanguageIsThePlayersThenTheDistributionsThenTheDevices) {
    using engine::Language;
    struct Case {
        Language device;
        const char* distribution;
        int chosen, expected;
    };
    for (auto [device, distribution, chosen, expected] : {
             // A device set to Chinese or Simplified Chinese gives 40, one set to Traditional
             // Chinese 10. The distribution's LanguageId counts only as a text that holds a
             // number: "40" does, while 10 and "ten" leave the choice to the device. In the last
             // row the player's 10 goes before both.
             Case{Language::Chinese, nullptr, -1, 40},
             {Language::ChineseSimplified, nullptr, -1, 40},
             {Language::ChineseTraditional, nullptr, -1, 10},
             {Language::Other, R"({"LanguageId": "40"})", -1, 40},
             {Language::Chinese, R"({"LanguageId": 10})", -1, 40},
             {Language::Chinese, R"({"LanguageId": "ten"})", -1, 40},
             {Language::Chinese, R"({})", -1, 40},
             {Language::Chinese, R"({"LanguageId": "40"})", 10, 10},
         }) {
        engine::Device::Get().language = device;
        std::optional<JsonWrapper> config;
        if (distribution) config.emplace(distribution);
        // Hands out a pointer into config, which lives for one round only, so the function is
        // replaced in every round and removed after the loop.
        GameLanguageAgent::DistributionConfig = [&] { return config ? &*config : nullptr; };
        GameLanguageAgent::SetGameLanguageId(chosen);
        EXPECT_EQ(GameLanguageAgent::GetGameLanguageId(), expected);
    }
    GameLanguageAgent::DistributionConfig = nullptr;
}

}  // namespace
