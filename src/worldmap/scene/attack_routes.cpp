/*
 * Keeps the attack routes of the world map, finds those in view in each frame and draws the
 * nearest. The manager loads the materials first and adds no routes until then. LateUpdate asks
 * the spatial index, with Cull as the exact test, which also notes the distance of a route. Routes
 * that stayed in view are sorted by it and drawn, and scripts hear of those that came or went.
 */
#include "worldmap/scene/attack_routes.h"

#include "base/describe.h"
#include "base/format.h"
#include "engine/graphics/drawing.h"
#include "framework/helpers/extensions.h"
#include "worldmap/data/utility.h"
#include "worldmap/scene/events.h"

using base::Vector3;
using Framework::ResourceManager;

namespace Worldmap {

// `place_` has its origin in the middle of the route and its z axis along it, and `toRoute_` leads
// back. The box in Cull and the strip in Draw both rely on this.
AttackRoute::AttackRoute(int id, const Vector3& start, const Vector3& end, base::Ref<engine::Material> material)
    : id_(id),
      start_(start),
      end_(end),
      length_(glm::distance(start, end)),
      place_(base::TRS((start + end) * 0.5f, base::LookRotation(end - start), Vector3(1))),
      toRoute_(base::Inverse(place_).value_or(base::Matrix4())),
      material_(std::move(material)) {}

base::Bounds AttackRoute::AABB() const {
    constexpr float MARGIN = WIDTH / 2;
    return {(start_ + end_) * 0.5f, glm::abs(end_ - start_) * 0.5f + Vector3(MARGIN)};
}

// Tests a box that is aligned with the route: one along the world's axes would be far too large for most routes.
bool AttackRoute::Cull(std::span<const base::Plane> planes, const Vector3& focus) {
    std::array<base::Plane, 6> turned;
    for (size_t i = 0; i < turned.size(); ++i) turned[i] = Framework::MathUtility::TransformPlane(planes[i], toRoute_);
    // With the planes in the route's own space, a plain box is enough. It stands on the route, up
    // to half a width high. The result is true if the route is in view.
    if (!base::TestPlanes(turned, {{0, WIDTH / 4, 0}, {WIDTH / 2, WIDTH / 4, length_ / 2}})) {
        Leave();
        return false;
    }
    isVisible_ = true;
    distance_ = SquaredDistanceTo(focus);
    return true;
}

void AttackRoute::Leave() {
    isVisible_ = false;
    distance_ = std::numeric_limits<float>::max();
}

float AttackRoute::SquaredDistanceTo(const Vector3& point) const {
    const Vector3 way = end_ - start_;
    // Clamping keeps the nearest point on the route: from (0, 0, 0) to (10, 0, 0), the point (13,
    // 0, 4) gives 1.3, so the end counts and the result is 9 + 16 = 25. Without length, the
    // division would be by zero, so the start counts.
    const float share = length_ > 0 ? glm::dot(point - start_, way) / glm::dot(way, way) : 0;
    return base::SquaredLength(start_ + way * base::Clamp01(share) - point);
}

void AttackRoute::Draw(const engine::Mesh& strip) const {
    engine::MaterialPropertyBlock values;
    // Rounds to whole segments: 2.4 widths give 2, and 2.6 give 3.
    const float segments = std::floor((length_ + WIDTH / 2) / WIDTH);
    values.SetVector("_Param", {segments, progress_, 0, 0});
    engine::Graphics::DrawMesh({.mesh = &strip,
                                .matrix = place_ * base::TRS({}, {}, {1, 1, length_}),
                                .material = material_,
                                .layer = MapConstant::RENDER_LAYER,
                                .block = values,
                                .castsShadows = false,
                                .receivesShadows = false});
}

void AttackRouteManager::Init() {
    MaximumVisibleCount = DEFAULT_MAXIMUM_VISIBLE_COUNT;
    resource_ = ResourceManager::Instance().LoadAsync(RESOURCE_PATH, {this, &AttackRouteManager::OnLoaded});
}

void AttackRouteManager::OnLoaded(Framework::ResourceRef resource) {
    config_ = dynamic_cast<AttackRouteConfig*>(resource->Asset());
    if (!config_) return base::log::Error(base::Format("无效的行军路线资源: {0}", RESOURCE_PATH));
    engine::MeshData strip;
    constexpr float SIDE = AttackRoute::WIDTH / 2;
    // One unit long, from the start at -0.5 to the end at 0.5; Draw stretches it to the length of
    // the route. The width is final already.
    strip.vertices = {{-SIDE, 0, -0.5f}, {SIDE, 0, -0.5f}, {-SIDE, 0, 0.5f}, {SIDE, 0, 0.5f}};
    strip.uvs = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
    strip.AddTriangles({0, 2, 1, 1, 2, 3});
    strip_ = &engine::Asset::Make<engine::Mesh>(std::move(strip));
    strip_->DropAfterUpload();
}

void AttackRouteManager::Fini() {
    while (!routes_.empty()) Remove(routes_.begin()->second);
    if (strip_) strip_->Destroy();
    config_ = nullptr;
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
    visible_ = true;
}

std::shared_ptr<AttackRoute> AttackRouteManager::Add(const Vector3& start, const Vector3& end, int type) {
    // OnLoaded sets `config_` and `strip_` together, so this also ensures that LateUpdate has a
    // mesh for the routes it finds.
    if (!config_ || type < 0 || size_t(type) >= config_->Materials.size()) return nullptr;
    // Gives successive routes different heights, as overlapping ones at the same height would
    // flicker. The counter wraps, so the heights are reused in turn.
    const Vector3 layer(0, float(layerCounter_) * LAYER_OFFSET, 0);
    layerCounter_ = (layerCounter_ + 1) % MAXIMUM_LAYER_COUNT;
    auto route = std::make_shared<AttackRoute>(AllocId(), start + layer, end + layer, config_->Materials[size_t(type)]);
    routes_[route->Id()] = route;
    index_.Put(*route, route->AABB());
    return route;
}

void AttackRouteManager::Remove(const std::shared_ptr<AttackRoute>& route) {
    if (!route) return;
    index_.Remove(*route);
    routes_.erase(route->Id());
}

// A route that comes into view is reported at once, but only drawn from the next frame on.
void AttackRouteManager::LateUpdate() {
    engine::Camera* camera = engine::Camera::Main();
    // While hidden, the index isn't asked, so no events are sent either.
    if (!visible_ || !camera) return;
    const engine::Transform& eye = camera->GetTransform();
    const Vector3 focus = Utility::GetWorldmapIntersection({eye.Position(), eye.Forward()});
    const auto planes = camera->FrustumPlanes();

    auto routeOf = [](GroundIndex::Item* item) { return static_cast<AttackRoute*>(item); };
    const auto& seen =
        index_.Look(planes, [&](GroundIndex::Item& item) { return routeOf(&item)->Cull(planes, focus); });
    // Ids are kept rather than pointers, because a script may destroy a route while the events are
    // sent.
    std::vector<int> came, went;
    for (auto* item : seen.came) came.push_back(routeOf(item)->Id());
    for (auto* item : seen.left) {
        routeOf(item)->Leave();
        went.push_back(routeOf(item)->Id());
    }

    std::vector<AttackRoute*> drawn;
    for (auto* item : seen.stayed) drawn.push_back(routeOf(item));
    std::stable_sort(drawn.begin(), drawn.end(),
                     [](auto* a, auto* b) { return a->InternalDistance() < b->InternalDistance(); });
    // A negative maximum means no limit, and 0 draws nothing. The events don't depend on it: a
    // route left out here still counts as visible.
    if (MaximumVisibleCount >= 0 && drawn.size() > size_t(MaximumVisibleCount)) drawn.resize(MaximumVisibleCount);
    for (AttackRoute* route : drawn) route->Draw(*strip_);

    // The events are sent last, because scripts may then add and remove routes. A removed route sends no event.
    for (int id : went)
        if (routes_.contains(id)) Event::AttackRouteInvisible(id);
    for (int id : came)
        if (routes_.contains(id)) Event::AttackRouteVisible(id);
}

DESCRIBE(AttackRouteConfig, "Worldmap.AttackRouteConfig") {
    type.base<engine::Asset>();
    MEMBERS(Materials);
}
DESCRIBE(AttackRoute, "Worldmap.AttackRoute") {
    // Scripts also pass a mesh and a property block, which aren't needed here.
    type.constructor(
        [](const Vector3& start, const Vector3& end, engine::Mesh*, engine::Material* material,
           const engine::MaterialPropertyBlock&) {
            // Takes its id from the manager but isn't put into the index, so LateUpdate doesn't
            // draw it.
            return std::make_shared<AttackRoute>(AttackRouteManager::Instance().AllocId(), start, end, material);
        },
        engine::MaterialPropertyBlock());
    MEMBERS(SetProgress);
    PROPERTIES(Id, InternalVisible, InternalDistance);
}
DESCRIBE(AttackRouteManager, "Worldmap.AttackRouteManager") {
    using Manager = AttackRouteManager;
    MEMBERS(Add, Remove, SetVisible, MaximumVisibleCount);
    PROPERTIES(Instance);
    // A script that constructs a manager gets the running one.
    type.constructor([] { return std::shared_ptr<Manager>(std::shared_ptr<void>(), &Manager::Instance()); });
}

}  // namespace Worldmap
