// One JSON object, built member by member or read from a text. Members keep their order.
#pragma once

#include "base/json.h"
#include "base/nullable.h"

class JsonWrapper {
public:
    JsonWrapper() : dict_(base::Json::object()) {}
    // If the text isn't a JSON object, all functions of the wrapper throw.
    explicit JsonWrapper(const base::Text& json);

    // Without `replace`, a member that is there already keeps its value.
    void Add(const std::string& key, base::Json value, bool replace);
    const base::Json* TryGet(const std::string& key) const;  // nullptr when there is no such member
    base::Json Get(const std::string& key, base::Json defaultValue = "") const;
    std::string ToJson() const;

    using IsObject = void;

private:
    const base::Json& Members() const;
    base::Json dict_;
};
