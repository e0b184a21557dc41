#include "battle/gfx/caster/flight.h"

namespace Client::GFXProcessor::GFXCaster {

using namespace base;
using Trail = GameConfiguration::Constant::FlyTrailType;

static constexpr float PI = 3.1415927f;

namespace {

// The straight line from the start to the target's current position, and the distance that the flight has covered on
// it.
struct Chord {
    Vector3 start;
    Vector3 direction;
    float length;
    float run;
};

// The height of each curve above the line. All curves begin and end on it.
float Parabola(const Chord& chord, float height) {
    const float half = chord.length / 2, left = half - chord.run;
    return height - left * left * (height / (half * half));
}

float Arc(const Chord& chord, float height) {
    if (height <= 0) return 0;
    const float half = chord.length / 2, left = half - chord.run;
    const float rise = std::min(height, half);
    const float radius = (half * half + rise * rise) / (2 * rise);
    return rise - radius + std::sqrt(std::max(0.0f, radius * radius - left * left));
}

float Sine(const Chord& chord, float height) {
    return std::sin(2 * PI / chord.length * chord.run) * height;
}

float Cosine(const Chord& chord, float height) {
    return std::cos(Lerp(0.5f, 2.5f, chord.run / chord.length) * PI) * height;
}

// The direction in which curves rise: at right angles to the line, in the vertical plane through it.
Vector3 LiftOf(const Chord& chord) {
    constexpr float IS_UPRIGHT = 1e-6f;
    const Vector3 lift = UP - chord.direction * chord.direction.y;
    return SquaredLength(lift) < IS_UPRIGHT ? UP : Normalized(lift);
}

Vector3 OnCurve(const Flight& flight, const Chord& chord, float height) {
    const Vector3 offset = chord.direction * chord.run + LiftOf(chord) * height;
    return chord.start + AngleAxis(flight.turn, chord.direction) * offset;
}

// One turn of a spiral that widens until it reaches the target. The height at each point is that of the straight line.
Vector3 OnSpiral(const Flight& flight, const Chord& chord) {
    const float angle = std::acos(std::clamp(chord.direction.z, -1.0f, 1.0f));
    const float turned = 2 * PI / chord.length * chord.run;
    const float radius = chord.length / (4 * PI * PI) * turned * turned;
    const float heading = turned + PI / 2 + (chord.direction.x < 0 ? angle : -angle);
    const Vector3 axis = Normalized(Vector3(chord.direction.x, 0, chord.direction.z));
    const Vector3 flat(radius * std::cos(heading), 0, radius * std::sin(heading));
    Vector3 place = chord.start + AngleAxis(flight.turn, axis) * flat;
    place.y = chord.start.y + chord.direction.y * std::min(chord.run, chord.length);
    return place;
}

}  // namespace

FlightStep Fly(const Flight& flight) {
    const float speed = std::max(0.0f, flight.speed + flight.acceleration * flight.time);
    if (!flight.target) return {flight.position + flight.forward * (speed * flight.deltaTime)};

    const Vector3 way = *flight.target - flight.start;
    const Chord chord{flight.start, Normalized(way), length(way), flight.time * (speed + flight.speed) / 2};
    const bool hasArrived = chord.length <= chord.run;
    const bool hasStopped = flight.acceleration < 0 && flight.time >= flight.speed / -flight.acceleration;
    if (hasArrived || hasStopped) return {flight.position, hasArrived};

    switch (flight.trail) {
        case Trail::Line: {
            const Vector3 direction = Normalized(*flight.target - flight.position);
            return {flight.position + direction * (speed * flight.deltaTime)};
        }
        case Trail::Parabola:
            return {OnCurve(flight, chord, Parabola(chord, flight.height))};
        case Trail::Arc:
            return {OnCurve(flight, chord, Arc(chord, flight.height))};
        case Trail::Sin:
            return {OnCurve(flight, chord, Sine(chord, flight.height))};
        case Trail::Cos:
            return {OnCurve(flight, chord, Cosine(chord, flight.height))};
        case Trail::ArchimedesSpiral:
            return {OnSpiral(flight, chord)};
        default:
            return {flight.position};
    }
}

}  // namespace Client::GFXProcessor::GFXCaster
