/*
 * Checks how a localization file is split into keys with their texts, and what is answered for a
 * key that has none. Parse fills the one LocalizationManager, the static Get reads from it, and
 * UnLoad empties it again.
 */
#include "config/localization.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/test_host.h"

namespace {

class Localization : public testing::Test {
protected:
    engine::TestEngine engine;
    LocalizationManager& texts = LocalizationManager::Instance();
};

TEST_F(Localization, ReadsEntriesOfAFile) {
    // A line that begins with "key:", in capitals or not, opens an entry that runs to the next
    // such line. Empty lines are dropped, and a backslash followed by n becomes a line break. Keys
    // keep their spaces and their case, so "a" and "A" differ.
    texts.Parse(
        "free text before the first key\r\n"
        "key:a\r\nHello\r\n\r\nworld\r\n"
        "KEY:b\nx\\ny\n"
        "key:empty\n"
        "key: spaced \nkept\n"
        "key:A\nanother case, another key\n"
        "key:\nof the empty key");
    struct Case {
        std::string key, text;
    };
    for (const auto& [key, text] : {Case{"a", "Hello\nworld"},
                                    {"b", "x\ny"},
                                    {"empty", "empty"},
                                    {" spaced ", "kept"},
                                    {"A", "another case, another key"},
                                    {"", "of the empty key"},
                                    {"unknown", "unknown"}})
        EXPECT_EQ(LocalizationManager::Get(key), text);
    // A null key gives null and not the text of the empty key.
    EXPECT_TRUE(LocalizationManager::Get(nullptr).IsNull());
}

TEST_F(Localization, AnswersKeysUntilAFileIsReadAndAfterItIsUnloaded) {
    EXPECT_FALSE(texts.IsInited());
    EXPECT_EQ(LocalizationManager::Get("a"), "a");
    texts.Parse("key:a\nHello");
    EXPECT_TRUE(texts.IsInited());
    EXPECT_EQ(LocalizationManager::Get("a"), "Hello");
    texts.UnLoad();
    EXPECT_FALSE(texts.IsInited());
    EXPECT_EQ(LocalizationManager::Get("a"), "a");
}

TEST_F(Localization, KeepsTheFirstTextOfARepeatedKeyAndReportsTheOthers) {
    base::LogCapture log;
    // Only the repeated entry is dropped, and reading goes on with the next key.
    texts.Parse("key:a\nfirst\nkey:a\nsecond\nkey:b\nnext");
    EXPECT_EQ(LocalizationManager::Get("a"), "first");
    EXPECT_EQ(LocalizationManager::Get("b"), "next");
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "error key a when load localization"));
}

}  // namespace
