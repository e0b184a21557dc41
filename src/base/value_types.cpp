// Makes the types for maths, geometry, colours and time available to scripts and data files.
#include "base/color.h"
#include "base/curve.h"
#include "base/date_time.h"
#include "base/describe.h"
#include "base/geometry.h"

namespace base {

DESCRIBE(Vector2, "Vector2") {
    type.constructor<>().constructor<float, float>();
    // Members appear under their C++ names, so renaming a field also changes what scripts and data
    // files must use.
    MEMBERS(x, y);
}
DESCRIBE(Vector3, "Vector3") {
    // Values after the lambda are defaults for its last parameters: without a third argument, z is
    // 0.
    type.constructor<>().constructor([](float x, float y, float z) { return Vector3(x, y, z); }, 0.0f);
    MEMBERS(x, y, z);
}
DESCRIBE(Vector4, "Vector4") {
    type.constructor<>().constructor<float, float, float, float>();
    MEMBERS(x, y, z, w);
}
DESCRIBE(Quaternion, "Quaternion") {
    // The constructor takes w first, so this is the identity, a rotation that changes nothing. The
    // members below are listed with w last.
    type.constructor([] { return Quaternion(1, 0, 0, 0); }).constructor(&MakeQuaternion);
    MEMBERS(x, y, z, w);
    type.function("Euler", [](float x, float y, float z) { return FromEuler(x, y, z); });
    // The rotation has to be the left operand and the vector the right one.
    type.function("__mul", [](const Quaternion& rotation, const Vector3& vector) { return rotation * vector; });
}
DESCRIBE(Matrix4, "Matrix4") {
    // Matrices are described without constructor or members; what is offered here is mapping a
    // point.
    type.method("TransformPoint",
                [](const Matrix4& matrix, const Vector3& point) { return TransformPoint(matrix, point); });
}

DESCRIBE(Color, "Color") {
    // Alpha defaults to 1, so three components give an opaque colour.
    type.constructor<>().constructor([](float r, float g, float b, float a) { return Color(r, g, b, a); }, 1.0f);
    MEMBERS(r, g, b, a);
}
DESCRIBE(Color32, "Color32") {
    // Channels are bytes here, so opaque is 255. The cast gives the default the type of the
    // parameter; a bare 255 would be an int.
    type.constructor([](uint8_t r, uint8_t g, uint8_t b, uint8_t a) { return Color32{r, g, b, a}; }, uint8_t(255));
    MEMBERS(r, g, b, a);
}

DESCRIBE(Rect, "Rect") {
    // The last two numbers are a size, not the opposite corner.
    type.constructor([](float x, float y, float width, float height) { return Rect{x, y, width, height}; });
    MEMBERS(x, y, width, height);
}
DESCRIBE(Ray, "Ray") {
    // The direction is handed over as given; nothing here brings it to length 1.
    type.constructor([](const Vector3& origin, const Vector3& direction) { return Ray{origin, direction}; });
    MEMBERS(origin, direction);
}
DESCRIBE(Plane, "Plane") {
    type.constructor([](const Vector3& normal, float distance) { return Plane{normal, distance}; });
    MEMBERS(normal, distance);
}
DESCRIBE(Bounds, "Bounds") {
    // Takes the full size but stores half of it: a size of (2, 4, 6) reads back as extents (1, 2,
    // 3).
    type.constructor([](const Vector3& center, const Vector3& size) { return Bounds{center, size * 0.5f}; });
    MEMBERS(center, extents);
}

DESCRIBE(Keyframe, "Keyframe") {
    MEMBERS(time, value, inTangent, outTangent);
}
DESCRIBE(Curve, "Curve") {
    // Keys are read and replaced through the class's own methods, so a new set always passes
    // through SetKeys.
    type.stored("keys", &Curve::Keys, &Curve::SetKeys);
    MEMBERS(Evaluate);
}

DESCRIBE(TimeSpan, "TimeSpan") {
    // A bare number means ticks. For other units there are the two functions below.
    type.constructor([](int64_t ticks) { return TimeSpan{ticks}; });
    MEMBERS(FromSeconds, FromHours);
    // Named by hand, because the exposed name differs from that of the field.
    type.field("Ticks", &TimeSpan::ticks);
    PROPERTIES(Days, Hours, Minutes, Seconds, Milliseconds, TotalSeconds);
}
DESCRIBE(DateTime, "DateTime") {
    type.constructor<int64_t>();
    // The number of arguments separates this from the constructor above: one is a tick count,
    // three to six are a calendar date whose time parts default to 0.
    type.constructor([](int year, int month, int day, int hour, int minute,
                        int second) { return DateTime(year, month, day, hour, minute, second); },
                     0, 0, 0);
    PROPERTIES(Ticks, TotalSeconds, Year, Month, Day, DayOfWeek, TimeOfDay);
    type.property("Hour", [](const DateTime& date) { return date.TimeOfDay().Hours(); });
    type.property("Minute", [](const DateTime& date) { return date.TimeOfDay().Minutes(); });
    type.property("Second", [](const DateTime& date) { return date.TimeOfDay().Seconds(); });
    type.method("ToString", &DateTime::Text);
    type.function("__add", [](const DateTime& date, const TimeSpan& span) { return date + span; });
    type.function("__sub", [](const DateTime& date, const TimeSpan& span) { return date - span; });
    // Shares its name with the entry above, and the right operand decides: a span moves the date
    // back, another date gives the difference between both.
    type.function("__sub", [](const DateTime& a, const DateTime& b) { return a - b; });
    // The format is fixed, with MM for the month and mm for the minute. ToString leads to Text
    // itself.
    type.function("__tostring", [](const DateTime& date) { return date.Text("yyyy-MM-dd HH:mm:ss"); });
}

}  // namespace base
