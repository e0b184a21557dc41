// Sends the events of mouse, fingers and the enter key to the objects on canvases, at the beginning of each frame.
#pragma once

#include "engine/canvas/pointer_event.h"

namespace engine {

class EventSystem {
public:
    static EventSystem& Get();

    // Whether the mouse, or the finger of that number, hits anything on a canvas. While fingers are used instead of a
    // mouse, the one with the lowest number counts as the mouse.
    bool IsPointerOverGameObject(int pointer = PointerEvent::MOUSE) const;
    // The object that receives keys.
    SceneObject* Selected() const { return selected_.Get(); }
    void Select(SceneObject* object);
    // Whether a touch that begins there now is the second one of a double tap that has clicked something. It isn't
    // meant for what that click has brought or uncovered at the same place.
    bool IsSecondTap(const base::Vector2& position) const;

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
    struct Click {
        double time = 0;
        int frame = 0;
        base::Vector2 position;
        base::Ref<SceneObject> object;
    };
    std::optional<Click> lastClick_;
    std::optional<base::Vector2> touched_;  // after a touch, the mouse is ignored until it leaves this position
    base::Ref<SceneObject> selected_;
    base::Ref<SceneObject> wanted_;  // the object that Select was last called with
    bool isSelecting_ = false;
};

}  // namespace engine
