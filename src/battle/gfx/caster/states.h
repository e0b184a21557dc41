// The life of a sub-caster: Born -> (CastGFX) -> Cast -> (hit) -> Dead, while its effect fades -> Disapper.
#pragma once

#include "battle/gfx/sub_caster.h"

namespace Client::GFXProcessor::GFXCaster {

enum class FSMEventType { CastGFX };

struct CastGFXEvent final : Framework::FSM::Event {
    CastGFXEvent() : Event(int(FSMEventType::CastGFX)) {}
};

class FSM final : public Framework::FSM::FiniteStateMachine<GFXSubCaster> {
public:
    explicit FSM(GFXSubCaster* content);
    FSMStateType CurrentStateType() const;  // Cast when it has ended
};

}  // namespace Client::GFXProcessor::GFXCaster
