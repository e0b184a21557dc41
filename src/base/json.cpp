/*
 * Parses JSON text and carries values between Json and the Values interface. JsonValues reads
 * nodes through numbered slots and takes one pushed value at a time, which TakePushed then hands
 * over. Objects and containers become JSON by pushing each of their parts into a JsonValues of its
 * own. In the other direction, Convert<Json> hands out arrays and objects as containers whose
 * nested parts are converted on first use. Nesting is limited both in parsed text and while values
 * are converted to JSON.
 */
#include "base/json.h"

namespace base {

// Checked before parsing, because parsers copy values recursively: one that is nested too deeply overflows the stack.
void CheckJsonNesting(std::string_view text) {
    // Only counts brackets; whether they match is left to the parser.
    int depth = 0;
    bool isText = false;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        // Brackets within a text don't count. The closing quote goes on to the checks below, which
        // it doesn't match.
        if (c == '"') isText = !isText;
        if (isText) {
            // Skips the escaped character, so that \" doesn't end the text.
            if (c == '\\') ++i;
            continue;
        }
        if (c == ']' || c == '}') --depth;
        if ((c == '[' || c == '{') && ++depth > MOST_JSON_LEVELS) throw ValueError("it is nested too deeply");
    }
}

// Errors of the nesting check and of the parser alike leave as a ValueError that begins with the
// document's name.
Json ParseJson(std::string_view text, std::string_view nameOfDocument) {
    try {
        CheckJsonNesting(text);
        return Json::parse(text);
    } catch (const std::exception& error) {
        throw ValueError(std::string(nameOfDocument) + ": " + error.what());
    }
}

// The result doesn't tell malformed text from the valid document `null`.
Json ParseJsonOrNull(std::string_view text) {
    try {
        return ParseJson(text, "");
    } catch (const ValueError&) {
        return nullptr;
    }
}

// Keeps only a pointer: the node must stay alive and in place as long as its slot is used.
int JsonValues::Add(const Json& node) {
    slots_.push_back(&node);
    return int(slots_.size()) - 1;
}

// Leaves a null behind, so the same JsonValues can take the next value.
Json JsonValues::TakePushed() {
    return std::exchange(pushed_, Json());
}

ValueKind JsonValues::Kind(int slot) {
    const Json& node = *slots_[slot];
    switch (node.type()) {
        case Json::value_t::boolean:
            return ValueKind::Boolean;
        case Json::value_t::number_integer:
        case Json::value_t::number_unsigned:
            return ValueKind::Integer;
        case Json::value_t::number_float:
            return ValueKind::Number;
        case Json::value_t::string:
            return ValueKind::Text;
        case Json::value_t::array:
            return ValueKind::List;
        case Json::value_t::object:
            // With a resolver, an object whose first key starts with $ stands for an Object that
            // the resolver finds; other objects are plain records.
            return resolver_ && !node.empty() && node.begin().key()[0] == '$' ? ValueKind::Object : ValueKind::Record;
        default:
            return ValueKind::Null;
    }
}

bool JsonValues::ReadBoolean(int slot) {
    const Json& node = *slots_[slot];
    if (!node.is_boolean()) Refuse(slot, "a boolean");
    return node.get<bool>();
}
int64_t JsonValues::ReadInteger(int slot) {
    const Json& node = *slots_[slot];
    // A number written like 3.0 is not stored as an integer and takes the way through ReadWhole.
    return node.is_number_integer() ? node.get<int64_t>() : ReadWhole(slot);
}
double JsonValues::ReadNumber(int slot) {
    const Json& node = *slots_[slot];
    if (!node.is_number()) Refuse(slot, "a number");
    return node.get<double>();
}
// The view points into the node's own string and lives no longer than that.
std::optional<std::string_view> JsonValues::GetText(int slot) {
    const Json& node = *slots_[slot];
    return node.is_string() ? std::optional<std::string_view>(node.get_ref<const std::string&>()) : std::nullopt;
}

Object JsonValues::GetObject(int slot) {
    return resolver_ ? resolver_(*slots_[slot], nullptr) : Object();
}
void* JsonValues::Address(int slot, const Type& type) {
    // Kind reports an Object only if there is a resolver, so it can be called below without a
    // check.
    if (Kind(slot) != ValueKind::Object) return nullptr;
    Object object = resolver_(*slots_[slot], &type);
    return object.IsMissing() ? nullptr : object.type->Cast(object.address, type);
}
const Type* JsonValues::GetType(int slot) {
    const auto name = GetText(slot);
    return name ? Type::Find(*name) : nullptr;
}
std::shared_ptr<ForeignFunction> JsonValues::Function(int) {
    return nullptr;
}

