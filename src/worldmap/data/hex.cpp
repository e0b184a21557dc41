/*
 * Converts between three views of a map cell: column and row, steps along three axes, and a
 * position in the x-y plane. A Point goes through HPoint where real distances matter, because odd
 * columns sit half a cell higher, and ToPoint leads back. Convert<Point> decides which script
 * values pass as a Point, and the DESCRIBE blocks hand the types to scripts.
 */
#include "worldmap/data/hex.h"

#include "base/describe.h"
#include "base/format.h"
#include "engine/engine.h"
#include "engine/graphics/gizmos.h"

using base::Vector3;

// The clamp comes before the cast, because casting a double outside the range of int is undefined.
// NaN ends up as the lowest int, since fmax returns its other argument.
int Whole(double value) {
    using Limits = std::numeric_limits<int>;
    return int(std::fmin(std::fmax(value, Limits::min()), Limits::max()));
}

int Point::NormalizeLocation(float value) {
    return Whole(value > 0 ? value + Half : value - Half);
}
void Point::FromVector3(const Vector3& position) {
    x = NormalizeLocation(position.x);
    y = NormalizeLocation(position.y);
}

float Point::GetDistance(const Point& a, const Point& b) {
    return HPoint(a).GetDistance(HPoint(b));
}

void Point::Write(CodedOutputStream& writer) const {
    writer.WriteInt(x);
    writer.WriteInt(y);
}
void Point::Read(CodedInputStream& reader) {
    x = reader.ReadInt();
    y = reader.ReadInt();
}

std::string Point::ToString() const {
    return base::Format("[{0},{1}]", x, y);
}
std::string ToText(const Point& point) {
    return point.ToString();
}

int base::Convert<Point>::Match(Values& v, int slot) {
    if (v.Address(slot, Type::Of<Point>())) return EXACT_FIT;
    const ValueKind kind = v.Kind(slot);
    if (kind == ValueKind::Integer || kind == ValueKind::Number) return GOOD_FIT;
    return kind == ValueKind::Record || kind == ValueKind::List ? WEAK_FIT : NO_FIT;
}
Point base::Convert<Point>::Read(Values& v, int slot) {
    if (void* point = v.Address(slot, Type::Of<Point>())) return *static_cast<Point*>(point);
    const ValueKind kind = v.Kind(slot);
    // The number is a packed cell: 131075 is 2 << 16 | 3 and becomes [2,3].
    if (kind == ValueKind::Integer || kind == ValueKind::Number || kind == ValueKind::Text)
        return Point(Convert<int>::Read(v, slot));
    Point point;
    ReadFields(v, slot, Type::Of<Point>(), &point);
    return point;
}

const std::vector<Vector3> HPoint::vertices = {{-0.25f, zStep, 0}, {-radius, 0, 0}, {-0.25f, -zStep, 0},
                                               {0.25f, -zStep, 0}, {radius, 0, 0},  {0.25f, zStep, 0}};

// The column comes first, since its parity decides whether the rows start at 0 or half a cell up.
// From the origin on, adding half a step before Whole cuts the fraction picks the nearest column
// and row: (0.75, 0.433) gives 1.5, cut to column 1, then 0.5, cut to row 0.
HPoint::HPoint(const Vector3& hexPos) : x(Whole((hexPos.x + xStepHalf) / xStep)) {
    float start = x % 2 == 0 ? 0 : yStepHalf;
    int row = Whole((hexPos.y - start + yStepHalf) / yStep);
    *this = HPoint(Point(x, row));
}

// Undoes the shift that HPoint(const Point&) adds: [3,2] becomes (3,4,0) there, and 4 - (3 + 1) /
// 2 is 2 again. This needs z = 0, hence Normalize.
Point HPoint::ToPoint() {
    Normalize();
    return {x, Wrapped(y - (int64_t(x) + 1) / 2)};
}

Vector3 HPoint::ToVector() const {
    return {xStep * float(x) - xStep * float(z), yStep * float(y) - zStep * float(x) - zStep * float(z), 0};
}

