/*
 * Moves particles and turns them into a mesh of quads. OnFollow passes the frame's time to
 * Advance, which ages and moves the existing particles, removes the dead ones and, while playing,
 * lets Emit add new ones through EmitOne and StartIn. Changes call Outdate, so that the next
 * DrawnMesh gets fresh quads from MakeMesh. Between steps, time_ holds the position on the
 * system's timeline, owed_ the fraction of a particle still due, and place_ where the object last
 * was. A stopped system still advances, so its particles live out their time; a paused one is
 * frozen.
 */
#include "engine/particles/particle_system.h"

#include "engine/scene_object.h"
#include "engine/time.h"

namespace engine {

using namespace base;

static constexpr float EARTH_GRAVITY = 9.81f;
static constexpr float LONGEST_STEP = 1e7f;  // seconds; a script may ask for any playback speed

// Playing

std::vector<ParticleSystem*> ParticleSystem::Affected(bool withChildren) const {
    if (withChildren) return GetObject().GetAllBelow<ParticleSystem>(true);
    return {const_cast<ParticleSystem*>(this)};
}

// Continues a paused system and starts a stopped one from the beginning. Particles that are still
// alive from before stay.
void ParticleSystem::Play(bool withChildren) {
    for (ParticleSystem* each : Affected(withChildren)) {
        if (each->state_ == State::Stopped) each->Restart();
        if (each->state_ == State::Paused) each->place_.reset();  // the object may have moved meanwhile
        each->state_ = State::Playing;
    }
}

void ParticleSystem::Pause(bool withChildren) {
    for (ParticleSystem* each : Affected(withChildren))
        if (each->state_ == State::Playing) each->state_ = State::Paused;
}

void ParticleSystem::Stop(bool withChildren) {
    for (ParticleSystem* each : Affected(withChildren)) each->state_ = State::Stopped;
}

void ParticleSystem::Clear(bool withChildren) {
    for (ParticleSystem* each : Affected(withChildren)) {
        each->particles_.clear();
        each->Outdate();
    }
}

void ParticleSystem::Simulate(float seconds, bool withChildren, bool fromStart) {
    for (ParticleSystem* each : Affected(withChildren)) {
        if (fromStart) {
            each->Clear(false);
            each->Restart();
        }
        // Advance emits only in the state Playing. Paused at the end keeps OnFollow from moving
        // the result on.
        each->state_ = State::Playing;
        // The last seconds are simulated in fixed steps, so that the same time always looks the same. One long step is
        // enough for the time before them, since hardly any particle from then is still alive.
        const float finely = std::clamp(each->LongestLife(), 10.0f, 60.0f);
        // With a longest life of 3 s, the fine part is 10 s: Simulate(25) makes one step of 15 s
        // and then fixed steps for the last 10 s.
        if (seconds > finely) each->Advance(seconds - finely);
        float left = std::min(seconds, finely);
        for (; left > Time::FIXED_DELTA; left -= Time::FIXED_DELTA) each->Advance(Time::FIXED_DELTA);
        each->Advance(left);
        each->state_ = State::Paused;
    }
}

// A paused system counts as alive even without particles, a stopped one only while it has some.
bool ParticleSystem::IsAlive(bool withChildren) const {
    const auto all = Affected(withChildren);
    return std::any_of(all.begin(), all.end(), [](auto* each) {
        return each->IsActiveAndEnabled() && (each->state_ != State::Stopped || !each->particles_.empty());
    });
}

void ParticleSystem::Restart() {
    // Emit holds back until time_ is above 0, which is when the delay has passed.
    time_ = -delay;
    owed_ = 0;
    place_.reset();  // otherwise the first particles would trail from where the object was before
    // Seeding here makes a restart repeat the same random sequence. A seed of 0 stands for the
    // object's id.
    random_.Seed(uint64_t(seed ? seed : GetObject().Id()));
}

void ParticleSystem::OnEnable() {
    ChangingMeshRenderer::OnEnable();
    if (playOnAwake) Play(false);
}

// As this leaves the system stopped and empty, enabling it again with playOnAwake starts it from
// the beginning.
void ParticleSystem::OnDisable() {
    ChangingMeshRenderer::OnDisable();
    Stop(false);
    Clear(false);
}

// Each frame

void ParticleSystem::OnFollow() {
    if (state_ != State::Paused) Advance(Time::Delta() * playbackSpeed);
}

void ParticleSystem::Advance(float seconds) {
    // Written this way, the test also turns away NaN.
    if (!(seconds > 0)) return;
    seconds = std::min(seconds, LONGEST_STEP);
    if (!particles_.empty()) Outdate();
    Vector3 fall = UP * (-EARTH_GRAVITY * gravity);
    // Particles that move with the object are stored in its space, so the world's downward
    // direction has to be turned into that space.
    if (!isWorldSpace) fall = glm::inverse(GetTransform().Rotation()) * fall;
    // Old particles move before Emit runs, because EmitOne already moves new ones by their own
    // age; otherwise they would move twice.
    for (Particle& each : particles_) Move(each, seconds, fall);
    std::erase_if(particles_, [](auto& each) { return each.age >= each.lifetime; });
    if (state_ != State::Playing) return;
    Emit(seconds);
    // The system ends when its last particle is gone, not at `duration`. At a time_ of exactly 0,
    // Emit hasn't yet released the first bursts, hence the first test.
    if (!loop && time_ > 0 && time_ >= duration && particles_.empty()) state_ = State::Stopped;
}

void ParticleSystem::Move(Particle& each, float seconds, const Vector3& fall) const {
    each.age += seconds;
    each.velocity += fall * seconds;
    // The factor scales the distance covered, not the stored velocity, so it doesn't build up from
    // step to step.
    const float factor = speedOverLifetime.Empty() ? 1 : speedOverLifetime.Evaluate(each.age / each.lifetime);
    each.position += each.velocity * (factor * seconds);
    each.rotation += each.spin * seconds;
}

void ParticleSystem::Emit(float seconds) {
    const double before = time_;
    time_ += seconds;
    // Runs before the return below, so that place_ follows the object during the delay, too.
    const Vector3 to = GetTransform().Position(), from = std::exchange(place_, to).value_or(to);
    // Even with a duration of 0, the first step emits the bursts that are due at once.
    if (time_ <= 0 || (!loop && before > 0 && before >= duration)) return;

    // Particles that are due in the middle of the step start where the object was at that moment. A long step leaves
    // out those that would have ended by now, and those for which there is no room.
    const int most = std::clamp(maxParticles, 0, MOST_PARTICLES);
    auto hasRoom = [&] { return int(particles_.size()) < most; };
    // A particle of age 0 starts at `to`, one as old as the step at `from`. If the object went
    // from x = 0 to 4, half the step's age gives an offset of -2, and so x = 2.
    auto emit = [&](double age) { EmitOne(float(age), (from - to) * float(age / seconds)); };
    // Counts just the part of the step after the delay and, without looping, before the end: from
    // -0.2 to 0.3, that is 0.3 s.
    const double emitting = (loop ? time_ : std::min<double>(time_, duration)) - std::max(before, 0.0);
    // At a rate of 10, a step of 0.25 s owes 2.5 particles. Two are emitted with ages 0.15 and
    // 0.05, and 0.5 stays for the next step. The limit bounds the loop after a long step;
    // particles without room are dropped, not saved up.
    if (rate > 0) owed_ = std::min(owed_ + emitting * rate, double(most) + 1);
    for (; owed_ >= 1; owed_ -= 1)
        if (hasRoom()) emit(std::min<double>(seconds, (owed_ - 1) / rate));

    // A round has a minimum length, or `at` wouldn't advance with a duration of 0. Starting from
    // `oldest` skips rounds whose particles would be dead by now.
    const double round = std::max(duration, Time::FIXED_DELTA), oldest = std::max({before, time_ - LongestLife(), 0.0});
    for (const ParticleBurst& burst : bursts) {
        if (burst.count <= 0 || !(burst.time >= 0)) continue;
        double at = burst.time + (loop ? std::floor(oldest / round) * round : 0);
        for (; at < time_ && hasRoom(); at += round) {
            // A burst belongs to the step with before <= at < time_, so one that lies on the
            // border of two steps is emitted once. With rounds of 5 s and a burst at 1, a step
            // from 12 to 17 tries 11, which is too early, and emits at 16.
            for (int i = 0; i < burst.count && at >= before && hasRoom(); ++i)
                emit(std::min<double>(seconds, time_ - at));
            if (!loop) break;
        }
    }
}

void ParticleSystem::EmitOne(float age, const Vector3& offset) {
    Vector3 direction;
    Vector3 position = StartIn(direction);
    if (isWorldSpace) {
        position = TransformPoint(GetTransform().LocalToWorld(), position) + offset;
        direction = TransformDirection(GetTransform().LocalToWorld(), direction);
    }
    // Values in braces are evaluated from left to right, so their order here fixes the order of
    // any random draws; swapping them can change how a seed looks.
    Particle particle{
        position,     direction * Between(startSpeed), 0, Between(lifetime), Between(startSize), Between(startRotation),
        Between(spin)};
    Move(particle, age, {});
    // The move may have used up the whole lifetime of a particle that was due early in a long
    // step.
    if (particle.age < particle.lifetime) particles_.push_back(particle);
    Outdate();
}

// Returns the start position in the object's space and sets a direction of length 1. Where the
// shape gives none, as for a box or the exact centre of a sphere, it stays FORWARD.
Vector3 ParticleSystem::StartIn(Vector3& direction) {
    direction = FORWARD;
    switch (shape) {
        case ParticleShape::Point:
            return {};
        case ParticleShape::Sphere:
        case ParticleShape::Hemisphere: {
            Vector3 place = random_.InsideUnitSphere();
            if (shape == ParticleShape::Hemisphere) place.z = std::abs(place.z);
            if (SquaredLength(place) > 0) direction = Normalized(place);
            return place * radius;
        }
        case ParticleShape::Cone: {
            const Vector2 place = random_.InsideUnitCircle();
            // The further out a particle starts, the more it leans: with an angle of 45 the
            // tangent is 1, so at the rim it flies along (1, 0, 1), in the centre straight ahead.
            // `place` isn't scaled yet, so a radius of 0 still spreads. The limit of 89 avoids the
            // tangent's pole at 90.
            direction = Normalized(Vector3(place * std::tan(glm::radians(std::clamp(angle, 0.0f, 89.0f))), 1));
            return {place * radius, 0};
        }
        case ParticleShape::Circle: {
            const Vector2 place = random_.InsideUnitCircle();
            if (place != Vector2(0)) direction = Vector3(Normalized(place), 0);
            return {place * radius, 0};
        }
        case ParticleShape::Box: {
            auto side = [&] { return random_.Float(-0.5f, 0.5f); };
            // Separate variables fix the order of the draws, which C++ leaves open for function
            // arguments.
            const float x = side(), y = side(), z = side();
            return Vector3(x, y, z) * box;
        }
    }
    return {};
}

// Drawing

Matrix4 ParticleSystem::Matrix() const {
    // World-space particles were already transformed in EmitOne; the object's matrix would move
    // them a second time.
    return isWorldSpace ? Matrix4(1) : ChangingMeshRenderer::Matrix();
}

MeshData ParticleSystem::MakeMesh() const {
    static constexpr Vector2 CORNERS[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
    MeshData data;
    if (particles_.empty()) return data;
    // The first column's length is the object's scale along its x axis; it serves for both sides
    // of the quad.
    const float scale = length(Vector3(GetTransform().LocalToWorld()[0]));
    for (const Particle& each : particles_) {
        const float life = each.age / each.lifetime;
        const float size = each.size * (sizeOverLifetime.Empty() ? 1 : sizeOverLifetime.Evaluate(life)) * scale;
        const Color32 color = ToColor32(startColor * ColorAt(colorOverLifetime, life));
        const float turn = glm::radians(each.rotation), sine = std::sin(turn), cosine = std::cos(turn);
        const auto first = uint32_t(data.vertices.size());
        for (const Vector2& corner : CORNERS) {
            // Turns clockwise for positive angles: at 90 degrees, the corner (-1, 1) goes to (1,
            // 1).
            const Vector2 turned{corner.x * cosine + corner.y * sine, corner.y * cosine - corner.x * sine};
            data.vertices.push_back(each.position);
            // Corners are 2 apart, so half the size makes the quad `size` wide. The four vertices
            // share one position and differ in this offset.
            data.billboardOffsets.push_back(Vector4(turned * (size / 2), 0, 0));
            data.uvs.push_back(corner * 0.5f + 0.5f);
            data.colors.push_back(color);
        }
        data.AddTriangles({first, first + 1, first + 2, first + 2, first + 3, first});
    }
    return data;
}

DESCRIBE(ParticleBurst, "ParticleBurst") {
    MEMBERS(time, count);
}

DESCRIBE(ParticleShape, "ParticleShape") {
    VALUES(Point, Sphere, Hemisphere, Cone, Circle, Box);
}

DESCRIBE(ParticleSystem, "ParticleSystem") {
    using Self = ParticleSystem;
    type.base<Renderer>();
    MEMBERS(duration, loop, playOnAwake);
    // Members whose registered name differs from their C++ name are listed by hand, here and
    // below.
    type.field("startDelay", &Self::delay);
    MEMBERS(rate, bursts, maxParticles, shape, radius, angle, box);
    type.field("startLifetime", &Self::lifetime);
    MEMBERS(startSpeed, startSize, startRotation, startColor, colorOverLifetime, sizeOverLifetime, speedOverLifetime,
            spin, gravity);
    type.field("worldSpace", &Self::isWorldSpace);
    MEMBERS(playbackSpeed);
    type.field("randomSeed", &Self::seed);
    type.property("isPlaying", &Self::IsPlaying).property("isPaused", &Self::IsPaused);
    type.property("isStopped", &Self::IsStopped).property("particleCount", &Self::ParticleCount);
    type.method("Play", &Self::Play, true).method("Pause", &Self::Pause, true).method("Stop", &Self::Stop, true);
    type.method("Clear", &Self::Clear, true).method("Simulate", &Self::Simulate, true, true);
    type.method("IsAlive", &Self::IsAlive, true);
}

}  // namespace engine
