/*
 * Builds the list of commands for a frame from the cameras, the renderers and the meshes queued
 * with DrawMesh, and hands it to the device. For a camera, DrawScene makes a view, FindParts culls
 * into State::seen and State::casting, DrawShadows puts the shadow maps' views into the list, and
 * the camera's own view and draws follow. Part::source is an index, so the renderers and
 * State::immediate must stay as they are from FindParts until DrawParts is done. DrawNow, Copy and
 * Discard append to the same list at once, so their place in it depends on when they are called.
 */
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

// A call of DrawMesh that waits for the cameras. `forAll` is stored apart from `only`, because a
// reference to a destroyed camera is null as well, and its draw must not then appear for all
// cameras.
struct Immediate {
    DrawCommand draw;
    Ref<const Camera> only;
    bool forAll;
};

// A sub-mesh to be drawn, and its place in the order of drawing.
struct Part {
    // From OrderOf. In State::seen the top 16 bits are the material's queue, which DrawScene
    // relies on; in State::casting it holds just mesh and sub-mesh.
    uint64_t order;
    uint32_t source;  // index in Renderer::All() and State::immediate, counted as one list
    uint32_t subMesh;
    const Mesh* mesh;

    // Packed into one integer, because comparing fields one by one slows the sort down.
    using Key = unsigned __int128;
    // Equal orders are decided by source and then sub-mesh, so the result is the same in each
    // frame although std::sort isn't stable.
    Key GetKey() const { return Key(order) << 64 | uint64_t(source) << 32 | subMesh; }
    bool operator<(const Part& other) const { return GetKey() < other.GetKey(); }
};

struct State {
    DrawList list;   // of the frame that is being prepared
    DrawList drawn;  // of the last frame
    std::vector<Immediate> immediate;
    std::vector<Part> seen, casting, standing, moving;  // reused to save allocations
    std::vector<StillShadows::Caster> casters;
    // Scratch space for one renderer's bones; DrawParts and CasterOf clear it before they fill it.
    std::vector<Matrix4> pose;
    std::unique_ptr<GraphicsDevice> device;
    Ref<Material> plainCopy;
    Ref<Material> shadow;
    Ref<Material> cutoutShadow;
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

// Sort keys. Solid things are sorted by material and mesh: this saves changes of state between draws, and equal
// neighbours become one instanced draw. Transparent things are sorted from far to near.
uint64_t OrderOf(const Mesh& mesh, uint32_t subMesh) {
    // Takes 24 bits: 20 for the mesh and 4 for the sub-mesh, so mesh 5 with sub-mesh 2 gives 5 *
    // 16 + 2 = 82. Sub-meshes from 15 on share a value, which can only cost some grouping, because
    // DrawParts compares the real mesh and sub-mesh before it joins draws.
    return uint64_t(mesh.Id() & 0xFFFFF) << 4 | std::min(subMesh, 15u);
}
uint64_t OrderOf(const Material& material, const Mesh& mesh, uint32_t subMesh, const Matrix4& worldToCamera,
                 const Vector3& center) {
    const int queue = material.Queue();
    // The queue fills bits 48 to 63 and so outweighs all else. Without the clamp a negative queue
    // would wrap round and come last instead of first.
    const uint64_t first = uint64_t(std::clamp(queue, 0, 0xFFFF)) << 48;
    if (queue < TRANSPARENT) return first | uint64_t(material.Id() & 0xFFFFFF) << 24 | OrderOf(mesh, subMesh);
    // The camera looks along its negative z axis, so the sign is turned to make distances in front
    // of it positive.
    float distance = -base::TransformPoint(worldToCamera, center).z;
    uint32_t bits = std::bit_cast<uint32_t>(distance);
    // Positive floats get the top bit, to come after the negative ones; negative ones are
    // inverted, because their bits grow as the value falls. Distance 1 (0x3F800000) becomes
    // 0xBF800000 and distance 2 (0x40000000) becomes 0xC0000000.
    uint32_t rising = bits & 0x80000000 ? ~bits : bits | 0x80000000;  // sorts like the float itself
    // Inverted so that far comes first: distance 2 gives 0x3FFFFFFF, which is less than 0x407FFFFF
    // for distance 1. This is done in 32 bits, before widening, or the inverted upper half would
    // overwrite the queue.
    return first | uint64_t(~rising);
}

std::vector<LightView> LightsFor(const Camera& camera) {
    std::vector<std::pair<float, LightView>> all;
    const Vector3& eye = camera.GetTransform().Position();
    const auto planes = camera.FrustumPlanes();
    for (const Light* light : Light::All()) {
        const Transform& place = light->GetTransform();
        bool directional = light->lightType == LightType::Directional;
        // The planes face inwards. A light 4 units outside a plane with a range of 5 still reaches
        // in, as -4 > -5; with a range of 3 it is left out.
        auto isReached = [&](const base::Plane& plane) { return plane.DistanceTo(place.Position()) > -light->range; };
        if (!directional && !std::ranges::all_of(planes, isReached)) continue;  // it lights nothing that is seen
        Vector4 position = directional ? Vector4(-place.Forward(), 0) : Vector4(place.Position(), 1);
        // Measured to the edge of the light's reach: one 10 away with range 8 counts as 2 and goes
        // before one 5 away with range 1, which counts as 4. Directional lights reach everywhere,
        // so they get the lowest value and are the last to be cut off.
        float distance =
            directional ? -std::numeric_limits<float>::max() : length(place.Position() - eye) - light->range;
        all.push_back({distance,
                       {position, light->color * light->intensity, light->range, light->cullingMask,
                        light->shadowStrength, light->shadowBias, light->shadowNormalBias}});
    }
    // Stable, so that lights with equal distances, such as all directional ones, keep their order
    // and the choice doesn't change from frame to frame.
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.first < b.first; });
    all.resize(std::min(all.size(), ViewCommand::MOST_LIGHTS));

    std::vector<LightView> nearest;
    nearest.reserve(all.size());
    for (auto& [distance, light] : all) nearest.push_back(light);
    return nearest;
}

