#include "bench/ratio.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/light.h"
#include "engine/graphics/renderer.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

// 5,000 boxes in view, of a few materials, some of which shine through.
void FillScene() {
    SceneObject::Create("Eye").Add<Camera>();
    SceneObject::Create("Sun").Add<Light>();  // which throws shadows
    Mesh& box = Asset::Make<Mesh>(MakeBox());
    std::vector<Material*> materials;
    for (const char* shader : {"Lit", "Lit", "Lit", "Lit", "Unlit", "Lit Transparent"})
        materials.push_back(&Asset::Make<Material>(*Shader::Find(shader)));
    for (int i = 0; i < 5000; ++i) {
        SceneObject& object = SceneObject::Create("Box");
        object.GetTransform().SetPosition({i % 100 - 49.5f, i / 100 - 24.5f, 60.0f + i % 7});
        object.GetTransform().SetLocalScale(Vector3(0.7f));
        object.Add<MeshFilter>().mesh = &box;
        object.Add<MeshRenderer>().SetSharedMaterial(materials[i % materials.size()]);
    }
}

bench::Ratio drawList("drawing, building the list of 5,000 renderers against drawing it", 0.05, [] {
    struct State {
        TestEngine engine;
        std::unique_ptr<GraphicsDevice> device = MakeGlDevice(MakeOffscreenContext());
    };
    auto state = std::make_shared<State>();
    FillScene();
    Graphics::DrawFrame();
    return bench::Measurement{[state] { Graphics::DrawFrame(); },
                              [state] {
                                  state->device->Draw(Graphics::LastFrame());
                                  state->device->Read({});
                              }};
});

}  // namespace
}  // namespace engine
