#include "config/json_wrapper.h"

#include "base/describe.h"

using base::Json;

JsonWrapper::JsonWrapper(const base::Text& json) : dict_(base::ParseJsonOrNull(std::string(json))) {}

const Json& JsonWrapper::Members() const {
    if (!dict_.is_object()) throw std::runtime_error("The text was no JSON object");
    return dict_;
}

void JsonWrapper::Add(const std::string& key, Json value, bool replace) {
    const bool isThere = TryGet(key);
    if (replace || !isThere) dict_[key] = std::move(value);
}

const Json* JsonWrapper::TryGet(const std::string& key) const {
    auto found = Members().find(key);
    return found == dict_.end() ? nullptr : &*found;
}

Json JsonWrapper::Get(const std::string& key, Json defaultValue) const {
    auto* value = TryGet(key);
    return value ? *value : defaultValue;
}

std::string JsonWrapper::ToJson() const {
    return Members().dump(-1, ' ', false, Json::error_handler_t::replace);
}

DESCRIBE(JsonWrapper, "JsonWrapper") {
    type.constructor<>().constructor<base::Text>();
    MEMBERS(Add, ToJson);
    type.method("TryGet", [](const JsonWrapper& wrapper, const std::string& key) {
        auto* value = wrapper.TryGet(key);
        return std::tuple(value != nullptr, value ? *value : Json());
    });
    // Two overloads, because a default argument would also be used when the script passes nil.
    type.method("Get", [](const JsonWrapper& wrapper, const std::string& key) { return wrapper.Get(key); });
    type.method("Get", &JsonWrapper::Get);
}
