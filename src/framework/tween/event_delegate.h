// Callbacks that can stand in scene data: a component with the name of one of its methods.
#pragma once

#include "base/value_list.h"
#include "engine/component.h"

namespace Framework {

class EventDelegate {
public:
    using Callback = base::Callback<void()>;

    // Where an argument comes from: a fixed value or else a property or field of an object; without a field, the object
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
    bool oneShot = false;  // leaves its list after it ran

    bool IsRaw() const { return bool(callback_); }
    bool IsValid() const { return IsRaw() || (target && !methodName.empty()); }
    bool IsEnabled() const { return IsRaw() || (target && target->IsEnabled()); }

    // False when there was nothing to call. What the method takes by a reference that it may change comes back as the
    // parameter's value. A name that leads nowhere is logged.
    bool Execute();

    // Raw ones equal each other, whatever they call: removing one takes the first that a list has.
    bool operator==(const EventDelegate& other) const;
    bool Calls(const Callback& callback) const { return callback && callback_ == callback; }

    // Lists

    using List = std::vector<EventDelegate>;

    // Runs all in order; they may change the list. One that fails is logged and the next one runs.
    static void Execute(List& list);
    static bool IsValid(const List& list);
    static void Set(List& list, EventDelegate entry);  // in place of all others
    // Unless the list has one that does the same.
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

// Copies of objects call what their data names. A function was given to the original alone.
inline void CopyValue(const EventDelegate& from, EventDelegate& to, const base::CopyMap& copies) {
    to = {};
    base::Type::Of<EventDelegate>().Copy(&from, &to, copies);
}

}  // namespace Framework
