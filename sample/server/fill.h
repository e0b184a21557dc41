#pragma once

#include <nlohmann/json.hpp>

#include "net/protocol.h"

namespace sample {

// Sets the fields that the JSON object names. Octets are hexadecimal; maps are objects, or lists of [key, value]; a
// record whose class isn't fixed is {"ClassName": {fields}}.
void Fill(base::Record& record, const nlohmann::json& fields);

// Makes a message from {"ClassName": {fields}}. Messages that only scripts understand have no class: they are made from
// {"type number": "body in hexadecimal"}.
base::Shared<Vortel::IO::Protocol> MakeMessage(const nlohmann::json& named);

Vortel::Common::Octets FromHex(const std::string& hex);

}  // namespace sample
