#include "ui/sprite_manager.h"

#include "core/net_data_manager.h"

namespace XUI {

using namespace base;
using Framework::ResourceManager;

DESCRIBE(XUISpriteObject, "XUI.XUISpriteObject") {
    type.base<engine::Asset>();
    type.field("sprite", &XUISpriteObject::sprite);
}

DESCRIBE(XUISpriteManager, "XUI.XUISpriteManager") {
    using Self = XUISpriteManager;
    type.staticProperty("Instance", &Self::Instance);
    type.function("FillSprite",
                  [](const std::string& name, engine::SpriteImage* image) { Self::FillSprite(name, image); });
    type.function("FillSprite",
                  [](const std::string& name, Self::Callback call) { Self::FillSprite(name, std::move(call)); });
    type.function("EmptySprite", &Self::EmptySprite);
}

void XUISpriteManager::Fini() {
    for (auto& [name, entry] : entries_) ResourceManager::Instance().Unload(entry->resource);
    entries_.clear();
    isInit_ = false;
}

XUISpriteManager::Entry& XUISpriteManager::EntryOf(const std::string& name) {
    std::shared_ptr<Entry>& entry = entries_[name];
    if (entry) return *entry;
    entry = std::make_shared<Entry>();
    entry->name = name;
    entry->resource = ResourceManager::Instance().LoadAsync(
        std::string(FOLDER) + name, [weak = std::weak_ptr(entry)](const Framework::ResourceRef& loaded) {
            if (const auto waiting = weak.lock()) waiting->OnLoadedRes(loaded);
        });
    return *entry;
}

void XUISpriteManager::FillSprite(const std::string& spriteName, engine::SpriteImage* image) {
    if (!image) return;
    Entry& entry = Instance().EntryOf(spriteName);
    if (!entry.sprite) return entry.images.push_back(image);
    image->SetSprite(entry.sprite);
}

void XUISpriteManager::FillSprite(const std::string& spriteName, Callback onCallBack) {
    if (!onCallBack) return;
    Entry& entry = Instance().EntryOf(spriteName);
    if (!entry.sprite) return entry.callbacks.push_back(std::move(onCallBack));
    onCallBack(entry.sprite);
}

void XUISpriteManager::Entry::OnLoadedRes(const Framework::ResourceRef& loaded) {
    const auto waitingCallbacks = std::exchange(callbacks, {});
    const auto waitingImages = std::exchange(images, {});
    auto* asset = loaded ? dynamic_cast<XUISpriteObject*>(loaded->Asset()) : nullptr;
    if (!asset) return log::Info("XUI Error:Load Sprite resource faild! spriteName = " + name);
    sprite = asset->sprite;
    const Ref<engine::Sprite> arrived = sprite;
    for (const Callback& callback : waitingCallbacks) callback(arrived);
    for (const Ref<engine::SpriteImage>& image : waitingImages)
        if (image) image->SetSprite(arrived);
}

void XUISpriteManager::EmptySprite(const std::string& spriteName) {
    if (!Client::NetDataManager::Instance().RuntimeEnvironmentData.UIModelUnloadOnClose) return;
    auto& entries = Instance().entries_;
    auto found = entries.find(spriteName);
    if (found == entries.end()) return;
    ResourceManager::Instance().Unload(found->second->resource);
    entries.erase(found);
}

}  // namespace XUI
