/*
 * Hands parts of the client, such as the camera, lights, fog or music, to cinemas and later
 * restores them, and passes on their subtitles, mask, asset loads and volume queries. Taking a
 * part changes the client at once and stores a function in `restores_` that undoes the change;
 * giving it back runs and drops that function. The shared `::TakeOver` object decides which of
 * these calls take effect, so takes and gives must come in pairs. The state of subtitles and mask
 * is kept in CinemaUIDataCache, while XUILogic switches what is on the screen.
 */
#include "cinema/client/client_proxy.h"

#include "audio/audio_source_manager.h"
#include "base/text.h"
#include "config/config_data_manager.h"
#include "config/tables/CinemaTextTemplate.h"
#include "core/world_picture.h"
#include "core/xui_logic.h"
#include "engine/scene.h"
#include "scene/scene_render_manager.h"

namespace Cinema {

using engine::RenderSettings;
using Framework::ResourceManager;

// The user interface

void CinemaUIDataCache::Reset() {
    topMask.Reset();
    subTitle.Reset();
}

// The subtitle flag is the opposite of `show`, so two unequal values mean that nothing has to
// change. A second MainUIShow(false), for example, finds the flag true and returns before it
// reaches XUILogic.
void UIProxy::MainUIShow(bool show) {
    bool& subtitle = CinemaUIDataCache::Instance().subTitle.show;
    if (subtitle != show) return;
    subtitle = !show;
    XUILogic::VisibleSubtitle(subtitle);
}

void UIProxy::TopMaskShow(bool show) {
    CinemaUIDataCache::Instance().topMask.show = show;
    XUILogic::VisibleMaskCinema(show);
}

void UIProxy::TopMaskColor(const base::Color& color) {
    CinemaUIDataCache::Instance().topMask.color = color;
    XUILogic::SetMaskCinemaColor(color);
}

// Changes only the alpha, to 1 or 0. The flag `subTitle.show` belongs to MainUIShow(), and the
// text stays stored.
void UIProxy::SubtitleShow(bool show) {
    SubtitleAlpha(show ? 1 : 0);
}

void UIProxy::SubtitleAlpha(float alpha) {
    CinemaUIDataCache::Instance().subTitle.alpha = base::Clamp01(alpha);
}

void UIProxy::SubtitleText(const std::string& text) {
    // A number that has no template is shown as it stands, like any other text.
    auto id = base::Parse<int>(text);
    auto configured = id ? ConfigDataManager::Instance().GetCinemaTextTemplate(*id) : nullptr;
    CinemaUIDataCache::Instance().subTitle.text = configured ? configured->LocalText.Get() : text;
}

// Assets

// Converts a path as cinemas write it: "Resources/Cinema/battle/cut_01.bytes" becomes "Cinema/battle/cut_01".
Framework::ResourceRef ClientResLoaderProxy::LoadAsync(const std::string& path, Framework::ResourceCallback loaded) {
    // Without a dot, rfind() returns npos and substr() keeps the whole path.
    return ResourceManager::Instance().LoadAsync(base::Replace(path.substr(0, path.rfind('.')), "Resources/", ""),
                                                 std::move(loaded));
}

void ClientResLoaderProxy::Unload(const Framework::ResourceRef& resource) {
    ResourceManager::Instance().Unload(resource);
}

// Sounds

float ClientAudioMngrProxy::MusicVolume() const {
    return AudioSourceManager::Instance().BGMusicVolume();
}

bool ClientAudioMngrProxy::MusicMute() const {
    return AudioSourceManager::Instance().BGMusicMute();
}

float ClientAudioMngrProxy::SoundVolume() const {
    return AudioSourceManager::Instance().SFXVolume();
}

bool ClientAudioMngrProxy::SoundMute() const {
    return AudioSourceManager::Instance().SFXMute();
}

// Parts of the game

ClientProxy::ClientProxy() {
    if (auto* camera = engine::Scene::Find("MainCamera")) listener_ = camera->Get<engine::AudioListener>();
    for (engine::Light* light : engine::Light::All()) lights_.emplace_back(light);
}

void ClientProxy::TakeOver(ClientPart part) {
    // Only a take that `::TakeOver` accepts may store a function. A second snapshot of the same
    // part would record the cinema's state as the game's. The leading `::` is needed because this
    // method's name hides the class.
    if (::TakeOver::Get().Take(part)) restores_[size_t(part)] = Take(part);
}

// Restores the part as it was, and then applies the scene's own lighting, which may have changed during the cinema.
void ClientProxy::GiveBack(ClientPart part) {
    if (!::TakeOver::Get().Give(part)) return;
    // The function leaves its slot before it runs and is destroyed at the end of this statement,
    // so whatever it captured is released before ShowAgain().
    std::exchange(restores_[size_t(part)], nullptr)();
    SceneRenderManager::Instance().ShowAgain();
}

ClientProxy::Restore ClientProxy::Take(ClientPart part) {
    switch (part) {
        case ClientPart::Camera:
            return TakeCamera();
        case ClientPart::Light:
            return TakeLights();
        case ClientPart::Fog:
            return TakeFog();
        case ClientPart::Ambient:
            return TakeAmbient();
        case ClientPart::Shadow:
            return TakeShadow();
        case ClientPart::Sound:
            AudioSourceManager::Instance().SilenceMusic(true);
            return [] { AudioSourceManager::Instance().SilenceMusic(false); };
        case ClientPart::Interface:
            ui_.MainUIShow(false);
            return [this] { ui_.MainUIShow(true); };
        case ClientPart::COUNT:
            break;
    }
    throw std::out_of_range("There is no such part of the client");
}

ClientProxy::Restore ClientProxy::TakeCamera() {
    const bool hears = listener_ && listener_->IsEnabled();
    if (listener_) listener_->SetEnabled(false);
    // `hold` isn't used in the body: it keeps the result of Hide() alive until GiveBack() drops
    // this function.
    return [this, hears, hold = WorldPicture::Instance().Hide()] {
        if (listener_) listener_->SetEnabled(hears);
    };
}

ClientProxy::Restore ClientProxy::TakeLights() {
    // Remembers just the lights that are switched off here, so that those which were inactive
    // before stay inactive afterwards. Lights destroyed in the meantime are skipped.
    std::vector<base::Ref<engine::Light>> lit;
    for (auto& light : lights_) {
        if (!light || !light->GetObject().IsActive()) continue;
        light->GetObject().SetActive(false);
        lit.push_back(light);
    }
    return [lit] {
        for (auto& light : lit)
            if (light) light->GetObject().SetActive(true);
    };
}

ClientProxy::Restore ClientProxy::TakeFog() {
    // The snapshot must come before the fog is turned off, or Apply() would restore it as off.
    FogParam before;
    before.GetData();
    RenderSettings::Get().fog = false;
    return [before] { before.Apply(); };
}

// Ambient light and shadows stay as they are until the cinema changes them.
ClientProxy::Restore ClientProxy::TakeAmbient() {
    // Copies all settings but writes back only the ambient ones, so that giving back this part
    // doesn't undo changes to others, such as the fog.
    return [before = RenderSettings::Get()] {
        auto& settings = RenderSettings::Get();
        settings.ambientMode = before.ambientMode;
        settings.ambientSkyColor = before.ambientSkyColor;
        settings.ambientGroundColor = before.ambientGroundColor;
    };
}

ClientProxy::Restore ClientProxy::TakeShadow() {
    ShadowParam before;
    before.GetData();
    return [before] { before.Apply(); };
}

void ClientProxy::MemoryClear() {
    ResourceManager::Instance().Clean(ResourceManager::ResourceGC);
}

DESCRIBE(CinemaUIDataCache::TopMask, "Cinema.CinemaUIDataCache.TopMask") {
    MEMBERS(show, color, Reset);
}
DESCRIBE(CinemaUIDataCache::Subtitle, "Cinema.CinemaUIDataCache.Subtitle") {
    MEMBERS(show, text, alpha, Reset);
}
DESCRIBE(CinemaUIDataCache, "Cinema.CinemaUIDataCache") {
    type.staticProperty("instance", &CinemaUIDataCache::Instance);
    MEMBERS(topMask, subTitle, Reset);
}

}  // namespace Cinema
