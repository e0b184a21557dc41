// Descriptions of classes at run time: their names, base classes and members.
// Classes are described with DESCRIBE (base/describe.h); records get their description from their schema
// (base/schema.h).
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

// A pointer to an object of any class, and a reference to it of the kind that the class supports, if any.
struct Object {
    void* address = nullptr;  // of the object, cast to `type`
    const Type* type = nullptr;
    Ref<const Living> living;     // set if the class derives from Living
    std::shared_ptr<void> owner;  // set if the object is known to be held by std::shared_ptr
    SharedAny counted;            // set for reference-counted records
    bool isLiving = false;

    bool IsMissing() const { return !address || (isLiving && !living); }
    bool IsHeld() const { return isLiving || owner || counted; }
};

// Thrown for faults in scripts and data, such as a value of the wrong type.
struct ValueError : std::runtime_error {
    explicit ValueError(const std::string& text, int slot = -1) : std::runtime_error(text), slot(slot) {}
    int slot;  // where the value is; -1 if unknown
};

// Thrown if a number is too large for the expected type.
struct RangeError : ValueError {
    using ValueError::ValueError;
};

// A function that takes and returns untyped values. The same function of a script is represented by the same object.
class ForeignFunction {
public:
    virtual ~ForeignFunction() = default;
    virtual void Call(std::initializer_list<Argument> arguments, const Answer& answer) = 0;
};

enum class ValueKind { Null, Boolean, Integer, Number, Text, Object, List, Record, Function };
std::string_view NameOf(ValueKind kind);

// Interface to untyped values in numbered slots, through which the same code reads and writes a script's stack, a JSON
// document and a plain list of values.
class Values {
public:
    virtual ~Values() = default;

    virtual ValueKind Kind(int slot) = 0;
    // These throw if the slot holds another kind of value, but a script may give a number as text. ReadInteger cuts off
    // fractions.
    virtual bool ReadBoolean(int slot) = 0;
    virtual int64_t ReadInteger(int slot) = 0;
    virtual double ReadNumber(int slot) = 0;
    virtual std::optional<std::string_view> GetText(int slot) = 0;  // nullopt if not a text; a Lua number is converted
    // The address of the object, cast to `type`. nullptr if the slot holds no object of that type, or if the object no
    // longer exists.
    virtual void* Address(int slot, const Type& type) = 0;
    virtual Object GetObject(int slot) = 0;
    virtual const Type* GetType(int slot) = 0;  // the class that the slot holds or names, or nullptr
    virtual std::shared_ptr<ForeignFunction> Function(int slot) = 0;
    virtual size_t Length(int slot) = 0;
    // Whether a list has other numbers than 1, 2, 3 and so on as keys, as a script's table may.
    virtual bool HasGaps(int) { return false; }
    // The slot of a list's element or a record's member (negative if there is none). It is valid until it, or a slot
    // before it, is passed to Drop.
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
    // Pushes a copy of the value at the address.
    virtual void PushValue(const void* address, const Type& type) = 0;
    // Pushes a value that stays where it is, such as a list in an object's field. A script gets a reference to it;
    // JsonValues and ValueList store a copy.
    virtual void PushPart(const void* address, const Type& type, bool isConst) = 0;
    virtual void PushFunction(std::function<void(Values&, int first)> function) = 0;
    virtual void PushFunction(const std::shared_ptr<ForeignFunction>& function) = 0;
    virtual void PushSlot(int slot) = 0;

    // Throws an error that says what the slot holds and what was expected.
    [[noreturn]] void Refuse(int slot, std::string_view expected);

protected:
    int64_t ReadWhole(int slot);  // converts a floating-point number to an integer
};

// The type of a field, property, parameter or result: its name ("int", "Vector3", "list of Transform") and, if known,
// the Type of the value or of a list's elements.
struct ValueInfo {
    std::string name;
    const Type* type = nullptr;
    bool isReturned = false;  // an output parameter: its value is returned after the method's result
};

// Access to a list or map whose C++ type is unknown. Positions count from 0 and are checked by the caller.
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
    // Replaces the content by the list or record in the slot, or leaves it as it was if that can't be read. Null makes
    // the container null or, if it can't be null, empty.
    void Assign(void* self, Values& v, int slot, const Type& type) const;
    // Lists only
    void Insert(void* self, size_t position, Values& v, int value) const;
    // Maps only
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

