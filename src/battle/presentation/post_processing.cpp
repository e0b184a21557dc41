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

static std::string NameOf(const GameConfiguration::GFXCastTemplate& cast, bool isCast) {
    return isCast ? cast.PostProcessingCast : cast.PostProcessingHit;
}

BattleSkillGFXActionPostProcessingCinemaManager::BattleSkillGFXActionPostProcessingCinemaManager() {
    GFXSubCasterManager::Instance().PlayPostProcessingCinema = {this,
                                                                &BattleSkillGFXActionPostProcessingCinemaManager::Play};
}

void BattleSkillGFXActionPostProcessingCinemaManager::InitSkillGFXActionPostProcessingCinemas(int gfxActionID) {
    auto& tables = ConfigDataManager::Instance();
    auto* action = tables.GetGFXActionTemplate(gfxActionID);
    if (!action) return;
    for (int id : action->GFXCastIds) {
        auto* cast = tables.GetGFXCastTemplate(id);
        for (bool isCast : {true, false})
            if (cast && !NameOf(*cast, isCast).empty() && !cinemas_.contains({id, isCast}))
                cinemas_[{id, isCast}] = Load(NameOf(*cast, isCast));
    }
}

// Their tracks move the effects of the main camera.
BattleSkillGFXActionPostProcessingCinemaManager::CinemaRef BattleSkillGFXActionPostProcessingCinemaManager::Load(
    const std::string& name) {
    auto cinema = Cinema::LuaCinemaUnit::Create();
    cinema->evtNotify.Register("OnLoadFinish", [weak = std::weak_ptr(cinema)] {
        auto* camera = engine::Camera::Main();
        auto self = weak.lock();
        if (self && camera) self->Bind("screeneffect/Cameraeffect", &camera->GetObject().GetTransform());
    });
    cinema->Load(name);
    return cinema;
}

bool BattleSkillGFXActionPostProcessingCinemaManager::IsValid() const {
    return std::all_of(cinemas_.begin(), cinemas_.end(),
                       [](auto& entry) { return entry.second->IsDone() || !entry.second->Error().empty(); });
}

void BattleSkillGFXActionPostProcessingCinemaManager::Play(int gfxCastID, bool isCast) {
    auto* cast = ConfigDataManager::Instance().GetGFXCastTemplate(gfxCastID);
    if (!cast || NameOf(*cast, isCast).empty()) return;
    for (auto& [key, cinema] : cinemas_)
        if (cinema->IsPlay()) cinema->Stop();
    const std::pair key(gfxCastID, isCast);
    const CinemaRef known = cinemas_.contains(key) ? cinemas_[key] : nullptr;
    if (known && !known->Error().empty()) {
        base::log::Info(Framework::ConsoleText::FormatMessage(
            "Key : {0} Ciname's Error : {1}", std::to_string(gfxCastID) + (isCast ? "cast" : "hit"), known->Error()));
        cinemas_.erase(key);
        return known->Destroy();
    }
    if (known && known->IsDone()) known->Play();
    if (known) return;
    const CinemaRef cinema = cinemas_[key] = Load(NameOf(*cast, isCast));
    cinema->evtNotify.Register("OnLoadFinish", [weak = std::weak_ptr(cinema)] {
        if (auto self = weak.lock()) self->Play();
    });
}

void BattleSkillGFXActionPostProcessingCinemaManager::Clear() {
    for (auto& [key, cinema] : std::exchange(cinemas_, {})) cinema->Destroy();
}

}  // namespace Client::Battle
