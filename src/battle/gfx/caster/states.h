// The state machine of a sub-caster: Born -> (CastGFX event) -> Cast -> (hit) -> Dead, while its effect fades out ->
// Disapper.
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
    FSMStateType CurrentStateType() const;  // Cast if the machine has stopped
};

}  // namespace Client::GFXProcessor::GFXCaster
