/*
 * Checks the filter that finds and masks unwanted words in what players type. Each test may write
 * a word list, starts the filter and waits until it is ready, then passes texts through it. The
 * filter is a singleton, so the fixture shuts it down.
 */
#include "ui/text/words_filter.h"

#include "resources/back_ends.h"
#include "tests/engine/assets/asset_folder.h"

namespace XUI {
namespace {

using Filter = XUIWordsFilterManager;

class WordsFilterTest : public engine::AssetTest {
protected:
    WordsFilterTest() { Framework::ResourceManager::Make<Framework::BuildInResourceManager>(); }
    ~WordsFilterTest() override { Filter::Instance().Fini(); }
    void Start() {
        Filter::Instance().Init();
        Await([] {
            Framework::ResourceManager::Instance().Update();
            return Filter::Instance().IsInited();
        });
    }
};

TEST_F(WordsFilterTest, FindsAndMasksWords) {
    // The list is untidy on purpose: a byte order mark, both kinds of line ends, blank lines and
    // wide spaces around words must not become part of a word.
    Write("filterword/filterwords.txt", "\uFEFFrotten egg\r\n\r\n   \r\n\u3000Egg\u00A0 \nПлохо\n***\n王八\nab\nBc\n");
    Start();
    struct Case {
        const char *text, *word, *masked;
    };
    // Case is ignored, and one star replaces each character, not each byte. In "abc" masking "ab"
    // leaves "**c", where "Bc" no longer matches.
    for (auto [text, word, masked] : {Case{"", "", ""},
                                      {"a fine day", "", "a fine day"},
                                      {"EGGS, a rotten egg", "rotten egg", "***S, a **********"},
                                      {"no rotten  eggs", "Egg", "no rotten  ***s"},
                                      {"так ПЛОХО!", "Плохо", "так *****!"},
                                      {"你王八啊", "王八", "你**啊"},
                                      {"abc", "ab", "**c"},
                                      {"a***", "***", "a***"},
                                      {"aBabab", "ab", "******"}}) {
        EXPECT_EQ(Filter::HasKeyWord(text), *word != 0) << text;
        EXPECT_EQ(Filter::GetKeyWord(text), word) << text;
        EXPECT_EQ(Filter::ChangeKeyWord(text), masked) << text;
    }
    EXPECT_EQ(Filter::Instance().ReplaceKeyWord("my Egg", '#'), "my ###");
}

TEST_F(WordsFilterTest, WithoutAFileAllTextsPass) {
    // Start returns here as well: a missing list makes the filter ready with no words.
    Start();
    EXPECT_TRUE(log.Has(base::LogLevel::Warning, "Failed to Find Resource at: filterword/filterwords"));
    EXPECT_FALSE(Filter::HasKeyWord("egg"));
}

}  // namespace
}  // namespace XUI
