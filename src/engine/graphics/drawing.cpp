#include "engine/graphics/drawing.h"

#include "base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/frame_loop.h"
#include "engine/graphics/light.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/shadows.h"
#include "engine/gui/gui.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

namespace {

struct Immediate {
    DrawCommand draw;
    Ref<const Camera> only;
    bool forAll;
};

// One sub-mesh that a camera sees, to be put in order.
struct Seen {
    uint64_t order;
    uint32_t source;  // a renderer; above them, an immediate draw
    uint32_t subMesh;

    bool operator<(const Seen& other) const {
        return std::tie(order, source, subMesh) < std::tie(other.order, other.source, other.subMesh);
    }
};

struct State {
    DrawList list;   // what will be drawn with the next frame
    DrawList drawn;  // what was
    std::vector<Immediate> immediate;
    std::vector<Seen> seen;  // kept for its memory
    std::unique_ptr<GraphicsDevice> device;
    Ref<Material> plainCopy;
    Ref<Material> shadow;
    Ref<Mesh> screenQuad;
};

State& GetState() {
    return Current().Service<State>();
}

const Material& PlainCopy() {
    Ref<Material>& material = GetState().plainCopy;
    if (!material) material = &Asset::Make<Material>(*Shader::Find("Copy"));
    return *material;
}

// What has little to change between two draws stands together; what shines through, from far to near.
uint64_t OrderOf(const Material& material, const Mesh& mesh, const Matrix4& worldToCamera, const Vector3& center) {
    uint64_t queue = uint64_t(std::clamp(material.Queue(), 0, 0xFFFF)) << 48;
    if (material.Queue() < TRANSPARENT)
        return queue | uint64_t(material.Id() & 0xFFFFFF) << 24 | uint64_t(mesh.Id() & 0xFFFFFF);
    float distance = -base::TransformPoint(worldToCamera, center).z;
    uint32_t bits = std::bit_cast<uint32_t>(distance);
    uint32_t rising = bits & 0x80000000 ? ~bits : bits | 0x80000000;  // in the order of the numbers
    return queue | uint64_t(~rising);
}

std::vector<LightView> LightsFor(const Camera& camera) {
    std::vector<std::pair<float, LightView>> all;
    const Vector3& eye = camera.GetTransform().Position();
    for (const Light* light : Light::All()) {
        const Transform& place = light->GetTransform();
        bool directional = light->lightType == LightType::Directional;
        Vector4 position = directional ? Vector4(-place.Forward(), 0) : Vector4(place.Position(), 1);
        float distance =
            directional ? -std::numeric_limits<float>::max() : length(place.Position() - eye) - light->range;
        all.push_back({distance,
                       {position, light->color * light->intensity, light->range, light->cullingMask,
                        light->shadowStrength, light->shadowBias, light->shadowNormalBias}});
    }
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.first < b.first; });
    all.resize(std::min(all.size(), ViewCommand::MOST_LIGHTS));

    std::vector<LightView> nearest;
    nearest.reserve(all.size());
    for (auto& [distance, light] : all) nearest.push_back(light);
    return nearest;
}

ViewCommand ViewOf(const Camera& camera, RenderTexture* target) {
    return {&camera,
            target,
            camera.clearFlags,
            camera.backgroundColor,
            camera.WorldToCamera(),
            camera.Projection(),
            LightsFor(camera),
            RenderSettings::Get()};
}

void FindSeen(const Camera& camera, const ViewCommand& view, std::vector<Seen>& seen) {
    State& state = GetState();
    const auto& renderers = Renderer::All();
    auto planes = FrustumPlanes(view.projection * view.worldToCamera);
    for (uint32_t i = 0; i < renderers.size(); ++i) {
        const Renderer& renderer = *renderers[i];
        if (!(camera.cullingMask >> renderer.GetObject().Layer() & 1)) continue;
        const Mesh* mesh = renderer.DrawnMesh();
        if (!mesh || !TestPlanes(planes, renderer.Bounds())) continue;
        const auto& materials = renderer.DrawnMaterials();
        uint32_t parts = uint32_t(std::min<size_t>(mesh->SubMeshCount(), materials.size()));
        for (uint32_t part = 0; part < parts; ++part)
            if (const Material* material = materials[part].Get())
                seen.push_back({OrderOf(*material, *mesh, view.worldToCamera, renderer.Bounds().center), i, part});
    }
    for (uint32_t i = 0; i < state.immediate.size(); ++i) {
        const auto& [draw, only, forAll] = state.immediate[i];
        if (!draw.mesh || !draw.material || !(forAll || only == &camera)) continue;
        if (!(camera.cullingMask >> draw.layer & 1)) continue;
        Bounds bounds = draw.mesh->Bounds().Transformed(draw.matrix);
        if (TestPlanes(planes, bounds))
            seen.push_back({OrderOf(*draw.material, *draw.mesh, view.worldToCamera, bounds.center),
                            uint32_t(renderers.size()) + i, uint32_t(draw.subMesh)});
    }
    std::sort(seen.begin(), seen.end());
}

