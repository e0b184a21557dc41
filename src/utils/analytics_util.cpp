/*
 * Collects one event at a time and passes it to the registered backends, of which the constructor
 * adds the one for the device. CreateEvent starts an event and drops old parameters, SetEventParam
 * adds to it, and SendEvent sends it and clears its name. The instance is shared, so the calls for
 * one event must not be interleaved with those for another.
 */
#include "utils/analytics_util.h"

#include "base/describe.h"
#include "base/log.h"
#include "engine/engine.h"

namespace {

class DeviceAnalytics final : public AnalyticsBackend {
public:
    static constexpr size_t MAX_PARAMETERS = 9;

    void CustomEvent(const std::string& eventName, const std::string&) override {
        engine::Current().GetHost().CustomEvent(eventName, {});
    }
    void CustomEvent(const std::string& eventName, const Parameters& eventData) override {
        base::Json parameters = base::Json::object();
        // Of eleven parameters, the first nine in iteration order are sent and two are left out;
        // the event still goes through.
        for (auto& [name, value] : eventData)
            if (parameters.size() < MAX_PARAMETERS) parameters[name] = value;
        if (eventData.size() > MAX_PARAMETERS) base::log::Info("Analytics Event with too many params.");
        engine::Current().GetHost().CustomEvent(eventName, parameters);
    }
};

}  // namespace

AnalyticsUtil& AnalyticsUtil::Instance() {
    return engine::Current().Service<AnalyticsUtil>();
}

AnalyticsUtil::AnalyticsUtil() {
    AddBackend(std::make_shared<DeviceAnalytics>());
}

void AnalyticsUtil::CreateEvent(const std::string& eventName) {
    eventName_ = eventName;
    eventParam_.Clear();
}

void AnalyticsUtil::SetEventParam(const std::string& paramName, base::Json value) {
    // Add refuses a name that is already there, so a parameter can be set once per event.
    if (!eventParam_.Add(paramName, std::move(value)))
        throw std::invalid_argument("The event " + eventName_ + " has a parameter " + paramName + " already");
}

void AnalyticsUtil::SendEvent() {
    // Taking the name out makes a second SendEvent without a new CreateEvent do nothing.
    std::string name = std::exchange(eventName_, "");
    if (name.empty()) return;
    for (auto& backend : analyseInterface_) {
        if (eventParam_.empty())
            backend->CustomEvent(name, "");
        else
            backend->CustomEvent(name, eventParam_);
    }
}

void AnalyticsUtil::SendEvent(const std::string& eventName, const std::string&) {
    // Abandons an event that was created but not sent.
    eventName_.clear();
    if (eventName.empty()) return;
    for (auto& backend : analyseInterface_) backend->CustomEvent(eventName, "");
}

DESCRIBE(AnalyticsUtil, "AnalyticsUtil") {
    MEMBERS(CreateEvent, SetEventParam);
    PROPERTIES(Instance);
    type.method("SendEvent", [](AnalyticsUtil& self) { self.SendEvent(); });
    type.method("SendEvent", [](AnalyticsUtil& self, const std::string& name, const std::string& value) {
        self.SendEvent(name, value);
    });
}
