// Particles such as sparks, smoke and rain: many small billboards.
#pragma once

#include "base/curve.h"
#include "base/random.h"
#include "engine/particles/changing_mesh.h"

namespace engine {

struct ParticleBurst {
    float time = 0;  // seconds after the start of each emission cycle (ParticleSystem::duration)
    int count = 1;
};

// The shape in which particles start. In a sphere, hemisphere or circle, they fly away from its center; in the other
// shapes, along the object's z axis. A cone spreads them by its angle.
enum class ParticleShape { Point, Sphere, Hemisphere, Cone, Circle, Box };

// Members of type Vector2 are ranges, from which each particle gets its own random value.
class ParticleSystem : public ChangingMeshRenderer {
public:
    static constexpr int MOST_PARTICLES = 100'000;

    // Emission
    float duration = 5;  // seconds of one emission cycle
    bool loop = true;
    bool playOnAwake = true;  // whenever the component begins to run
    float delay = 0;
    float rate = 10;  // particles a second
    std::vector<ParticleBurst> bursts;
    int maxParticles = 1000;  // up to MOST_PARTICLES
    ParticleShape shape = ParticleShape::Cone;
    float radius = 1;
    float angle = 25;            // between a cone's side and its axis
    base::Vector3 box{1, 1, 1};  // size of a box

    // Particles as they begin
    base::Vector2 lifetime{5, 5};
    base::Vector2 startSpeed{5, 5};
    base::Vector2 startSize{1, 1};
    base::Vector2 startRotation{0, 0};
    base::Color startColor = base::Color::WHITE;

    // Changes during a particle's life, which goes from 0 to 1
    std::vector<ColorKey> colorOverLifetime;
    base::Curve sizeOverLifetime;   // factors; without keys, 1
    base::Curve speedOverLifetime;  // likewise
    base::Vector2 spin{0, 0};       // degrees a second
    float gravity = 0;              // 1 is the earth's
    bool isWorldSpace = false;      // particles stay behind when the object moves

    float playbackSpeed = 1;
    // The same seed gives the same particles each time. 0: the object's id is the seed.
    int seed = 0;

    // `withChildren` includes the particle systems of all objects below this one.
    void Play(bool withChildren = true);  // goes on after a pause, begins anew if it has stopped
    void Pause(bool withChildren = true);
    void Stop(bool withChildren = true);  // emits no more; the particles live on
    void Clear(bool withChildren = true);
    // Moves ahead by so many seconds, from the start unless `fromStart` is false, and pauses.
    void Simulate(float seconds, bool withChildren = true, bool fromStart = true);
    bool IsAlive(bool withChildren = true) const;  // has particles, or will emit some

    bool IsPlaying() const { return state_ == State::Playing; }
    bool IsPaused() const { return state_ == State::Paused; }
    bool IsStopped() const { return state_ == State::Stopped; }
    int ParticleCount() const { return int(particles_.size()); }
    float Elapsed() const { return float(time_ + delay); }  // seconds since the start

    base::Matrix4 Matrix() const override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnFollow() override;
    MeshData MakeMesh() const override;

private:
    enum class State { Stopped, Playing, Paused };
    struct Particle {
        base::Vector3 position;
        base::Vector3 velocity;
        float age;
        float lifetime;
        float size;
        float rotation;
        float spin;
    };

    std::vector<ParticleSystem*> Affected(bool withChildren) const;
    void Restart();
    void Advance(float seconds);
    void Emit(float seconds);
    void EmitOne(float age, const base::Vector3& offset);
    base::Vector3 StartIn(base::Vector3& direction);
    void Move(Particle& particle, float seconds, const base::Vector3& fall) const;
    float LongestLife() const { return std::max({lifetime.x, lifetime.y, 0.0f}); }
    float Between(const base::Vector2& limits) { return random_.Float(limits.x, limits.y); }

    State state_ = State::Stopped;
    double time_ = 0;                     // since the end of the start delay; negative before that
    double owed_ = 0;                     // particles to emit by `rate`; a fraction is carried over to the next step
    std::optional<base::Vector3> place_;  // of the object at the last step; none after a start or pause
    base::Random random_;
    std::vector<Particle> particles_;
};

}  // namespace engine
