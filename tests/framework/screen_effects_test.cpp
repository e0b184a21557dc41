/*
 * Puts image effects on scene objects and checks which of them stay enabled, which full-screen
 * copies a frame makes and which vector reaches the material. Whether an effect may run is settled
 * as soon as it is added. Copies and vectors come from a frame, so the engine is stepped before
 * they are read.
 */
#include "framework/visual/screen_effects.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/graphics/drawing.h"
#include "engine/graphics/screen.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace ScreenEffect {
namespace {

using base::Vector4;
using engine::CopyCommand;
using engine::SceneObject;
using testing::ElementsAre;

class ScreenEffectTest : public testing::Test {
protected:
    // The full-screen copies of a frame as "pass:width x height", with the size of the target.
    std::vector<std::string> Copies() {
        std::vector<std::string> all;
        for (auto& command : engine::Graphics::LastFrame())
            if (auto* copy = std::get_if<CopyCommand>(&command)) {
                const auto* texture = copy->target.texture.Get();
                all.push_back(
                    std::to_string(copy->pass) + ":" +
                    (texture ? std::to_string(texture->Width()) + "x" + std::to_string(texture->Height()) : "screen"));
            }
        return all;
    }
    template <class T>
    Vector4 Param(T& effect) {
        // The effect must be enabled for the frame below, which carries its fields over to the
        // material; changes made before this call are therefore in the result.
        effect.SetEnabled(true);
        engine.Step(0.1);
        return effect.Material()->GetVector("_Param");
    }

    engine::TestEngine engine;
    SceneObject& camera = SceneObject::Create("camera");
    engine::Camera& eye = camera.Add<engine::Camera>();
};

TEST_F(ScreenEffectTest, RunOnlyWithinTheDevicesMeans) {
    using enum Overhead::Level;
    auto running = [&](Overhead::Level level) {
        // Set before the effects are added, since no frame runs between adding and counting.
        Overhead::MaximumLevel() = level;
        SceneObject& object = SceneObject::Create("object");
        object.Add<Bloom>(), object.Add<ColorCorrection>(), object.Add<ColorTwitch>(), object.Add<InvertColor>();
        object.Add<RadialBlur>(), object.Add<ScreenFade>(), object.Add<TiltShift>(), object.Add<Vignetting>();
        int count = 0;
        for (EffectBase* effect : object.GetAll<EffectBase>()) count += effect->IsEnabled();
        return count;
    };
    // Each level admits two more of the eight effects. Braces are evaluated from left to right, so
    // High stays set afterwards and the fade below can be held back only by its shader.
    EXPECT_THAT((std::vector{running(None), running(Low), running(Medium), running(High)}), ElementsAre(2, 4, 6, 8));

    auto* shader = engine::Shader::Find("Hidden/ScreenEffect/ScreenFade");
    shader->SetSupported(false);
    EXPECT_FALSE(camera.Add<ScreenFade>().IsEnabled());
    // The effect gets the same shader object that Find returns, so support is put back after use.
    shader->SetSupported(true);
}

TEST_F(ScreenEffectTest, PassesAndSizes) {
    auto& bloom = camera.Add<Bloom>();
    engine.Step(0.1);
    // Going down, each size is a quarter of the one before: 360, 90, then 22.5 rounded up to 23.
    // Going up, passes 2 and 3 run at each size and pass 4 writes to the next larger one, at last
    // to the screen.
    EXPECT_THAT(Copies(), ElementsAre("0:640x360", "1:160x90", "1:40x23", "2:40x23", "3:40x23", "4:160x90", "2:160x90",
                                      "3:160x90", "4:640x360", "2:640x360", "3:640x360", "4:screen"));
    // Every temporary texture must have been given back by the end of the frame.
    EXPECT_EQ(engine::RenderTexture::TemporariesInUse(), 0);
    // Switched off so that the next list holds the copies of TiltShift alone.
    bloom.SetEnabled(false);
    camera.Add<TiltShift>();
    engine.Step(0.1);
    EXPECT_THAT(Copies(), ElementsAre("0:320x180", "1:320x180", "2:320x180", "3:screen"));
}

TEST_F(ScreenEffectTest, ParametersAsTheShadersTakeThem) {
    auto& blur = camera.Add<RadialBlur>();
    EXPECT_EQ(Param(blur), Vector4(0.5f, 0.5f, 0.1f, 1));
    // With Point off the last component becomes 0. A CenterY of -2 then gives the pair 0, 1, and a
    // CenterY of 0 gives 1, 0 with no range left, which the field Range shows as well.
    blur.Point = false;
    blur.CenterY = -2;
    EXPECT_EQ(Param(blur), Vector4(0, 1, 0.1f, 0));
    blur.CenterY = 0;
    EXPECT_EQ(Param(blur), Vector4(1, 0, 0, 0));
    EXPECT_EQ(blur.Range, 0);

    auto& twitch = camera.Add<ColorTwitch>();
    // The -1 is raised to 0, while the 1 passes unchanged.
    twitch.CenterX = -1;
    twitch.CenterY = 1;
    EXPECT_EQ(Param(twitch), Vector4(0, 1, 0.01f, 1));
    EXPECT_EQ(Param(camera.Add<Vignetting>()), Vector4(0, 0, 1, 1));
    const Vector4 bloom = Param(camera.Add<Bloom>());
    // The last component is derived from the two before it, so it is compared with them and not
    // with a fixed number.
    EXPECT_NEAR(bloom.w, 0.6f * (bloom.y - bloom.z), 1e-6);
    EXPECT_NEAR(bloom.z, 0.57735f, 1e-5);
}

}  // namespace
}  // namespace ScreenEffect
