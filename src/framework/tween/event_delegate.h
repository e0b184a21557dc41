// Callbacks that can be stored in scene data: a component and the name of one of its methods.
#pragma once

#include "base/value_list.h"
#include "engine/component.h"

namespace Framework {

class EventDelegate {
public:
    using Callback = base::Callback<void()>;

    // The source of an argument: a fixed value, or else a property or field of an object; without a field, the object
    // itself.
    struct Parameter {
        base::Object obj{};
        std::string field{};
        base::Value value{};

        void Push(base::Values& values) const;
        std::string TypeName() const;  // of the value or else of the object
    };

    EventDelegate() = default;
    EventDelegate(Callback callback) : callback_(std::move(callback)) {}
    EventDelegate(engine::Component& target, std::string methodName)
        : target(&target), methodName(std::move(methodName)) {}

    base::Ref<engine::Component> target;
    std::string methodName;
    std::vector<Parameter> parameters;
    bool oneShot = false;  // removed from its list after it has run

    bool IsRaw() const { return bool(callback_); }
    bool IsValid() const { return IsRaw() || (target && !methodName.empty()); }
    bool IsEnabled() const { return IsRaw() || (target && target->IsEnabled()); }

    // Returns false if there was nothing to call. Arguments that the method takes by non-const reference are written
    // back to the parameters' values. An unknown method name is logged.
    bool Execute();

    // Ignores callbacks: delegates that hold one are all equal, and Remove(list, entry) removes the first of them.
    bool operator==(const EventDelegate& other) const;
    bool Calls(const Callback& callback) const { return callback && callback_ == callback; }

    // Lists

    using List = std::vector<EventDelegate>;

    // Runs all entries in order; they may change the list. An exception is logged, and the next entry runs.
    static void Execute(List& list);
    static bool IsValid(const List& list);
    static void Set(List& list, EventDelegate entry);  // replaces all others
    // Does nothing if the list has an entry that does the same.
    static void Add(List& list, EventDelegate entry);
    static bool Remove(List& list, const Callback& callback);
    static bool Remove(List& list, const EventDelegate& entry);

private:
    bool DoesTheSame(const EventDelegate& other) const;
    const base::Member* FindMethod() const;
    void Call(const base::Member& method);

    Callback callback_;
};

std::string ToText(const EventDelegate& entry);  // "TweenScale/OnDone"

// Called when a scene object is copied. Copies everything but the callback, which was meant for the original alone.
inline void CopyValue(const EventDelegate& from, EventDelegate& to, const base::CopyMap& copies) {
    to = {};
    base::Type::Of<EventDelegate>().Copy(&from, &to, copies);
}

}  // namespace Framework
