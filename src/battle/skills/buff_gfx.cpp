#include "battle/skills/buff_gfx.h"

#include "battle/gfx/gfx.h"
#include "battle/gfx/gfx_action.h"
#include "battle/units/battle_unit.h"

namespace Client::Battle {

using GFXProcessor::GFXManager;

bool BuffGFX::PlayBuffGFXAction(int gfxActionID, int64_t gfxActionUID, bool disableGFXCastPlay) {
    if (auto info = infos_.find(gfxActionID); info != infos_.end()) return ++info->second.Counter, false;
    auto action = owner_.MakeGFXAction(gfxActionID);
    if (!action) return false;
    infos_.emplace(gfxActionID, BuffGFXInfo{.UID = gfxActionUID});
    actionsByUID_[gfxActionUID] = gfxActionID;
    action->DisableGFXCastPlay = disableGFXCastPlay;
    action->Play(gfxActionUID, 1);
    return true;
}

// It may come when the buffs are over.
void BuffGFX::Collect(int64_t gfxActionUID, const Unit::GFXRef& hitGFX) {
    const auto action = actionsByUID_.extract(gfxActionUID);
    if (!action) return;
    auto info = infos_.find(action.mapped());
    if (info == infos_.end() || info->second.UID != gfxActionUID) return GFXManager::Instance().DestroyGFX(hitGFX);
    info->second.HitGFX = hitGFX;
}

void BuffGFX::StopBuffGFXAction(int gfxActionID) {
    auto info = infos_.find(gfxActionID);
    if (info == infos_.end() || --info->second.Counter > 0) return;
    GFXManager::Instance().DestroyGFX(info->second.HitGFX);
    infos_.erase(info);
}

void BuffGFX::Clear() {
    for (auto& [action, info] : std::exchange(infos_, {})) GFXManager::Instance().DestroyGFX(info.HitGFX);
    actionsByUID_.clear();
}

}  // namespace Client::Battle
