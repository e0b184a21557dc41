// A short effect on the map: the sun spins, and the colours run through whole days within seconds.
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

// The authored part of it.
class QuickChangeRenderParams final : public engine::Asset {
public:
    float lightRotateTargetX = 35;  // how far the sun tilts
    int quickRoundTimes = 1;        // days, and turns of the sun
    float quickInTime = 1, quickTickTime = 1, quickOutTime = 1;
    std::vector<QuickChangePair> quickChangePair;  // by their hours

    float lightRotateSpeedY() const { return RoundsPerSecond() * 360; }  // degrees a second
    float hourSpeed() const { return RoundsPerSecond() * 24; }           // hours a second
    float RoundsPerSecond() const {
        const float total = quickInTime + quickTickTime + quickOutTime;
        return total > 0 ? float(quickRoundTimes) / total : 0;
    }
    // Between the two keys around the hour; the first where there are none. `none` when there are no keys at all.
    QuickChangePair PairAt(float hour, const QuickChangePair& none) const;
};

// Blends from the lighting of the moment into the effect and back.
class QuickChangeRenderStateMachine {
public:
    static constexpr const char* QuickChangeRenderParamsPath = "RenderParam/quickchange/quickchange";

    bool InMachine() const { return state_ != State::None; }
    void Start();  // nothing while it runs
    // Every frame while it runs. It begins once its asset is there, and ends when there is none.
    void Update(WorldSceneRenderParam& world);
    void Stop();

private:
    enum class State { None, In, Tick, Out };
    void Begin(WorldSceneRenderParam& world);
    void ApplyPair(const QuickChangePair& pair);

    State state_ = State::None;
    float durationTime_ = 0;  // in the state
    Framework::ResourceRef resource_;
    base::Ref<QuickChangeRenderParams> params_;
    TaggedLight light_{DirectLightParam::LIGHT_TAG};

    // How it was when the effect began. The sun turns on from there, whoever shows another light meanwhile.
    base::Vector3 gameLightRotation_{0, 0, 0};
    QuickChangePair gamePair_;
    float currenthour_ = 0;
};
