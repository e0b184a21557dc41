/*
 * Collects the effect paths that a list of skills can need and loads them in that order, one per
 * finished load. InitPreloadSkillList stops any earlier run, so Start has to come after it; Tick
 * then does the loading. resources_[i] always belongs to paths_[i].
 */
#include "battle/resource_preload.h"

#include "base/format.h"
#include "base/log.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleSkillTemplate.h"
#include "config/tables/GFXActionTemplate.h"
#include "config/tables/GFXCastTemplate.h"

namespace Client::Battle {

void BattleSkillResourcePreloadManager::InitPreloadSkillList(const std::vector<int>& skillIds) {
    Stop();
    for (int skillId : skillIds) AddSkill(skillId);
}

void BattleSkillResourcePreloadManager::AddSkill(int skillId) {
    auto& tables = ConfigDataManager::Instance();
    auto* skill = tables.GetBattleSkillTemplate(skillId);
    if (!skill) return base::log::Error(base::Format("BattleSkillTemplate not found! skillId={0}", skillId));
    // A skill without an effect action is normal and isn't logged.
    if (skill->GFXActionId == 0) return;
    const std::string place = base::Format("skillId={0}, GFXActionId={1}", skillId, skill->GFXActionId);
    auto* action = tables.GetGFXActionTemplate(skill->GFXActionId);
    if (!action) return base::log::Error("GFXActionTemplate not found! " + place);
    for (size_t i = 0; i < action->GFXCastIds.size(); ++i) {
        auto* cast = tables.GetGFXCastTemplate(action->GFXCastIds[i]);
        if (!cast) {
            base::log::Error(
                base::Format("GFXCastTemplate not found! {0}, GFXCastIds[{1}]={2}", place, i, action->GFXCastIds[i]));
            // One missing cast doesn't keep the others from being preloaded.
            continue;
        }
        if (cast->CastEffect) AddPath(cast->CastEffect->GFXPath);
        if (cast->FlyEffect) AddPath(cast->FlyEffect->FlyPath);
        if (cast->HitAttachEffect) AddPath(cast->HitAttachEffect->GFXPath);
        if (cast->HitEffect) AddPath(cast->HitEffect->GFXPath);
        if (cast->MomentAOEEffect) AddPath(cast->MomentAOEEffect->GFXPath);
    }
}

void BattleSkillResourcePreloadManager::AddPath(const std::string& path) {
    // The search is linear because the order matters: a, b, a is stored as a, b.
    if (!path.empty() && std::find(paths_.begin(), paths_.end(), path) == paths_.end()) paths_.push_back(path);
}

void BattleSkillResourcePreloadManager::Tick() {
    if (!running_) return;
    // Goes on within the same tick while the newest resource is valid already.
    while (resources_.empty() || resources_.back()->IsValid()) {
        // Also ends the loop at once if there are no paths, before the index below could run past
        // the end.
        if (resources_.size() == paths_.size()) return;
        resources_.push_back(Framework::ResourceManager::Instance().LoadAsync(paths_[resources_.size()]));
    }
}

void BattleSkillResourcePreloadManager::Stop() {
    running_ = false;
    // The list is emptied before the first Unload, and a resource that is still loading is
    // unloaded too.
    for (auto& resource : std::exchange(resources_, {})) Framework::ResourceManager::Instance().Unload(resource);
    paths_.clear();
}

}  // namespace Client::Battle
