// What cinemas need from the rest of the client.
#pragma once

#include "base/color.h"
#include "resources/resource_manager.h"
#include "scene/take_over.h"

namespace Cinema {

class IUIProxy {
public:
    virtual ~IUIProxy() = default;
    virtual void MainUIShow(bool show) = 0;
    virtual void TopMaskShow(bool show) = 0;  // covers the whole screen
    virtual void TopMaskColor(const base::Color& color) = 0;
    virtual void SubtitleShow(bool show) = 0;
    virtual void SubtitleText(const std::string& text) = 0;  // a text, or the ID of a CinemaTextTemplate
};

class IResLoader {
public:
    virtual ~IResLoader() = default;
    // Returns nullptr, and doesn't call back, for an empty path.
    virtual Framework::ResourceRef LoadAsync(const std::string& path, Framework::ResourceCallback loaded) = 0;
    virtual void Unload(const Framework::ResourceRef& resource) = 0;
};

// The player's sound settings.
class IAudioMngrProxy {
public:
    virtual ~IAudioMngrProxy() = default;
    virtual float MusicVolume() const = 0;
    virtual bool MusicMute() const = 0;
    virtual float SoundVolume() const = 0;
    virtual bool SoundMute() const = 0;
};

// Find() returns the installed implementation, or nullptr if there is none.
class IClientProxy : public Framework::Current<IClientProxy> {
public:
    virtual ~IClientProxy() = default;
    static IClientProxy& Get() {  // throws if none is installed
        if (IClientProxy* client = Find()) return *client;
        throw std::logic_error("Cinemas have not been started yet");
    }

    // A part that several cinemas have taken over is restored when the last of them gives it back.
    virtual void TakeOver(ClientPart part) = 0;
    virtual void GiveBack(ClientPart part) = 0;

    virtual void MemoryClear() = 0;  // unloads unused assets, soon

    virtual IUIProxy& UI() = 0;
    virtual IResLoader& ResLoader() = 0;
    virtual IAudioMngrProxy& Audio() = 0;
};

}  // namespace Cinema