// Copies matrices, lights and settings as they are now, so later changes to the camera don't alter
// a view that is already in the list.
ViewCommand ViewOf(const Camera& camera, RenderTexture* target) {
    Color background = camera.backgroundColor;
    // As if it were drawn over nothing, like all else in a texture.
    if (const float alpha = background.a; camera.targetTexture) background = background * Color(alpha, alpha, alpha);
    return {&camera,
            target,
            camera.clearFlags,
            background,
            camera.WorldToCamera(),
            camera.Projection(),
            LightsFor(camera),
            RenderSettings::Get()};
}

// Collects what the camera sees (frustum culling), and what throws shadows into its picture.
void FindParts(const Camera& camera, const ViewCommand& view, const ShadowLightView* light) {
    State& state = GetState();
    state.seen.clear();
    state.casting.clear();
    const auto planes = FrustumPlanes(view.projection * view.worldToCamera);
    // A part may go into both lists, or just into the casting one if it is outside the picture but
    // its shadow falls into it. Parts without a material are dropped here, which lets DrawParts
    // and CasterOf dereference a renderer's material unchecked.
    auto find = [&](uint32_t source, const Mesh& mesh, uint32_t subMesh, const Material* material, const Bounds& bounds,
                    bool isSeen, bool casts) {
        if (!material) return;
        if (isSeen)
            state.seen.push_back(
                {OrderOf(*material, mesh, subMesh, view.worldToCamera, bounds.center), source, subMesh, &mesh});
        if (casts && material->Queue() < TRANSPARENT)
            state.casting.push_back({OrderOf(mesh, subMesh), source, subMesh, &mesh});
    };

    const auto& renderers = Renderer::All();
    for (uint32_t i = 0; i < renderers.size(); ++i) {
        const Renderer& renderer = *renderers[i];
        if (renderer.drawnBy && renderer.drawnBy->IsActiveAndEnabled()) continue;
        // Bit n of the mask stands for layer n: mask 5 (binary 101) lets layers 0 and 2 through.
        // What the camera's mask hides throws no shadow into its picture either.
        if (!(camera.cullingMask >> renderer.GetObject().Layer() & 1)) continue;
        const Mesh* mesh = renderer.DrawnMesh();
        if (!mesh) continue;
        auto sees = [&](const Bounds& bounds) { return TestPlanes(planes, bounds); };
        auto casts = [&](const Bounds& bounds) { return light && renderer.castsShadows && light->Matters(bounds); };
        // Rejects a renderer before its exact bounds are asked for. This needs rough bounds that
        // enclose the exact ones, or things would vanish at the picture's edge.
        if (auto rough = renderer.RoughBounds(); rough && !sees(*rough) && !casts(*rough)) continue;
        const Bounds& bounds = renderer.Bounds();
        const bool isSeen = sees(bounds), isThrower = casts(bounds);
        if (!isSeen && !isThrower) continue;
        const auto& materials = renderer.DrawnMaterials();
        // Sub-meshes and materials are paired by index and the surplus of either is ignored: three
        // sub-meshes with two materials give parts 0 and 1.
        const uint32_t parts = uint32_t(std::min<size_t>(mesh->SubMeshCount(), materials.size()));
        for (uint32_t part = 0; part < parts; ++part)
            find(i, *mesh, part, materials[part].Get(), bounds, isSeen, isThrower);
    }
    for (uint32_t i = 0; i < state.immediate.size(); ++i) {
        const auto& [draw, only, forAll] = state.immediate[i];
        if (!draw.mesh || !(forAll || only == &camera) || !(camera.cullingMask >> draw.layer & 1)) continue;
        const Bounds bounds = draw.mesh->WorldBounds(draw.matrix);
        // Immediate draws are numbered after the renderers: with 10 renderers, immediate[2] has
        // source 12. ImmediateOf turns this back.
        find(uint32_t(renderers.size()) + i, *draw.mesh, uint32_t(draw.subMesh), draw.material.Get(), bounds,
             TestPlanes(planes, bounds), light && draw.castsShadows && light->Matters(bounds));
    }
    // State::casting stays unsorted, because DrawShadows first splits it by index and then sorts
    // the halves that it draws.
    std::sort(state.seen.begin(), state.seen.end());
}

