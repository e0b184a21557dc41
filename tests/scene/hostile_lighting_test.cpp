// Applies lighting sets with random content: invalid values are refused or left out, and the next frame still runs.
#include <gtest/gtest.h>

#include "engine/graphics/camera.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "framework/visual/screen_effects.h"
#include "scene/scene_render_manager.h"

namespace {

using namespace base;

template <size_t COUNT>
Json Pick(Random& random, const Json (&values)[COUNT]) {
    // The upper bound of Int is excluded, or the index could run past the array.
    return values[size_t(random.Int(0, COUNT))];
}

Json AnyValue(Random& random, const Type* type, int depth = 0) {
    // Mixes wrong types with extreme numbers: 1e38 still fits into a float, -1e300 does not.
    static const Json PLAIN[] = {0,  1,    -1,      0.5,   1e9,           1e38,          -1e300,
                                 99, true, nullptr, "far", Json::array(), Json::object()};
    // One time in eight a structure is replaced by a plain value. The limit on depth ends the
    // recursion for types that contain themselves.
    if (!type || type->Members().empty() || random.Int(0, 8) == 0 || depth > 3) return Pick(random, PLAIN);
    Json object = Json::object();
    for (auto& member : type->Members())
        if (member.stored && random.Int(0, 4)) object[member.name] = AnyValue(random, member.value.type, depth + 1);
    return object;
}

TEST(HostileLighting, AnySetsCanBeBlendedAndShown) {
    engine::TestEngine engine;
    // Without a tagged light and camera, applying a set would have nothing to change.
    auto& sun = engine::SceneObject::Create("sun");
    sun.SetTag(DirectLightParam::LIGHT_TAG);
    sun.Add<engine::Light>();
    auto& eye = engine::SceneObject::Create("eye");
    eye.SetTag("MainCamera");
    eye.Add<engine::Camera>();
    LogCapture log;
    int taken = 0;
    for (uint64_t seed = 0; seed < 500; ++seed) {
        // A failure names its seed, from which the same sets can be built again.
        SCOPED_TRACE(seed);
        Random random(seed);
        LightParam* sets[3];
        for (auto& set : sets) {
            set = &engine::Asset::Make<LightParam>();
            for (auto& member : Type::Of<LightParam>().Members()) {
                const Json value = AnyValue(random, member.value.type);
                JsonValues values;
                try {
                    // Counted only if set doesn't throw. A refused member leaves the loop free to
                    // go on with the next one.
                    member.set(set, values, values.Add(value));
                    ++taken;
                } catch (const std::exception&) {
                }  // the value was refused
            }
            // Half of the effects name Transform, a component that is no screen effect, and
            // localPosition would be a field of it.
            ScriptWrapper effect{.ScriptName = random.Int(0, 2) ? "ScreenEffect.RadialBlur" : "Transform",
                                 .Enabled = true};
            for (const char* field : {"Range", "CenterX", "Point", "localPosition"})
                effect.Values.push_back({.FieldName = field, .Value = AnyValue(random, nullptr).dump()});
            set->sceneEffect.Scripts = std::make_shared<std::vector<ScriptWrapper>>(1, effect);
        }
        ASSERT_NO_THROW({
            for (float rate : {0.0f, 0.3f, 0.7f, 1.0f}) {
                // The third set receives the blend, so its own random content has to be replaced
                // or endured too.
                LightParam::Lerp(*sets[2], *sets[0], sets[1], rate);
                sets[2]->Apply();
                engine.Step(0.1);
            }
        });
        for (auto* set : sets) set->Destroy();
    }
    // Guards against a test that passes only because nearly all values were refused.
    EXPECT_GT(taken, 1000);
}

}  // namespace
