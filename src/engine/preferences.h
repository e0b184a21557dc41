// Settings that the device keeps for the client: numbers and texts by name.
#pragma once

#include "base/common.h"

// A value reads as the fallback when the name holds none of its type. Changes are written by Save, when the client is
// paused and when the engine ends.
namespace engine::Preferences {

int GetInt(const std::string& name, int fallback = 0);
float GetFloat(const std::string& name, float fallback = 0);
std::string GetString(const std::string& name, const std::string& fallback = "");
void SetInt(const std::string& name, int value);
void SetFloat(const std::string& name, float value);
void SetString(const std::string& name, const std::string& value);

bool Has(const std::string& name);
void Delete(const std::string& name);
void DeleteAll();
void Save();

}  // namespace engine::Preferences
