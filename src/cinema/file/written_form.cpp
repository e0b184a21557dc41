/*
 * Fills a CinemaData from JSON and throws if something in it can't be used. ReadWrittenForm() lets
 * each record's Visit() ask a WrittenFields for its fields by name, so their order in the JSON
 * doesn't matter and a missing one keeps its value. Nested records and list items get a
 * WrittenFields of their own, except inline records, which share the outer one. Checks that need
 * the whole cinema, such as whether an actor exists, run after everything has been read.
 */
#include "cinema/file/written_form.h"

#include <set>

#include "base/format.h"
#include "cinema/object_maker.h"
#include "cinema/type_mngr.h"

namespace Cinema {

using namespace base;

namespace {

// The type of track that animates the member named in `track`, and the enumeration that the member holds, if any.
std::pair<int32_t, const Type*> TypeOfTrack(const Json& track) {
    // Read straight from the JSON, because the type must be known before the track's record can be
    // created.
    const std::string component = track.value("component", ""), member = track.value("member", "");
    TypeMngr& types = TypeMngr::Instance();
    // Registered before the lookup below, so that a described class can be found there.
    if (const Type* type = Type::Find(component)) types.Register(*type);
    const ClassInfo* info = types.FindClassInfo(component);
    if (!info) throw std::runtime_error(Format("There is no component \"{0}\"", component));
    auto type = info->FindParamType(member);
    if (!type) throw std::runtime_error(Format("{0} has no member \"{1}\"", component, member));
    const Member* found = info->FindMember(member);
    // A member can have a track type without a Member entry, hence the test of `found`. The
    // enumeration lets keys give a value by its name.
    return {*type, found && found->value.type && found->value.type->IsEnum() ? found->value.type : nullptr};
}

class WrittenFields final : public Fields {
public:
    WrittenFields(const Json& json, const Type* values) : json_(json), values_(values) {}

    static void Read(const Json& json, StreamDataBase& record, const Type* values = nullptr) {
        WrittenFields fields(json, values);
        // Has to run first: it fills known_, against which the names in the JSON are then checked.
        // A misspelled name is thus an error instead of being ignored.
        record.Visit(fields);
        // A bare 5 is enough for a record that asks for "value", such as IntParamData. Other
        // records need an object.
        if (!json.is_object() && !fields.known_.contains("value")) throw std::runtime_error("expected an object");
        if (!json.is_object()) return;
        for (auto& [name, value] : json.items())
            if (!fields.known_.contains(name)) throw std::runtime_error(Format("\"{0}\" has no meaning", name));
    }

    using Fields::operator();
    void operator()(const char* name, int32_t& value) override {
        const Json* json = Find(name);
        // Names of enumeration values are accepted only in the field "value". Other integers of
        // the same key, such as its frame, must be numbers.
        if (json && json->is_string() && values_ && std::string_view(name) == "value") {
            const auto text = json->get<std::string>();
            auto named = values_->EnumValue(text);
            if (!named) throw std::runtime_error(Format("{0}: {1} has no value \"{2}\"", name, values_->Name(), text));
            value = int32_t(*named);
            return;
        }
        // Read as a double, so that fractions and large numbers can be noticed. It starts with the
        // current value, which passes the test unchanged if the field is missing.
        double number = value;
        Get(name, number);
        // Clamping comes first because converting a double beyond the range of int32_t is
        // undefined. 3000000000 becomes 2147483647 and 1.5 becomes 1; both differ from the number
        // read, so both throw.
        if (number != double(int32_t(std::clamp(number, -0x1p31, 0x1p31 - 1))))
            throw std::runtime_error(Format("{0}: {1} is no whole number of 32 bits", name, number));
        value = int32_t(number);
    }
    void operator()(const char* name, CurveType& value) override { Get(name, value); }
    void operator()(const char* name, float& value) override { Get(name, value); }
    void operator()(const char* name, bool& value) override { Get(name, value); }
    void operator()(const char* name, std::string& value) override { Get(name, value); }
    void operator()(const char* name, Vector2& value) override { GetNumbers(name, value.x, value.y); }
    void operator()(const char* name, Vector3& value) override { GetNumbers(name, value.x, value.y, value.z); }
    void operator()(const char* name, Color& value) override { GetNumbers(name, value.r, value.g, value.b, value.a); }
    void operator()(const char* name, Quaternion& value) override {
        // JSON holds Euler angles instead of the four components. Starting from the current
        // rotation lets a list with x alone keep y and z.
        Vector3 angles = ToEuler(value);
        if (Find(name)) GetNumbers(name, angles.x, angles.y, angles.z);
        value = FromEuler(angles);
    }

    void operator()(const char* name, Curve& value) override {
        const Json* list = Find(name);
        if (!list) return;
        std::vector<Keyframe> keys;
        for (const Json& each : ListOf(name, *list)) {
            // A key is a list of up to four numbers in the order time, value, in tangent, out
            // tangent.
            Keyframe& key = keys.emplace_back();
            ReadNumbers(each, key.time, key.value, key.inTangent, key.outTangent);
        }
        // The keys replace the whole curve, and only once all of them have been read without an
        // error.
        value.SetKeys(std::move(keys));
    }

    void operator()(const char* name, std::vector<Vector3>& value) override {
        if (const Json* list = Find(name))
            for (const Json& each : ListOf(name, *list)) {
                Vector3& point = value.emplace_back();
                ReadNumbers(each, point.x, point.y, point.z);
            }
    }

