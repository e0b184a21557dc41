// The texts that players see, by key. Tables hold the keys; each language has a file of texts.
#pragma once

#include "base/nullable.h"
#include "engine/engine.h"

class LocalizationManager {
public:
    static LocalizationManager& Instance() { return engine::Current().Service<LocalizationManager>(); }

    // The text in the current language, or the key itself if there is none. A null key gives null.
    static base::Text Get(const base::Text& key);

    // Replaces all texts by those of a file: lines "key:NAME", each followed by the lines of its text. Empty lines are
    // ignored; within a text, \n stands for a line feed.
    void Parse(std::string_view file);
    bool IsInited() const { return isInitialized_; }
    void UnLoad();

    // The language whose file is loaded next; -1 for the default file, which has no number in its name.
    void SetInitLanguage(int language) { initLanguage_ = language; }
    std::string GetResourcePath() const;  // of that file, in the current data version
    std::string GetDefaultPath() const;

    using IsObject = void;

private:
    void Add(std::string_view key, std::string text);

    std::map<std::string, std::string, std::less<>> texts_;
    bool isInitialized_ = false;
    int initLanguage_ = -1;
};
