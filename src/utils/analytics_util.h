// Sends analytics events about how the game is played.
#pragma once

#include "base/json.h"

// An analytics service that receives events. The device's own one is always there; more can be added.
class AnalyticsBackend {
public:
    using Parameters = base::OrderedMap<std::string, base::Json>;
    virtual ~AnalyticsBackend() = default;
    virtual void CustomEvent(const std::string& eventName, const std::string& eventValue) = 0;
    virtual void CustomEvent(const std::string& eventName, const Parameters& eventData) = 0;
};

class AnalyticsUtil {
public:
    using IsObject = void;
    static AnalyticsUtil& Instance();
    AnalyticsUtil();
    AnalyticsUtil(const AnalyticsUtil&) = delete;

    void CreateEvent(const std::string& eventName);
    void SetEventParam(const std::string& paramName, base::Json value);      // throws if the event has that parameter
    void SendEvent();                                                        // sends the created event, once
    void SendEvent(const std::string& eventName, const std::string& value);  // ignores `value`

    void AddBackend(std::shared_ptr<AnalyticsBackend> backend) { analyseInterface_.push_back(std::move(backend)); }
    void RemoveBackend(const std::shared_ptr<AnalyticsBackend>& backend) { std::erase(analyseInterface_, backend); }

private:
    std::string eventName_;
    AnalyticsBackend::Parameters eventParam_;
    std::vector<std::shared_ptr<AnalyticsBackend>> analyseInterface_;
};
