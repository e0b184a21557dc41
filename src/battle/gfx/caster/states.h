// The state machine of a sub-caster. The state is Born until the CastGFX event, Cast until the hit, Dead while the
// effect fades out, and then Disapper.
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
    FSMStateType CurrentStateType() const;  // Cast if the machine has been stopped and has no state
};

}  // namespace Client::GFXProcessor::GFXCaster