// A step along (1,1) changes both offsets at once, so offsets of the same sign cost the larger one
// and offsets of opposite signs their sum: (2,1) is 2 steps away, and so is (1,-1). The 64 bits
// keep the differences from overflowing.
int HPoint::ringDistance() const {
    const int64_t right = int64_t(x) - z, up = int64_t(y) - z;
    const bool isSameWay = (right >= 0) == (up >= 0) || right == 0 || up == 0;
    return Wrapped(isSameWay ? std::max(std::abs(right), std::abs(up)) : std::abs(right) + std::abs(up));
}

void HPoint::DrawGizmos() const {
    engine::Gizmos::Outline(ToVector(), vertices);
}

std::string HPoint::ToString() const {
    return base::Format("[{0},{1},{2}]", x, y, z);
}
std::string ToText(const HPoint& point) {
    return point.ToString();
}

const std::vector<HPoint> MapConstant::FixedHPoint = {
    {0, 0},                                                                                                          //
    {-1, 0}, {-1, -1}, {0, -1},  {1, 0},   {1, 1},   {0, 1},                                                         //
    {-1, 1}, {-2, 0},  {-2, -1}, {-2, -2}, {-1, -2}, {0, -2},  {1, -1},  {2, 0},   {2, 1},  {2, 2}, {1, 2}, {0, 2},  //
    {-1, 2}, {-2, 1},  {-3, 0},  {-3, -1}, {-3, -2}, {-3, -3}, {-2, -3}, {-1, -3}, {0, -3},                          //
    {1, -2}, {2, -1},  {3, 0},   {3, 1},   {3, 2},   {3, 3},   {2, 3},   {1, 3},   {0, 3}};
// Must stay below FixedHPoint, which has to be built first. The order also fixes the bits that
// NewAdjoinInfo puts into a cell's sign.
const std::vector<HPoint> MapConstant::Adjoins(FixedHPoint.begin() + 1, FixedHPoint.begin() + 1 + EDGE_COUNT);

// Offsets that scripts read as Point.Left, Point.Up and so on. Scripts may also assign other values.
struct PointDirections {
    Point Left{-1, 0}, Right{1, 0}, Up{0, 1}, Down{0, -1}, Forward, Back;
    static PointDirections& Get() { return engine::Current().Service<PointDirections>(); }
};

DESCRIBE(Point, "Point") {
    auto direction = [&](const char* name, Point PointDirections::*point) {
        type.staticProperty(
            name, [point]() -> Point& { return PointDirections::Get().*point; },
            [point](Point value) { PointDirections::Get().*point = value; });
    };
    type.constructor<>().constructor<int, int>().constructor<const Point&>();
    type.constructor<const Vector3&>();
    MEMBERS(x, y, Pack, X, Y, Unpack, GetDistance, FromVector3, ToVector, Reset, InField, ToString, Read, Write);
    type.property("index", &Point::index, &Point::SetIndex);
    direction("Left", &PointDirections::Left), direction("Right", &PointDirections::Right);
    direction("Up", &PointDirections::Up), direction("Down", &PointDirections::Down);
    direction("Forward", &PointDirections::Forward), direction("Back", &PointDirections::Back);
    type.constant("Zero", Point::Zero).constant("One", Point::One);
    type.function("Equal", [](const Point& a, const Point& b) { return a == b; });
}

DESCRIBE(HPoint, "HPoint") {
    type.constructor<>().constructor<int, int, int>().constructor<int, int>();
    type.constructor<const Point&>().constructor<const Vector3&>();
    MEMBERS(x, y, z, Normalize, ToPoint, ToVector, GetDistance, DrawGizmos, ToString);
    PROPERTIES(normalized, ringDistance);
    type.staticProperty(
        "vertices", []() -> auto& { return HPoint::vertices; });
}

DESCRIBE(UPoint, "UPoint") {
    type.constructor<int, int>().constructor<const Point&>().constructor<const HPoint&>();
    // Goes through HPoint, unlike Point's constructor, which just rounds to columns and rows: x =
    // 3 with y = 0 is column 4 here and column 3 there.
    type.constructor<const Vector3&>();
    MEMBERS(x, y, ToPoint, ToString);
}