// The immediate draw that a part comes from; nullptr if it comes from a renderer.
const DrawCommand* ImmediateOf(const State& state, const Part& part, size_t renderers) {
    return part.source < renderers ? nullptr : &state.immediate[part.source - renderers].draw;
}

bool IsMirrored(const Matrix4& matrix, const std::vector<Matrix4>& pose) {
    // A negative determinant, as from scale (-1, 1, 1), turns the winding of triangles round, so
    // such a mesh can't share an instanced draw with one that isn't mirrored. For a mesh with
    // bones the first bone decides.
    return glm::determinant(glm::mat3(pose.empty() ? matrix : pose[0])) < 0;
}

bool HasHoles(const Material& material) {
    static const PropertyId CUTOFF = "_Cutoff";
    return material.HasProperty(CUTOFF);
}

// Adds draw commands for the parts to State::list. Neighbours that look alike become one instanced draw. `onlyMaterial`
// replaces the parts' own materials, except that renderers with holes get State::cutoutShadow.
void DrawParts(std::span<const Part> parts, const Ref<Material>* onlyMaterial = nullptr) {
    State& state = GetState();
    const auto& renderers = Renderer::All();
    // Points into State::list, whose elements may move when it grows. So whatever is appended in
    // this loop must either replace this pointer or clear it.
    DrawCommand* last = nullptr;  // the last draw; nullptr after an immediate one
    bool isMirrored = false;
    for (const Part& part : parts) {
        if (auto* immediate = ImmediateOf(state, part, renderers.size())) {
            DrawCommand draw = *immediate;
            // The pass number was meant for the draw's own material, so it is reset along with the
            // material and its values.
            if (onlyMaterial) {
                draw.material = *onlyMaterial;
                draw.properties = **onlyMaterial;
                draw.pass = -1;
            }
            state.list.push_back(std::move(draw));
            last = nullptr;
            continue;
        }
        const Renderer& renderer = *renderers[part.source];
        const Ref<Material>& own = renderer.DrawnMaterials()[part.subMesh];
        const bool hasHoles = onlyMaterial && HasHoles(*own);
        const Ref<Material>& material = hasHoles ? state.cutoutShadow : onlyMaterial ? *onlyMaterial : own;
        // A cutout shadow takes the values of the renderer's own material, since its shader needs
        // that material's cutoff to know where the holes are.
        const MaterialPropertyBlock& properties = hasHoles ? *own : *material;
        const int layer = renderer.GetObject().Layer();
        const Matrix4 matrix = renderer.Matrix();
        state.pose.clear();
        renderer.AddPose(state.pose);

        // Layer, property block and received shadows make no difference in a shadow map, so they
        // are compared only for ordinary pictures and more draws can be joined there.
        const bool looksAlike = last && last->mesh == part.mesh && last->material == material &&
                                last->properties.Identity() == properties.Identity() &&
                                last->subMesh == int(part.subMesh) && IsMirrored(matrix, state.pose) == isMirrored &&
                                (onlyMaterial || (last->layer == layer && last->block == renderer.PropertyBlock() &&
                                                  last->receivesShadows == renderer.receivesShadows));
        const size_t bones = last ? last->pose.size() + state.pose.size() : 0;
        // The last draw holds others.size() + 1 instances, and this would be one more; all must
        // have equally many bones. With one other and 30 bones each, 60 + 30 == 30 * (1 + 2)
        // holds. Without bones both sides are 0.
        if (looksAlike && bones == state.pose.size() * (last->others.size() + 2) && bones <= Mesh::MOST_BONES) {
            last->others.push_back(matrix);
            last->pose.insert(last->pose.end(), state.pose.begin(), state.pose.end());
            continue;
        }
        isMirrored = IsMirrored(matrix, state.pose);
        last = &std::get<DrawCommand>(state.list.emplace_back(
            DrawCommand{.mesh = part.mesh,
                        .matrix = matrix,
                        .material = material,
                        .subMesh = int(part.subMesh),
                        .layer = layer,
                        .block = onlyMaterial ? MaterialPropertyBlock() : renderer.PropertyBlock(),
                        .properties = properties,
                        .castsShadows = renderer.castsShadows,
                        .receivesShadows = renderer.receivesShadows,
                        .pose = state.pose}));
    }
}

