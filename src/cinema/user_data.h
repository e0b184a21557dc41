// What a game keeps in its cinemas' files beside what the player needs.
#pragma once

#include "base/json.h"
#include "engine/engine.h"

namespace Cinema {

class IUserData {
public:
    virtual ~IUserData() = default;
    virtual std::string Serilize() const = 0;
    virtual void Deserilize(const std::string& json) = 0;
};

// A described class as JSON. A text that holds none leaves a new one.
template <class T>
class UserData final : public IUserData {
public:
    T& Get() { return data_; }
    std::string Serilize() const override { return base::ToJson(data_).dump(); }
    void Deserilize(const std::string& json) override {
        data_ = {};
        const base::Json written = base::ParseJson(json.empty() ? "null" : json, "user data");
        if (!written.is_null()) base::FromJson(written, data_);
    }

private:
    T data_;
};

// Every cinema that is asked for its data has the creator make it once.
struct GlobalObject {
    std::function<std::shared_ptr<IUserData>()> UserDataCreator;
    static GlobalObject& Instance() { return engine::Current().Service<GlobalObject>(); }
};

}  // namespace Cinema
