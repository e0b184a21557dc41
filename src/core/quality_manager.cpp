/*
 * Picks a render level and a memory level for the device and applies them to the engine. Init
 * loads config_ first, because the recommendations and both setters look up their entries in it.
 * Recommend compares each level's names, patterns and minimums with the device's properties, and
 * the setters carry the values of the matching entry into QualitySettings, the screen and the
 * runtime environment. The render level is stored for the next start, while Init works out the
 * memory level anew. RestoreLatestConfig only prepares the file that a later LoadConfig reads.
 */
#include "core/quality_manager.h"

#include <regex>

#include "base/describe.h"
#include "base/format.h"
#include "base/json.h"
#include "base/log.h"
#include "base/text.h"
#include "core/net_data_manager.h"
#include "core/start_files.h"
#include "engine/assets/text_asset.h"
#include "engine/assets/web_request.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/graphics/screen.h"
#include "engine/storage.h"
#include "resources/resource_manager.h"

namespace Client {

using namespace base;
using engine::Device, engine::GraphicsInfo, engine::QualitySettings, engine::Screen;
using Framework::ResourceManager, Framework::ResourceRef;

namespace {

constexpr const char* RENDER_LEVEL_STORE_KEY = "RenderLevel";
constexpr const char* DEFAULT_CONFIG_PATH = "Quality/QualityConfig.json";
constexpr const char* LATEST_CONFIG_PATH = "Quality/QualityConfig";  // an asset; the default one is a plain file
constexpr float TABLET_DEVICE_SCREEN_SIZE_THRESHOLD = 6.5f;          // inches
constexpr float TABLET_DEVICE_DPI_SCALE = 0.9f;
// Stands in for a screen that reports no DPI and for a level that sets none.
constexpr float COMMON_DPI = 300;
// Indexed with the numeric value of RenderLevel and of MemoryLevel, so the order must follow both
// enumerations.
constexpr const char* NAMES[] = {"Low", "Medium", "High"};

// RestoreLatestConfig writes this file and LoadConfig reads it, so both take the path from here.
std::string LocalConfigPath() {
    return engine::Current().GetHost().WritableFolder() + "/QualityConfig.json";
}

// Values from a file may be out of range.
template <class Value>
void Limit(Value& value, Value greatest) {
    // The lower bound 0 suits the enumerations as well as the numbers. With a greatest value of 8,
    // 16 becomes 8 and -2 becomes 0.
    value = std::clamp(value, Value(0), greatest);
}

QualityConfig Parse(const std::string& text, const std::string& name) {
    QualityConfig config;
    FromJson(ParseJson(text, name), config);
    for (auto& platform : config.Render.Platforms)
        for (auto& level : platform.Levels) {
            Limit(level.Level, RenderLevel::High);
            // The negated test also catches NaN. A DPI of 0, the default of the field, would give
            // AdjustDPI a scale of 0 and shrink the picture to a single pixel.
            if (!(level.DPI > 0)) level.DPI = COMMON_DPI;
            Limit(level.antiAliasing, 8);
            Limit(level.ShaderLevel, 2);
            Limit(level.ShadowQuality, engine::ShadowQuality::All);
            Limit(level.ShadowResolution, engine::ShadowResolution::VeryHigh);
            Limit(level.ScreenEffectLevel, ScreenEffect::Overhead::Level::High);
            if (level.TargetFrameRate <= 0) level.TargetFrameRate = -1;  // -1: the screen's own rate
        }
    for (auto& platform : config.Memory.Platforms)
        for (auto& level : platform.Levels) {
            Limit(level.Level, MemoryLevel::High);
            // Ten halvings already bring a side of 1024 pixels down to 1.
            Limit(level.TextureLevel, 10);
        }
    return config;
}

// Some devices don't report the DPI of their screen.
float ScreenDpi() {
    const float dpi = Screen::Get().dpi;
    // The result is above 0 in either case, which GetScreenSize and AdjustDPI need as they divide
    // by it.
    return dpi > 0 ? dpi : COMMON_DPI;
}

// "Model X 10" becomes "modelx10". Contains compares exactly, so a whitelist entry in any other
// form has no effect.
std::string Normalized(const std::string& name) {
    return ToLower(Replace(name, " ", ""));
}

bool Contains(const std::vector<std::string>& list, const std::string& name) {
    return std::find(list.begin(), list.end(), name) != list.end();
}

// One wrong pattern in the configuration must not keep the client from starting.
bool Matches(const std::string& pattern, const std::string& text) {
    try {
        // An empty pattern would be found in every text and so give its level to every device; it
        // counts as no match. The search accepts a hit anywhere, so a pattern meant for the whole
        // text needs ^ and $.
        return !pattern.empty() && std::regex_search(text, std::regex(pattern));
    } catch (const std::regex_error& error) {
        log::Error(Format("The quality configuration's pattern {0} can't be used: {1}", pattern, error));
        return false;
    }
}

// Rounds to the nearest pixel, so 1080 at a scale of 0.75 gives 810, and keeps at least one pixel.
int Scaled(int pixels, float scale) {
    return std::max(int(std::lround(float(pixels) * scale)), 1);
}

// Several entries may have the same platform number; they are returned in the file's order. The
// pointers lead into the given part and last only as long as its vectors stay unchanged.
template <class LevelConfig>
std::vector<const QualityConfig::PlatformConfig<LevelConfig>*> Running(const QualityConfig::Part<LevelConfig>& part) {
    std::vector<const QualityConfig::PlatformConfig<LevelConfig>*> found;
    for (auto& platform : part.Platforms)
        if (platform.Platform == int(Device::Get().platform)) found.push_back(&platform);
    return found;
}

// Goes by the Level field and not by the position in the list. The result is empty if the platform
// or the level isn't configured.
template <class LevelConfig, class Level>
std::vector<const LevelConfig*> Find(const QualityConfig::Part<LevelConfig>& part, Level level) {
    std::vector<const LevelConfig*> found;
    for (auto* platform : Running(part))
        for (auto& config : platform->Levels)
            if (config.Level == level) found.push_back(&config);
    return found;
}

// A device that a level lists by name or pattern gets that level. Any other gets the highest level for which it meets
// the requirements of that and all lower levels. A device that fails even the lowest level gets High, not Low.
template <class LevelConfig>
auto Recommend(const QualityConfig::Part<LevelConfig>& part, const std::function<bool(const LevelConfig&)>& isNamed,
               const std::function<bool(const LevelConfig&)>& suffices) {
    // Also the result if nothing is configured for this platform.
    auto recommended = decltype(LevelConfig::Level)::High;
    for (auto* platform : Running(part)) {
        // Names are tried on all levels of the entry before any requirement, so a strong device
        // that is listed under Low gets Low.
        for (auto& config : platform->Levels)
            if (isNamed(config)) return config.Level;
        for (auto& config : platform->Levels) {
            // This relies on the ascending order of the levels: a device that meets the minimums
            // of Low and High but not those of Medium gets Low.
            if (!suffices(config)) break;
            recommended = config.Level;
        }
    }
    return recommended;
}

}  // namespace

engine::Routine QualityManager::Init() {
    co_await LoadConfig();
    // A stored level takes precedence over the recommendation. The latter must be worked out
    // before SetRenderQuality runs, which overwrites the activeTier that GetShaderLevel reads.
    const int level = engine::Storage::Has(RENDER_LEVEL_STORE_KEY) ? engine::Storage::GetInt(RENDER_LEVEL_STORE_KEY)
                                                                   : int(GetRecommendRenderLevel());
    // A stored number outside the enumeration would match no entry and index past the end of NAMES
    // below.
    SetRenderQuality(RenderLevel(std::clamp(level, 0, int(RenderLevel::High))), true);
    SetMemoryQuality(GetRecommendMemoryLevel());
    if (Device::Get().isHandheld) Screen::Get().mayDim = false;
    co_await engine::NextFrame();

    const Device& device = Device::Get();
    const GraphicsInfo& graphics = GraphicsInfo::Get();
    const Screen& screen = Screen::Get();
    log::Info(Format(
        "DeviceModel: {0}\nOS: {1}\nProcessorType: {2}\nProcessorCount: {3}\nProcessorFrequency: {4}\n"
        "GraphicsName: {5}\nGraphicsVendor: {6}\nGraphicsVersion {7}\nMemorySize: {8}\nScreenSize: {9}\n"
        "ScreenResolution: {10}x{11}\nRenderLevel: {12}\nMemoryLevel: {13}",
        device.model, device.operatingSystem, device.processorType, device.processorCount, device.processorFrequency,
        graphics.name, graphics.vendor, graphics.version, GetMemorySize(), Format("{0:F2}", GetScreenSize()),
        screen.width, screen.height, NAMES[int(renderLevel_)], NAMES[int(memoryLevel_)]));
}

// Loads the configuration saved on the device, or else the one that the client ships with. Without either, the
// client starts with default settings.
engine::Routine QualityManager::LoadConfig() {
    config_ = {};
    const std::string kept = LocalConfigPath();
    try {
        if (engine::Files::Exists(kept)) {
            // If reading or parsing throws, config_ stays empty and control passes the handler to
            // reach the shipped file.
            config_ = Parse(engine::Files::Read(kept), kept);
            co_return;
        }
    } catch (const std::exception& error) {
        log::Error(std::string("The kept quality configuration can't be used: ") + error.what());
    }

    // The fallback stands after the handler and not in it, because C++ allows no co_await inside a
    // catch block.
    const std::string url = ShippedFileUrl(DEFAULT_CONFIG_PATH);
    auto request = engine::WebRequest::Start(url);
    co_await engine::Until([request] { return request->IsDone(); });
    try {
        // Thrown so that a failed request and an unusable file end in the same handler.
        if (!request->Error().empty()) throw std::runtime_error(url + ": " + request->Error());
        config_ = Parse(request->Bytes(), url);
    } catch (const std::exception& error) {
        log::Error(std::string("There is no quality configuration: ") + error.what());
    }
}

// Changes neither config_ nor the current levels. The text is parsed only when LoadConfig reads
// it; if that fails, the shipped file is used instead.
void QualityManager::RestoreLatestConfig() {
    ResourceManager::Instance().LoadAsync(LATEST_CONFIG_PATH, [](ResourceRef resource) {
        if (auto* text = dynamic_cast<engine::TextAsset*>(resource->Asset())) {
            try {
                engine::Files::Write(LocalConfigPath(), text->Text());
            } catch (const std::exception& error) {
                log::Error(std::string("The quality configuration can't be kept: ") + error.what());
            }
        }
        // Reached even if the asset isn't a text or the file can't be written, so the resource is
        // given back in those cases too.
        ResourceManager::Instance().Unload(resource);
    });
}

// The level is stored even if the configuration has no entry for it; the engine's settings then
// stay as they are. If several entries match, they are applied in turn and the values of the last
// remain.
void QualityManager::SetRenderQuality(RenderLevel level, bool changeResolution) {
    renderLevel_ = level;
    engine::Storage::SetInt(RENDER_LEVEL_STORE_KEY, int(level));
    engine::Storage::Flush();
    for (auto* config : Find(config_.Render, level)) {
        if (changeResolution && Device::Get().isHandheld) {
            dpi_ = AdjustDPI(config->DPI);
            // AdjustDPI has to run first, as it sets the resolutionScale_ from which both getters
            // derive the new size.
            if (dpi_ < ScreenDpi()) Screen::Get().SetResolution(GetAdjustedScreenWidth(), GetAdjustedScreenHeight());
        }
        QualitySettings& settings = QualitySettings::Get();
        settings.antiAliasing = config->antiAliasing;
        settings.activeTier = config->ShaderLevel;
        settings.shadows = config->ShadowQuality;
        settings.shadowResolution = config->ShadowResolution;
        settings.targetFrameRate = config->TargetFrameRate;
        ScreenEffect::Overhead::MaximumLevel() = config->ScreenEffectLevel;
    }
}

// Tablets need a lower DPI, because they are held further away. The result never exceeds the screen's own DPI.
float QualityManager::AdjustDPI(float wanted) {
    const float own = ScreenDpi();
    if (GetScreenSize() > TABLET_DEVICE_SCREEN_SIZE_THRESHOLD) wanted *= TABLET_DEVICE_DPI_SCALE;
    const float adjusted = std::min(wanted, own);
    // A screen of 2560 x 1600 pixels at 400 DPI measures about 7.5 inches, so a wanted DPI of 300
    // drops to 270. The scale is 270 / 400 = 0.675, and the picture gets 1728 x 1080 pixels.
    resolutionScale_ = adjusted / own;
    return adjusted;
}

// Unlike the render level, this one isn't stored. Without an entry for it, only memoryLevel_
// changes.
void QualityManager::SetMemoryQuality(MemoryLevel level) {
    memoryLevel_ = level;
    for (auto* config : Find(config_.Memory, level)) {
        QualitySettings::Get().masterTextureLimit = config->TextureLevel;
        auto& environment = NetDataManager::Instance().RuntimeEnvironmentData;
        environment.WorldmapModelCache = config->WorldmapModelCache;
        // The configuration says what to keep and the environment what to discard, hence the
        // negations: a UICache of true gives a UIUnloadOnClose of false.
        environment.UIUnloadOnClose = !config->UICache;
        environment.UICleanPoolOnClose = !config->UIWidgetPoolCache;
        environment.UIModelUnloadOnClose = !config->UIModelCache;
    }
}

int QualityManager::GetAdjustedScreenWidth() const {
    return Scaled(Screen::Get().width, resolutionScale_);
}

int QualityManager::GetAdjustedScreenHeight() const {
    return Scaled(Screen::Get().height, resolutionScale_);
}

// The pointer leads into config_, so it must not be kept beyond the next LoadConfig, which
// replaces the content.
const QualityConfig::RenderLevelConfig* QualityManager::GetRenderLevelConfig(RenderLevel level) const {
    auto found = Find(config_.Render, level);
    return found.empty() ? nullptr : found[0];
}

const QualityConfig::MemoryLevelConfig* QualityManager::GetMemoryLevelConfig(MemoryLevel level) const {
    auto found = Find(config_.Memory, level);
    return found.empty() ? nullptr : found[0];
}

RenderLevel QualityManager::GetRecommendRenderLevel() const {
    using Level = QualityConfig::RenderLevelConfig;
    const std::string device = GetDeviceName(), graphics = GetGraphicsName();
    // The tags let a pattern aim at one property: "DeviceModel<abc" finds the models that begin
    // with "abc". Tags keep their capitals, while the values are in lower case.
    const std::string description =
        Format("DeviceModel<{0}>ProcessorType<{1}>GraphicsDeviceName<{2}>GraphicsDeviceVendor<{3}>", device,
               GetProcessorType(), graphics, GetGraphicsVendor());
    // The template argument is spelled out because it can't be deduced from lambdas that are
    // passed as std::function.
    return Recommend<Level>(
        config_.Render,
        [&](const Level& level) {
            return Contains(level.DeviceWhitelist, device) || Contains(level.GraphicsWhitelist, graphics) ||
                   Matches(level.Regex, description);
        },
        [](const Level& level) {
            return GetProcessorCount() >= level.MinimumProcessorCount && GetMemorySize() >= level.MinimumMemorySize &&
                   GetShaderLevel() >= level.MinimumShaderLevel;
        });
}

MemoryLevel QualityManager::GetRecommendMemoryLevel() const {
    using Level = QualityConfig::MemoryLevelConfig;
    const std::string device = GetDeviceName();
    return Recommend<Level>(
        config_.Memory,
        [&](const Level& level) {
            // The tag is the same as for the render level, so a pattern for the device model works
            // in both parts. Patterns for the processor or the graphics find nothing here.
            return Contains(level.DeviceWhitelist, device) || Matches(level.Regex, Format("DeviceModel<{0}>", device));
        },
        [](const Level& level) { return GetMemorySize() >= level.MinimumMemorySize; });
}

float QualityManager::GetScreenSize() {
    const Screen& screen = Screen::Get();
    // Measured once and then kept. 1920 x 1080 pixels at 400 DPI give 2203 / 400, about 5.5
    // inches. AdjustDPI asks for the size before SetRenderQuality changes the resolution.
    if (screenSize_ == 0) screenSize_ = std::hypot(float(screen.width), float(screen.height)) / ScreenDpi();
    return screenSize_;
}

std::string QualityManager::GetDeviceName() {
    return Normalized(Device::Get().model);
}

std::string QualityManager::GetProcessorType() {
    return Normalized(Device::Get().processorType);
}

std::string QualityManager::GetGraphicsName() {
    return Normalized(GraphicsInfo::Get().name);
}

std::string QualityManager::GetGraphicsVendor() {
    return Normalized(GraphicsInfo::Get().vendor);
}

int QualityManager::GetProcessorCount() {
    return Device::Get().processorCount;
}

// Systems report less memory than is built in, so the size is rounded up to the next multiple.
int QualityManager::GetMemorySize() {
    constexpr int STEP = 512;
    // The integer division drops the remainder: for 3700 MB, 4212 / 512 gives 8 steps and thus
    // 4096 MB. The configured minimums are compared with this rounded size.
    return (Device::Get().memorySize + STEP) / STEP * STEP;
}

int QualityManager::GetShaderLevel() {
    // SetRenderQuality writes the same setting, so the result depends on whether a level has been
    // applied before.
    return QualitySettings::Get().activeTier;
}

DESCRIBE(RenderLevel, "QualityManager.RenderLevel") {
    VALUES(Low, Medium, High);
}

DESCRIBE(MemoryLevel, "QualityManager.MemoryLevel") {
    VALUES(Low, Medium, High);
}

DESCRIBE(QualityManager, "QualityManager") {
    MEMBERS(GetDPI, GetResolutionScale, GetRenderQuality, GetMemoryLevel);
    PROPERTIES(Instance);
}

// The fields of the configuration file.

using RenderLevelConfig = QualityConfig::RenderLevelConfig;
using MemoryLevelConfig = QualityConfig::MemoryLevelConfig;
using RenderPlatformConfig = QualityConfig::PlatformConfig<RenderLevelConfig>;
using MemoryPlatformConfig = QualityConfig::PlatformConfig<MemoryLevelConfig>;
using RenderConfig = QualityConfig::Part<RenderLevelConfig>;
using MemoryConfig = QualityConfig::Part<MemoryLevelConfig>;

// Parse brings Level and the values from DPI onwards into range. The three minimums stay as the
// file gives them; with 0, their default, they hold back no device that reports a count, size and
// tier of at least 0.
DESCRIBE(RenderLevelConfig, "QualityManager.RenderConfig.LevelConfig") {
    MEMBERS(Level, DeviceWhitelist, GraphicsWhitelist, Regex, MinimumProcessorCount, MinimumMemorySize,
            MinimumShaderLevel, DPI, antiAliasing, ShaderLevel, ShadowQuality, ShadowResolution, ScreenEffectLevel,
            TargetFrameRate);
}

DESCRIBE(MemoryLevelConfig, "QualityManager.MemoryConfig.LevelConfig") {
    MEMBERS(Level, DeviceWhitelist, Regex, MinimumMemorySize, TextureLevel, WorldmapModelCache, UICache,
            UIWidgetPoolCache, UIModelCache);
}

// Platform is the number of a value in the engine's platform enumeration. Running passes over
// entries with other numbers without an error.
DESCRIBE(RenderPlatformConfig, "QualityManager.RenderConfig.PlatformConfig") {
    MEMBERS(Platform, Levels);
}

DESCRIBE(MemoryPlatformConfig, "QualityManager.MemoryConfig.PlatformConfig") {
    MEMBERS(Platform, Levels);
}

DESCRIBE(RenderConfig, "QualityManager.RenderConfig") {
    MEMBERS(Platforms);
}

DESCRIBE(MemoryConfig, "QualityManager.MemoryConfig") {
    MEMBERS(Platforms);
}

DESCRIBE(QualityConfig, "QualityManager.QualityConfig") {
    MEMBERS(Render, Memory);
}

}  // namespace Client
