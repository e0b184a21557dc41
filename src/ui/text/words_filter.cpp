#include "ui/text/words_filter.h"

#include <clocale>
#include <cwctype>

#include "base/describe.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/assets/text_asset.h"

namespace XUI {

using namespace base;
using Framework::ResourceManager;

DESCRIBE(XUIWordsFilterManager, "XUI.XUIWordsFilterManager") {
    using Self = XUIWordsFilterManager;
    type.staticProperty("Instance", &Self::Instance);
    type.function("HasKeyWord", &Self::HasKeyWord).function("GetKeyWord", &Self::GetKeyWord);
    type.function("ChangeKeyWord", &Self::ChangeKeyWord);
}

namespace {

constexpr char16_t MASK = u'*';

// Of all alphabets, letter by letter.
std::u16string Upper(std::u16string text) {
    static const locale_t ALL_LETTERS = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (!ALL_LETTERS) throw std::runtime_error("The system lacks the locale C.UTF-8");
    for (char16_t& letter : text) letter = char16_t(towupper_l(letter, ALL_LETTERS));
    return text;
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
    const Framework::ResourceRef held = std::exchange(loading_, nullptr);
    auto* file = resource ? dynamic_cast<engine::TextAsset*>(resource->Asset()) : nullptr;
    if (!file) log::Warning(std::string("Failed to Find Resource at: ") + FILTER_WORDS_PATH);
    if (file) {
        filterWords_.clear();
        for (const std::string& line : Split(Replace(file->Text(), "\r", "\n"), '\n')) {
            const std::u16string word = ToUtf16(Trim(line));
            if (!word.empty()) filterWords_.push_back({word, Upper(word)});
        }
    }
    ResourceManager::Instance().Unload(held);
}

const XUIWordsFilterManager::Word* XUIWordsFilterManager::Find(const std::string& text) const {
    const std::u16string upper = Upper(ToUtf16(text));
    for (const Word& word : filterWords_)
        if (upper.find(word.upper) != upper.npos) return &word;
    return nullptr;
}

std::string XUIWordsFilterManager::GetKeyWord(const std::string& text) {
    const Word* found = Instance().Find(text);
    return found ? ToUtf8(found->letters) : "";
}

std::string XUIWordsFilterManager::ChangeKeyWord(const std::string& text) {
    std::u16string letters = ToUtf16(text), upper = Upper(letters);
    auto maskAll = [&](const std::u16string& in, const std::u16string& word) {
        for (size_t at = in.find(word); at != in.npos; at = in.find(word)) {
            letters.replace(at, word.size(), word.size(), MASK);
            upper.replace(at, word.size(), word.size(), MASK);
        }
    };
    for (const Word& word : Instance().filterWords_) {
        if (word.letters.find_first_not_of(MASK) == word.letters.npos) continue;
        maskAll(letters, word.letters);  // those in the same case go first where two overlap
        maskAll(upper, word.upper);
    }
    return ToUtf8(letters);
}

}  // namespace XUI
