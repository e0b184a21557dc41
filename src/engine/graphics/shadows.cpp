/*
 * Finds the light that throws shadows for a camera and builds the view from which its shadow map
 * is drawn, then keeps track of whether a map of still casters can be used again.
 * FindShadowLight() fits a box, along the light's axes, around what the camera sees and derives
 * the matrices, biases and culling planes from it. StillShadows holds one entry per camera.
 * LooksAsBefore() and Follow() clear isDrawn_ when something has changed, and Map() then reports
 * that the map must be drawn, so it has to come after them.
 */
#include "engine/graphics/shadows.h"

#include "engine/engine.h"

namespace engine {

using namespace base;

namespace {

// A box along the light's axes.
struct Box {
    // The box starts inside out, so the first corner sets both ends.
    Vector3 least{std::numeric_limits<float>::max()};
    Vector3 most{std::numeric_limits<float>::lowest()};
};

std::array<Vector3, 8> CornersOfSight(const Camera& camera, float distance) {
    const float far = std::min(distance, camera.farClipPlane);
    std::array<Vector3, 8> corners;
    // The bits of i choose the corner: bit 0 right, bit 1 top, bit 2 far. So 5 is the far corner
    // at (1, 0).
    for (size_t i = 0; i < corners.size(); ++i)
        corners[i] = camera.ViewportToWorld({i & 1, i >> 1 & 1, i & 4 ? far : camera.nearClipPlane});
    return corners;
}

Box Around(const std::array<Vector3, 8>& corners, const Matrix4& worldToLight) {
    Box box;
    for (const Vector3& corner : corners) {
        Vector3 place = TransformPoint(worldToLight, corner);
        box.least = min(box.least, place);
        box.most = max(box.most, place);
    }
    return box;
}

// A box that has the same size wherever the camera looks, and moves by whole pixels of the map, so that the edges of
// shadows stand still.
Box SteadyBox(const std::array<Vector3, 8>& corners, const Matrix4& worldToLight, int pixels) {
    Vector3 center(0);
    for (const Vector3& corner : corners) center += corner / 8.0f;
    // The radius of a ball around the corners doesn't change when the camera turns, unlike a box
    // that fits them closely.
    float radius = 0;
    for (const Vector3& corner : corners) radius = std::max(radius, distance(corner, center));
    // Rounding up to sixteenths hides small errors of computing, which would change the pixel size
    // from frame to frame: 10.01 becomes 161 / 16 = 10.0625.
    radius = std::ceil(radius * 16) / 16;
    const float pixel = 2 * radius / float(pixels);
    // The light's axes start at the origin of the world, so this grid of pixels stays in place
    // while the camera moves.
    Vector3 middle = floor(TransformPoint(worldToLight, center) / pixel) * pixel;
    return {middle - radius, middle + radius};
}

// The distance from which on everything has the colour of the fog.
float EndOfSight(const RenderSettings& settings) {
    constexpr float FAINTEST = 0.001f;  // less than a step of a pixel's colour
    // Solves e^-x = 0.001, so x is about 6.9. With a density of 0.01, exponential fog hides
    // everything from about 691 on, and squared fog, which needs the root, from about 263 on.
    const float thickness = -std::log(FAINTEST);
    if (!settings.fog) return std::numeric_limits<float>::infinity();
    if (settings.fogMode == FogMode::Linear) return settings.fogEndDistance;
    return (settings.fogMode == FogMode::Exponential ? thickness : std::sqrt(thickness)) / settings.fogDensity;
}

Matrix4 ProjectionOf(const Box& box) {
    // The view looks along -z, so the greatest z is the nearest: a box from -30 to 10 has its near
    // plane at -10 and its far plane at 30.
    return Orthographic(box.least.x, box.most.x, box.least.y, box.most.y, -box.most.z, -box.least.z);
}

ShadowMap& Sized(Ref<ShadowMap>& map, int size) {
    if (map && map->Width() != size) map->Destroy();
    // Relies on a Ref to a destroyed map counting as empty, so a map of the wrong size is replaced
    // here.
    if (!map) map = &Asset::Make<ShadowMap>(size);
    return *map;
}

}  // namespace

std::optional<ShadowLightView> FindShadowLight(const Camera& camera, const ViewCommand& seen) {
    const QualitySettings& quality = QualitySettings::Get();
    if (quality.shadows == ShadowQuality::None || quality.shadowDistance <= camera.nearClipPlane) return std::nullopt;
    int brightest = -1;
    float brightness = 0;
    for (size_t i = 0; i < seen.lights.size(); ++i) {
        const LightView& light = seen.lights[i];
        const float sum = light.color.r + light.color.g + light.color.b;
        // A w of 0 marks a light that shines from a direction instead of a place. Since brightness
        // starts at 0, black lights are left out, and of equally bright lights the first wins.
        if (light.position.w != 0 || light.shadowStrength <= 0 || sum <= brightness) continue;
        brightest = int(i);
        brightness = sum;
    }
    if (brightest < 0) return std::nullopt;

    const LightView& light = seen.lights[size_t(brightest)];
    // Low gives 512 pixels, Medium 1024 and VeryHigh 4096. The clamp keeps the shift in this range
    // for other numbers.
    const int pixels = 512 << std::clamp(int(quality.shadowResolution), 0, int(ShadowResolution::VeryHigh));
    const Matrix4 worldToLight = ViewMatrix({}, LookRotation(-Vector3(light.position)));
    const auto corners = CornersOfSight(camera, quality.shadowDistance);
    const Box box = quality.shadowProjection == ShadowProjection::StableFit ? SteadyBox(corners, worldToLight, pixels)
                                                                            : Around(corners, worldToLight);

    ShadowLightView found;
    // The engine has a single map for this, which is made anew when the size changes.
    found.view.target = &Sized(Current().Service<Ref<ShadowMap>>(), pixels);
    found.view.clear = ClearFlags::Depth;
    found.view.worldToCamera = worldToLight;
    found.view.projection = ProjectionOf(box);

    const Matrix4 toTexture = TRS(Vector3(0.5f), Quaternion(1, 0, 0, 0), Vector3(0.5f));  // from -1..1 to 0..1
    found.shadow.map = found.view.target.texture;
    // Read from the right: from the world to the light, to -1..1, to the texture.
    found.shadow.worldToMap = toTexture * found.view.projection * worldToLight;
    found.shadow.light = brightest;
    found.shadow.strength = light.shadowStrength;
    found.shadow.bias = light.shadowBias;
    // For soft edges, shaders read the map up to two pixels away, where a surface would throw shadows on itself. The
    // factor makes the bias just as long for the default of shadowNormalBias (0.4).
    const float pixel = (box.most.x - box.least.x) / float(pixels);
    found.shadow.normalBias = light.shadowNormalBias * 5 * pixel;
    found.shadow.distance = quality.shadowDistance;
    // The size of one map pixel in texture coordinates, or 0 for hard edges.
    found.shadow.softness = quality.shadows == ShadowQuality::All ? 1.0f / float(pixels) : 0;

    const float sight = std::min(quality.shadowDistance, EndOfSight(seen.settings));
    // This box serves to leave out casters, not to draw, so it may fit closely and end where fog
    // hides everything. The max keeps the far side from coming before the near plane.
    Box sighted = Around(CornersOfSight(camera, std::max(sight, camera.nearClipPlane)), worldToLight);
    // Shadows are read up to two pixels away and shifted by the biases, so casters just outside
    // the box still count.
    const Vector3 margin(2 * pixel + found.shadow.normalBias + found.shadow.bias);
    sighted.least -= margin;
    sighted.most += margin;
    found.reach = FrustumPlanes(ProjectionOf(sighted) * worldToLight);
    found.reach[4].distance = std::numeric_limits<float>::infinity();  // near plane: nothing is too near to the light
    found.least = pixel / 2;
    return found;
}

// Shadows of what stands still

static std::vector<StillShadows>& AllStill() {
    return Current().Service<std::vector<StillShadows>>();
}

StillShadows& StillShadows::Of(const Camera& camera) {
    auto& all = AllStill();
    // Entries of cameras that are gone or switched off are dropped along with their maps. This and
    // emplace_back may move the others, so a returned reference holds only until the next call.
    std::erase_if(all, [](StillShadows& still) {
        if (still.camera_ && still.camera_->IsActiveAndEnabled()) return false;
        if (still.map_) still.map_->Destroy();
        return true;
    });
    auto found = std::find_if(all.begin(), all.end(), [&](auto& still) { return still.camera_ == &camera; });
    if (found != all.end()) return *found;
    all.emplace_back().camera_ = &camera;
    return all.back();
}

void StillShadows::ForgetAll() {
    // The maps and casters stay, but the next Map() asks for drawing.
    for (StillShadows& still : AllStill()) still.isDrawn_ = false;
}

bool StillShadows::LooksAsBefore(const Matrix4& worldToMap) {
    // Stores the new matrix and compares the old one in one step. After a change the casters are
    // forgotten, so Follow() has nothing to compare the next ones with.
    if (std::exchange(worldToMap_, worldToMap) == worldToMap) return true;
    casters_.clear();
    isDrawn_ = false;
    return false;
}

void StillShadows::Follow(std::vector<Caster>& casters) {
    // When their number has changed, casters count as standing still until they move.
    const bool areKnown = casters_.size() == casters.size();
    // Once this is false, the last line of the loop no longer reads casters_[i], which may not
    // exist when the numbers differ.
    isDrawn_ = isDrawn_ && areKnown;
    for (size_t i = 0; i < casters.size(); ++i) {
        Caster& now = casters[i];
        if (areKnown) {
            const Caster& before = casters_[i];
            // Casters are compared by index, so they count as standing only if they come in the
            // same order as before.
            const bool stands = now.mesh == before.mesh && now.meshVersion == before.meshVersion &&
                                now.subMesh == before.subMesh && now.matrix == before.matrix &&
                                now.holes == before.holes;
            now.stoodFor = stands ? std::min(before.stoodFor + 1, Caster::LONG) : 0;
        }
        if (!now.isStiff) now.stoodFor = 0;
        // The still map stays good as long as the same casters stand. One that begins or ceases to
        // stand has to be added or removed by drawing again.
        isDrawn_ = isDrawn_ && now.Stands() == casters_[i].Stands();
    }
    // Afterwards, the caller's vector holds the casters of the call before.
    std::swap(casters_, casters);
}

std::pair<ShadowMap*, bool> StillShadows::Map(int size) {
    // Checked before Sized(), which replaces a map of another size with an empty one.
    if (!map_ || map_->Width() != size) isDrawn_ = false;
    ShadowMap& map = Sized(map_, size);
    // The second value tells the caller to draw the map. It counts as drawn from now on, so a
    // caller that skips this isn't told again.
    return {&map, !std::exchange(isDrawn_, true)};
}

}  // namespace engine
