// Converts objects of described classes (base/describe.h) to and from JSON, field by field.
#pragma once

#include <nlohmann/json.hpp>

#include "base/convert.h"

namespace base {

using Json = nlohmann::ordered_json;

// Parses a document. An error names the document and says what is wrong. The result is nested no deeper than
// MOST_JSON_LEVELS, so it is safe to go through it recursively.
Json ParseJson(std::string_view text, std::string_view nameOfDocument);
// For input that may be anything, such as a server's answer: returns null if it isn't a JSON document.
Json ParseJsonOrNull(std::string_view text);
constexpr int MOST_JSON_LEVELS = 200;
void CheckJsonNesting(std::string_view text);  // throws beyond those levels; for documents that another parser reads

// A JSON document as untyped values. If there is a resolver, a record whose first key starts with "$" stands for an
// object, which the resolver finds: {"$path": "Body/Head"}.
class JsonValues final : public Values {
public:
    // `wanted` is nullptr where any object will do.
    using Resolver = std::function<Object(const Json& reference, const Type* wanted)>;
    explicit JsonValues(Resolver resolver = nullptr) : resolver_(std::move(resolver)) {}

    // Adds a node and returns its slot. The node must outlive this object.
    int Add(const Json& node);
    // Removes and returns the value that was passed to the last call of a Push function.
    Json TakePushed();

    ValueKind Kind(int slot) override;
    bool ReadBoolean(int slot) override;
    int64_t ReadInteger(int slot) override;
    double ReadNumber(int slot) override;
    std::optional<std::string_view> GetText(int slot) override;
    void* Address(int slot, const Type& type) override;
    Object GetObject(int slot) override;
    const Type* GetType(int slot) override;
    std::shared_ptr<ForeignFunction> Function(int slot) override;
    size_t Length(int slot) override { return slots_[slot]->size(); }
    int Element(int slot, size_t index) override;
    int Member(int slot, const char* name) override;
    void Drop(int slot) override { slots_.resize(slot); }
    void ForEach(int slot, FunctionRef<void(int key, int value)> visit) override;

    void PushNull() override { Push(nullptr); }
    void PushBoolean(bool value) override { Push(value); }
    void PushInteger(int64_t value) override { Push(value); }
    void PushNumber(double value) override { Push(value); }
    void PushText(std::string_view value) override { Push(std::string(value)); }
    void PushBytes(std::string_view value) override;
    void PushObject(const Object& object) override;
    void PushValue(const void* address, const Type& type) override;
    void PushPart(const void* address, const Type& type, bool isConst) override;
    void PushFunction(std::function<void(Values&, int)> function) override;
    void PushFunction(const std::shared_ptr<ForeignFunction>& function) override;
    void PushSlot(int slot) override { Push(*slots_[slot]); }

private:
    void Push(Json value) { pushed_ = std::move(value); }

    Resolver resolver_;
    std::vector<const Json*> slots_;
    Json pushed_;
};

// Converts values of any kind except functions to JSON and back. An object becomes a record of its fields, and is
// refused if its class has none.
template <>
struct Convert<Json> {
    static ValueInfo Info() { return {"value"}; }
    static int Match(Values& v, int slot) { return v.Kind(slot) == ValueKind::Function ? NO_FIT : WEAK_FIT; }
    static Json Read(Values& v, int slot);
    static void Write(Values& v, const Json& value);
};

// Reads a single value. An integer with more bits than the type is refused, unlike in the JSON library's own
// conversions.
template <class T>
T FromJson(const Json& json) {
    JsonValues values;
    return Convert<T>::Read(values, values.Add(json));
}

// Sets each field of the record to the JSON member of the same name. Fields without such a member keep their values,
// and members without a field are ignored.
template <class T>
void FromJson(const Json& json, T& record) {
    JsonValues values;
    ReadFields(values, values.Add(json), Type::Of<T>(), &record);
}
template <class T>
Json ToJson(const T& record) {
    JsonValues values;
    values.PushValue(&record, Type::Of<T>());
    return values.TakePushed();
}

}  // namespace base
