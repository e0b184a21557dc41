/*
 * Keeps a cutscene per cast and phase and lets one take over from another through playing_. Init
 * loads them ahead without starting them, while Play loads a missing one on demand and lets it
 * start as soon as it is ready. Play is reached through a callback that the constructor gives to
 * GFXSubCasterManager, so this object must exist before casts can trigger it.
 */
#include "battle/presentation/post_processing.h"

#include "base/log.h"
#include "battle/gfx/sub_caster.h"
#include "config/config_data_manager.h"
#include "config/tables/GFXActionTemplate.h"
#include "config/tables/GFXCastTemplate.h"
#include "engine/graphics/camera.h"
#include "framework/console_text.h"

namespace Client::Battle {

using GFXProcessor::GFXCaster::GFXSubCasterManager;

static std::string KeyOf(int gfxCastID, bool isCast) {
    return std::to_string(gfxCastID) + (isCast ? "cast" : "hit");
}
static std::string NameOf(const GameConfiguration::GFXCastTemplate& cast, bool isCast) {
    return isCast ? cast.PostProcessingCast : cast.PostProcessingHit;
}

BattleSkillGFXActionPostProcessingCinemaManager::BattleSkillGFXActionPostProcessingCinemaManager() {
    GFXSubCasterManager::Instance().PlayPostProcessingCinema = {this,
                                                                &BattleSkillGFXActionPostProcessingCinemaManager::Play};
}

// Loads a cutscene whose tracks animate the screen effects of the main camera.
static void Load(const PreloadedCinemas::CinemaRef& cinema, const std::string& name, bool playsAtOnce) {
    // The cutscene holds this handler, so a shared pointer in it would keep the cutscene alive
    // forever. Without a main camera nothing is bound, but playing at once still works.
    cinema->evtNotify.Register("OnLoadFinish", [weak = std::weak_ptr(cinema), playsAtOnce] {
        auto* camera = engine::Camera::Main();
        auto self = weak.lock();
        if (self && camera) self->Bind("screeneffect/Cameraeffect", &camera->GetObject().GetTransform());
        if (self && playsAtOnce) self->Play();
    });
    cinema->Load(name);
}

void BattleSkillGFXActionPostProcessingCinemaManager::InitSkillGFXActionPostProcessingCinemas(int gfxActionID) {
    auto& tables = ConfigDataManager::Instance();
    auto* action = tables.GetGFXActionTemplate(gfxActionID);
    if (!action) return;
    for (int id : action->GFXCastIds) {
        auto* cast = tables.GetGFXCastTemplate(id);
        for (bool isCast : {true, false})
            if (cast && !NameOf(*cast, isCast).empty() && !cinemas_.Find(KeyOf(id, isCast)))
                Load(cinemas_.Make(KeyOf(id, isCast)), NameOf(*cast, isCast), false);
    }
}

void BattleSkillGFXActionPostProcessingCinemaManager::Play(int gfxCastID, bool isCast) {
    auto* cast = ConfigDataManager::Instance().GetGFXCastTemplate(gfxCastID);
    if (!cast || NameOf(*cast, isCast).empty()) return;
    const std::string key = KeyOf(gfxCastID, isCast);
    auto cinema = cinemas_.Find(key);
    auto before = playing_.lock();
    if (before && before->IsPlay()) {
        if (before == cinema) return;
        before->Stop();
    }
    if (cinema && !cinema->Error().empty()) {
        base::log::Info(Framework::ConsoleText::FormatMessage("Key : {0} Ciname's Error : {1}", key, cinema->Error()));
        // Dropping the failed cutscene lets the next Play create it anew and try to load it again.
        return cinemas_.Drop(key);
    }
    const bool isKnown = cinema != nullptr;
    if (!isKnown) cinema = cinemas_.Make(key);
    playing_ = cinema;
    if (!isKnown)
        Load(cinema, NameOf(*cast, isCast), true);
    else if (cinema->IsDone())
        cinema->Play();
}

}  // namespace Client::Battle
