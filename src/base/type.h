// Descriptions of classes at run time: what they are called, what they derive from, and their members.
// Classes are described with DESCRIBE (base/describe.h); records (base/schema.h) describe themselves.
#pragma once

#include <typeindex>

#include "base/callback.h"
#include "base/ref.h"
#include "base/schema.h"

namespace base {

class Type;
class Values;
class Collection;
class Argument;
class Answer;

// An object with its type, kept the way its class is kept.
struct Object {
    void* address = nullptr;  // of the object as `type`
    const Type* type = nullptr;
    Ref<const Living> living;     // an object that somebody else ends; missing afterwards
    std::shared_ptr<void> owner;  // an object that lives as long as somebody holds it
    SharedAny counted;            // the same, for records
    bool isLiving = false;

    bool IsMissing() const { return !address || (isLiving && !living); }
    bool IsHeld() const { return isLiving || owner || counted; }
};

// A value that could not be read as what was asked for.
struct ValueError : std::runtime_error {
    explicit ValueError(const std::string& text, int slot = -1) : std::runtime_error(text), slot(slot) {}
    int slot;  // where it stood
};

// A function that came from outside, such as a script's. The same function is handed over as the same object.
class ForeignFunction {
public:
    virtual ~ForeignFunction() = default;
    virtual void Call(std::initializer_list<Argument> arguments, const Answer& answer) = 0;
};

enum class ValueKind { Null, Boolean, Integer, Number, Text, Object, List, Record, Function };
std::string_view NameOf(ValueKind kind);

// Untyped values as one side of a call or a file holds them, each in a numbered slot.
// A script's stack, a JSON document and a plain list of values are read and written through it, by the same code.
class Values {
public:
    virtual ~Values() = default;

    virtual ValueKind Kind(int slot) = 0;
    // These refuse whatever else the slot holds. Fractions are cut off where an integer is wanted.
    virtual bool ReadBoolean(int slot) = 0;
    virtual int64_t ReadInteger(int slot) = 0;
    virtual double ReadNumber(int slot) = 0;
    virtual std::optional<std::string_view> GetText(int slot) = 0;  // nothing for whatever else
    // The address of the object as `type`, or nullptr when the slot holds no such object or it is missing.
    virtual void* Address(int slot, const Type& type) = 0;
    virtual Object GetObject(int slot) = 0;
    virtual const Type* GetType(int slot) = 0;  // when the slot holds a class itself
    virtual std::shared_ptr<ForeignFunction> Function(int slot) = 0;
    virtual size_t Length(int slot) = 0;
    // The slot of a list's element or a record's member (negative when it has none), until Drop is called with it.
    virtual int Element(int slot, size_t index) = 0;
    virtual int Member(int slot, const char* name) = 0;
    virtual void Drop(int slot) = 0;
    // Visits the members of a record with the slots of their keys and values.
    virtual void ForEach(int slot, FunctionRef<void(int key, int value)> visit) = 0;

    virtual void PushNull() = 0;
    virtual void PushBoolean(bool value) = 0;
    virtual void PushInteger(int64_t value) = 0;
    virtual void PushNumber(double value) = 0;
    virtual void PushText(std::string_view value) = 0;
    virtual void PushBytes(std::string_view value) { PushText(value); }
    virtual void PushObject(const Object& object) = 0;
    // A copy of the value at the address.
    virtual void PushValue(const void* address, const Type& type) = 0;
    // The value itself, which is part of the object whose member is used.
    virtual void PushPart(const void* address, const Type& type, bool isConst) = 0;
    virtual void PushFunction(std::function<void(Values&, int first)> function) = 0;
    virtual void PushFunction(const std::shared_ptr<ForeignFunction>& function) = 0;
    virtual void PushSlot(int slot) = 0;

    // Fails with a text that says what stands in the slot and what was expected.
    [[noreturn]] void Refuse(int slot, std::string_view expected);

protected:
    int64_t ReadWhole(int slot);  // an integer of what is held as a number
};

// What a member holds or takes, by name ("int", "Vector3", "list of Transform") and, for described classes, type.
struct ValueInfo {
    std::string name;
    const Type* type = nullptr;
    bool isReturned = false;  // a parameter that comes back as a further result
};

// How a list or map of any type is used by those who don't know its type. Positions count from 0 and are checked by
// the caller.
class Collection {
public:
    static constexpr size_t NONE = Container::NONE;

