// A text of a configuration record that players see.
#pragma once

#include "base/schema.h"

// Holds the text's key, and reads as the text in the current language.
struct LocalizedText {
    base::Text Key = nullptr;

    LocalizedText& operator=(std::string_view key) {
        Key = key;
        return *this;
    }
    base::Text Get() const;  // the key itself when there is no text
    operator base::Text() const { return Get(); }
};

template <>
struct base::ValueOf<LocalizedText> : base::CopiedValue<base::Kind::String, LocalizedText> {};