// Describes a caster by what shapes its shadow, for comparison by StillShadows. One matrix can't
// describe a thing with bones or several instances, so those aren't marked as stiff. The material
// counts only if it has holes.
StillShadows::Caster CasterOf(const Part& part) {
    State& state = GetState();
    StillShadows::Caster caster{.mesh = part.mesh->Id(), .meshVersion = part.mesh->Version(), .subMesh = part.subMesh};
    state.pose.clear();
    const auto& renderers = Renderer::All();
    if (auto* draw = ImmediateOf(state, part, renderers.size())) {
        caster.matrix = draw->matrix;
        caster.isStiff = draw->pose.empty() && draw->others.empty();
    } else {
        const Renderer& renderer = *renderers[part.source];
        caster.matrix = renderer.Matrix();
        renderer.AddPose(state.pose);
        caster.isStiff = state.pose.empty();
        if (const Material& own = *renderer.DrawnMaterials()[part.subMesh]; HasHoles(own))
            caster.holes = own.Identity();
    }
    return caster;
}

// Draws the shadow map: what throws shadows into the camera's picture, as the light sees it.
ShadowView DrawShadows(const Camera& camera, ShadowLightView& light) {
    State& state = GetState();
    // Without anything seen there is nothing for shadows to fall on. The empty result has no map,
    // which means no shadows.
    if (state.seen.empty() || state.casting.empty()) return {};
    if (!state.shadow) state.shadow = &Asset::Make<Material>(*Shader::Find("Hidden/Shadow"));
    if (!state.cutoutShadow) state.cutoutShadow = &Asset::Make<Material>(*Shader::Find("Hidden/Shadow Cutout"));

    // A page may show many pictures of a few things each: a map for each would take much memory and save little time.
    StillShadows* still = camera.targetTexture ? nullptr : &StillShadows::Of(camera);
    if (still && still->LooksAsBefore(light.shadow.worldToMap)) {
        state.casters.clear();
        // In the order of State::casting, because Stands is asked below with indices into that
        // list.
        for (const Part& part : state.casting) state.casters.push_back(CasterOf(part));
        still->Follow(state.casters);
    }
    state.standing.clear();
    state.moving.clear();
    for (size_t i = 0; i < state.casting.size(); ++i)
        (still && still->Stands(i) ? state.standing : state.moving).push_back(state.casting[i]);
    // The view goes first, since draws belong to the view before them. Sorting by mesh then brings
    // equal parts together for instancing.
    auto draw = [&](std::vector<Part>& parts, const ViewCommand& view) {
        state.list.push_back(view);
        std::sort(parts.begin(), parts.end());
        DrawParts(parts, &state.shadow);
    };

    // Parts stand only if `still` isn't null. Their map is drawn just when it is new; otherwise
    // its earlier content serves again and costs no draws.
    if (!state.standing.empty()) {
        const auto [map, isNew] = still->Map(light.view.target.texture->Width());
        if (isNew) {
            // A copy, so that light.view keeps its own target for the moving parts.
            ViewCommand view = light.view;
            view.target = map;
            draw(state.standing, view);
        }
        // The moving parts are then drawn on top of a copy of these depths, which leaves the map
        // of the standing parts unchanged for later frames.
        light.view.depths = map;
    }
    // Something casts, so if nothing moves, something stands and its map is set. It is used
    // directly, which saves the copy.
    if (state.moving.empty())
        light.shadow.map = light.view.depths;
    else
        draw(state.moving, light.view);
    return light.shadow;
}

