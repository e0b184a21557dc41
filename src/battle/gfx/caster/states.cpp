#include "battle/gfx/caster/states.h"

namespace Client::GFXProcessor::GFXCaster {

namespace {

class BornState final : public FSMState {
public:
    explicit BornState(GFXSubCaster* content) : FSMState(content, FSMStateType::Born) {}

protected:
    Next DoEvent(const Event& event) override {
        if (event.ID != int(FSMEventType::CastGFX)) return Stay();
        return std::make_shared<CastState>(Content());
    }
};

}  // namespace

FSM::FSM(GFXSubCaster* content) : FiniteStateMachine(content) {
    SetEnterStateConstructor([content] { return std::make_shared<BornState>(content); });
}

FSMStateType FSM::CurrentStateType() const {
    auto* state = dynamic_cast<FSMState*>(CurrentState().get());
    return state ? state->StateType : FSMStateType::Cast;
}

}  // namespace Client::GFXProcessor::GFXCaster
