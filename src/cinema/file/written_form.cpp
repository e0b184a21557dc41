#include "cinema/file/written_form.h"

#include <set>

#include "base/format.h"
#include "cinema/object_maker.h"
#include "cinema/type_mngr.h"

namespace Cinema {

using namespace base;

namespace {

// Which kind of track moves the member that it names.
int32_t TypeOfTrack(const Json& track) {
    const std::string component = track.value("component", ""), member = track.value("member", "");
    TypeMngr& types = TypeMngr::Instance();
    if (const Type* type = Type::Find(component)) types.Register(*type);
    const ClassInfo* info = types.FindClassInfo(component);
    if (!info) throw std::runtime_error(Format("There is no component \"{0}\"", component));
    auto type = info->FindParamType(member);
    if (!type) throw std::runtime_error(Format("{0} has no member \"{1}\"", component, member));
    return *type;
}

class WrittenFields final : public Fields {
public:
    explicit WrittenFields(const Json& json) : json_(json) {}

    static void Read(const Json& json, StreamDataBase& record) {
        WrittenFields fields(json);
        record.Visit(fields);
        if (!json.is_object()) return;
        for (auto& [name, value] : json.items())
            if (!fields.known_.contains(name)) throw std::runtime_error(Format("\"{0}\" has no meaning", name));
    }

    using Fields::operator();
    void operator()(const char* name, int32_t& value) override { Get(name, value); }
    void operator()(const char* name, uint8_t& value) override { Get(name, value); }
    void operator()(const char* name, float& value) override { Get(name, value); }
    void operator()(const char* name, bool& value) override { Get(name, value); }
    void operator()(const char* name, std::string& value) override { Get(name, value); }
    void operator()(const char* name, Vector2& value) override { GetNumbers(name, value.x, value.y); }
    void operator()(const char* name, Vector3& value) override { GetNumbers(name, value.x, value.y, value.z); }
    void operator()(const char* name, Color& value) override { GetNumbers(name, value.r, value.g, value.b, value.a); }
    void operator()(const char* name, Quaternion& value) override {
        Vector3 angles = ToEuler(value);
        if (Find(name)) GetNumbers(name, angles.x, angles.y, angles.z);
        value = FromEuler(angles);
    }

    void operator()(const char* name, Curve& value) override {
        const Json* list = Find(name);
        if (!list) return;
        std::vector<Keyframe> keys;
        for (const Json& each : *list) {
            Keyframe& key = keys.emplace_back();
            ReadNumbers(each, key.time, key.value, key.inTangent, key.outTangent);
        }
        value.SetKeys(std::move(keys));
    }

    void operator()(const char* name, std::vector<Vector3>& value) override {
        if (const Json* list = Find(name))
            for (const Json& each : *list) {
                Vector3& point = value.emplace_back();
                ReadNumbers(each, point.x, point.y, point.z);
            }
    }

    void operator()(const char* name, StreamDataBase& record) override {
        if (!*name)
            record.Visit(*this);
        else if (const Json* json = Find(name))
            At(name, [&] { Read(*json, record); });
    }

protected:
    void Records(const char* name, RecordList& list) override {
        const Json* json = Find(name);
        if (!json) return;
        for (const Json& each : *json)
            At(Format("{0} {1}", name, list.Size()), [&] {
                StreamDataBase* record = list.Add(std::string_view(name) == "tracks"      ? TypeOfTrack(each)
                                                  : std::string_view(name) == "resources" ? DataType::RES
                                                                                          : DataType::NONE);
                if (!record) throw std::runtime_error("No track moves such a member");
                Read(each, *record);
            });
    }

private:
    // A plain value stands for the field of that name.
    const Json* Find(const char* name) {
        known_.insert(name);
        if (!json_.is_object()) return std::string_view(name) == "value" ? &json_ : nullptr;
        auto found = json_.find(name);
        return found == json_.end() ? nullptr : &*found;
    }
    template <class Value>
    void Get(const char* name, Value& value) {
        if (const Json* json = Find(name)) At(name, [&] { value = json->get<Value>(); });
    }
    template <class... Numbers>
    void GetNumbers(const char* name, Numbers&... numbers) {
        if (const Json* json = Find(name)) At(name, [&] { ReadNumbers(*json, numbers...); });
    }
    // Those that are missing at the end stay as they are.
    template <class... Numbers>
    static void ReadNumbers(const Json& list, Numbers&... numbers) {
        if (!list.is_array() || list.size() > sizeof...(numbers))
            throw std::runtime_error(Format("expected up to {0} numbers", sizeof...(numbers)));
        size_t index = 0;
        ((index < list.size() ? void(numbers = list[index++].template get<float>()) : void()), ...);
    }
    template <class Step>
    static void At(const std::string& place, Step step) {
        try {
            step();
        } catch (const std::exception& error) {
            throw std::runtime_error(place + ": " + error.what());
        }
    }

    const Json& json_;
    std::set<std::string, std::less<>> known_;
};

}  // namespace

void ReadWrittenForm(const Json& json, CinemaData& cinema) {
    WrittenFields::Read(json, cinema);
    cinema.mCommonData.Check();
    std::set<std::string> actors;
    for (auto& actor : cinema.mActorList)
        if (!actors.insert(actor->mName).second)
            throw std::runtime_error(Format("There are two actors \"{0}\"", actor->mName));
    for (auto& track : cinema.mTrackList) {
        if (!actors.contains(track->ActorName()))
            throw std::runtime_error(Format("A track moves \"{0}\", but there is no such actor", track->mNamePath));
        track->Sort();
    }
}

}  // namespace Cinema
