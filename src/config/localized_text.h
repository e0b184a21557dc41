// A text that is shown to players and comes from a configuration record.
#pragma once

#include "base/schema.h"

// Holds the text's key, and reads as the text in the current language.
struct LocalizedText {
    base::Text Key = nullptr;

    LocalizedText& operator=(std::string_view key) {
        Key = key;
        return *this;
    }
    base::Text Get() const;  // the key itself if there is no text
    operator base::Text() const { return Get(); }
};

template <>
struct base::ValueOf<LocalizedText> {
    static constexpr ValueType TYPE{
        .kind = Kind::String,
        .size = sizeof(LocalizedText),
        .copy = CopiedValue<Kind::String, LocalizedText>::Copy,
        .text = [](const void* text) { return static_cast<const LocalizedText*>(text)->Get(); }};
};