// Maps objects to their copies while a tree of objects is copied: all are added first, then looked up.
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
    // The hash of an object; its low bits are the place in the table, whose size is a power of two.
    static size_t PlaceOf(const Living* from) { return reinterpret_cast<uintptr_t>(from) * 0x9E3779B97F4A7C15 >> 32; }
    void FillTable() const;

    std::vector<std::pair<const Living*, Living*>> copies_;
    mutable std::vector<uint32_t> table_;  // hash table of indexes into copies_, plus 1; built by the first search
};

enum class MemberKind { Field, Property, Event, Method, StaticProperty, StaticMethod, Constructor, Constant };

struct Member {
    std::string name;
    MemberKind kind;
    ValueInfo value;                    // of a field or property, or a method's result
    std::vector<ValueInfo> parameters;  // of a method, constructor or event
    size_t required = 0;                // how many arguments a call must have
    std::vector<std::string> markers;
    bool stored = false;  // part of the object's own data: copied with it
    const Type* owner = nullptr;

    // `self` is the object's address, cast to the member's owner; static members ignore it.
    std::function<void(void* self, Values& values)> get;
    std::function<void(void* self, Values& values, int slot)> set;
    std::function<void(void* self, Values& values, int first)> call;  // pushes the results
    // How well the arguments fit; negative if they don't.
    int (*match)(Values& values, int first, int count, int required) = nullptr;
    std::function<void(const void* from, void* to, const CopyMap& copies)> copy;

    // Direct access without Values, for members whose type consists of floats only: that type, the getter and the
    // setter.
    const std::type_info* floats = nullptr;
    std::function<void(const void* self, void* value)> read;
    std::function<void(void* self, const void* value)> write;
    bool writesAlone = false;  // `write` is noexcept and runs no scripts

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
    // The object's address as the type `to`; nullptr if the object isn't of that type.
    void* Cast(void* address, const Type& to) const {
        if (!address || this == &to) return address;
        auto offset = OffsetOf(to);
        return offset ? static_cast<char*>(address) + *offset : nullptr;
    }
    bool HasStored() const;  // whether the class or its first base has stored members
    const Type* FirstBase() const;
    std::vector<const Type*> Bases() const;
    // The offset of a base class in an object of this class; none if it is no base.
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
    // The overload that fits best, or the only one that takes `count` arguments; throws if there is none.
    static const Member& Choose(std::span<const Member* const> overloads, Values& values, int first, int count);

    bool IsRecord() const { return isRecord_; }
    bool IsEnum() const { return isEnum_; }
    const std::vector<std::pair<std::string, int64_t>>& EnumValues() const;
    std::optional<int64_t> EnumValue(std::string_view name) const;
    std::string_view EnumName(int64_t value) const;

    // Creation without arguments, and copying; empty if the class doesn't allow it.
    std::function<Object()> create;
    Living* (*make)() = nullptr;  // for classes derived from Living: creates an object that the caller owns
    void (*copyConstruct)(void* to, const void* from) = nullptr;
    void (*destruct)(void* address) = nullptr;  // destroys such a copy; nullptr if the destructor is trivial
    size_t size = 0;
    size_t alignment = 0;
    const Collection* collection = nullptr;  // of lists and maps
    bool isPlain = false;                    // a vector, quaternion or colour: consists of floats only

    // Makes generated classes and enumerations known by name, as members of a namespace.
    static void Register(const std::string& space, std::span<const Schema* const> records,
                         std::span<const EnumSchema* const> enums);

    // Only for the code that describes classes.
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
        ptrdiff_t offset;  // of the class that declares the member, in an object of this class
    };
    const std::vector<Copied>& CopiedMembers() const;
    void DescribeRecord(const Schema& schema);  // defined in base/record_type.cpp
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

// Wraps the object behind a pointer, with its dynamic type if that is described, otherwise with type T.
template <class T>
Object ObjectOf(T* pointer, std::shared_ptr<void> owner = nullptr);

}  // namespace base