// What casts shadows into the view, as the light sees it.
ShadowView DrawShadows(const Camera& camera, const ViewCommand& view) {
    State& state = GetState();
    auto caster = FindShadowCaster(camera, view);
    if (!caster) return {};
    if (!state.shadow) state.shadow = &Asset::Make<Material>(*Shader::Find("Hidden/Shadow"));

    auto planes = FrustumPlanes(caster->view.projection * caster->view.worldToCamera);
    planes[4].distance = std::numeric_limits<float>::infinity();  // however near to the light it stands
    const size_t first = state.list.size();
    state.list.push_back(std::move(caster->view));
    auto add = [&](DrawCommand draw, const Bounds& bounds, const Material* material) {
        if (!material || material->Queue() >= TRANSPARENT || !(camera.cullingMask >> draw.layer & 1)) return;
        if (!TestPlanes(planes, bounds)) return;
        draw.material = state.shadow;
        draw.properties = *state.shadow;
        draw.pass = -1;
        state.list.push_back(std::move(draw));
    };
    for (const Renderer* renderer : Renderer::All()) {
        const Mesh* mesh = renderer->castsShadows ? renderer->DrawnMesh() : nullptr;
        if (!mesh) continue;
        const auto& materials = renderer->DrawnMaterials();
        for (size_t part = 0; part < std::min<size_t>(mesh->SubMeshCount(), materials.size()); ++part)
            add({.mesh = mesh,
                 .matrix = renderer->GetTransform().LocalToWorld(),
                 .subMesh = int(part),
                 .layer = renderer->GetObject().Layer(),
                 .pose = renderer->Pose()},
                renderer->Bounds(), materials[part].Get());
    }
    for (const auto& [draw, only, forAll] : state.immediate)
        if (draw.castsShadows && draw.mesh && (forAll || only == &camera))
            add(draw, draw.mesh->Bounds().Transformed(draw.matrix), draw.material.Get());
    if (state.list.size() > first + 1) return caster->shadow;
    state.list.pop_back();  // nothing does
    return {};
}

void DrawSky(DrawList& list) {
    const Ref<Material>& sky = RenderSettings::Get().skybox;
    if (sky) list.push_back(DrawCommand{.mesh = &Graphics::ScreenQuad(), .material = sky, .properties = *sky});
}

void DrawScene(const Camera& camera, RenderTexture* target) {
    State& state = GetState();
    const auto& renderers = Renderer::All();
    ViewCommand view = ViewOf(camera, target);
    state.seen.clear();
    FindSeen(camera, view, state.seen);

    if (!state.seen.empty()) view.shadow = DrawShadows(camera, view);

    bool skyLeft = view.clear == ClearFlags::Skybox;
    state.list.reserve(state.list.size() + state.seen.size() + 8);
    state.list.push_back(std::move(view));
    for (const Seen& seen : state.seen) {
        // Behind all that is solid, so that little of it is drawn in vain.
        if (skyLeft && seen.order >> 48 >= TRANSPARENT) {
            DrawSky(state.list);
            skyLeft = false;
        }
        if (seen.source >= renderers.size()) {
            state.list.push_back(state.immediate[seen.source - renderers.size()].draw);
            continue;
        }
        const Renderer& renderer = *renderers[seen.source];
        const Ref<Material>& material = renderer.DrawnMaterials()[seen.subMesh];
        state.list.push_back(DrawCommand{.mesh = renderer.DrawnMesh(),
                                         .matrix = renderer.Matrix(),
                                         .material = material,
                                         .subMesh = int(seen.subMesh),
                                         .layer = renderer.GetObject().Layer(),
                                         .block = renderer.PropertyBlock(),
                                         .properties = *material,
                                         .castsShadows = renderer.castsShadows,
                                         .receivesShadows = renderer.receivesShadows,
                                         .pose = renderer.Pose()});
    }
    if (skyLeft) DrawSky(state.list);
    Canvas::DrawFor(camera, state.list);
}