    bool IsMap() const { return container_.find; }
    virtual const Type* Nested() const { return nullptr; }  // the elements' type when they are collections
    size_t Size(const void* self) const { return container_.elements(self).size; }
    void* At(void* self, size_t position) const { return Entry(self, position) + container_.valueOffset; }
    void Get(const void* self, size_t position, Values& v) const;  // pushes the element or a map's value
    void Set(void* self, size_t position, Values& v, int value) const;
    void Remove(void* self, size_t position) const;
    void Clear(void* self) const;
    // Takes the elements of the list or record in the slot, or reads as missing.
    void Assign(void* self, Values& v, int slot, const Type& type) const;
    // Of lists
    void Insert(void* self, size_t position, Values& v, int value) const;
    // Of maps
    void GetKey(const void* self, size_t position, Values& v) const;
    size_t Find(const void* self, Values& v, int key) const;  // a position or NONE
    void Add(void* self, Values& v, int key, int value) const;

protected:
    explicit Collection(const Container& container) : container_(container) {}
    ~Collection() = default;

    virtual void Write(Values& v, const void* value) const = 0;
    virtual void Read(Values& v, int slot, void* value) const = 0;
    virtual void WriteKey(Values&, const void*) const {}
    virtual void ReadKey(Values&, int, void*) const {}

private:
    char* Entry(const void* self, size_t position) const {
        return static_cast<char*>(container_.elements(self).first) + position * container_.stride;
    }
    void CheckGrowing() const;

    const Container& container_;
};

// Finds the copy of an object while a tree of objects is being copied: first all are added, then they are looked for.
class CopyMap {
public:
    void Clear() {
        copies_.clear();
        table_.clear();
    }
    void Add(const Living& from, Living& to) {
        copies_.emplace_back(&from, &to);
        table_.clear();
    }
    Living* Find(const Living* from) const;

private:
    // Where the search for an object begins in a table with a power of two places.
    static size_t PlaceOf(const Living* from) { return reinterpret_cast<uintptr_t>(from) * 0x9E3779B97F4A7C15 >> 32; }
    void FillTable() const;

    std::vector<std::pair<const Living*, Living*>> copies_;
    mutable std::vector<uint32_t> table_;  // numbers of copies from 1 on; made by the first search
};

enum class MemberKind { Field, Property, Event, Method, StaticProperty, StaticMethod, Constructor, Constant };

struct Member {
    std::string name;
    MemberKind kind;
    ValueInfo value;                    // of a field or property, or a method's result
    std::vector<ValueInfo> parameters;  // of a method or constructor
    size_t required = 0;                // parameters without a default
    std::vector<std::string> markers;
    bool stored = false;  // part of the object's own data: copied with it
    const Type* owner = nullptr;

    // `self` is the object's address as the member's owner; static members ignore it.
    std::function<void(void* self, Values& values)> get;
    std::function<void(void* self, Values& values, int slot)> set;
    std::function<void(void* self, Values& values, int first)> call;  // pushes the results
    int (*match)(Values& values, int first, int count,
                 int required) = nullptr;  // how well arguments fit; negative: not
    std::function<void(const void* from, void* to, const CopyMap& copies)> copy;

    // Past the untyped values, for members that are nothing but floats: what they hold, and its way out and in.
    const std::type_info* floats = nullptr;
    std::function<void(const void* self, void* value)> read;  // calls nobody
    std::function<void(void* self, const void* value)> write;
    bool writesAlone = false;  // `write` calls nobody either

    bool IsStatic() const { return kind >= MemberKind::StaticProperty; }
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
        if constexpr (std::is_base_of_v<Record, T>) {
            static const Type& type = OfRecord(T::SCHEMA);
            return type;
        } else {
            return Slot<std::remove_cv_t<T>>();
        }
    }
    static const Type& OfRecord(const Schema& schema);

    size_t Id() const { return id_; }  // small numbers, one for each type
    const std::string& Name() const { return name_; }
    std::string ShortName() const { return name_.substr(name_.rfind('.') + 1); }
    bool IsDescribed() const { return !name_.empty(); }

