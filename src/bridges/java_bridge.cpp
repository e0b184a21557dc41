#include "bridges/java_bridge.h"

using base::Json;

namespace {

std::shared_ptr<JavaBridge>& Current() {
    static std::shared_ptr<JavaBridge> bridge = std::make_shared<ScriptedJava>();
    return bridge;
}

}  // namespace

JavaBridge& JavaBridge::Instance() {
    return *Current();
}

void JavaBridge::SetInstance(std::shared_ptr<JavaBridge> bridge) {
    Current() = std::move(bridge);
}

Json ScriptedJava::CallStatic(const std::string&, const std::string& method, const Json& argument) {
    constexpr size_t KEPT = 1000;  // polled methods are asked in every frame
    if (asked.size() == KEPT) asked.erase(asked.begin(), asked.begin() + KEPT / 2);
    asked.push_back({method, argument});

    auto answer = answers.find(method);
    if (answer == answers.end()) return nullptr;
    if (!answer->second.is_array()) return answer->second;
    if (answer->second.empty()) return nullptr;
    Json next = answer->second.front();
    answer->second.erase(answer->second.begin());
    return next;
}

int ScriptedJava::Count(const std::string& method) const {
    return int(std::count_if(asked.begin(), asked.end(), [&](const Question& q) { return q.method == method; }));
}
