// Descriptions of classes at run time: what they are called, what they derive from, and their members.
// Classes are described with DESCRIBE (base/describe.h).
#pragma once

#include <typeindex>

#include "base/ref.h"

namespace base {

class Type;
class Values;

// An object with its type, kept the way its class is kept.
struct Object {
    void* address = nullptr;  // of the object as `type`
    const Type* type = nullptr;
    Ref<const Living> living;     // an object that somebody else ends; missing afterwards
    std::shared_ptr<void> owner;  // an object that lives as long as somebody holds it
    bool isLiving = false;

    bool IsMissing() const { return !address || (isLiving && !living); }
};

// A value that could not be read as what was asked for.
struct ValueError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// A function that came from outside, such as a script's. The same function is handed over as the same object.
class ForeignFunction {
public:
    virtual ~ForeignFunction() = default;
    // Calls `arguments` to push them, then `result` with the slot of the first result.
    virtual void Call(const std::function<void(Values&)>& arguments,
                      const std::function<void(Values&, int)>& result) = 0;
};

enum class ValueKind { Null, Boolean, Integer, Number, Text, Object, List, Record, Function };
std::string_view NameOf(ValueKind kind);

// Untyped values as one side of a call or a file holds them, each in a numbered slot.
// A script's stack, a JSON document and a plain list of values are read and written through it, by the same code.
class Values {
public:
    virtual ~Values() = default;

    virtual ValueKind Kind(int slot) = 0;
    virtual bool Boolean(int slot) = 0;
    virtual int64_t Integer(int slot) = 0;
    virtual double Number(int slot) = 0;
    virtual std::string_view Text(int slot) = 0;
    // The address of the object as `type`, or nullptr when the slot holds no such object or it is missing.
    virtual void* Address(int slot, const Type& type) = 0;
    virtual Object GetObject(int slot) = 0;
    virtual std::shared_ptr<ForeignFunction> Function(int slot) = 0;
    virtual size_t Length(int slot) = 0;
    // The slot of a list's element or a record's member (negative when it has none), until Drop is called with it.
    virtual int Element(int slot, size_t index) = 0;
    virtual int Member(int slot, const char* name) = 0;
    virtual void Drop(int slot) = 0;

    virtual void PushNull() = 0;
    virtual void PushBoolean(bool value) = 0;
    virtual void PushInteger(int64_t value) = 0;
    virtual void PushNumber(double value) = 0;
    virtual void PushText(std::string_view value) = 0;
    virtual void PushObject(const Object& object) = 0;
    // A copy of the value at the address.
    virtual void PushValue(const void* address, const Type& type) = 0;
    virtual void PushFunction(std::function<void(Values&, int first)> function) = 0;
    // Between these, every push adds an element.
    virtual void BeginList(size_t length) = 0;
    virtual void EndList() = 0;

    // Fails with a text that says what stands in the slot and what was expected.
    [[noreturn]] void Refuse(int slot, std::string_view expected);
};

// What a member holds or takes, by name ("int", "Vector3", "list of Transform") and, for described classes, type.
struct ValueInfo {
    std::string name;
    const Type* type = nullptr;
};

// Finds the copy of an object while a tree of objects is being copied.
class CopyMap {
public:
    void Add(const Living& from, Living& to) { copies_[&from] = &to; }
    Living* Find(const Living* from) const {
        auto found = copies_.find(from);
        return found == copies_.end() ? nullptr : found->second;
    }
    void Reserve(size_t count) { copies_.reserve(count); }

private:
    std::unordered_map<const Living*, Living*> copies_;
};

enum class MemberKind { Field, Property, Method, StaticProperty, StaticMethod, Constructor, Constant };

struct Member {
    std::string name;
    MemberKind kind;
    ValueInfo value;                    // of a field or property, or a method's result
    std::vector<ValueInfo> parameters;  // of a method or constructor
    std::vector<std::string> markers;
    bool stored = false;  // part of the object's own data: copied with it
    const Type* owner = nullptr;

    // `self` is the object's address as the member's owner; static members ignore it.
    std::function<void(void* self, Values& values)> get;
    std::function<void(void* self, Values& values, int slot)> set;
    std::function<void(void* self, Values& values, int first)> call;  // pushes the results
    std::function<int(Values& values, int first, int count)> match;   // how well arguments fit; negative: not at all
    std::function<void(const void* from, void* to, const CopyMap& copies)> copy;

    bool Has(std::string_view marker) const {
        return std::find(markers.begin(), markers.end(), marker) != markers.end();
    }
};

class Type {
public:
    // By full name ("Framework.SceneManager") or, where only one class has it, by its last part.
    static const Type* Find(std::string_view name);
    static const Type* Find(std::type_index index);
    static std::vector<const Type*> All();
    template <class T>
    static const Type& Of() {
        return Slot<std::remove_cv_t<T>>();
    }

    const std::string& Name() const { return name_; }
    std::string ShortName() const { return name_.substr(name_.rfind('.') + 1); }
    bool IsDescribed() const { return !name_.empty(); }

    bool Is(const Type& other) const { return this == &other || FindBase(other); }
    // The address of the same object as another of its types; nullptr when it is not one.
    void* Cast(void* address, const Type& to) const;
    const Type* FirstBase() const;

    // Own members in the order of their description.
    const std::vector<Member>& Members() const;
    // The first member of the name, in the class or its bases.
    const Member* FindMember(std::string_view name) const;
    // Adjusts `self` and calls the overload that fits the arguments best.
    void Call(void* self, std::string_view name, Values& values, int first, int count) const;

    bool IsEnum() const { return isEnum_; }
    const std::vector<std::pair<std::string, int64_t>>& EnumValues() const;
    std::optional<int64_t> EnumValue(std::string_view name) const;
    std::string_view EnumName(int64_t value) const;

    // Both are empty for classes that can't be made or copied by themselves.
    std::function<Object()> create;
    std::function<void(void* to, const void* from)> copyConstruct;
    std::function<void(void* address)> destruct;
    size_t size = 0;
    size_t alignment = 0;

    // For descriptions only.
    struct Base {
        const Type* type;
        void* (*cast)(void* derived);
    };
    static void Register(Type& type, std::string name, std::type_index index, void (*describe)(Type&));
    void AddBase(Base base) { bases_.push_back(base); }
    Member& AddMember(Member member);
    void AddEnumValue(std::string name, int64_t value) { enumValues_.emplace_back(std::move(name), value); }
    void MarkEnum() { isEnum_ = true; }

private:
    template <class T>
    friend class TypeBuilder;
    template <class T>
    static Type& Slot() {
        static Type type;
        return type;
    }
    const Base* FindBase(const Type& other) const;
    void Describe() const;  // runs the description at first use

    std::string name_;
    mutable void (*describe_)(Type&) = nullptr;
    std::vector<Base> bases_;
    std::vector<Member> members_;
    std::unordered_map<std::string, std::vector<size_t>> byName_;
    std::vector<std::pair<std::string, int64_t>> enumValues_;
    bool isEnum_ = false;
};

// The object behind a pointer, as the type that it was made as where that type is described.
template <class T>
Object ObjectOf(T* pointer, std::shared_ptr<void> owner = nullptr);

}  // namespace base
