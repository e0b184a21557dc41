#include "framework/tween/event_delegate.h"

#include "base/format.h"
#include "base/log.h"
#include "base/text.h"
#include "framework/helpers/linq.h"

namespace Framework {

using namespace base;

DESCRIBE(EventDelegate::Parameter, "Framework.EventDelegate.Parameter") {
    MEMBERS(obj, field, value);
}

DESCRIBE(EventDelegate, "Framework.EventDelegate") {
    type.constructor<EventDelegate::Callback>().constructor<engine::Component&, std::string>();
    MEMBERS(target, methodName, parameters, oneShot);
    type.property("isValid", [](const EventDelegate& self) { return self.IsValid(); });
    type.property("isEnabled", &EventDelegate::IsEnabled);
    type.method("Execute", [](EventDelegate& self) { return self.Execute(); });
}

bool EventDelegate::operator==(const EventDelegate& other) const {
    return target == other.target && methodName == other.methodName;
}

bool EventDelegate::DoesTheSame(const EventDelegate& other) const {
    return *this == other && callback_ == other.callback_;
}

std::string ToText(const EventDelegate& entry) {
    if (!entry.target) return entry.IsRaw() ? "[delegate]" : "";
    return entry.target->GetType().ShortName() + "/" + (entry.methodName.empty() ? "[delegate]" : entry.methodName);
}

// Calling

bool EventDelegate::Execute() {
    if (callback_) {
        callback_();
        return true;
    }
    const Member* method = IsValid() ? FindMethod() : nullptr;
    if (method) Call(*method);
    return method;
}

// Skips classes with several methods of that name, because the data doesn't say which one is meant.
const Member* EventDelegate::FindMethod() const {
    const Type& type = target->GetType();
    std::map<const Type*, int> count;
    auto overloads = type.Overloads(methodName);
    for (const Member* method : overloads) ++count[method->owner];
    auto found =
        std::find_if(overloads.begin(), overloads.end(), [&](auto* method) { return count[method->owner] == 1; });
    if (found == overloads.end()) {
        log::Error(Format("Could not find method '{0}' on {1}", methodName, type.Name()));
        return nullptr;
    }
    if (!(*found)->value.name.empty()) {
        log::Error(Format("{0}.{1} must have a 'void' return type.", type.Name(), methodName));
        return nullptr;
    }
    return *found;
}

static std::string Listed(const std::vector<std::string>& names) {
    return names.empty() ? "no arguments" : Join(", ", names);
}

void EventDelegate::Call(const Member& method) {
    parameters.resize(std::max(parameters.size(), method.parameters.size()));
    ValueList values;
    for (size_t i = 0; i < method.parameters.size(); ++i) parameters[i].Push(values);
    const int count = values.Count();
    void* self = target->GetType().Cast(dynamic_cast<void*>(target.Get()), *method.owner);
    try {
        method.call(self, values, 0);
    } catch (const ValueError& error) {
        std::vector<std::string> expected, received;
        for (auto& parameter : method.parameters) expected.push_back(parameter.name);
        for (size_t i = 0; i < method.parameters.size(); ++i) received.push_back(parameters[i].TypeName());
        log::Error(Format("Error calling {0}.{1}: {2}\n  Expected: {3}\n  Received: {4}\n", target->GetType().Name(),
                          methodName, error, Listed(expected), Listed(received)));
        return;
    }
    int result = count;
    for (size_t i = 0; i < method.parameters.size() && result < values.Count(); ++i)
        if (method.parameters[i].isReturned) parameters[i].value = values[result++];
}

void EventDelegate::Parameter::Push(Values& values) const {
    if (!std::holds_alternative<std::monostate>(value)) return Convert<Value>::Write(values, value);
    const Member* member = obj.IsMissing() || field.empty() ? nullptr : obj.type->FindMember(field);
    if (member && member->get)
        member->get(obj.type->Cast(obj.address, *member->owner), values);
    else
        obj.IsMissing() ? values.PushNull() : values.PushObject(obj);
}

std::string EventDelegate::Parameter::TypeName() const {
    if (auto* object = std::get_if<Object>(&value); object && object->type) return object->type->Name();
    if (!std::holds_alternative<std::monostate>(value)) {
        ValueList values;
        Convert<Value>::Write(values, value);
        return std::string(base::NameOf(values.Kind(0)));
    }
    return obj.type ? obj.type->Name() : "nothing";
}

// Lists

void EventDelegate::Execute(List& list) {
    for (size_t i = 0; i < list.size();) {
        EventDelegate entry = list[i];
        try {
            entry.Execute();
        } catch (const std::exception& error) {
            log::Error(error.what());
        }
        if (i >= list.size() || !list[i].DoesTheSame(entry)) continue;  // the entry has changed the list
        if (entry.oneShot)
            list.erase(list.begin() + i);
        else
            list[i++] = std::move(entry);
    }
}

bool EventDelegate::IsValid(const List& list) {
    return LinqUtils::Linq::Any(list, [](const EventDelegate& entry) { return entry.IsValid(); });
}

void EventDelegate::Set(List& list, EventDelegate entry) {
    list.clear();
    list.push_back(std::move(entry));
}

void EventDelegate::Add(List& list, EventDelegate entry) {
    auto same = [&](const EventDelegate& other) { return other.DoesTheSame(entry); };
    if (std::none_of(list.begin(), list.end(), same)) list.push_back(std::move(entry));
}

bool EventDelegate::Remove(List& list, const Callback& callback) {
    auto found = std::find_if(list.begin(), list.end(), [&](auto& entry) { return entry.Calls(callback); });
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

bool EventDelegate::Remove(List& list, const EventDelegate& entry) {
    auto found = std::find(list.begin(), list.end(), entry);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

}  // namespace Framework
