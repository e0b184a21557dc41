// The values of maths, geometry and colours as scripts and data files see them.
#include "base/color.h"
#include "base/curve.h"
#include "base/describe.h"
#include "base/geometry.h"

namespace base {

DESCRIBE(Vector2, "Vector2") {
    type.field("x", &Vector2::x).field("y", &Vector2::y);
}
DESCRIBE(Vector3, "Vector3") {
    type.field("x", &Vector3::x).field("y", &Vector3::y).field("z", &Vector3::z);
}
DESCRIBE(Vector4, "Vector4") {
    type.field("x", &Vector4::x).field("y", &Vector4::y).field("z", &Vector4::z).field("w", &Vector4::w);
}
DESCRIBE(Quaternion, "Quaternion") {
    type.field("x", &Quaternion::x).field("y", &Quaternion::y).field("z", &Quaternion::z).field("w", &Quaternion::w);
}
DESCRIBE(Matrix4, "Matrix4") {}

DESCRIBE(Color, "Color") {
    type.field("r", &Color::r).field("g", &Color::g).field("b", &Color::b).field("a", &Color::a);
}
DESCRIBE(Color32, "Color32") {
    type.field("r", &Color32::r).field("g", &Color32::g).field("b", &Color32::b).field("a", &Color32::a);
}

DESCRIBE(Rect, "Rect") {
    type.field("x", &Rect::x).field("y", &Rect::y).field("width", &Rect::width).field("height", &Rect::height);
}
DESCRIBE(Ray, "Ray") {
    type.field("origin", &Ray::origin).field("direction", &Ray::direction);
}
DESCRIBE(Plane, "Plane") {
    type.field("normal", &Plane::normal).field("distance", &Plane::distance);
}
DESCRIBE(Bounds, "Bounds") {
    type.field("center", &Bounds::center).field("extents", &Bounds::extents);
}

DESCRIBE(Keyframe, "Keyframe") {
    type.field("time", &Keyframe::time).field("value", &Keyframe::value);
    type.field("inTangent", &Keyframe::inTangent).field("outTangent", &Keyframe::outTangent);
}
DESCRIBE(Curve, "Curve") {
    type.stored("keys", &Curve::Keys, &Curve::SetKeys);
    type.method("Evaluate", &Curve::Evaluate);
}

}  // namespace base
