// Helper lines for those who make scenes. Each is seen in the frame in which it is drawn, and none while the game is
// played.
#pragma once

#include "base/color.h"
#include "base/geometry.h"

namespace engine {

struct Gizmos {
    static void Line(const base::Vector3& from, const base::Vector3& to, const base::Color& color = base::Color::WHITE);
    // A closed line through the corners, which are relative to the centre.
    static void Outline(const base::Vector3& center, std::span<const base::Vector3> corners,
                        const base::Color& color = base::Color::WHITE, float scale = 1);
    static void WireBox(const base::Bounds& box, const base::Color& color = base::Color::WHITE);
    static void WireSphere(const base::Vector3& center, float radius, const base::Color& color = base::Color::WHITE);
};

// A second base class for components that do something while their scene is shown without being played (Engine::Show).
class Editable {
public:
    virtual ~Editable() = default;
    virtual void OnEdit() {}        // every frame
    virtual void OnDrawGizmos() {}  // after OnEdit
};

}  // namespace engine
