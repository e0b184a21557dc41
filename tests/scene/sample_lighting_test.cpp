// Renders the valley of the sample data at noon and at dusk, and tests the brightness of a few places.
#include "engine/assets/assets.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/screen.h"
#include "engine/scene.h"
#include "engine/test_host.h"
#include "scene/light_param.h"

#include <gtest/gtest.h>

namespace {

using engine::Image;

// The average brightness around a point, whose coordinates run from 0 to 1 across the picture.
float Brightness(const Image& picture, float x, float y) {
    // The sum takes in 25 pixels, each with its three channels averaged, so the result stays on
    // the scale of a single channel.
    float sum = 0;
    for (int i = -2; i <= 2; ++i)
        for (int j = -2; j <= 2; ++j) {
            // The centre is cut down to whole pixels, so a point closer than two pixels to an edge
            // asks for pixels outside the picture. At a width of 640, x = 0.742 gives 474.88 and
            // thus the columns 472 to 476.
            auto pixel = picture.At(int(x * float(picture.width)) + i, int(y * float(picture.height)) + j);
            sum += float(pixel.r + pixel.g + pixel.b) / 3 / 25;
        }
    return sum;
}

TEST(SampleLighting, HoursAndShadows) {
    engine::TestEngine engine;
    engine.GetHost().dataFolder = SAMPLE_DATA;
    engine::Screen::Get().SetResolution(640, 360);
    engine::Graphics::SetDevice(engine::MakeGlDevice(engine::MakeOffscreenContext()));
    engine::Scene::Load("scenes/valley.json");
    auto& quality = engine::QualitySettings::Get();
    auto pictureAt = [&](const std::string& hour, bool withShadows = true) {
        quality.shadows = withShadows ? engine::ShadowQuality::All : engine::ShadowQuality::None;
        // A dynamic_cast to a reference throws std::bad_cast if the asset is of another type, so
        // the test cannot go on with a wrong light. Shadows and light are both set before the step
        // whose frame is then read.
        dynamic_cast<LightParam&>(engine::Assets::Load("renderparam/worldmap/" + hour)).Apply();
        engine.Step(0);
        return engine::Graphics::ReadPixels();
    };
    const Image noon = pictureAt("noon"), dusk = pictureAt("dusk");
    const Image noonWithoutShadows = pictureAt("noon", false);
    struct Place {
        const char* name;
        float x, y;
        bool isShadowed;
    };
    for (auto [name, x, y, isShadowed] :
         {Place{"beside the right tower", 0.742f, 0.39f, true}, Place{"the open meadow", 0.6f, 0.1f, false}}) {
        SCOPED_TRACE(name);
        const float shine = Brightness(noonWithoutShadows, x, y);
        // With a shine of 200, a place counts as shadowed below 120, and dusk must stay below 140.
        EXPECT_EQ(Brightness(noon, x, y) < shine * 0.6f, isShadowed);
        EXPECT_LT(Brightness(dusk, x, y), shine * 0.7f);
    }
}

}  // namespace
