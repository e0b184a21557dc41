// The texts of the update screen, which is shown before the game's data are loaded.
#pragma once

#include "base/nullable.h"

class JsonDictionaryData {
public:
    void SetKeyValue(const std::string& key, base::Text value) { texts_[key] = std::move(value); }
    base::Text GetByKey(const std::string& key) const;  // null, and a warning, if there is no such text
    void Clear() { texts_.clear(); }

    using IsObject = void;

private:
    std::map<std::string, base::Text> texts_;
};
