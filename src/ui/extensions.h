// Assets that all widgets share: default sounds, colours, and two lists of views.
#pragma once

#include "resources/resource_manager.h"
#include "ui/audio.h"
#include "ui/color.h"

namespace XUI {

class XUIExtensions {
public:
    void Load();
    void Release();

    // Null or false until the asset is loaded, unless stated otherwise.
    XUIAudio* Audio() const { return audio_.component.Get(); }
    XUIColor* Color() const { return color_.component.Get(); }
    bool HasWideVariant(const std::string& view) const;  // whether it has a template for wide screens
    bool ShowsWorld(const std::string& window) const;    // whether the world is seen behind it; true until loaded

private:
    // A copy of a template that stays in the scene for the sake of one of its components.
    template <class T>
    struct Extension {
        Framework::ResourceRef resource;
        base::Ref<engine::SceneObject> object;
        base::Ref<T> component;
    };
    template <class T>
    static void Load(Extension<T>& extension, const char* file, const char* component);
    template <class T>
    static void Release(Extension<T>& extension);
    template <class List>
    static void Load(Framework::ResourceRef& resource, const char* name);

    Extension<XUIAudio> audio_;
    Extension<XUIColor> color_;
    Framework::ResourceRef worldRender_, viewMatch_;
};

}  // namespace XUI
