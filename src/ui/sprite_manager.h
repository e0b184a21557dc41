// Sprites of the interface by name. Each is loaded when it is first wanted, once for all that want it.
#pragma once

#include "engine/canvas/graphic.h"
#include "framework/module.h"
#include "resources/resource_manager.h"

namespace XUI {

// What a sprite's asset holds.
class XUISpriteObject final : public engine::Asset {
public:
    base::Ref<engine::Sprite> sprite;
};

class XUISpriteManager final : public Framework::IModule {
public:
    using IsObject = void;
    using Callback = base::Callback<void(base::Ref<engine::Sprite>)>;
    static constexpr std::string_view FOLDER = "prefabs/ui/Sprite/";
    static XUISpriteManager& Instance() { return engine::Current().Service<XUISpriteManager>(); }

    void Init() override { isInit_ = true; }
    bool IsInited() override { return isInit_; }
    void Fini() override;
    void Tick() override {}
    void Update() override {}
    void LateUpdate() override {}

    // At once when the sprite is there, otherwise as soon as it is. One that can't be loaded serves nobody until its
    // name is emptied.
    static void FillSprite(const std::string& spriteName, engine::SpriteImage* image);
    static void FillSprite(const std::string& spriteName, Callback onCallBack);
    // Lets go of the sprite, where the device has to be sparing with memory.
    static void EmptySprite(const std::string& spriteName);

private:
    struct Entry {
        std::string name;
        Framework::ResourceRef resource;
        base::Ref<engine::Sprite> sprite;
        std::vector<Callback> callbacks;
        std::vector<base::Ref<engine::SpriteImage>> images;
        void OnLoadedRes(const Framework::ResourceRef& loaded);
    };
    Entry& EntryOf(const std::string& name);

    bool isInit_ = false;
    std::unordered_map<std::string, std::shared_ptr<Entry>> entries_;
};

}  // namespace XUI
