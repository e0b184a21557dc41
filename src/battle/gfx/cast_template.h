// Tells which effects a GFXCastTemplate has, and how long they take. An effect with an empty path counts as missing.
#pragma once

#include "config/tables/GFXCastTemplate.h"

namespace Client::GFXProcessor {

inline bool IsPresent(const base::Shared<GameConfiguration::GFXEffectData>& effect) {
    return effect && !effect->GFXPath.empty();
}
inline bool HasFlyEffect(const GameConfiguration::GFXCastTemplate& cast) {
    return cast.FlyEffect && !cast.FlyEffect->FlyPath.empty();
}
inline bool HasMomentAOEEffect(const GameConfiguration::GFXCastTemplate& cast) {  // false if there is a fly effect
    return !HasFlyEffect(cast) && cast.MomentAOEEffect && !cast.MomentAOEEffect->GFXPath.empty();
}
// Seconds that a flight may take at most, or that an area effect lasts.
inline float FlightOrAreaTime(const GameConfiguration::GFXCastTemplate& cast) {
    constexpr float USUAL_FLIGHT = 10;
    if (HasFlyEffect(cast)) return cast.FlyEffect->MaxFlyTime == 0 ? USUAL_FLIGHT : cast.FlyEffect->MaxFlyTime;
    if (!HasMomentAOEEffect(cast)) return 0;
    return cast.MomentAOEEffect->EffectiveTime1 + cast.MomentAOEEffect->EffectiveTime2;
}

}  // namespace Client::GFXProcessor
