// Quality levels that suit the device, one for rendering and one for the use of memory.
#pragma once

#include "engine/engine.h"
#include "engine/graphics/settings.h"
#include "engine/routine.h"
#include "framework/visual/screen_effects.h"

namespace Client {

enum class RenderLevel { Low, Medium, High };
enum class MemoryLevel { Low, Medium, High };

// The content of QualityConfig.json: the levels for each platform, in ascending order. Whitelists and patterns refer to
// device names in lower case without spaces.
struct QualityConfig {
    struct RenderLevelConfig {
        RenderLevel Level = RenderLevel::Low;
        std::vector<std::string> DeviceWhitelist;
        std::vector<std::string> GraphicsWhitelist;
        std::string Regex;
        int MinimumProcessorCount = 0;
        int MinimumMemorySize = 0;  // MB
        int MinimumShaderLevel = 0;

        float DPI = 0;
        int antiAliasing = 0;
        int ShaderLevel = 0;
        engine::ShadowQuality ShadowQuality = engine::ShadowQuality::None;
        engine::ShadowResolution ShadowResolution = engine::ShadowResolution::Low;
        ScreenEffect::Overhead::Level ScreenEffectLevel = ScreenEffect::Overhead::Level::None;
        int TargetFrameRate = 0;
    };
    struct MemoryLevelConfig {
        MemoryLevel Level = MemoryLevel::Low;
        std::vector<std::string> DeviceWhitelist;
        std::string Regex;
        int MinimumMemorySize = 0;  // MB

        int TextureLevel = 0;  // how many times textures are halved
        bool WorldmapModelCache = false;
        bool UICache = false;
        bool UIWidgetPoolCache = false;
        bool UIModelCache = false;
    };
    template <class Level>
    struct PlatformConfig {
        int Platform = 0;
        std::vector<Level> Levels;
    };
    template <class Level>
    struct Part {
        std::vector<PlatformConfig<Level>> Platforms;
    };

    Part<RenderLevelConfig> Render;
    Part<MemoryLevelConfig> Memory;
};

class QualityManager {
public:
    using IsObject = void;
    static QualityManager& Instance() { return engine::Current().Service<QualityManager>(); }

    // Reads the configuration and applies the levels that suit the device. A render level that was set before stays.
    engine::Routine Init();
    // Saves the configuration file that is among the latest assets, so that the next start uses it.
    void RestoreLatestConfig();

    RenderLevel GetRenderQuality() const { return renderLevel_; }
    MemoryLevel GetMemoryLevel() const { return memoryLevel_; }
    void SetRenderQuality(RenderLevel level, bool changeResolution);  // remembered across starts
    void SetMemoryQuality(MemoryLevel level);

    float GetDPI() const { return dpi_; }
    float GetResolutionScale() const { return resolutionScale_; }  // rendered pixels per pixel of the screen
    int GetAdjustedScreenWidth() const;
    int GetAdjustedScreenHeight() const;

    // The configuration of a level for this platform; nullptr if there is none.
    const QualityConfig::RenderLevelConfig* GetRenderLevelConfig(RenderLevel level) const;
    const QualityConfig::MemoryLevelConfig* GetMemoryLevelConfig(MemoryLevel level) const;
    RenderLevel GetRecommendRenderLevel() const;
    MemoryLevel GetRecommendMemoryLevel() const;

    // Properties of the device. Names are in lower case without spaces, as in the configuration.
    float GetScreenSize();  // inches from corner to corner
    static std::string GetDeviceName();
    static std::string GetProcessorType();
    static std::string GetGraphicsName();
    static std::string GetGraphicsVendor();
    static int GetProcessorCount();
    static int GetMemorySize();  // MB, rounded up
    static int GetShaderLevel();

private:
    engine::Routine LoadConfig();
    float AdjustDPI(float wanted);

    QualityConfig config_;
    RenderLevel renderLevel_ = RenderLevel::High;
    MemoryLevel memoryLevel_ = MemoryLevel::High;
    float dpi_ = 300;
    float resolutionScale_ = 1;
    float screenSize_ = 0;  // 0 until it is measured
};

}  // namespace Client
