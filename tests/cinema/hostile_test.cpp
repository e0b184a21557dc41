// Plays random cinemas, most of them senseless: whatever they hold, the next frame has to run.
#include <gtest/gtest.h>

#include "cinema/behaviours/animation_array.h"
#include "cinema/behaviours/process_model.h"
#include "cinema/behaviours/progress.h"
#include "cinema/object_maker.h"
#include "cinema/type_mngr.h"
#include "engine/audio/audio_source.h"
#include "engine/canvas/text.h"
#include "engine/particles/particle_system.h"
#include "tests/cinema/stage.h"

namespace Cinema {
namespace {

// The upper bound of Int is excluded, so the index stays below COUNT. The result refers into the
// given values: for a list in braces these last only until the end of the statement, so callers
// have to copy it.
template <class T, size_t COUNT>
const T& Pick(base::Random& random, const T (&values)[COUNT]) {
    return values[size_t(random.Int(0, COUNT))];
}

// Gives fields random values that a cinema file can hold.
class WildFields final : public Fields {
public:
    // Keeps a reference, so the values come from the fixture's own sequence and every draw moves
    // that sequence on. The generator must outlive this object.
    explicit WildFields(base::Random& random) : random_(random) {}

    using Fields::operator();
    void operator()(const char*, int32_t& value) override {
        // Small numbers can match real IDs and counts, while the extremes make sums and products
        // overflow.
        value = Pick(random_, {0, 1, 2, 7, -1, INT32_MAX, INT32_MIN, 30, 100000});
    }
    void operator()(const char*, CurveType& value) override { value = CurveType(random_.Int(0, 4)); }
    void operator()(const char*, float& value) override { value = Number(); }
    void operator()(const char*, bool& value) override { value = random_.Int(0, 2); }
    void operator()(const char*, std::string& value) override {
        // Some texts fit the stage, one is no valid UTF-8, and "a" and "b" are the events that
        // RandomCinemasPlayAndEnd answers with a jump.
        static const std::string TEXTS[] = {"",      "Hero", "hero",     "hero/Head", "clip",
                                            "Touch", "7",    "\xff\xfe", "a",         "b"};
        value = Pick(random_, TEXTS);
    }
    void operator()(const char*, base::Vector2& value) override { value = {Number(), Number()}; }
    void operator()(const char*, base::Vector3& value) override { value = {Number(), Number(), Number()}; }
    void operator()(const char*, base::Quaternion& value) override {
        value = base::Quaternion(Number(), Number(), Number(), Number());
    }
    void operator()(const char*, base::Color& value) override { value = {Number(), Number(), Number(), Number()}; }
    void operator()(const char*, base::Curve& value) override {
        // Half of the curves stay as they were. The others get 0 to 3 keys in no particular order,
        // so an empty curve is possible too.
        if (random_.Int(0, 2)) return;
        std::vector<base::Keyframe> keys(size_t(random_.Int(0, 4)));
        for (auto& key : keys) key = {random_.Float(-1, 2), Number(), Number(), Number()};
        value.SetKeys(keys);
    }
    void operator()(const char*, std::vector<base::Vector3>& value) override {
        value.resize(size_t(random_.Int(0, 4)));
        for (auto& each : value) (*this)("", each);
    }
    void operator()(const char*, StreamDataBase& record) override { record.Visit(*this); }

protected:
    // Lists of records are left as they are, so a value never gets random children.
    void Records(const char*, RecordList&) override {}

private:
    // Besides plain numbers this gives values whose products overflow, one too small for a normal
    // float, both infinities and NaN, which is unequal even to itself.
    float Number() {
        constexpr float INF = std::numeric_limits<float>::infinity();
        return Pick(random_, {0.0f, 1.0f, 0.5f, -1.0f, 3.0f, 1e9f, 1e38f, -1e38f, 1e-40f, INF, -INF, std::nanf("")});
    }
    base::Random& random_;
};

struct Hostile : testing::Test, Stage {
    base::Random random;
    std::vector<const base::Type*> types;

    // Puts one component of each kind on the hero and registers its type. AddTrack relies on this,
    // as it uses the result of FindClassInfo without checking it.
    Hostile() {
        hero.Add<engine::ParticleSystem>();
        hero.Add<engine::Animation>();
        hero.Add<engine::AudioSource>();
        hero.Add<engine::Light>();
        hero.Add<engine::Camera>();
        hero.Add<engine::Text>();
        for (const char* name : {"CinemaController", "CinemaUIController", "CinemaSubtitle", "CinemaFogController",
                                 "CinemaAmbientController", "CinemaShadowController", "ProcessModel", "LightProgress"})
            hero.Add(*base::Type::Find(std::string("Cinema.") + name));
        for (auto* component : hero.GetAll<engine::Component>()) {
            types.push_back(&component->GetType());
            TypeMngr::Instance().Register(component->GetType());
        }
    }

