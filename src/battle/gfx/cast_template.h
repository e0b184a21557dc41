// What a cast's template asks for. Empty paths count as nothing.
#pragma once

#include "config/tables/GFXCastTemplate.h"

namespace Client::GFXProcessor {

inline bool IsPresent(const base::Shared<GameConfiguration::GFXEffectData>& effect) {
    return effect && !effect->GFXPath.empty();
}
inline bool HasFlyEffect(const GameConfiguration::GFXCastTemplate& cast) {
    return cast.FlyEffect && !cast.FlyEffect->FlyPath.empty();
}
inline bool HasMomentAOEEffect(const GameConfiguration::GFXCastTemplate& cast) {  // a flight goes before it
    return !HasFlyEffect(cast) && cast.MomentAOEEffect && !cast.MomentAOEEffect->GFXPath.empty();
}
// How long a flight may take, or an area effect takes.
inline float FlightOrAreaTime(const GameConfiguration::GFXCastTemplate& cast) {
    constexpr float USUAL_FLIGHT = 10;
    if (HasFlyEffect(cast)) return cast.FlyEffect->MaxFlyTime == 0 ? USUAL_FLIGHT : cast.FlyEffect->MaxFlyTime;
    if (!HasMomentAOEEffect(cast)) return 0;
    return cast.MomentAOEEffect->EffectiveTime1 + cast.MomentAOEEffect->EffectiveTime2;
}

}  // namespace Client::GFXProcessor
