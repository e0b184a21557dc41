// Lines that help those who make scenes: each is seen in the frame in which it is drawn, unless somebody plays.
#pragma once

#include "base/color.h"
#include "base/geometry.h"

namespace engine {

struct Gizmos {
    static void Line(const base::Vector3& from, const base::Vector3& to, const base::Color& color = base::Color::WHITE);
    // From corner to corner and back to the first; they stand around the centre.
    static void Outline(const base::Vector3& center, std::span<const base::Vector3> corners,
                        const base::Color& color = base::Color::WHITE, float scale = 1);
    static void WireBox(const base::Bounds& box, const base::Color& color = base::Color::WHITE);
    static void WireSphere(const base::Vector3& center, float radius, const base::Color& color = base::Color::WHITE);
};

// What a component does while its scene is only shown (Engine::Show) and nobody plays: it derives from this, too.
class Editable {
public:
    virtual ~Editable() = default;
    virtual void OnEdit() {}        // every frame
    virtual void OnDrawGizmos() {}  // afterwards
};

}  // namespace engine
