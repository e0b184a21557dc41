// A short time-lapse effect on the map: the sun spins, and the colours run through whole days within seconds.
#pragma once

#include "resources/resource_manager.h"
#include "scene/light_param.h"

class WorldSceneRenderParam;

struct QuickChangePair {
    float hour = 0;
    base::Color SkyColor, GroundColor;  // of the ambient light
    base::Color DLColor;                // of the main light
    float DLIntensity = 0;
    base::Color FogColor;

    static QuickChangePair Lerp(const QuickChangePair& left, const QuickChangePair& right, float rate);
};

// The settings of the effect, authored as an asset.
class QuickChangeRenderParams final : public engine::Asset {
public:
    float lightRotateTargetX = 35;  // the sun's x angle during the effect, in degrees
    int quickRoundTimes = 1;        // number of days, and of the sun's rotations
    float quickInTime = 1, quickTickTime = 1, quickOutTime = 1;
    std::vector<QuickChangePair> quickChangePair;  // sorted by hour

    float lightRotateSpeedY() const { return RoundsPerSecond() * 360; }  // degrees per second
    float hourSpeed() const { return RoundsPerSecond() * 24; }           // hours per second
    float RoundsPerSecond() const {
        const float total = quickInTime + quickTickTime + quickOutTime;
        return total > 0 ? float(quickRoundTimes) / total : 0;
    }
    // Blends the two entries of `quickChangePair` around the hour. If the hour isn't between two entries, returns the
    // first one. Without entries, returns `none`.
    QuickChangePair PairAt(float hour, const QuickChangePair& none) const;
};

// Blends from the current lighting into the effect and back.
class QuickChangeRenderStateMachine {
public:
    static constexpr const char* QuickChangeRenderParamsPath = "RenderParam/quickchange/quickchange";

    bool InMachine() const { return state_ != State::None; }
    void Start();  // does nothing while the effect is running
    // To be called every frame while the effect is running. The blending begins once the settings have loaded. If they
    // can't be loaded, the effect ends.
    void Update(WorldSceneRenderParam& world);
    void Stop();

private:
    enum class State { None, In, Tick, Out };
    void Begin(WorldSceneRenderParam& world);
    void ApplyPair(const QuickChangePair& pair);

    State state_ = State::None;
    float durationTime_ = 0;  // seconds in the current state
    Framework::ResourceRef resource_;
    base::Ref<QuickChangeRenderParams> params_;
    TaggedLight light_{DirectLightParam::LIGHT_TAG};

    // The lighting when the effect began. The sun's rotation and the hour advance from there, even if other code
    // changes the scene's light meanwhile.
    base::Vector3 gameLightRotation_{0, 0, 0};
    QuickChangePair gamePair_;
    float currenthour_ = 0;
};
