// The life of a sub-caster: Born -> (CastGFX) -> Cast -> (hit) -> Dead, while its effect fades -> Disapper.
#pragma once

#include "battle/gfx/sub_caster.h"

namespace Client::GFXProcessor::GFXCaster {

enum class FSMEventType { CastGFX };

struct CastGFXEvent final : Framework::FSM::Event {
    CastGFXEvent() : Event(int(FSMEventType::CastGFX)) {}
};

class FSMState : public Framework::FSM::FiniteStateMachine<GFXSubCaster>::State {
public:
    FSMState(GFXSubCaster* content, FSMStateType stateType) : State(content), StateType(stateType) {}
    const FSMStateType StateType;

protected:
    using Event = Framework::FSM::Event;
    using Next = std::shared_ptr<State>;
};

class FSM final : public Framework::FSM::FiniteStateMachine<GFXSubCaster> {
public:
    explicit FSM(GFXSubCaster* content);
    // Cast when it has ended.
    FSMStateType CurrentStateType() const;
};

// Shows the cast, flies or waits, and hits.
class CastState final : public FSMState {
public:
    explicit CastState(GFXSubCaster* content) : FSMState(content, FSMStateType::Cast) {}

protected:
    void OnEnter(const Event& event, State* lastState) override;
    Next DoTick(float deltaTime) override;
    void OnExit(const Event& event, State* nextState) override;

private:
    bool IsHitDue(float deltaTime);
    bool TickFly(float deltaTime);  // whether it has arrived
    void PlayWhenLoaded();

    bool beginPlayFlyOrAOEGFX_ = false;
    Framework::Counter momentAOEFirstGFXTimer_;
};

}  // namespace Client::GFXProcessor::GFXCaster
