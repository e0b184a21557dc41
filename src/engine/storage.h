// Small values that are kept from one run of the client to the next: settings, hints already shown, last choices.
#pragma once

#include "base/common.h"

namespace engine::Storage {

// The getters return `otherwise` when there is no value of their type.
bool Has(std::string_view key);
int GetInt(std::string_view key, int otherwise = 0);
float GetFloat(std::string_view key, float otherwise = 0);
std::string GetText(std::string_view key, std::string_view otherwise = "");

void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);  // fails for NaN and infinity
void SetText(std::string_view key, std::string_view value);
void Delete(std::string_view key);

// Writes the changes to the device. This also happens some seconds after a change, when the client is paused and when
// it ends. If writing fails, the reason is logged, the result is false, and the client tries again every minute.
bool Flush();

}  // namespace engine::Storage