int JsonValues::Element(int slot, size_t index) {
    // The index must be below the array's size: operator[] of a constant Json doesn't check it.
    return Add((*slots_[slot])[index]);
}
int JsonValues::Member(int slot, const char* name) {
    const Json& node = *slots_[slot];
    auto found = node.find(name);
    // -1 means that there is no such member. It is not a slot and must not be passed to the other
    // methods.
    return found == node.end() ? -1 : Add(*found);
}
void JsonValues::ForEach(int slot, FunctionRef<void(int key, int value)> visit) {
    const Json& node = *slots_[slot];
    for (auto entry = node.begin(); entry != node.end(); ++entry) {
        // A list's keys count from 0. The key is a local value that its slot points to, so `visit`
        // must not keep that slot.
        Json key = node.is_object() ? Json(entry.key()) : Json(entry - node.begin());
        int keySlot = Add(key);
        visit(keySlot, Add(*entry));
        Drop(keySlot);
    }
}

void JsonValues::PushBytes(std::string_view value) {
    Json bytes = Json::array();
    // Without the cast, bytes above 127 could turn into negative numbers where char is signed.
    for (char byte : value) bytes.push_back(uint8_t(byte));
    Push(std::move(bytes));
}

void JsonValues::PushObject(const Object& object) {
    if (object.IsMissing()) return PushNull();
    PushValue(object.address, *object.type);
}

namespace {

// Limits how deeply the values that become JSON are nested: a script's table may contain itself, and objects may refer
// to each other.
class Level {
public:
    Level() {
        // Checked before counting, because the destructor doesn't run if the constructor throws,
        // and the count would stay too high.
        if (depth_ == MOST_JSON_LEVELS) throw ValueError("The value is nested too deeply");
        ++depth_;
    }
    ~Level() { --depth_; }

private:
    // One count per thread, shared by PushValue and Convert<Json>::Read, so nesting that
    // alternates between them is limited too.
    static inline thread_local int depth_ = 0;
};

// Get and GetKey push into the same JsonValues, so each value is taken out before the next is
// pushed.
Json ContainerToJson(const void* address, const Collection& collection) {
    Json json = collection.IsMap() ? Json::object() : Json::array();
    JsonValues values;
    for (size_t i = 0; i < collection.Size(address); ++i) {
        collection.Get(address, i, values);
        Json element = values.TakePushed();
        if (!collection.IsMap()) {
            json.push_back(std::move(element));
            continue;
        }
        collection.GetKey(address, i, values);
        Json key = values.TakePushed();
        // JSON keys are texts, so other keys are written as their JSON: 3 becomes "3". If two keys
        // end up equal, the later element replaces the earlier one.
        json[key.is_string() ? key.get<std::string>() : key.dump()] = std::move(element);
    }
    return json;
}

void AddFields(Json& record, void* address, const Type& type) {
    // The base goes first, so a member of the derived type replaces one of the same name. The cast
    // is needed because the base part may begin at another address.
    if (const Type* base = type.FirstBase()) AddFields(record, type.Cast(address, *base), *base);
    for (const auto& member : type.Members()) {
        // Members that are not stored, or can't be read, are left out.
        if (!member.stored || !member.get) continue;
        JsonValues values;
        member.get(address, values);
        record[member.name] = values.TakePushed();
    }
}

}  // namespace

void JsonValues::PushValue(const void* address, const Type& type) {
    // Held until the end of the method, so that it covers everything written below this value.
    const Level level;
    // Collections come before the check for stored members, since their content is their elements.
    if (type.collection) return Push(ContainerToJson(address, *type.collection));
    if (!type.HasStored() && !type.IsRecord()) throw ValueError(type.Name() + " can't be written to JSON");
    Json record = Json::object();
    AddFields(record, const_cast<void*>(address), type);
    Push(std::move(record));
}

