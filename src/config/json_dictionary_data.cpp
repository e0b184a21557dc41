#include "config/json_dictionary_data.h"

#include "base/describe.h"
#include "base/log.h"

base::Text JsonDictionaryData::GetByKey(const std::string& key) const {
    auto found = texts_.find(key);
    if (found != texts_.end()) return found->second;
    base::log::Warning("未找到键值:" + key);
    return nullptr;
}

DESCRIBE(JsonDictionaryData, "JsonDictionaryData") {
    type.constructor<>();
    MEMBERS(SetKeyValue, GetByKey, Clear);
}