// From this queue on, things are drawn over the sky, because they may let it shine through.
constexpr uint64_t OVER_SKY = 2500;

void DrawSky(DrawList& list) {
    const Ref<Material>& sky = RenderSettings::Get().skybox;
    if (sky) list.push_back(DrawCommand{.mesh = &Graphics::ScreenQuad(), .material = sky, .properties = *sky});
}

void DrawScene(const Camera& camera, RenderTexture* target) {
    State& state = GetState();
    ViewCommand view = ViewOf(camera, target);
    auto light = FindShadowLight(camera, view);
    FindParts(camera, view, light ? &*light : nullptr);
    // Appends the views of the shadow maps, so it must come before this camera's view is appended;
    // afterwards the draws would land in the wrong picture.
    if (light) view.shadow = DrawShadows(camera, *light);

    const bool showsSky = view.clear == ClearFlags::Skybox;
    state.list.push_back(std::move(view));
    const std::span<const Part> seen = state.seen;
    const auto isUnderSky = [](const Part& part) { return part.order >> 48 < OVER_SKY; };
    // A binary search works because the list is sorted with the queue in the top bits. With queues
    // 2000, 2450, 2500 and 3000 the result is 2.
    const size_t underSky = size_t(std::partition_point(seen.begin(), seen.end(), isUnderSky) - seen.begin());
    DrawParts(seen.first(underSky));
    if (showsSky) DrawSky(state.list);  // after what is solid, so that few of its pixels are drawn in vain
    DrawParts(seen.subspan(underSky));
    Canvas::DrawFor(camera, state.list);
}

// Finds the running components on the camera's object that also derive from T. They are kept as
// references, because callbacks may destroy some of them before their turn.
template <class T>
std::vector<Ref<Component>> RunningBeside(const Camera& camera) {
    std::vector<Ref<Component>> running;
    for (Component* component : camera.GetObject().GetAll<Component>())
        if (component->IsActiveAndEnabled() && dynamic_cast<T*>(component)) running.push_back(component);
    return running;
}

