#pragma once

#include "engine/canvas/selectable.h"

namespace engine {

// A listener that can be stored in scene templates: calls a method of the target's components by name.
struct BoundCall {
    base::Ref<SceneObject> target;
    std::string method;
    void operator()() const;
};

class Button : public Selectable, public PointerClickHandler {
public:
    base::Event<> onClick;
    std::vector<BoundCall> calls;  // at each click, before onClick

    void Click();  // as if the player had clicked, even if disabled; does nothing while a click is being handled

    void OnPointerClick(PointerEvent& event) override;

private:
    bool isClicking_ = false;
};

}  // namespace engine
