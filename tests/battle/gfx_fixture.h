// Fixture for tests of visual effects: units that record calls, an effect asset, and config tables that the tests fill.
#pragma once

#include "battle/gfx/gfx_action.h"
#include "battle/gfx/sub_caster.h"
#include "battle/gfx/unit_effects.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleConstConfig.h"
#include "engine/graphics/camera.h"
#include "engine/scene_object.h"
#include "resources/back_ends.h"
#include "resources/resource_modules.h"
#include "tests/engine/assets/asset_folder.h"

namespace Client::GFXProcessor {

using namespace base;
using namespace GameConfiguration;

// Turns each call it overrides for display into a line of text in notes, so tests compare strings
// and counts instead of reading state back. HasBone and GetBoneTransform agree on one bone,
// "hand"; for other names the transform is null.
class TestUnit final : public Battle::Unit::UnitBase {
public:
    std::vector<std::string> notes;
    Ref<engine::Transform> hand;

    TestUnit() {
        // The hand is a child of the unit's transform, so it moves along with the unit: with the
        // unit at (0, 0, 10) it is at (0, 1, 10).
        hand = &engine::SceneObject::Create("hand", GetTransform()).GetTransform();
        hand->SetLocalPosition({0, 1, 0});
    }
    bool HasBone(const std::string& bone) const override { return bone == "hand"; }
    Transform* GetBoneTransform(const std::string& bone) const override { return HasBone(bone) ? hand.Get() : nullptr; }
    // Only the time scale gets into the note. Calls that differ just in the second argument look
    // the same to a test.
    void FrameChange(float timeScale, float) override { Note("frame change " + Format("{0}", timeScale)); }
    void SetBlackScreenLayer(int, bool soldiers) override { Note(soldiers ? "in front with soldiers" : "in front"); }
    void ResetBlackScreenLayer() override { Note("back"); }
    void HideBattleUnit(bool) override { Note("hidden"); }
    void ShowBattleUnit() override { Note("shown"); }

    void Note(std::string note) { notes.push_back(std::move(note)); }
    // Counts whole notes that are equal, not parts of them: "in front" doesn't count "in front
    // with soldiers".
    int Count(std::string_view note) const { return int(std::count(notes.begin(), notes.end(), note)); }
};

class GFXTest : public engine::AssetTest {
protected:
    GFXTest() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        // One asset carries the four kinds of component, so each test can look at the one that it
        // needs.
        Write("spark.template.json", R"({"components": [
            {"type": "ParticleSystem", "startLifetime": [0.5, 0.5]}, {"type": "TrailRenderer"}, {"type": "Animator"},
            {"type": "Animation"}]})");
        receiver->SetPosition(0, 0, 10);
    }
    // The tables belong to a singleton that outlives the fixture. Without this, records of one
    // test would still be there in the next, under the same ids.
    ~GFXTest() override {
        ConfigDataManager::Instance().GFXActionTemplates.Clear();
        ConfigDataManager::Instance().GFXCastTemplates.Clear();
    }

    static Shared<GFXEffectData> Effect(float effectiveTime, const std::string& bone = "") {
        auto effect = MakeShared<GFXEffectData>();
        effect->GFXPath = "spark";
        effect->GFXAttachPoint = bone;
        effect->EffectiveTime = effectiveTime;
        effect->DisapperTime = 0.5f;
        return effect;
    }
    static Shared<FlyEffectData> Flight(float speed, float maxTime = 0) {
        auto flight = MakeShared<FlyEffectData>();
        flight->FlyPath = "spark";
        flight->TrailType = Constant::FlyTrailType::Line;
        flight->FlySpeed = speed;
        flight->MaxFlyTime = maxTime;
        flight->DisapperTime = 0.5f;
        flight->Direction = MakeShared<CVector3>();
        flight->Direction->Z = 1;
        return flight;
    }
    static Shared<GFXCastTemplate> Cast(int id, float startTime = 0) {
        auto cast = MakeShared<GFXCastTemplate>();
        cast->Id = id;
        cast->StartTime = startTime;
        ConfigDataManager::Instance().GFXCastTemplates.Add(cast);
        return cast;
    }
    // An action knows its casts only by number, so these have to be ids that were given to Cast.
    static Shared<GFXActionTemplate> Action(int id, List<int32_t> casts) {
        auto action = MakeShared<GFXActionTemplate>();
        action->Id = id;
        action->GFXCastIds = std::move(casts);
        ConfigDataManager::Instance().GFXActionTemplates.Add(action);
        return action;
    }

    // Runs frames of 0.1 seconds, and updates the managers of effects in each.
    void Run(float seconds) {
        // Rounds to the nearest frame: 0.2 seconds make int(2.5) = 2 frames, and anything below
        // 0.05 makes none.
        for (int i = 0; i < int(seconds * 10 + 0.5f); ++i) {
            // Effects update before the casters, so an effect that a caster starts in this frame
            // gets its first update from GFXManager in the next one.
            engine.Step(0.1);
            ResourceAgent::Instance().Update();
            GFXManager::Instance().Update();
            GFXCaster::GFXSubCasterManager::Instance().Update();
            GFXAction::GFXActionManager::Instance().Update();
        }
    }
    // Loads the effect's template into a pool, so that copies can be made as soon as they are needed.
    void Preload(const std::string& effect = "spark") {
        bool isLoaded = false;
        Framework::GameObjectPool::CreatePool(effect, [&](auto&) { isLoaded = true; });
        // The condition updates ResourceAgent itself, because Run isn't there to do it while the
        // test waits.
        Await([&] {
            ResourceAgent::Instance().Update();
            return isLoaded;
        });
    }

    // As members, the units are made after the AssetTest base and before the constructor's body,
    // which already moves the receiver.
    std::shared_ptr<TestUnit> caster = std::make_shared<TestUnit>(), receiver = std::make_shared<TestUnit>();
};

}  // namespace Client::GFXProcessor
