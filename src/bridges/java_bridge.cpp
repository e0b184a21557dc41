/*
 * Provides the bridge for calls to Java. The engine holds one bridge as a service; if none was
 * set, the first use creates a ScriptedJava that answers from a JSON file. CallStatic records each
 * question, applies the changes that the call triggers, and then looks up the answer.
 */
#include "bridges/java_bridge.h"

#include "base/text.h"
#include "engine/engine.h"
#include "engine/files.h"

using base::Json;

static std::shared_ptr<JavaBridge>& Bridge() {
    return engine::Current().Service<std::shared_ptr<JavaBridge>>();
}

static std::shared_ptr<ScriptedJava> SamplePhone() {
    auto phone = std::make_shared<ScriptedJava>();
    const std::string file = engine::Current().GetHost().DataFolder() + "/Phone/answers.json";
    // Without the file, there are no answers and calls return null. A file that exists must have
    // both members, as `at` throws otherwise.
    if (!engine::Files::Exists(file)) return phone;
    const Json play = base::ParseJson(engine::Files::Read(file), file);
    phone->answers = play.at("answers").get<std::map<std::string, Json>>();
    phone->after = play.at("after").get<std::map<std::string, Json>>();
    return phone;
}

JavaBridge& JavaBridge::Instance() {
    auto& bridge = Bridge();
    if (!bridge) bridge = SamplePhone();
    return *bridge;
}

void JavaBridge::SetInstance(std::shared_ptr<JavaBridge> bridge) {
    // After a null bridge, the next Instance call builds a new scripted one.
    Bridge() = std::move(bridge);
}

// Replaces each "{name}" in the answer by the member `name` of the argument, which is a JSON object written as text.
static Json Filled(Json answer, const Json& argument) {
    if (answer.is_array())
        for (Json& each : answer) each = Filled(each, argument);
    if (!answer.is_string() || !argument.is_string()) return answer;
    const Json members = base::ParseJsonOrNull(argument.get<std::string>());
    if (!members.is_object()) return answer;
    auto text = answer.get<std::string>();
    // With the argument {"id": "a7"}, "user-{id}" becomes "user-a7". Members that aren't strings
    // leave their placeholder as it is.
    for (auto& [name, value] : members.items())
        if (value.is_string()) text = base::Replace(text, "{" + name + "}", value.get<std::string>());
    return text;
}

Json ScriptedJava::CallStatic(const std::string&, const std::string& method, const Json& argument) {
    constexpr size_t KEPT = 1000;  // limits the memory, as polled methods are called in every frame
    if (asked.size() == KEPT) asked.erase(asked.begin(), asked.begin() + KEPT / 2);
    asked.push_back({method, argument});
    // Runs before the lookup, so a call can also change its own answer.
    if (auto next = after.find(method); next != after.end())
        for (auto& [name, given] : next->second.items()) answers[name] = Filled(given, argument);

    auto answer = answers.find(method);
    if (answer == answers.end()) return nullptr;
    // A single value is returned each time, but an array is used up: ["a", "b"] gives "a", "b",
    // then null.
    if (!answer->second.is_array()) return answer->second;
    if (answer->second.empty()) return nullptr;
    Json next = answer->second.front();
    answer->second.erase(answer->second.begin());
    return next;
}

// Counts only the questions still kept, as CallStatic drops the oldest half at its limit.
int ScriptedJava::Count(const std::string& method) const {
    return int(std::count_if(asked.begin(), asked.end(), [&](const Question& q) { return q.method == method; }));
}