// Effects form a chain in which each reads the picture before it. With two of them, the scene goes
// into one temporary image, the first effect writes a second one, and the last effect writes the
// final target.
void DrawCamera(const Ref<Camera>& camera) {
    RenderTexture* final = camera->targetTexture.Get();
    auto passes = RunningBeside<ImagePass>(*camera);
    auto makeImage = [&](int depthBits = 24) {
        return RenderTexture::Temporary(camera->PixelWidth(), camera->PixelHeight(), depthBits);
    };

    // A camera that draws over the pictures of others changes those with its effects, too.
    const bool drawsOver = camera->clearFlags == ClearFlags::Depth || camera->clearFlags == ClearFlags::Nothing;
    // An image that is filled by a snapshot must have no depth buffer, hence the 0.
    auto image = passes.empty() ? nullptr : makeImage(drawsOver ? 0 : 24);
    DrawScene(*camera, image && !drawsOver ? image.get() : final);
    if (image && drawsOver) GetState().list.push_back(SnapshotCommand{final, image.get()});
    for (size_t i = 0; i < passes.size(); ++i) {
        auto next = i + 1 < passes.size() ? makeImage() : nullptr;
        // Looked up in each round, as an earlier effect may have destroyed this one; the cast then
        // gives null.
        auto* pass = dynamic_cast<ImagePass*>(passes[i].Get());
        RenderTexture* target = next ? next.get() : final;
        try {
            if (!pass) throw std::runtime_error("An image effect was destroyed while its camera drew");
            pass->OnImage(*image, target);
        } catch (const std::exception& error) {
            log::Write(LogLevel::Exception, error.what());
            // A failed effect passes its picture on unchanged, so the next one, or the final
            // target, still gets an image.
            Graphics::Copy(*image, target);
        }
        image = std::move(next);
    }

    // The effects' code may have destroyed the camera itself.
    auto overlays = camera ? RunningBeside<PostRender>(*camera) : std::vector<Ref<Component>>();
    if (overlays.empty()) return;
    // After effects the current view may still be that of a temporary image, so a new one is begun
    // on the final target, without clearing what the effects drew. Without effects the view from
    // DrawScene still holds.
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
    // Only queued: FindParts picks it up for each camera, and DrawFrame empties the queue at its
    // end. A call from a camera's callback thus reaches only cameras that are drawn later in that
    // frame.
    GetState().immediate.push_back({std::move(draw), only, only == nullptr});
}

void DrawNow(const Mesh& mesh, const Matrix4& matrix, const Material& material, int pass) {
    // Skips culling and sorting, and belongs to whichever view was begun last.
    GetState().list.push_back(
        DrawCommand{.mesh = &mesh, .matrix = matrix, .material = &material, .pass = pass, .properties = material});
}

void Copy(const Texture& source, RenderTexture* target, const Material* material, int pass) {
    const Material& used = material ? *material : PlainCopy();
    // A copy, so that setting the source texture doesn't change the material for its other users.
    MaterialPropertyBlock properties = used;
    properties.SetTexture("_MainTex", const_cast<Texture*>(&source));
    GetState().list.push_back(CopyCommand{&source, target, &used, pass, std::move(properties)});
}

void Discard(RenderTexture& texture) {
    GetState().list.push_back(DiscardCommand{&texture});
}

void DrawFrame() {
    State& state = GetState();
    // A copy as references, because callbacks may create or destroy cameras while the loop runs.
    std::vector<Ref<Camera>> cameras(Camera::All().begin(), Camera::All().end());
    // Cameras that draw into a texture come first, because others may show it.
    std::stable_sort(cameras.begin(), cameras.end(), [](auto& a, auto& b) {
        // Within each group lower depths go first. A texture camera with depth 5 still precedes a
        // screen camera with depth -1, since false < true.
        return std::pair(!a->targetTexture, a->depth) < std::pair(!b->targetTexture, b->depth);
    });
    for (auto& camera : cameras)
        if (camera && camera->IsActiveAndEnabled()) DrawCamera(camera);
    Canvas::DrawOverlays(state.list);
    Gui::Draw(state.list);

    state.immediate.clear();
    // Swapping keeps the memory of both lists for reuse. The finished list stays readable through
    // LastFrame until the next frame, even without a device.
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
    // The kept shadow maps were drawn by the previous device; if they were still taken as valid,
    // the new one would never be told to draw them.
    StillShadows::ForgetAll();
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