    // Adds a track for a random member of a random component, with up to five random keys. It may
    // add nothing, when the component has no usable member or MakeTrackData has no track for the
    // member's type.
    void AddTrack(CinemaData& cinema) {
        const base::Type& type = *types[size_t(random.Int(0, int(types.size())))];
        const ClassInfo& info = *TypeMngr::Instance().FindClassInfo(type.ShortName());
        std::vector<std::string> members;
        for (auto& method : info.methods) members.push_back(method.name);
        // Members can come from a base class, so the whole chain is searched, and only those that
        // the class info knows are kept.
        for (const base::Type* at = &type; at; at = at->FirstBase())
            for (auto& member : at->Members())
                if (info.FindMember(member.name)) members.push_back(member.name);
        // Without this, the index below would be drawn from an empty range.
        if (members.empty()) return;
        const std::string& member = members[size_t(random.Int(0, int(members.size())))];
        auto track = MakeTrackData(info.FindParamType(member).value_or(0));
        if (!track) return;
        // The path that is listed twice comes up in two of five draws, so that many tracks find
        // the component they are made for.
        track->mNamePath = Pick(random, {"Hero/hero", "Hero/hero", "Hero/hero/Head", "Hero", "Ghost"});
        track->SetComponentName(type.ShortName());
        // Only these two kinds of track store the name of their member; for the others, the type
        // of the track has to be enough.
        if (auto* reflect = dynamic_cast<TrackDataReflect*>(track.get())) reflect->mTrackName = member;
        if (auto* custom = dynamic_cast<TrackDataCustom*>(track.get())) custom->mMethod = member;
        for (int i = random.Int(0, 6); i > 0; --i) {
            auto key = std::make_shared<KeyFrameData>(track->BuildParamData());
            WildFields wild(random);
            key->mParamData->Visit(wild);
            key->mFrameIdx = Pick(random, {0, 0, 1, 2, 3, 5, 8, 10, -1, INT32_MAX, INT32_MIN});
            // Appended directly and not through AddKeyFrame, so the list can be out of order, hold
            // a frame twice or hold negative frames.
            track->mFrameList.push_back(key);
        }
        cinema.mTrackList.push_back(track);
    }

    // Does something at random: mostly lets time pass or jumps to another frame, seldom anything else.
    void Act() {
        // Int(0, 3) is 0 in one of three draws. So 6 of 9 acts let time pass, 2 of 9 jump to a
        // frame from 0 to 9, and the last 1 of 9 reaches the switch, where each of the nine
        // branches is equally likely.
        if (random.Int(0, 3)) return Step(Pick(random, {0.0, 0.01, 0.1, 0.3}));
        if (random.Int(0, 3)) return unit->GotoFrame(random.Int(0, 10));
        switch (random.Int(0, 9)) {
            case 0:
                return unit->GotoFrame(Pick(random, {-5, INT32_MAX, INT32_MIN}));
            case 1:
                return unit->Pause();
            case 2:
                return unit->Continue();
            case 3:
                // The actor is exchanged for a new object while tracks may still be working on the
                // old one.
                return unit->AttachActor("Hero", &engine::SceneObject::Create("hero").GetTransform());
            case 4:
                return unit->Bind("Hero/hero", &engine::SceneObject::Create("other").GetTransform());
            case 5:
                return unit->UnBind("Hero/hero");
            case 6:
                return unit->evtNotify.Notify("a");
            case 7:
                return unit->cmdParse.ExeCmd("GotoTag", {std::string("a")});
            default:
                return unit->Finish();
        }
    }
};

TEST_F(Hostile, RandomCinemasPlayAndEnd) {
    base::LogCapture log;
    for (uint64_t seed = 0; seed < 400; ++seed) {
        SCOPED_TRACE(seed);
        // Starting the generator anew makes a cinema's choices independent of how many numbers the
        // earlier ones drew. The trace above names the seed when a check fails.
        random.Seed(seed * 7919 + 1);
        Write(R"("fps": 30, "length": 1)", "", [&](CinemaData& cinema) {
            WildFields wild(random);
            if (random.Int(0, 2)) cinema.mCommonData.Visit(wild);
            // Set after the random settings, so that they hold for every cinema. With a length of
            // 100 seconds, 30 steps of at most 0.3 seconds, 9 in all, stay far from the end.
            cinema.mCommonData.mPreScreenBlack = false;
            cinema.mCommonData.mTimeLen = 100;
            cinema.mCommonData.mFPS = Pick(random, {1, 30, 60, 1000});
            // Up to eleven tracks, and several of them can drive the same member.
            for (int i = random.Int(1, 12); i > 0; --i) AddTrack(cinema);
        });
        // These handlers make the cinema jump, and the new frame may send the next event.
        unit->evtNotify.Register("a", [&] { unit->GotoFrame(unit->Frame() + 1); });
        unit->evtNotify.Register("b", [&] { unit->GotoFrame(0); });
        // One more step follows Destroy, so that what is left to the next frame is done before the
        // checks below.
        ASSERT_NO_THROW({
            Start();
            for (int i = 0; i < 30; ++i) Act();
            unit->Destroy();
            Step(0.1);
        });
        ASSERT_FALSE(unit->IsPlay());
        // The count has to return to 0 for every seed, even if an act finished the cinema early or
        // replaced its actor.
        ASSERT_EQ(client.loaded, 0);
    }
}

}  // namespace
}  // namespace Cinema
