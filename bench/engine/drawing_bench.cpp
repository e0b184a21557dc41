#include "bench/ratio.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/light.h"
#include "engine/graphics/renderer.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

// A software renderer uses all free processors. Here it uses one thread, like everything that it is compared with.
[[maybe_unused]] const int isAlone = setenv("LP_NUM_THREADS", "0", true);

// 5,000 boxes in view with a few materials, one of which is transparent.
void FillScene() {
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

struct Stage {
    Stage() {
        FillScene();
        Graphics::DrawFrame();
    }
    void Draw(const DrawList& list) {
        device->Draw(list);
        device->Read({});
    }
    TestEngine engine;
    Transform& eye = SceneObject::Create("Eye").Add<Camera>().GetTransform();
    std::unique_ptr<GraphicsDevice> device = MakeGlDevice(MakeOffscreenContext());
};

// Compares the fastest run of each side, because both take longer while other programs keep the memory busy.
bench::Figure drawList("drawing, building the list of 5,000 renderers against drawing it", 0.02, [] {
    Stage stage;
    // The camera moves, because the shadows would otherwise neither be listed nor drawn again.
    const double building = bench::Seconds([&, isAside = false]() mutable {
        isAside = !isAside;
        stage.eye.SetPosition({isAside ? 1 : 0, 0, 0});
        Graphics::DrawFrame();
    });
    return building / bench::Seconds([&] { stage.Draw(Graphics::LastFrame()); });
});

DrawList OneByOne(const DrawList& list) {
    DrawList single;
    for (const auto& command : list) {
        single.push_back(command);
        auto* first = std::get_if<DrawCommand>(&single.back());
        if (!first) continue;
        DrawCommand draw = *first;
        first->others.clear();
        for (const Matrix4& place : std::exchange(draw.others, {})) {
            draw.matrix = place;
            single.push_back(draw);
        }
    }
    return single;
}

bench::Ratio alike("drawing, 5,000 things that look alike against drawing them one by one", 0.95, [] {
    auto stage = std::make_shared<Stage>();
    return bench::Measurement{[stage] { stage->Draw(Graphics::LastFrame()); },
                              [stage, single = OneByOne(Graphics::LastFrame())] { stage->Draw(single); }};
});

}  // namespace
}  // namespace engine