template <class T>
std::vector<Ref<Component>> RunningBeside(const Camera& camera) {
    std::vector<Ref<Component>> running;
    for (Component* component : camera.GetObject().GetAll<Component>())
        if (component->IsActiveAndEnabled() && dynamic_cast<T*>(component)) running.push_back(component);
    return running;
}

void DrawCamera(const Ref<Camera>& camera) {
    RenderTexture* final = camera->targetTexture.Get();
    auto passes = RunningBeside<ImagePass>(*camera);
    auto makeImage = [&] { return RenderTexture::Temporary(camera->PixelWidth(), camera->PixelHeight(), 24); };

    auto image = passes.empty() ? nullptr : makeImage();
    DrawScene(*camera, passes.empty() ? final : image.get());
    for (size_t i = 0; i < passes.size(); ++i) {
        auto next = i + 1 < passes.size() ? makeImage() : nullptr;
        auto* pass = dynamic_cast<ImagePass*>(passes[i].Get());
        RenderTexture* target = next ? next.get() : final;
        try {
            if (!pass) throw std::runtime_error("An image effect was destroyed while its camera drew");
            pass->OnImage(*image, target);
        } catch (const std::exception& error) {
            log::Write(LogLevel::Exception, error.what());
            Graphics::Copy(*image, target);
        }
        image = std::move(next);
    }

    auto overlays = camera ? RunningBeside<PostRender>(*camera) : std::vector<Ref<Component>>();
    if (overlays.empty()) return;
    if (!passes.empty()) {
        ViewCommand view = ViewOf(*camera, final);
        view.clear = ClearFlags::Nothing;
        GetState().list.push_back(std::move(view));
    }
    for (auto& overlay : overlays)
        if (auto* drawn = dynamic_cast<PostRender*>(overlay.Get()))
            Guarded(*overlay, "OnPostRender", [&] { drawn->OnPostRender(); });
}

}  // namespace

namespace Graphics {

const Mesh& ScreenQuad() {
    Ref<Mesh>& quad = GetState().screenQuad;
    if (!quad) {
        MeshData data;
        data.vertices = {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}};
        data.AddTriangles({0, 1, 2, 2, 3, 0});
        quad = &Asset::Make<Mesh>(std::move(data));
    }
    return *quad;
}

void DrawMesh(DrawCommand draw, const Camera* only) {
    if (draw.material) draw.properties = *draw.material;
    GetState().immediate.push_back({std::move(draw), only, only == nullptr});
}

void DrawNow(const Mesh& mesh, const Matrix4& matrix, const Material& material, int pass) {
    GetState().list.push_back(
        DrawCommand{.mesh = &mesh, .matrix = matrix, .material = &material, .pass = pass, .properties = material});
}

void Copy(const Texture& source, RenderTexture* target, const Material* material, int pass) {
    const Material& used = material ? *material : PlainCopy();
    MaterialPropertyBlock properties = used;
    properties.SetTexture("_MainTex", const_cast<Texture*>(&source));
    GetState().list.push_back(CopyCommand{&source, target, &used, pass, std::move(properties)});
}

void Discard(RenderTexture& texture) {
    GetState().list.push_back(DiscardCommand{&texture});
}

void DrawFrame() {
    State& state = GetState();
    std::vector<Ref<Camera>> cameras(Camera::All().begin(), Camera::All().end());
    // What is drawn into a texture comes first: others may show it.
    std::stable_sort(cameras.begin(), cameras.end(), [](auto& a, auto& b) {
        return std::pair(!a->targetTexture, a->depth) < std::pair(!b->targetTexture, b->depth);
    });
    for (auto& camera : cameras)
        if (camera && camera->IsActiveAndEnabled()) DrawCamera(camera);
    Canvas::DrawOverlays(state.list);
    Gui::Draw(state.list);

    state.immediate.clear();
    std::swap(state.list, state.drawn);
    state.list.clear();
    if (state.device) state.device->Draw(state.drawn);
    RenderTexture::EndFrame();
}

const DrawList& LastFrame() {
    return GetState().drawn;
}

void SetDevice(std::unique_ptr<GraphicsDevice> device) {
    GetState().device = std::move(device);
}

Image ReadPixels(const Target& target) {
    State& state = GetState();
    if (state.device) return state.device->Read(target);
    const Screen& screen = Screen::Get();
    return target.isScreen ? Image(screen.width, screen.height, {0, 0, 0, 255})
                           : Image(target.texture->Width(), target.texture->Height(), {0, 0, 0, 255});
}

}  // namespace Graphics

}  // namespace engine