void JsonValues::PushPart(const void* address, const Type& type, bool) {
    PushValue(address, type);
}
void JsonValues::PushFunction(std::function<void(Values&, int)>) {
    throw ValueError("A function can't be written to JSON");
}
void JsonValues::PushFunction(const std::shared_ptr<ForeignFunction>&) {
    PushFunction(std::function<void(Values&, int)>());
}

// Copies a value of any source into JSON. It calls itself for nested values, and `level` stops a
// table that contains itself.
Json Convert<Json>::Read(Values& v, int slot) {
    const Level level;
    switch (v.Kind(slot)) {
        case ValueKind::Null:
            return nullptr;
        case ValueKind::Boolean:
            return Convert<bool>::Read(v, slot);
        case ValueKind::Integer:
            return Convert<int64_t>::Read(v, slot);
        case ValueKind::Number:
            return Convert<double>::Read(v, slot);
        case ValueKind::Text:
            return Convert<std::string>::Read(v, slot);
        case ValueKind::List:
            // A JSON array can't leave out an index, so a list with gaps becomes an object with
            // its keys as text.
            if (!v.HasGaps(slot)) return Convert<std::vector<Json>>::Read(v, slot);
            [[fallthrough]];  // its keys are ids
        case ValueKind::Record: {
            Json record = Json::object();
            v.ForEach(slot, [&](int key, int value) { record[ReadKey<std::string>(v, key)] = Read(v, value); });
            return record;
        }
        case ValueKind::Object: {
            // An object is written by the rules of PushObject: its stored members, or its elements
            // if it is a collection.
            JsonValues values;
            values.PushObject(v.GetObject(slot));
            return values.TakePushed();
        }
        case ValueKind::Function:
            // Functions have no form in JSON and are refused below.
            break;
    }
    v.Refuse(slot, "a value");
}

namespace {

// An element of a list or map that is handed out. A nested list or map is made when it is first asked for, and then
// used in place: copying it each time would make `data.items[i]` cost as much as all that is in `data`.
struct JsonPart {
    // Both are mutable because Write gets a constant part and still turns `json` into `made`.
    mutable Json json;
    mutable Object made;  // in place of `json`, once it is asked for
};

// Moves the container to the heap, with the Object as its owner. The address is taken before
// `held` is moved away.
template <class Container>
Object Held(Container container) {
    auto held = std::make_shared<Container>(std::move(container));
    Object object;
    object.address = held.get();
    object.type = &ContainerType<Container>();
    object.owner = std::move(held);
    return object;
}

// Expects an array or an object. Converts this one level only: the elements are moved as they are
// and stay Json until someone asks for them.
Object MakeContainer(Json json) {
    if (json.is_array()) {
        std::vector<JsonPart> list;
        list.reserve(json.size());
        for (Json& element : json) list.push_back({std::move(element), {}});
        return Held(std::move(list));
    }
    OrderedMap<std::string, JsonPart> map;
    for (auto& [key, member] : json.items()) map.Add(key, {std::move(member), {}});
    return Held(std::move(map));
}

}  // namespace

// Handles the elements of the containers from MakeContainer; to others they look like plain Json.
template <>
struct Convert<JsonPart> {
    static ValueInfo Info() { return Convert<Json>::Info(); }
    static JsonPart Read(Values& v, int slot) { return {Convert<Json>::Read(v, slot), {}}; }
    static void Write(Values& v, const JsonPart& part) {
        // Happens once, on the first request: `json` is left null, which is not structured, so
        // later requests push the same `made` and see changes made to it.
        if (part.json.is_structured()) part.made = MakeContainer(std::exchange(part.json, nullptr));
        // The address is null for plain values, which are written directly.
        part.made.address ? v.PushObject(part.made) : Convert<Json>::Write(v, part.json);
    }
};

void Convert<Json>::Write(Values& v, const Json& value) {
    switch (value.type()) {
        case Json::value_t::boolean:
            return v.PushBoolean(value.get<bool>());
        case Json::value_t::number_integer:
        case Json::value_t::number_unsigned:
            return v.PushInteger(value.get<int64_t>());
        case Json::value_t::number_float:
            return v.PushNumber(value.get<double>());
        case Json::value_t::string:
            return v.PushText(value.get_ref<const std::string&>());
        case Json::value_t::array:
        case Json::value_t::object:
            // Copies the value once here; the parts nested in it are moved on from that copy.
            return v.PushObject(MakeContainer(value));
        default:
            v.PushNull();
    }
}

}  // namespace base
