// The values of maths, geometry and colours as scripts and data files see them.
#include "base/color.h"
#include "base/curve.h"
#include "base/date_time.h"
#include "base/describe.h"
#include "base/geometry.h"

namespace base {

DESCRIBE(Vector2, "Vector2") {
    type.constructor<>().constructor<float, float>();
    type.field("x", &Vector2::x).field("y", &Vector2::y);
}
DESCRIBE(Vector3, "Vector3") {
    type.constructor<>().constructor([](float x, float y, float z) { return Vector3(x, y, z); }, 0.0f);
    type.field("x", &Vector3::x).field("y", &Vector3::y).field("z", &Vector3::z);
}
DESCRIBE(Vector4, "Vector4") {
    type.constructor<>().constructor<float, float, float, float>();
    type.field("x", &Vector4::x).field("y", &Vector4::y).field("z", &Vector4::z).field("w", &Vector4::w);
}
DESCRIBE(Quaternion, "Quaternion") {
    type.constructor([] { return Quaternion(1, 0, 0, 0); }).constructor(&MakeQuaternion);
    type.function("Euler", [](float x, float y, float z) { return FromEuler(x, y, z); });
    type.field("x", &Quaternion::x).field("y", &Quaternion::y).field("z", &Quaternion::z).field("w", &Quaternion::w);
    type.function("__mul", [](const Quaternion& rotation, const Vector3& vector) { return rotation * vector; });
}
DESCRIBE(Matrix4, "Matrix4") {
    type.method("TransformPoint",
                [](const Matrix4& matrix, const Vector3& point) { return TransformPoint(matrix, point); });
}

DESCRIBE(Color, "Color") {
    type.constructor<>().constructor([](float r, float g, float b, float a) { return Color(r, g, b, a); }, 1.0f);
    type.field("r", &Color::r).field("g", &Color::g).field("b", &Color::b).field("a", &Color::a);
}
DESCRIBE(Color32, "Color32") {
    type.constructor([](uint8_t r, uint8_t g, uint8_t b, uint8_t a) { return Color32{r, g, b, a}; }, uint8_t(255));
    type.field("r", &Color32::r).field("g", &Color32::g).field("b", &Color32::b).field("a", &Color32::a);
}

DESCRIBE(Rect, "Rect") {
    type.constructor([](float x, float y, float width, float height) { return Rect{x, y, width, height}; });
    type.field("x", &Rect::x).field("y", &Rect::y).field("width", &Rect::width).field("height", &Rect::height);
}
DESCRIBE(Ray, "Ray") {
    type.constructor([](const Vector3& origin, const Vector3& direction) { return Ray{origin, direction}; });
    type.field("origin", &Ray::origin).field("direction", &Ray::direction);
}
DESCRIBE(Plane, "Plane") {
    type.constructor([](const Vector3& normal, float distance) { return Plane{normal, distance}; });
    type.field("normal", &Plane::normal).field("distance", &Plane::distance);
}
DESCRIBE(Bounds, "Bounds") {
    type.constructor([](const Vector3& center, const Vector3& size) { return Bounds{center, size * 0.5f}; });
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

DESCRIBE(TimeSpan, "TimeSpan") {
    type.constructor([](int64_t ticks) { return TimeSpan{ticks}; });
    type.function("FromSeconds", &TimeSpan::FromSeconds).function("FromHours", &TimeSpan::FromHours);
    type.field("Ticks", &TimeSpan::ticks);
    type.property("Days", &TimeSpan::Days).property("Hours", &TimeSpan::Hours).property("Minutes", &TimeSpan::Minutes);
    type.property("Seconds", &TimeSpan::Seconds).property("Milliseconds", &TimeSpan::Milliseconds);
    type.property("TotalSeconds", &TimeSpan::TotalSeconds);
}
DESCRIBE(DateTime, "DateTime") {
    type.constructor<int64_t>();
    type.constructor([](int year, int month, int day, int hour, int minute,
                        int second) { return DateTime(year, month, day, hour, minute, second); },
                     0, 0, 0);
    type.property("Ticks", &DateTime::Ticks).property("TotalSeconds", &DateTime::TotalSeconds);
    type.property("Year", &DateTime::Year).property("Month", &DateTime::Month).property("Day", &DateTime::Day);
    type.property("Hour", [](const DateTime& date) { return date.TimeOfDay().Hours(); });
    type.property("Minute", [](const DateTime& date) { return date.TimeOfDay().Minutes(); });
    type.property("Second", [](const DateTime& date) { return date.TimeOfDay().Seconds(); });
    type.property("DayOfWeek", &DateTime::DayOfWeek).property("TimeOfDay", &DateTime::TimeOfDay);
    type.method("ToString", &DateTime::Text);
    type.function("__add", [](const DateTime& date, const TimeSpan& span) { return date + span; });
    type.function("__sub", [](const DateTime& date, const TimeSpan& span) { return date - span; });
    type.function("__sub", [](const DateTime& a, const DateTime& b) { return a - b; });
    type.function("__tostring", [](const DateTime& date) { return date.Text("yyyy-MM-dd HH:mm:ss"); });
}

}  // namespace base
