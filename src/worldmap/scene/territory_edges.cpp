/*
 * Turns the borders of cells into meshes and draws those in view. Adding, removing and clearing
 * only change the cells of a square and queue it in dirty_. BuildMesh works off that queue, and
 * Build replaces a square's meshes and enters their common box in the index, which LateUpdate asks
 * what the camera sees. Nothing is drawn before the material has loaded, and a square with cells
 * can't be built before the WorldConstant table has. Fini drops meshes and material but keeps the
 * cells, which Init then clears.
 */
#include "worldmap/scene/territory_edges.h"

#include "base/describe.h"
#include "base/format.h"
#include "config/config_data_manager.h"
#include "config/tables/WorldConstant.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/time.h"
#include "worldmap/data/hex.h"

using base::Vector2, base::Vector3;
using Framework::ResourceManager;

namespace Worldmap {

std::array<Vector2, 4> WorldmapGridEdgeUVTools::GetGridEdgeUVs(int index) {
    // The lower limit of 1 keeps a grid size of zero from dividing by zero below.
    const int columns = std::max(Instance().GridWidth, 1), rows = std::max(Instance().GridHeight, 1);
    const Vector2 size(1 / float(columns), 1 / float(rows));
    // Pictures are counted along the rows. In a grid of 8 by 2, index 10 is column 2, row 1: min
    // is (0.25, 0.5) and max is (0.375, 1).
    const Vector2 min = Vector2(index % columns, index / columns) * size, max = min + size;
    const float left = min.x + size.x * EdgeHorizontalRate, right = max.x - size.x * EdgeHorizontalRate;
    const float outer = size.y * EdgeVerticalLeftRate, inner = size.y * EdgeVerticalRightRate;
    // A strip's length runs along y and its width along x. The inner edge is cut shorter, like the
    // strip itself: for index 10 the outer one goes from y = 0.5078125 to 0.9921875, the inner one
    // from 0.5703125 to 0.9296875.
    return {{{left, min.y + outer}, {left, max.y - outer}, {right, min.y + inner}, {right, max.y - inner}}};
}

const base::Color GroundHexagonEdgeMngr::DEFAULT_VCOLOR(1, 1, 1, 0.1f);

void GroundHexagonEdgeMngr::Init() {
    // Also works as a restart. Clearing queues the old squares, and BuildMesh then erases them
    // because they are empty. As they have no cells, this doesn't need the WorldConstant table.
    Fini();
    ClearHexagonEdge();
    BuildMesh();
    resource_ = ResourceManager::Instance().LoadAsync(EDGE_MAT_PATH, {this, &GroundHexagonEdgeMngr::OnLoaded});
}

void GroundHexagonEdgeMngr::OnLoaded(Framework::ResourceRef resource) {
    material_ = dynamic_cast<engine::Material*>(resource->Asset());
    if (material_) return;
    base::log::Error(base::Format("无效的归属格材质: {0}", EDGE_MAT_PATH));
    // The useless resource is given back at once. With material_ null, LateUpdate draws nothing.
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
}

void GroundHexagonEdgeMngr::Fini() {
    for (auto& [place, square] : squares_) DestroyMeshes(square);
    material_ = nullptr;
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
}

// Works on the exact floats, so a cell should be removed with the very centre it was added with.
// One that is slightly off usually has another hash and isn't found.
size_t GroundHexagonEdgeMngr::Hash::operator()(const Vector3& center) const {
    std::hash<float> hash;
    return (hash(center.x) * 31 + hash(center.y)) * 31 + hash(center.z);
}

GroundHexagonEdgeMngr::Place GroundHexagonEdgeMngr::PlaceOf(const Vector3& center) {
    // Rounding down keeps squares equally large on both sides of zero: x = 20 gives column 2 and x
    // = -0.5 gives column -1. Cutting off the fraction would put -0.5 into column 0.
    return {Whole(std::floor(center.x / SQUARE_SIZE)), Whole(std::floor(center.z / SQUARE_SIZE))};
}

void GroundHexagonEdgeMngr::MarkDirty(Place place, Square& square) {
    // The flag keeps a place from being queued twice, however many of its cells change between two
    // calls of BuildMesh.
    if (!std::exchange(square.isDirty, true)) dirty_.push_back(place);
}

void GroundHexagonEdgeMngr::AddHexagonEdge(int flag, const Vector3& center, int etype, const base::Color& color) {
    const Place place = PlaceOf(center);
    Square& square = squares_[place];
    square.edges[center] = {flag, etype, base::ToColor32(color)};
    MarkDirty(place, square);
}
void GroundHexagonEdgeMngr::RemoveHexagonEdge(const Vector3& center) {
    auto found = squares_.find(PlaceOf(center));
    if (found != squares_.end() && found->second.edges.erase(center) > 0) MarkDirty(found->first, found->second);
}
void GroundHexagonEdgeMngr::ClearHexagonEdge() {
    // Emptied squares stay in the map, because BuildMesh still has to destroy their meshes and
    // looks up queued places with at(), which throws if there is none.
    for (auto& [place, square] : squares_) {
        square.edges.clear();
        MarkDirty(place, square);
    }
}

// Squares that can't be built stay dirty, so that the next call tries them again.
void GroundHexagonEdgeMngr::BuildMesh() {
    for (; !dirty_.empty(); dirty_.pop_front()) {
        const Place place = dirty_.front();
        Square& square = squares_.at(place);
        // If this throws, the place is still at the front of the queue and isDirty is still set.
        // The squares behind it wait as well.
        Build(square);
        square.isDirty = false;
        // This is the one spot where squares are erased, and the place leaves the queue right
        // after it, so no queued place lacks its square.
        if (square.edges.empty()) squares_.erase(place);
    }
}

void GroundHexagonEdgeMngr::Build(Square& square) {
    DestroyMeshes(square);
    engine::MeshData data;
    base::Bounds box;
    auto finish = [&] {
        // Exchanging the data for an empty one lets the next mesh count its vertices from 0 again.
        // Without vertices, as when the flags of all cells are 0, no mesh is made.
        if (data.vertices.empty()) return;
        auto& mesh = engine::Asset::Make<engine::Mesh>(std::exchange(data, {}));
        mesh.DropAfterUpload();
        // The box starts as that of the first mesh, so that the default box doesn't become part of
        // it.
        if (square.meshes.empty()) box = mesh.Bounds();
        box.Encapsulate(mesh.Bounds());
        square.meshes.emplace_back(&mesh);
    };
    for (auto& [center, edge] : square.edges) {
        constexpr size_t MOST_OF_A_CELL = 4 * MapConstant::EDGE_COUNT;
        // Checked before a cell is added, so that no cell is split and the limit is never passed.
        // With six sides a cell needs at most 24 vertices, so a mesh with 64976 or more is closed
        // first.
        if (data.vertices.size() + MOST_OF_A_CELL >= MAXIMUM_VERTICES) finish();
        AppendStrips(center, edge, data);
    }
    finish();
    if (!square.meshes.empty()) index_.Put(square, box);
    // Equal only if LateUpdate has already drawn in this frame. Otherwise the next LateUpdate
    // finds the square through the index.
    if (drawnIn_ == engine::Time::FrameCount()) Draw(square);  // its destroyed meshes are missing from this frame
}

void GroundHexagonEdgeMngr::DestroyMeshes(Square& square) {
    index_.Remove(square);
    for (auto& mesh : std::exchange(square.meshes, {}))
        if (mesh) mesh->Destroy();
}

// Adds the strips of one cell. Strips on neighbouring sides meet on the line from their common corner to the cell's
// centre. If the neighbouring side has no strip, the end of the strip lies on that side.
void GroundHexagonEdgeMngr::AppendStrips(const Vector3& center, const Edge& edge, engine::MeshData& mesh) {
    const auto& rules = ConfigDataManager::Instance().WorldConstantRef;
    if (!rules) throw std::runtime_error("the tables that say how wide borders are haven't loaded yet");
    constexpr int SIDES = MapConstant::EDGE_COUNT;
    // Adding SIDES first keeps the remainder from being negative: with six sides, side -1 becomes
    // 5.
    auto has = [&](int side) { return (edge.flag >> (side + SIDES) % SIDES & 1) != 0; };
    auto direction = [](int corner) {
        // Corner 0 lies at 120 degrees and corner 1 at 60, so side 0 between them faces north and
        // the numbers go clockwise. Corner -1 lies at 180 degrees and needs no wrapping.
        float angle = glm::radians(120.0f - 60.0f * float(corner));
        return Vector3(std::cos(angle), 0, std::sin(angle));
    };
    auto inner = [&](int corner, int next, bool isEnd) {
        // Both vectors have length 1 and lead away from the side at 60 degrees, so the inner edge
        // is parallel to the outer one in either case. With a width of 0.1 the strip is about
        // 0.087 deep. The width is thus measured along the slanted end, not straight across.
        Vector3 inwards = isEnd ? direction(next) - direction(corner) : -direction(corner);
        return direction(corner) * 0.5f + inwards * rules->HexagonEdgeWidth;
    };
    const auto uvs = WorldmapGridEdgeUVTools::GetGridEdgeUVs(edge.style);
    for (int side = 0; side < SIDES; ++side) {
        if (!has(side)) continue;
        // The order must match that of GetGridEdgeUVs: outer start, outer end, inner start, inner
        // end.
        const Vector3 corners[] = {direction(side) * 0.5f, direction(side + 1) * 0.5f,
                                   inner(side, side - 1, !has(side - 1)), inner(side + 1, side + 2, !has(side + 1))};
        const auto first = uint32_t(mesh.vertices.size());
        // The centre's y plays no part here: the strips lie at the one height that the table
        // gives.
        for (const Vector3& corner : corners)
            mesh.vertices.emplace_back(center.x + corner.x, rules->HexagonEdgeHeightBias, center.z + corner.z);
        mesh.uvs.insert(mesh.uvs.end(), uvs.begin(), uvs.end());
        mesh.colors.insert(mesh.colors.end(), uvs.size(), edge.color);
        // Both triangles go clockwise as seen from above. A change in the order of the corners has
        // to keep that.
        mesh.AddTriangles({first, first + 1, first + 2, first + 2, first + 1, first + 3});
    }
}

void GroundHexagonEdgeMngr::LateUpdate() {
    const engine::Camera* camera = engine::Camera::Main();
    // Returning here leaves drawnIn_ as it was, so Build doesn't draw by itself in such a frame.
    if (!material_ || !camera) return;
    const auto& seen = index_.Look(camera->FrustumPlanes(), [](GroundIndex::Item&) { return true; });
    // Squares that have left the view need no step of their own: they are just not drawn again.
    for (auto* items : {&seen.came, &seen.stayed})
        for (auto* square : *items) Draw(*static_cast<Square*>(square));
    drawnIn_ = engine::Time::FrameCount();
}

void GroundHexagonEdgeMngr::Draw(const Square& square) const {
    for (auto& mesh : square.meshes)
        engine::Graphics::DrawMesh({.mesh = mesh,
                                    .material = material_,
                                    .layer = MapConstant::RENDER_LAYER,
                                    .castsShadows = false,
                                    .receivesShadows = false});
}

DESCRIBE(WorldmapGridEdgeUVTools, "Worldmap.WorldmapGridEdgeUVTools") {
    using Tools = WorldmapGridEdgeUVTools;
    type.constant("EdgeHorizontalRate", Tools::EdgeHorizontalRate);
    type.constant("EdgeVerticalLeftRate", Tools::EdgeVerticalLeftRate);
    type.constant("EdgeVerticalRightRate", Tools::EdgeVerticalRightRate);
    // A new grid size doesn't touch existing meshes. They keep their old texture coordinates until
    // a change to their square has them rebuilt.
    type.staticProperty(
        "GridWidth", [] { return Tools::Instance().GridWidth; },
        [](int width) { Tools::Instance().GridWidth = width; });
    type.staticProperty(
        "GridHeight", [] { return Tools::Instance().GridHeight; },
        [](int height) { Tools::Instance().GridHeight = height; });
    MEMBERS(InitGridEdge);
    type.function("GetGridEdgeUVs", [](int index) {
        auto uvs = Tools::GetGridEdgeUVs(index);
        return std::vector<Vector2>(uvs.begin(), uvs.end());
    });
}

DESCRIBE(GroundHexagonEdgeMngr, "Worldmap.GroundHexagonEdgeMngr") {
    using Edges = GroundHexagonEdgeMngr;
    // Scripts may assign the manager to Instance, which changes nothing: there is only one.
    type.staticProperty("Instance", &Edges::Instance, [](Edges&) {});
    // A pointer to a method carries no default arguments, so the default colour has to be given
    // again for scripts.
    type.method("AddHexagonEdge", &Edges::AddHexagonEdge, Edges::DEFAULT_VCOLOR);
    MEMBERS(RemoveHexagonEdge, ClearHexagonEdge, BuildMesh, Init, IsInited, Fini, Tick, Update, LateUpdate);
}

}  // namespace Worldmap
