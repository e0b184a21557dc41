// Assets of one kind that views refer to by name. Each is loaded on first use, and shared by all its users.
#pragma once

#include "base/log.h"
#include "framework/module.h"
#include "resources/resource_manager.h"

namespace XUI {

// Each file holds an Object, which refers to a Value that a Control shows: for example an XUISpriteObject, a sprite and
// an image.
template <class Object, class Value, class Control>
class NamedAssets {
public:
    using Callback = base::Callback<void(base::Ref<Value>)>;
    using Shown = Control;

    // `kind` ("Sprite") is the folder of the files; `inLog` is the name of the kind in log messages.
    NamedAssets(std::string kind, std::string inLog, base::Ref<Value> Object::*value,
                void (Control::*show)(base::Ref<Value>))
        : kind_(std::move(kind)), inLog_(std::move(inLog)), value_(value), show_(show) {}

    // Sets the asset on the control, or passes it to the callback: at once if it is loaded, otherwise as soon as it is.
    // A control ends up with the asset that was last asked for, in whatever order they arrive.
    // Once an asset has failed to load, Fill does nothing for its name until LetGo is called.
    void Fill(const std::string& name, Control* control);
    void Fill(const std::string& name, Callback callback);
    void StopWaiting(const std::string& name, const Control* control);

    void LetGo(const std::string& name);
    void LetGoOfAll();

private:
    struct Entry {
        Framework::ResourceRef resource;
        base::Ref<Value> value;
        bool hasFailed = false;
        std::vector<Callback> callbacks;
    };
    struct Waiting {
        std::string name;
        base::Ref<Control> control;
    };
    Entry& EntryOf(const std::string& name);
    void OnArrival(const std::string& name, Entry& entry, const Framework::ResourceRef& loaded);

    std::string kind_, inLog_;
    base::Ref<Value> Object::*value_;
    void (Control::*show_)(base::Ref<Value>);
    std::unordered_map<std::string, std::shared_ptr<Entry>> entries_;
    std::vector<Waiting> waiting_;  // in the order in which they have asked
};

// Base of the modules that provide the assets of one kind.
template <class Self, class Assets>
class NamedAssetsModule : public Framework::IModule {
public:
    static Self& Instance() { return engine::Current().Service<Self>(); }

    void Init() override { isInit_ = true; }
    bool IsInited() override { return isInit_; }
    void Fini() override {
        assets_.LetGoOfAll();
        isInit_ = false;
    }

    static void Describe(auto& type, const char* fill) {
        type.template base<Framework::IModule>().staticProperty("Instance", &Self::Instance);
        type.function(fill, [](const std::string& name, typename Assets::Shown* control) {
            Instance().assets_.Fill(name, control);
        });
        type.function(fill, [](const std::string& name, typename Assets::Callback callback) {
            Instance().assets_.Fill(name, std::move(callback));
        });
    }

protected:
    template <class... Args>
    explicit NamedAssetsModule(const Args&... args) : assets_(args...) {}

    Assets assets_;

private:
    bool isInit_ = false;
};

template <class Object, class Value, class Control>
auto NamedAssets<Object, Value, Control>::EntryOf(const std::string& name) -> Entry& {
    std::shared_ptr<Entry>& entry = entries_[name];
    if (entry) return *entry;
    entry = std::make_shared<Entry>();
    entry->resource = Framework::ResourceManager::Instance().LoadAsync(
        "prefabs/ui/" + kind_ + "/" + name,
        [this, name, weak = std::weak_ptr(entry)](const Framework::ResourceRef& loaded) {
            if (const auto waiting = weak.lock()) OnArrival(name, *waiting, loaded);
        });
    return *entry;
}

template <class Object, class Value, class Control>
void NamedAssets<Object, Value, Control>::Fill(const std::string& name, Control* control) {
    if (!control) return;
    Entry& entry = EntryOf(name);
    if (entry.hasFailed) return;
    if (!entry.value) return waiting_.push_back({name, control});
    std::erase_if(waiting_, [control](auto& waiting) { return waiting.control == control; });
    (control->*show_)(entry.value);
}

template <class Object, class Value, class Control>
void NamedAssets<Object, Value, Control>::Fill(const std::string& name, Callback callback) {
    if (!callback) return;
    Entry& entry = EntryOf(name);
    if (entry.hasFailed) return;
    if (!entry.value) return entry.callbacks.push_back(std::move(callback));
    callback(entry.value);
}

template <class Object, class Value, class Control>
void NamedAssets<Object, Value, Control>::OnArrival(const std::string& name, Entry& entry,
                                                    const Framework::ResourceRef& loaded) {
    const auto callbacks = std::exchange(entry.callbacks, {});
    auto isForThis = [&](auto& waiting) { return waiting.name == name; };
    auto* object = dynamic_cast<Object*>(loaded->Asset());
    entry.hasFailed = !object;
    if (!object) std::erase_if(waiting_, isForThis);
    if (!loaded->Asset()) return base::log::Info("XUI Error:Load " + inLog_ + " resource faild! resName = " + name);
    if (!object) throw std::runtime_error("this is no " + base::Type::Of<Object>().Name());
    const base::Ref<Value> arrived = entry.value = object->*value_;
    base::CallEach(callbacks, arrived);
    for (auto next = std::ranges::find_if(waiting_, isForThis); next != waiting_.end();
         next = std::ranges::find_if(waiting_, isForThis)) {
        const base::Ref<Control> control = next->control;
        auto isOutdated = [&](auto& waiting) { return waiting.control == control; };
        waiting_.erase(std::remove_if(waiting_.begin(), next + 1, isOutdated), next + 1);
        if (control) (control.Get()->*show_)(arrived);
    }
}

template <class Object, class Value, class Control>
void NamedAssets<Object, Value, Control>::StopWaiting(const std::string& name, const Control* control) {
    std::erase_if(waiting_, [&](auto& waiting) { return waiting.name == name && waiting.control == control; });
}

template <class Object, class Value, class Control>
void NamedAssets<Object, Value, Control>::LetGo(const std::string& name) {
    auto found = entries_.find(name);
    if (found == entries_.end()) return;
    Framework::ResourceManager::Instance().Unload(found->second->resource);
    entries_.erase(found);
    std::erase_if(waiting_, [&](auto& waiting) { return waiting.name == name; });
}

template <class Object, class Value, class Control>
void NamedAssets<Object, Value, Control>::LetGoOfAll() {
    for (auto& [name, entry] : entries_) Framework::ResourceManager::Instance().Unload(entry->resource);
    entries_.clear();
    waiting_.clear();
}

}  // namespace XUI
