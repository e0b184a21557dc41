#include "battle/skills/buff_gfx.h"

#include "battle/gfx/gfx.h"
#include "battle/units/battle_unit.h"

namespace Client::Battle {

using GFXProcessor::GFXManager;

bool BuffGFX::PlayBuffGFXAction(int gfxActionID, bool disableGFXCastPlay) {
    if (auto info = infos_.find(gfxActionID); info != infos_.end()) return ++info->second->Counter, false;
    auto info = std::make_shared<BuffGFXInfo>();
    Unit::GFXCasts casts;
    if (!disableGFXCastPlay) casts.Receivers = {{owner_.Reference()}};
    auto hit = std::make_shared<std::weak_ptr<GFXProcessor::GFX>>();
    casts.OnHitEffect = [hit](const Unit::GFXRef& gfx) { *hit = gfx; };
    // Endless effects and hit effects (OnHitEffect) are destroyed when the last buff that shares the action is removed.
    // Those that finish loading only after that are destroyed at once. All other effects play to their own end.
    casts.OnEffect = [hit, weak = std::weak_ptr(info)](const Unit::GFXRef& gfx) {
        if (gfx != hit->lock() && gfx->LifeTime() < Framework::Counter::INFINITE) return;
        if (auto shown = weak.lock())
            shown->Effects.push_back(gfx);
        else
            GFXManager::Instance().DestroyGFX(gfx);
    };
    if (!owner_.TryPlayGFXAction(gfxActionID, std::move(casts))) return false;
    infos_[gfxActionID] = std::move(info);
    return true;
}

void BuffGFX::StopBuffGFXAction(int gfxActionID) {
    auto info = infos_.find(gfxActionID);
    if (info == infos_.end() || --info->second->Counter > 0) return;
    End(*info->second);
    infos_.erase(info);
}

void BuffGFX::End(const BuffGFXInfo& info) {
    for (auto& gfx : info.Effects) GFXManager::Instance().DestroyGFX(gfx);
}

void BuffGFX::Clear() {
    for (auto& [action, info] : std::exchange(infos_, {})) End(*info);
}

}  // namespace Client::Battle