    bool Is(const Type& other) const { return this == &other || OffsetOf(other); }
    // The address of the same object as another of its types; nullptr when it is not one.
    void* Cast(void* address, const Type& to) const {
        if (!address || this == &to) return address;
        auto offset = OffsetOf(to);
        return offset ? static_cast<char*>(address) + *offset : nullptr;
    }
    bool HasStored() const;  // any member of its own data
    const Type* FirstBase() const;
    std::vector<const Type*> Bases() const;
    // Where an object of a base stands in one of this class; none when it is no base.
    std::optional<ptrdiff_t> OffsetOf(const Type& base) const;

    // Copies the stored members of the class and its bases.
    void Copy(const void* from, void* to, const CopyMap& copies) const;

    // Own members in the order of their description.
    const std::vector<Member>& Members() const;
    // The first member of the name, in the class or its bases.
    const Member* FindMember(std::string_view name) const;
    // All overloads of a method, the class's own before those of its bases.
    std::vector<const Member*> Overloads(std::string_view name) const;
    // Calls the overload that fits the arguments best.
    void Call(void* self, std::string_view name, Values& values, int first, int count) const;
    // The one that fits best; fails when none does.
    static const Member& Choose(std::span<const Member* const> overloads, Values& values, int first, int count);

    bool IsRecord() const { return isRecord_; }
    bool IsEnum() const { return isEnum_; }
    const std::vector<std::pair<std::string, int64_t>>& EnumValues() const;
    std::optional<int64_t> EnumValue(std::string_view name) const;
    std::string_view EnumName(int64_t value) const;

    // Empty for classes that can't be made or copied by themselves.
    std::function<Object()> create;
    Living* (*make)() = nullptr;  // of a Living class: the caller owns it
    void (*copyConstruct)(void* to, const void* from) = nullptr;
    void (*destruct)(void* address) = nullptr;  // none when there is nothing to do
    size_t size = 0;
    size_t alignment = 0;
    const Collection* collection = nullptr;  // of lists and maps
    bool isPlain = false;                    // nothing but floats, in the order of its fields

    // Makes generated classes and enumerations known by name, as members of a namespace.
    static void Register(const std::string& space, std::span<const Schema* const> records,
                         std::span<const EnumSchema* const> enums);

    // For descriptions only.
    static void Register(Type& type, std::string name, std::type_index index, void (*describe)(Type&));
    Type() = default;
    explicit Type(std::string name, void (*describe)(Type&) = nullptr) : name_(std::move(name)), describe_(describe) {}
    void AddBase(const Type& type, ptrdiff_t offset) { bases_.push_back({&type, offset}); }
    Member& AddMember(Member member);
    void AddEnumValue(std::string name, int64_t value) { enumValues_.emplace_back(std::move(name), value); }
    void MarkEnum() { isEnum_ = true; }

private:
    struct Base {
        const Type* type;
        ptrdiff_t offset;  // of the base in an object of this class
    };

    template <class T>
    static Type& Slot() {
        static Type type;
        return type;
    }
    struct Copied {
        const Member* member;
        ptrdiff_t offset;  // of its owner in an object of this class
    };
    const std::vector<Copied>& CopiedMembers() const;
    void DescribeRecord(const Schema& schema);  // base/record_type.cpp
    void Describe() const;                      // runs the description at first use

    static size_t NextId();

    size_t id_ = NextId();
    std::string name_;
    mutable void (*describe_)(Type&) = nullptr;
    mutable const Schema* schema_ = nullptr;  // of a record that isn't described yet
    std::vector<Base> bases_;
    std::vector<Member> members_;
    std::unordered_map<std::string, std::vector<size_t>> byName_;
    mutable std::optional<std::vector<Copied>> copied_;  // those of the bases first
    std::vector<std::pair<std::string, int64_t>> enumValues_;
    bool isEnum_ = false;
    bool isRecord_ = false;
};

// The object behind a pointer, as the type that it was made as where that type is described.
template <class T>
Object ObjectOf(T* pointer, std::shared_ptr<void> owner = nullptr);

}  // namespace base
