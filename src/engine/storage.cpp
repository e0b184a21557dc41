/*
 * Keeps a sorted map of whole numbers, fractions and texts in memory and mirrors it to
 * storage.json in the host's writable folder. The free functions at the end reach one Store
 * through the current engine's services; its constructor loads the file and hooks the store into
 * the engine. A real change sets a time for writing, which a step at the end of the frame compares
 * with the unscaled clock. Pausing, destruction and an explicit Flush write at once if something
 * has changed.
 */
#include "engine/storage.h"

#include "base/json.h"
#include "base/log.h"
#include "base/unicode.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/time.h"

namespace engine::Storage {
namespace {

using namespace base;

using Value = std::variant<int, float, std::string>;
// Sorted, unlike base::Json, which compares each new key with all those before it.
using Document = nlohmann::json;

// The form of the number decides the type: 3 becomes an int and 3.0 a float. Anything else, such
// as 3000000000, true or a list, throws, and Load then gives up the whole document.
Value ReadValue(const std::string& key, const Document& json) {
    if (json.is_string()) return json.get<std::string>();
    if (json.is_number_float()) return json.get<float>();
    if (json.is_number_integer())
        if (auto number = json.get<int64_t>(); std::in_range<int>(number)) return int(number);
    throw std::runtime_error(key + " is " + json.dump().substr(0, 40));
}

class Store {
public:
    explicit Store(Engine& engine) : path_(engine.GetHost().WritableFolder() + "/storage.json") {
        if (Files::Exists(path_)) Load();
        engine.OnPaused.Add([this](bool paused) {
            if (paused) Flush();
        });
        engine.AddStep(Engine::Stage::EndOfFrame, [this] {
            constexpr double UNTIL_NEXT_TRY = 60;  // seconds; a full disk may have space again by then
            if (Time::UnscaledNow() < flushAt_) return;
            // Set before the attempt: a successful Flush resets it to NEVER, a failed one leaves
            // it, so the next try comes a minute later unless a new change brings it forward.
            flushAt_ = Time::UnscaledNow() + UNTIL_NEXT_TRY;
            Flush();
        });
    }
    ~Store() { Flush(); }

    static Store& Get() { return Current().Service<Store>(); }

    const Value* Find(std::string_view key) const {
        auto found = values_.find(ToUtf8(key));
        return found == values_.end() ? nullptr : &found->second;
    }
    template <class T>
    T Find(std::string_view key, T otherwise) const {
        const Value* value = Find(key);
        // Types are not converted: a stored 2.5 asked for as an int gives `otherwise`.
        const T* wanted = value ? std::get_if<T>(value) : nullptr;
        return wanted ? *wanted : otherwise;
    }
    void Set(std::string_view key, Value value) {
        // An equal value causes no write. The comparison includes the type, so 1.0f in place of 1
        // is a change.
        if (const Value* kept = Find(key); kept && *kept == value) return;
        values_[ToUtf8(key)] = std::move(value);
        Changed();
    }
    void Delete(std::string_view key) {
        if (values_.erase(ToUtf8(key))) Changed();
    }

    bool Flush() {
        if (!isChanged_) return true;
        try {
            Document json = Document::object();
            for (auto& [key, value] : values_)
                std::visit([&json, &key = key](auto& plain) { json[key] = plain; }, value);
            Files::Write(path_, json.dump(1));
            // Reached only if writing didn't throw, so after a failure the changes still count as
            // unsaved.
            isChanged_ = false;
            flushAt_ = NEVER;
        } catch (const std::exception& error) {
            log::Error(std::string("The stored values can't be saved. ") + error.what());
        }
        return !isChanged_;
    }

private:
    // Several changes are written together, so a crash loses those of the last seconds.
    void Changed() {
        constexpr double DELAY = 3;
        isChanged_ = true;
        // The earliest time wins: changes at 10 and 12 seconds are both written at 13, and a
        // steady stream of changes can't put the writing off.
        flushAt_ = std::min(flushAt_, Time::UnscaledNow() + DELAY);
    }
    void Load() {
        try {
            const std::string text = Files::Read(path_);
            CheckJsonNesting(text);
            const Document json = Document::parse(text);
            if (!json.is_object()) throw std::runtime_error("it is no record");
            for (auto& [key, value] : json.items()) values_[key] = ReadValue(key, value);
        } catch (const std::exception& error) {
            // ReadValue may have thrown halfway, so the entries read before it are dropped too.
            values_.clear();
            const std::string aside = path_ + ".damaged";
            std::rename(path_.c_str(), aside.c_str());
            log::Error("The stored values are damaged and begin anew; the old ones are in " + aside + ". " +
                       error.what());
        }
    }

    std::string path_;
    std::map<std::string, Value> values_;  // keys and texts are valid UTF-8, as JSON requires
    bool isChanged_ = false;
    static constexpr double NEVER = std::numeric_limits<double>::infinity();
    // Infinity means that no write is due.
    double flushAt_ = NEVER;
};

}  // namespace

bool Has(std::string_view key) {
    return Store::Get().Find(key);
}
int GetInt(std::string_view key, int otherwise) {
    return Store::Get().Find(key, otherwise);
}
float GetFloat(std::string_view key, float otherwise) {
    return Store::Get().Find(key, otherwise);
}
std::string GetText(std::string_view key, std::string_view otherwise) {
    return Store::Get().Find(key, std::string(otherwise));
}

void SetInt(std::string_view key, int value) {
    Store::Get().Set(key, value);
}
void SetFloat(std::string_view key, float value) {
    // JSON has no NaN or infinity. They would be written as null, which ReadValue refuses at the
    // next start.
    if (!std::isfinite(value)) throw std::invalid_argument(std::string(key) + " can't be stored: it is no number");
    Store::Get().Set(key, value);
}
void SetText(std::string_view key, std::string_view value) {
    Store::Get().Set(key, ToUtf8(value));
}
void Delete(std::string_view key) {
    Store::Get().Delete(key);
}

bool Flush() {
    return Store::Get().Flush();
}

}  // namespace engine::Storage
