// Loads what the skills of a battle show, one after the other, while the battle plays.
#pragma once

#include "resources/game_object_pool.h"

namespace Client::Battle {

struct BattlePreloader {
    // So that its copies are there as soon as they are asked for.
    static void PreloadGFX(const std::string& gfxPath, const Framework::ResourceGroupRef& resGroup) {
        Framework::GameObjectPool::CreatePool(gfxPath, resGroup, nullptr);
    }
};

class BattleSkillResourcePreloadManager {
public:
    static BattleSkillResourcePreloadManager& Instance() {
        return engine::Current().Service<BattleSkillResourcePreloadManager>();
    }

    void InitPreloadSkillList(const std::vector<int>& skillIds);
    void Start() { running_ = true; }
    void Tick();
    void Stop();  // releases them all
    const std::vector<std::string>& Paths() const { return paths_; }

private:
    void AddSkill(int skillId);
    void AddPath(const std::string& path);

    std::vector<std::string> paths_;                 // each once
    std::vector<Framework::ResourceRef> resources_;  // of the first of them; the last may still load
    bool running_ = false;
};

}  // namespace Client::Battle
