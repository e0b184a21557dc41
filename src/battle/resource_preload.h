// Preloads the visual effects of a battle's skills, one after the other, while the battle plays.
#pragma once

#include "resources/game_object_pool.h"

namespace Client::Battle {

struct BattlePreloader {
    // Creates the effect's pool and loads its asset, so that copies can be made as soon as they are needed.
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
    void Stop();  // releases all that was loaded
    const std::vector<std::string>& Paths() const { return paths_; }

private:
    void AddSkill(int skillId);
    void AddPath(const std::string& path);

    std::vector<std::string> paths_;  // without duplicates
    // The resources requested so far, in the order of paths_. Only the last one may still be loading.
    std::vector<Framework::ResourceRef> resources_;
    bool running_ = false;
};

}  // namespace Client::Battle
