// What the game gives the interface besides its widgets: sounds, colours, and two lists of views.
#pragma once

#include "resources/resource_manager.h"
#include "ui/audio.h"
#include "ui/color.h"

namespace XUI {

class XUIExtensions {
public:
    void Load();
    void Release();

    // None, and not listed, as long as the asset isn't there.
    XUIAudio* Audio() const { return audio_.component.Get(); }
    XUIColor* Color() const { return color_.component.Get(); }
    bool HasWideVariant(const std::string& view) const;  // for wide screens
    bool ShowsWorld(const std::string& window) const;    // behind it; without the list all do

private:
    // A template that is in the scene from the start, for what it has on it.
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
