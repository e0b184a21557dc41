// Gives cinemas access to the rest of the client.
#pragma once

#include "cinema/client/proxies.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/light.h"

namespace Cinema {

// The state of the cinemas' mask and subtitles. The interface's scripts read it to show the subtitles.
class CinemaUIDataCache {
public:
    static CinemaUIDataCache& Instance() { return engine::Current().Service<CinemaUIDataCache>(); }

    struct TopMask {
        bool show = false;
        base::Color color = base::Color::BLACK;
        void Reset() { *this = {}; }
        using IsObject = void;
    };
    struct Subtitle {
        bool show = false;
        std::string text;
        float alpha = 0;
        void Reset() { *this = {}; }
        using IsObject = void;
    };
    TopMask topMask;
    Subtitle subTitle;
    void Reset();
    using IsObject = void;
};

class UIProxy final : public IUIProxy {
public:
    void MainUIShow(bool show) override;  // the subtitle window is open while the main interface is hidden
    void TopMaskShow(bool show) override;
    void TopMaskColor(const base::Color& color) override;
    void SubtitleShow(bool show) override;
    void SubtitleText(const std::string& text) override;
    void SubtitleAlpha(float alpha);  // from 0 to 1
};

class ClientResLoaderProxy final : public IResLoader {
public:
    Framework::ResourceRef LoadAsync(const std::string& path, Framework::ResourceCallback loaded) override;
    void Unload(const Framework::ResourceRef& resource) override;
};

class ClientAudioMngrProxy final : public IAudioMngrProxy {
public:
    float MusicVolume() const override;
    bool MusicMute() const override;
    float SoundVolume() const override;
    bool SoundMute() const override;
};

class ClientProxy final : public IClientProxy {
public:
    ClientProxy();  // only lights that are active now can be taken over

    void TakeOver(ClientPart part) override;
    void GiveBack(ClientPart part) override;
    void MemoryClear() override;
    IUIProxy& UI() override { return ui_; }
    IResLoader& ResLoader() override { return resLoader_; }
    IAudioMngrProxy& Audio() override { return audio_; }

private:
    // Each takes over its part and returns the function that restores it.
    using Restore = std::function<void()>;
    Restore Take(ClientPart part);
    Restore TakeCamera();
    Restore TakeLights();
    Restore TakeFog();
    Restore TakeAmbient();
    Restore TakeShadow();

    std::array<Restore, size_t(ClientPart::COUNT)> restores_;
    base::Ref<engine::AudioListener> listener_;
    std::vector<base::Ref<engine::Light>> lights_;
    UIProxy ui_;
    ClientResLoaderProxy resLoader_;
    ClientAudioMngrProxy audio_;
};

}  // namespace Cinema
