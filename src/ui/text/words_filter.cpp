/*
 * Loads a list of words, finds them in texts and masks them. Init starts the load, OnLoaded passes
 * the file's text to SetWords, and searches then go through the list in the order of the file. The
 * words are kept both as written and in upper case; comparing upper case with upper case makes the
 * search ignore case. While the list is empty, nothing is found or masked.
 */
#include "ui/text/words_filter.h"

#include "base/describe.h"
#include "base/log.h"
#include "base/text.h"
#include "base/unicode.h"
#include "engine/assets/text_asset.h"

namespace XUI {

using namespace base;
using Framework::ResourceManager;

DESCRIBE(XUIWordsFilterManager, "XUI.XUIWordsFilterManager") {
    MEMBERS(HasKeyWord, GetKeyWord, ChangeKeyWord, ReplaceKeyWord);
    PROPERTIES(Instance);
}

namespace {

// Trims all of Unicode's white space, because the words come from many languages.
std::u16string_view Trimmed(std::u16string_view text) {
    constexpr std::u16string_view WHITE =
        u"\t\n\v\f\r \x85\u00A0\u1680\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200A"
        u"\u2028\u2029\u202F\u205F\u3000";
    const size_t begin = text.find_first_not_of(WHITE);
    if (begin == text.npos) return {};
    return text.substr(begin, text.find_last_not_of(WHITE) + 1 - begin);
}

}  // namespace

void XUIWordsFilterManager::Init() {
    if (isInit_ || loading_) return;
    loading_ = ResourceManager::Instance().LoadAsync(FILTER_WORDS_PATH, {this, &XUIWordsFilterManager::OnLoaded});
}

void XUIWordsFilterManager::Fini() {
    filterWords_.clear();
    isInit_ = false;
    if (loading_) ResourceManager::Instance().Unload(std::exchange(loading_, nullptr));
}

void XUIWordsFilterManager::OnLoaded(const Framework::ResourceRef& resource) {
    isInit_ = true;
    // Clears loading_ first, so that Fini won't unload the resource a second time. `held` is given
    // back only after SetWords has copied the words.
    const Framework::ResourceRef held = std::exchange(loading_, nullptr);
    auto* file = resource ? dynamic_cast<engine::TextAsset*>(resource->Asset()) : nullptr;
    if (!file) log::Warning(std::string("Failed to Find Resource at: ") + FILTER_WORDS_PATH);
    if (file) SetWords(file->Text());
    ResourceManager::Instance().Unload(held);
}

void XUIWordsFilterManager::SetWords(std::string_view lines) {
    filterWords_.clear();
    for (const std::string& line : Split(Replace(lines, "\r", "\n"), '\n')) {
        const std::u16string word(Trimmed(ToUtf16(line)));
        // An empty word would occur in every text, so blank lines are dropped, including those
        // that "\r\n" leaves.
        if (!word.empty()) filterWords_.push_back({word, ToUpper(word)});
    }
}

const XUIWordsFilterManager::Word* XUIWordsFilterManager::Find(const std::string& text) const {
    const std::u16string upper = ToUpper(ToUtf16(text));
    for (const Word& word : filterWords_)
        if (upper.find(word.upper) != upper.npos) return &word;
    return nullptr;
}

std::string XUIWordsFilterManager::GetKeyWord(const std::string& text) {
    const Word* found = Instance().Find(text);
    return found ? ToUtf8(found->letters) : "";
}

std::string XUIWordsFilterManager::ReplaceKeyWord(const std::string& text, int replaceChar) const {
    const auto mask = char16_t(replaceChar);
    // The two must stay equally long, because a position found in one is masked in both.
    std::u16string letters = ToUtf16(text), upper = ToUpper(letters);
    // `in` is `letters` or `upper` itself, so each replacement changes the text being searched.
    // With '*' and the word "ab*", the text "abab*" becomes "ab***"; the search then resumes two
    // letters earlier and gives "*****".
    auto maskAll = [&](const std::u16string& in, const std::u16string& word) {
        for (size_t at = in.find(word); at != in.npos;) {
            letters.replace(at, word.size(), word.size(), mask);
            upper.replace(at, word.size(), word.size(), mask);
            // Steps back: if the word contains the mask character, it may now match a few letters earlier.
            at = in.find(word, at - std::min(at, word.size() - 1));
        }
    };
    for (const Word& word : filterWords_) {
        // A word of mask characters only, such as "**" with the mask '*', would match its own
        // replacement forever.
        if (word.upper.find_first_not_of(ToUpper({mask})) == word.upper.npos) continue;
        maskAll(letters, word.letters);  // exact matches come first, because others may overlap them
        maskAll(upper, word.upper);
    }
    return ToUtf8(letters);
}

}  // namespace XUI
