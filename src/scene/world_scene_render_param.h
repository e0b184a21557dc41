// Lights the map by the local time of day.
#pragma once

#include "resources/resource_group.h"
#include "scene/quick_change.h"
#include "scene/scene_render_manager.h"
#include "utils/date_time_util.h"

class WorldSceneRenderParam final : public BaseSceneRenderParam {
public:
    static base::TimeSpan CurrentTimeOfDay();

    bool IsLoaded() const { return isLoaded_; }
    base::Callback<void()> OnRenderParamloaded;

    void Prepare() override;  // loads the lighting sets that the configuration names
    void Update() override;
    void Apply();  // applies the lighting of the current time
    const LightParam& Shown() const { return *lerping_; }
    void SetActive(bool active) { active_ = active; }
    void SetQuickChange() { quickchange_.Start(); }
    void ReleaseAssets() override;
    void Dispose() override;

private:
    struct RenderParamPair {
        base::TimeSpan TimeOfDay;
        base::Ref<LightParam> Param;
    };
    void OnLoaded(const Framework::ResourceGroup& group);
    void PickRenderParam();
    void UpdateRate();
    bool Holds(size_t segment, base::TimeSpan time) const;

    // The lighting sets in the configuration's order, with the first one repeated at the end. A segment lies between
    // two neighbours.
    std::vector<RenderParamPair> paramList_;
    size_t index_ = 0;  // of the current segment
    float rate_ = 0;    // progress within the segment, from 0 to 1
    DateTime rated_;    // the game time of the last UpdateRate
    bool isLoaded_ = false;
    bool active_ = true;
    Framework::ResourceGroupRef group_;
    QuickChangeRenderStateMachine quickchange_;
};
