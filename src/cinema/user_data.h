// A game's own data in cinema files.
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

// An object of the class T, stored as JSON. T needs a DESCRIBE block (base/describe.h). An empty text or "null" resets
// the object.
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

// The creator is called once for each CinemaUnit, when its user data is first needed.
struct GlobalObject {
    std::function<std::shared_ptr<IUserData>()> UserDataCreator;
    static GlobalObject& Instance() { return engine::Current().Service<GlobalObject>(); }
};

}  // namespace Cinema
