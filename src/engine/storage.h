// Small values that outlast the client's run: settings, hints already shown, last choices.
#pragma once

#include "base/common.h"

namespace engine::Storage {

// A value of another kind counts as none.
bool Has(std::string_view key);
int GetInt(std::string_view key, int otherwise = 0);
float GetFloat(std::string_view key, float otherwise = 0);
std::string GetText(std::string_view key, std::string_view otherwise = "");

void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);  // fails for what is no finite number
void SetText(std::string_view key, std::string_view value);
void Delete(std::string_view key);

// Writes what has changed; this also happens some seconds after a change, when the client is paused and when it ends.
// When it can't be written, the log says why, the result is false, and it is tried again every minute.
bool Flush();

}  // namespace engine::Storage