    void operator()(const char* name, StreamDataBase& record) override {
        // An inline record is visited with this same object, so its names are looked up in the
        // outer JSON and count as known there.
        if (!*name)
            record.Visit(*this);
        else if (const Json* json = Find(name))
            At(name, [&] { Read(*json, record, values_); });
    }

protected:
    void Records(const char* name, RecordList& list) override {
        const Json* json = Find(name);
        if (!json) return;
        // The size before the item is added serves as its index in messages: an error in the third
        // track begins with "tracks 2: ".
        for (const Json& each : ListOf(name, *json))
            At(Format("{0} {1}", name, list.Size()), [&] {
                // Only resources and tracks get a type here. Other lists receive 0, and their
                // `make` has to do without a type. They also inherit the enumeration, which is how
                // it gets from a track to its keys.
                auto [type, values] = std::pair(std::string_view(name) == "resources" ? DataType::RES : 0, values_);
                if (std::string_view(name) == "tracks") std::tie(type, values) = TypeOfTrack(each);
                StreamDataBase* record = list.Add(type);
                if (!record) throw std::runtime_error("No track moves such a member");
                Read(each, *record, values);
            });
    }

private:
    // JSON that is no object stands for the field "value" alone.
    const Json* Find(const char* name) {
        // Noted even if the JSON lacks the field, since Read() needs every name that the record
        // asked for.
        known_.insert(name);
        if (!json_.is_object()) return std::string_view(name) == "value" ? &json_ : nullptr;
        auto found = json_.find(name);
        return found == json_.end() ? nullptr : &*found;
    }
    template <class Value>
    void Get(const char* name, Value& value) {
        JsonValues values;
        if (const Json* json = Find(name)) At(name, [&] { value = Convert<Value>::Read(values, values.Add(*json)); });
    }
    template <class... Numbers>
    void GetNumbers(const char* name, Numbers&... numbers) {
        if (const Json* json = Find(name)) At(name, [&] { ReadNumbers(*json, numbers...); });
    }
    static const Json& ListOf(const char* name, const Json& list) {
        if (!list.is_array()) throw std::runtime_error(Format("{0}: expected a list", name));
        return list;
    }
    // Numbers that are missing at the end of the list stay as they are.
    template <class... Numbers>
    static void ReadNumbers(const Json& list, Numbers&... numbers) {
        // For a Vector3, [1, 2] sets x and y and keeps z, while four numbers throw.
        if (!list.is_array() || list.size() > sizeof...(numbers))
            throw std::runtime_error(Format("expected up to {0} numbers", sizeof...(numbers)));
        // The fold over the comma operator runs from left to right, so the index advances in step
        // with the arguments.
        size_t index = 0;
        ((index < list.size() ? void(numbers = list[index++].template get<float>()) : void()), ...);
    }
    template <class Step>
    static void At(const std::string& place, Step step) {
        // Each level puts its place in front of the message, so nested calls build a path from the
        // outermost list down to the field.
        try {
            step();
        } catch (const std::exception& error) {
            throw std::runtime_error(place + ": " + error.what());
        }
    }

    const Json& json_;
    const Type* values_;  // the enumeration that the track's keys hold, if any
    // Belongs to one JSON object. The comparator std::less<> allows lookups without building a
    // std::string.
    std::set<std::string, std::less<>> known_;
};

// Throws if the value refers to an actor or a resource that the cinema doesn't have.
void CheckMeaning(const ParamData& value, const CinemaData& cinema, const std::set<std::string>& actors) {
    // Also matches TransformParamData, which derives from it. An empty actor name is allowed, and
    // the path below the actor isn't checked.
    if (auto* object = dynamic_cast<const ObjectParamData*>(&value))
        if (!object->mActorName.empty() && !actors.contains(object->mActorName))
            throw std::runtime_error(Format("there is no actor \"{0}\"", object->mActorName));
    // Covers textures and clips too, as they derive from it. ID 0 stands for no resource and is
    // allowed.
    if (auto* asset = dynamic_cast<const AssetParamData*>(&value))
        if (asset->mAssetID && std::none_of(cinema.mResList.begin(), cinema.mResList.end(),
                                            [&](auto& resource) { return resource->mID == asset->mAssetID; }))
            throw std::runtime_error(Format("there is no resource {0}", asset->mAssetID));
    // Sound values aren't references themselves but contain two, so each is checked in turn.
    if (auto* sound = dynamic_cast<const AudioPlayParamData*>(&value)) {
        CheckMeaning(sound->mTargetData, cinema, actors);
        CheckMeaning(sound->mAudioClipData, cinema, actors);
    }
}

}  // namespace

// Works directly on `cinema`, which may be left partly filled when this throws.
void ReadWrittenForm(const Json& json, CinemaData& cinema) {
    WrittenFields::Read(json, cinema);
    cinema.mCommonData.Check();
    // Tracks find their actors by name, so names must be unique. The set has to be complete before
    // the tracks are checked.
    std::set<std::string> actors;
    for (auto& actor : cinema.mActorList)
        if (!actors.insert(actor->mName).second)
            throw std::runtime_error(Format("There are two actors \"{0}\"", actor->mName));
    for (auto& track : cinema.mTrackList) {
        // Only the first part of the path is checked: "Hero" for "Hero/Body/Arm".
        if (!actors.contains(track->ActorName()))
            throw std::runtime_error(Format("A track moves \"{0}\", but there is no such actor", track->mNamePath));
        for (auto& key : track->mFrameList) try {
                CheckMeaning(*key->mParamData, cinema, actors);
            } catch (const std::exception& error) {
                throw std::runtime_error(Format("{0}, frame {1}: {2}", track->mNamePath, key->mFrameIdx, error));
            }
        // The JSON may list keys in any order, but mFrameList has to be sorted by frame.
        track->Sort();
    }
}

}  // namespace Cinema
