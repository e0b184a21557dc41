// Words that players may not write. Scripts look for them in what a player enters, or mask them.
#pragma once

#include "engine/engine.h"
#include "framework/module.h"
#include "resources/resource_manager.h"

namespace XUI {

class XUIWordsFilterManager final : public Framework::IModule {
public:
    using IsObject = void;
    // A text asset with one word or phrase in each line.
    static constexpr const char* FILTER_WORDS_PATH = "filterword/filterwords";
    static XUIWordsFilterManager& Instance() { return engine::Current().Service<XUIWordsFilterManager>(); }

    void Init() override;
    bool IsInited() override { return isInit_; }  // also if the file is missing
    void Fini() override;
    void SetWords(std::string_view lines);  // the contents of the file

    // The search ignores case, and also finds forbidden words inside other words.
    static bool HasKeyWord(const std::string& text) { return Instance().Find(text) != nullptr; }
    // Returns the first word of the file that occurs in `text`, or an empty text.
    static std::string GetKeyWord(const std::string& text);
    // These replace each letter of forbidden words, by "*" or by `replaceChar`.
    static std::string ChangeKeyWord(const std::string& text) { return Instance().ReplaceKeyWord(text, '*'); }
    std::string ReplaceKeyWord(const std::string& text, int replaceChar) const;

private:
    struct Word {
        std::u16string letters, upper;
    };
    const Word* Find(const std::string& text) const;
    void OnLoaded(const Framework::ResourceRef& resource);

    bool isInit_ = false;
    Framework::ResourceRef loading_;
    std::vector<Word> filterWords_;
};

}  // namespace XUI
