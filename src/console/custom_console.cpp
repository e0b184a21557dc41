// Debug output of the scripts, which is logged only while it is enabled.
#include "base/describe.h"
#include "base/log.h"
#include "engine/engine.h"

struct CustomConsoleLogger {
    using IsObject = void;
    std::vector<std::string> logList;
    void Print(const std::string& msg) { logList.push_back(msg); }
};

struct CustomConsole {
    using IsObject = void;
    struct Shared {
        std::shared_ptr<CustomConsole> Instance = std::make_shared<CustomConsole>();
        bool Enable = false;
        bool IsDebugLog = true;
    };
    base::OrderedMap<std::string, std::shared_ptr<CustomConsoleLogger>> logDict;

    static Shared& Get() { return engine::Current().Service<Shared>(); }
    static void Print(const std::string& msg, const std::string&) {
        if (Get().Enable && Get().IsDebugLog) base::log::Info(msg);
    }
};

DESCRIBE(CustomConsoleLogger, "CustomConsoleLogger") {
    type.constructor<>();
    MEMBERS(logList, Print);
}

DESCRIBE(CustomConsole, "CustomConsole") {
    type.constructor<>();
    MEMBERS(logDict);
    type.staticProperty(
        "Instance", [] { return CustomConsole::Get().Instance; },
        [](std::shared_ptr<CustomConsole> other) { CustomConsole::Get().Instance = std::move(other); });
    type.staticProperty(
        "Enable", [] { return CustomConsole::Get().Enable; }, [](bool on) { CustomConsole::Get().Enable = on; });
    type.staticProperty(
        "IsDebugLog", [] { return CustomConsole::Get().IsDebugLog; },
        [](bool on) { CustomConsole::Get().IsDebugLog = on; });
    type.function("Print", &CustomConsole::Print, "");
}
