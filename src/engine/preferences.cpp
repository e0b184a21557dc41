/*
 * Holds the settings as one JSON object in memory and mirrors it to a file in the host's writable
 * folder. The Store reads that file when it is constructed; getters and setters then work on
 * memory alone, and setters mark it as changed. Save writes only if something has changed.
 */
#include "engine/preferences.h"

#include <filesystem>
#include <fstream>

#include "base/json.h"
#include "base/log.h"
#include "engine/engine.h"

namespace engine::Preferences {
namespace {

using base::Json;

struct Store {
    std::filesystem::path path;
    Json values = Json::object();
    bool isChanged = false;

    explicit Store(Engine& engine) : path(engine.GetHost().WritableFolder() + "/preferences.json") {
        // The handler captures this store's address, so the store must not move.
        engine.OnPaused.Add([this](bool paused) {
            if (paused) Save();
        });
        std::ifstream file(path);
        if (!file) return;
        // With false as the last argument, a syntax error gives a discarded value instead of an
        // exception, and the check for an object catches it.
        Json read = Json::parse(file, nullptr, false);
        if (read.is_object())
            values = std::move(read);
        else
            base::log::Error("The settings in " + path.string() + " can't be read and start anew");
    }
    ~Store() { Save(); }

    // The old file stands until the new one is whole.
    void Save() {
        if (!std::exchange(isChanged, false)) return;
        std::filesystem::path fresh = path;
        fresh += ".new";
        std::ofstream file(fresh);
        // Invalid UTF-8 is replaced, as dump would otherwise throw, even out of the destructor.
        file << values.dump(1, ' ', false, Json::error_handler_t::replace);
        // Closing flushes the file, so the check below also sees errors of the last write.
        file.close();
        std::error_code error;
        if (file) std::filesystem::rename(fresh, path, error);
        if (!file || error) base::log::Error("The settings can't be written to " + path.string());
    }
};

Store& Current() {
    // The qualified name is needed: a plain Current would call this function itself.
    return engine::Current().Service<Store>();
}

const Json* Find(const std::string& name) {
    auto found = Current().values.find(name);
    return found == Current().values.end() ? nullptr : &*found;
}

void Set(const std::string& name, Json value) {
    Current().values[name] = std::move(value);
    Current().isChanged = true;
}

}  // namespace

int GetInt(const std::string& name, int fallback) {
    const Json* value = Find(name);
    return value && value->is_number_integer() ? value->get<int>() : fallback;
}
float GetFloat(const std::string& name, float fallback) {
    const Json* value = Find(name);
    // An integer doesn't count: after SetInt with 2, this returns the fallback. SetFloat with 2 is
    // written as 2.0 and stays a float when read back.
    return value && value->is_number_float() ? value->get<float>() : fallback;
}
std::string GetString(const std::string& name, const std::string& fallback) {
    const Json* value = Find(name);
    return value && value->is_string() ? value->get<std::string>() : fallback;
}

void SetInt(const std::string& name, int value) {
    Set(name, value);
}
void SetFloat(const std::string& name, float value) {
    Set(name, value);
}
void SetString(const std::string& name, const std::string& value) {
    Set(name, value);
}

bool Has(const std::string& name) {
    return Find(name);
}
void Delete(const std::string& name) {
    // The |= keeps an earlier unsaved change when the name doesn't exist.
    Current().isChanged |= Current().values.erase(name) > 0;
}
void DeleteAll() {
    Current().values.clear();
    Current().isChanged = true;
}
void Save() {
    Current().Save();
}

}  // namespace engine::Preferences
