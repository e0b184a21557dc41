#include "utils/analytics_util.h"

#include "base/describe.h"
#include "base/log.h"
#include "engine/engine.h"

namespace {

// The analytics service of the device.
class DeviceAnalytics final : public AnalyticsBackend {
public:
    static constexpr size_t MAX_PARAMETERS = 9;

    void CustomEvent(const std::string& eventName, const std::string&) override {
        engine::Current().GetHost().CustomEvent(eventName, {});
    }
    void CustomEvent(const std::string& eventName, const Parameters& eventData) override {
        base::Json parameters = base::Json::object();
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
    _eventName = eventName;
    _eventParam.Clear();
}

void AnalyticsUtil::SetEventParam(const std::string& paramName, base::Json value) {
    if (!_eventParam.Add(paramName, std::move(value)))
        throw std::invalid_argument("The event " + _eventName + " has a parameter " + paramName + " already");
}

void AnalyticsUtil::SendEvent() {
    std::string name = std::exchange(_eventName, "");
    if (name.empty()) return;
    for (auto& backend : _analyseInterface) {
        if (_eventParam.empty())
            backend->CustomEvent(name, "");
        else
            backend->CustomEvent(name, _eventParam);
    }
}

void AnalyticsUtil::SendEvent(const std::string& eventName, const std::string&) {
    _eventName.clear();
    if (eventName.empty()) return;
    for (auto& backend : _analyseInterface) backend->CustomEvent(eventName, "");
}

DESCRIBE(AnalyticsUtil, "AnalyticsUtil") {
    MEMBERS(CreateEvent, SetEventParam);
    PROPERTIES(Instance);
    type.method("SendEvent", [](AnalyticsUtil& self) { self.SendEvent(); });
    type.method("SendEvent", [](AnalyticsUtil& self, const std::string& name, const std::string& value) {
        self.SendEvent(name, value);
    });
}
