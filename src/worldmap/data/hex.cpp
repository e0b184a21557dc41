#include "worldmap/data/hex.h"

#include "base/describe.h"
#include "base/format.h"

using base::Vector3;

int Point::NormalizeLocation(float value) {
    return int(value > 0 ? value + Half : value - Half);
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

const std::vector<Vector3> HPoint::vertices = {{-0.25f, zStep, 0}, {-radius, 0, 0}, {-0.25f, -zStep, 0},
                                               {0.25f, -zStep, 0}, {radius, 0, 0},  {0.25f, zStep, 0}};

HPoint::HPoint(const Vector3& hexPos) : x(int((hexPos.x + xStepHalf) / xStep)) {
    float start = x % 2 == 0 ? 0 : yStepHalf;
    int row = int((hexPos.y - start + yStepHalf) / yStep);
    y = row + (x + 1) / 2;
}

Point HPoint::ToPoint() {
    Normalize();
    return {x, y - (x + 1) / 2};
}

Vector3 HPoint::ToVector() const {
    return {xStep * float(x) - xStep * float(z), yStep * float(y) - zStep * float(x) - zStep * float(z), 0};
}

int HPoint::ringDistance() const {
    int right = x - z, up = y - z;
    bool isSameWay = (right >= 0) == (up >= 0) || right == 0 || up == 0;
    return isSameWay ? std::max(std::abs(right), std::abs(up)) : std::abs(right) + std::abs(up);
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
const std::vector<HPoint> MapConstant::Adjoins(FixedHPoint.begin() + 1, FixedHPoint.begin() + 1 + EDGE_COUNT);

DESCRIBE(Point, "Point") {
    type.constructor<>().constructor<int, int>().constructor<const Point&>();
    type.constructor<const Vector3&>().constructor<int>();
    type.field("x", &Point::x).field("y", &Point::y).property("index", &Point::index, &Point::SetIndex);
    type.staticField("Left", &Point::Left).staticField("Right", &Point::Right);
    type.staticField("Up", &Point::Up).staticField("Down", &Point::Down);
    type.staticField("Forward", &Point::Forward).staticField("Back", &Point::Back);
    type.constant("Zero", Point::Zero).constant("One", Point::One);
    type.function("Pack", &Point::Pack).function("X", &Point::X).function("Y", &Point::Y);
    type.function("Unpack", &Point::Unpack);
    type.function("Equal", [](const Point& a, const Point& b) { return a == b; });
    type.function("GetDistance", [](const Point& a, const Point& b) { return Point::GetDistance(a, b); });
    type.function("GetDistance", [](int aIndex, int bIndex) { return Point::GetDistance(aIndex, bIndex); });
    type.method("FromVector3", &Point::FromVector3).method("ToVector", &Point::ToVector);
    type.method("Reset", &Point::Reset).method("InField", &Point::InField).method("ToString", &Point::ToString);
    type.method("Read", &Point::Read).method("Write", &Point::Write);
}

DESCRIBE(HPoint, "HPoint") {
    type.constructor<>().constructor<int, int, int>().constructor<int, int>();
    type.constructor<const Point&>().constructor<const Vector3&>();
    type.field("x", &HPoint::x).field("y", &HPoint::y).field("z", &HPoint::z);
    type.staticProperty(
        "vertices", []() -> auto& { return HPoint::vertices; });
    type.property("normalized", &HPoint::normalized).property("ringDistance", &HPoint::ringDistance);
    type.method("Normalize", &HPoint::Normalize).method("ToPoint", &HPoint::ToPoint);
    type.method("ToVector", &HPoint::ToVector).method("GetDistance", &HPoint::GetDistance);
    type.method("ToString", &HPoint::ToString);
}

DESCRIBE(UPoint, "UPoint") {
    type.constructor<int, int>().constructor<const Point&>().constructor<const HPoint&>();
    type.constructor<const Vector3&>();
    type.field("x", &UPoint::x).field("y", &UPoint::y);
    type.method("ToPoint", &UPoint::ToPoint).method("ToString", &UPoint::ToString);
}
