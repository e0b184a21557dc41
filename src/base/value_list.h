// A list of untyped values, such as the arguments of a method that is called by its name.
#pragma once

#include <deque>

#include "base/convert.h"

namespace base {

// Lists, maps and values of described classes are stored as copies: the Object owns the copy. Lists and maps in records
// (base/schema.h) can't be copied, so they are refused.
using Value =
    std::variant<std::monostate, bool, int64_t, double, std::string, Object, std::shared_ptr<ForeignFunction>>;

class ValueList final : public Values {
public:
    ValueList() = default;
    explicit ValueList(std::deque<Value> values) : values_(std::move(values)) {}

    int Count() const { return int(values_.size()); }
    const Value& operator[](int slot) const { return values_[slot]; }
    void Push(Value value) { values_.push_back(std::move(value)); }

    ValueKind Kind(int slot) override;
    bool ReadBoolean(int slot) override;
    int64_t ReadInteger(int slot) override;
    double ReadNumber(int slot) override;
    std::optional<std::string_view> GetText(int slot) override;
    void* Address(int slot, const Type& type) override;
    Object GetObject(int slot) override;
    const Type* GetType(int slot) override;
    std::shared_ptr<ForeignFunction> Function(int slot) override;
    size_t Length(int slot) override;
    int Element(int slot, size_t index) override;
    int Member(int slot, const char* name) override;
    void Drop(int slot) override { values_.resize(slot); }
    void ForEach(int slot, FunctionRef<void(int key, int value)> visit) override;

    void PushNull() override { Push({}); }
    void PushBoolean(bool value) override { Push(value); }
    void PushInteger(int64_t value) override { Push(value); }
    void PushNumber(double value) override { Push(value); }
    void PushText(std::string_view value) override { Push(std::string(value)); }
    void PushObject(const Object& object) override { Push(object); }
    void PushValue(const void* address, const Type& type) override;
    void PushPart(const void* address, const Type& type, bool) override { PushValue(address, type); }
    void PushFunction(std::function<void(Values&, int first)> function) override;
    void PushFunction(const std::shared_ptr<ForeignFunction>& function) override { Push(function); }
    void PushSlot(int slot) override { Push(Value(values_[slot])); }

private:
    const Collection* CollectionAt(int slot) const;

    std::deque<Value> values_;  // a deque, because views of its texts must stay valid while more is pushed
};

// For members and parameters that refer to an object of any class.
template <>
struct Convert<Object> {
    static ValueInfo Info() { return {"object"}; }
    static int Match(Values& v, int slot) {
        ValueKind kind = v.Kind(slot);
        return kind == ValueKind::Object || kind == ValueKind::Null ? WEAK_FIT : NO_FIT;
    }
    // A value lives only as long as its slot, so the result owns a copy of it.
    static Object Read(Values& v, int slot);
    static void Write(Values& v, const Object& value) { v.PushObject(value); }
};
inline void CopyValue(const Object& from, Object& to, const CopyMap& copies) {
    Living* copy = from.living ? copies.Find(from.living.Get()) : nullptr;
    to = copy ? ObjectOf(copy) : from;
}

// Any single value, kept as it is.
template <>
struct Convert<Value> {
    static ValueInfo Info() { return {"value"}; }
    static int Match(Values&, int) { return WEAK_FIT; }
    static Value Read(Values& v, int slot);
    static void Write(Values& v, const Value& value);
};

}  // namespace base
