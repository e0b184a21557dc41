// Tells the things on canvases what pointer, fingers and keys do to them. It works at the beginning of each frame.
#pragma once

#include "engine/canvas/pointer_event.h"

namespace engine {

class EventSystem {
public:
    static EventSystem& Get();

    // Whether the mouse or that finger is over anything on a canvas. The first finger counts as the mouse.
    bool IsPointerOverGameObject(int pointer = PointerEvent::MOUSE) const;
    // What keys are meant for.
    SceneObject* Selected() const { return selected_.Get(); }
    void Select(SceneObject* object);

    explicit EventSystem(Engine& engine);
    EventSystem(const EventSystem&) = delete;

private:
    enum class Button { Up, WentDown, Down, WentUp, Cancelled };
    struct Pointer {
        PointerEvent event;
        std::vector<base::Ref<SceneObject>> entered;  // the innermost first
    };

    void Update();
    void Update(int pointer, const base::Vector2& position, Button button);
    void Enter(Pointer& pointer, SceneObject* object);
    void Press(PointerEvent& event);
    void Move(PointerEvent& event);
    void Release(PointerEvent& event, bool isCancelled);

    std::map<int, std::unique_ptr<Pointer>> pointers_;
    std::optional<base::Vector2> touched_;  // where the last finger left the mouse
    base::Ref<SceneObject> selected_;
    base::Ref<SceneObject> wanted_;  // to be selected
    bool isSelecting_ = false;
};

}  // namespace engine
