/*
 * Times a timeline frame that blends the colors of 1,000 lights, against a loop that evaluates one
 * curve and sets the colors itself. The timeline is built as text with one entry for each light,
 * then written to a Stage and started, and its unit jumps from frame to frame. Both sides advance
 * one shared frame number, so they move through the same range of times.
 */
#include "bench/ratio.h"
#include "engine/graphics/light.h"
#include "tests/cinema/stage.h"

namespace Cinema {
namespace {

const bench::Ratio tracks("cinema: a frame of 1,000 blended members / blending and setting them by hand", 2.2, [] {
    auto stage = std::make_shared<Stage>();
    std::string written;
    for (int i = 0; i < 1000; ++i) {
        const std::string name = std::to_string(i);
        engine::SceneObject::Create(name, &stage->hero.GetTransform()).Add<engine::Light>();
        written += std::string(i ? "," : "") + R"({"object": "Hero/hero/)" + name +
                   R"(", "component": "Light", "member": "color", "keys": [
                      {"frame": 0, "value": [0, 0, 0], "isBetween": true}, {"frame": 1000000, "value": [1, 1, 1]}]})";
    }
    // 1000 frames a second times a length of 1000 gives 1,000,000 frames, which matches the last
    // key.
    stage->Write(R"("fps": 1000, "length": 1000)", written);
    stage->Start();
    auto lights = stage->unit->GetActor("Hero")->GetObject().GetAllBelow<engine::Light>(false);
    auto frame = std::make_shared<int>(0);
    const base::Curve curve = base::Curve::Linear(0, 0, 1, 1);
    return bench::Measurement{[=] { stage->unit->GotoFrame(++*frame % 1000000); },
                              [=] {
                                  // Frame 250,000 gives 0.25, a quarter of the way from black to
                                  // white.
                                  const float time = float(++*frame % 1000000) / 1000000;
                                  for (engine::Light* light : lights)
                                      light->color =
                                          base::Lerp(base::Color::BLACK, base::Color::WHITE, curve.Evaluate(time));
                              }};
});

}  // namespace
}  // namespace Cinema
