// The cells of the world map: flat-topped hexagons in columns, each odd column half a cell further up. Positions in the
// world lie on the ground, with x to the east and z to the north. But the vectors that Point and HPoint convert to and
// from lie in the x-y plane.
#pragma once

#include "base/color.h"
#include "base/convert.h"
#include "base/maths.h"
#include "config/coded_stream.h"

// Scripts may pass any number: Wrapped lets sums wrap around on overflow, Whole cuts off fractions and clamps to the
// range of int.
constexpr int Wrapped(int64_t value) {
    return int(value);
}
int Whole(double value);

// A cell of the map by its column (x) and row (y).
struct Point {
    int x = 0, y = 0;

    static const Point Zero, One;
    static constexpr float Half = 0.5f;

    constexpr Point() = default;
    constexpr Point(int inX, int inY) : x(inX), y(inY) {}
    explicit Point(const base::Vector3& position) { FromVector3(position); }
    explicit constexpr Point(int index) { Unpack(index, x, y); }

    // The cell packed into one number, as scripts, servers and look-up tables use it. Only coordinates from 0 to 32767
    // survive this.
    static constexpr int Pack(int x, int y) { return (x & MASK) << 16 | (y & MASK); }
    static constexpr int X(int value) { return value >> 16 & MASK; }
    static constexpr int Y(int value) { return value & MASK; }
    static constexpr void Unpack(int value, int& x, int& y) { x = X(value), y = Y(value); }
    constexpr int index() const { return Pack(x, y); }
    void SetIndex(int index) { Unpack(index, x, y); }

    static int NormalizeLocation(float value);  // rounds, halves away from zero
    void FromVector3(const base::Vector3& position);
    base::Vector3 ToVector() const { return {x, y, 0}; }  // in columns and rows
    void Reset() { *this = {}; }
    bool InField(int width, int height) const { return x >= 0 && x < width && y >= 0 && y < height; }

    // The distance between the centres of the cells.
    static float GetDistance(const Point& a, const Point& b);

    void Write(CodedOutputStream& writer) const;
    void Read(CodedInputStream& reader);
    std::string ToString() const;

    constexpr Point operator+(const Point& other) const {
        return {Wrapped(int64_t(x) + other.x), Wrapped(int64_t(y) + other.y)};
    }
    constexpr Point operator-(const Point& other) const {
        return {Wrapped(int64_t(x) - other.x), Wrapped(int64_t(y) - other.y)};
    }
    constexpr Point operator*(int factor) const { return {Wrapped(int64_t(x) * factor), Wrapped(int64_t(y) * factor)}; }
    bool operator==(const Point&) const = default;

private:
    static constexpr int MASK = 0x7FFF;
};
std::string ToText(const Point& point);

// Scripts and data may pass a packed number wherever a Point is expected.
template <>
struct base::Convert<Point> {
    static ValueInfo Info() { return {"Point", &Type::Of<Point>()}; }
    static int Match(Values& v, int slot);
    static Point Read(Values& v, int slot);
    static void Write(Values& v, const Point& value) { v.PushValue(&value, Type::Of<Point>()); }
};

inline constexpr Point Point::Zero, Point::One{1, 1};

// A cell as steps along three axes whose directions add up to zero, so that the offsets to the neighbours are the same
// everywhere. Adding the same number to x, y and z gives the same cell, so operator== needs both sides normalized: with
// z = 0.
struct HPoint {
    int x = 0, y = 0, z = 0;

    static constexpr float radius = 0.5f;
    static constexpr float xStep = 0.75f, xStepHalf = 0.375f;
    static constexpr float yStep = 0.8660254f, yStepHalf = 0.4330127f, zStep = 0.4330127f;
    static const std::vector<base::Vector3> vertices;  // the corners of a cell, relative to its centre

    constexpr HPoint() = default;
    constexpr HPoint(int inX, int inY, int inZ = 0) : x(inX), y(inY), z(inZ) {}
    explicit constexpr HPoint(const Point& point) : x(point.x), y(Wrapped(point.y + (int64_t(point.x) + 1) / 2)) {}
    explicit HPoint(const base::Vector3& hexPos);

    Point ToPoint();  // also normalizes this HPoint
    void Normalize() { *this = normalized(); }
    constexpr HPoint normalized() const { return {Wrapped(int64_t(x) - z), Wrapped(int64_t(y) - z)}; }
    base::Vector3 ToVector() const;
    float GetDistance(const HPoint& other) const { return glm::distance(ToVector(), other.ToVector()); }
    int ringDistance() const;  // steps from the cell at the origin

    void DrawGizmos() const;  // the cell's outline
    std::string ToString() const;

    constexpr HPoint operator+(const HPoint& other) const {
        return {Wrapped(int64_t(x) + other.x), Wrapped(int64_t(y) + other.y), Wrapped(int64_t(z) + other.z)};
    }
    constexpr HPoint operator-(const HPoint& other) const {
        return {Wrapped(int64_t(x) - other.x), Wrapped(int64_t(y) - other.y), Wrapped(int64_t(z) - other.z)};
    }
    constexpr HPoint operator*(int factor) const {
        return {Wrapped(int64_t(x) * factor), Wrapped(int64_t(y) * factor), Wrapped(int64_t(z) * factor)};
    }
    bool operator==(const HPoint&) const = default;
};
std::string ToText(const HPoint& point);

// Like Point, but scripts share the object instead of copying it.
struct UPoint {
    using IsObject = void;
    int x = 0, y = 0;

    UPoint(int inX, int inY) : x(inX), y(inY) {}
    explicit UPoint(const Point& point) : x(point.x), y(point.y) {}
    explicit UPoint(HPoint point) : UPoint(point.ToPoint()) {}
    explicit UPoint(const base::Vector3& position) : UPoint(HPoint(position)) {}

    Point ToPoint() const { return {x, y}; }
    std::string ToString() const { return ToPoint().ToString(); }
};

struct MapConstant {
    static constexpr float CellLength = 0.75f;      // from column to column
    static constexpr float CellWidth = 0.8660254f;  // from row to row
    static constexpr float CellDiagonalLength = 1;
    static constexpr float MapHeight = 0;
    static constexpr int EDGE_COUNT = 6;
    static constexpr int RENDER_LAYER = 9;
    static constexpr int ViewportWidth = 64, ViewportHeight = 64;  // of the map editor, in cells
    static constexpr base::Color SelectEdgeColor{1, 0.92156863f, 0.015686275f}, CursorColor{0, 1, 1};

    static const std::vector<HPoint> FixedHPoint;  // a cell and the three rings around it, each counter-clockwise
    static const std::vector<HPoint> Adjoins;      // the first ring: the offsets to the neighbours
};
