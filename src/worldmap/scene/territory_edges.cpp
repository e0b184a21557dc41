#include "worldmap/scene/territory_edges.h"

#include "base/describe.h"
#include "base/format.h"
#include "config/config_data_manager.h"
#include "config/tables/WorldConstant.h"
#include "engine/graphics/drawing.h"
#include "worldmap/data/hex.h"

using base::Vector2, base::Vector3;
using Framework::ResourceManager;

namespace Worldmap {

int WorldmapGridEdgeUVTools::GridWidth = 8;
int WorldmapGridEdgeUVTools::GridHeight = 2;

std::array<Vector2, 4> WorldmapGridEdgeUVTools::GetGridEdgeUVs(int index) {
    const int columns = std::max(GridWidth, 1), rows = std::max(GridHeight, 1);
    const Vector2 size(1 / float(columns), 1 / float(rows));
    const Vector2 min = Vector2(index % columns, index / columns) * size, max = min + size;
    const float left = min.x + size.x * EdgeHorizontalRate, right = max.x - size.x * EdgeHorizontalRate;
    const float outer = size.y * EdgeVerticalLeftRate, inner = size.y * EdgeVerticalRightRate;
    return {{{left, min.y + outer}, {left, max.y - outer}, {right, min.y + inner}, {right, max.y - inner}}};
}

const base::Color GroundHexagonEdgeMngr::DEFAULT_VCOLOR(1, 1, 1, 0.1f);

void GroundHexagonEdgeMngr::Init() {
    edges_.clear();
    resource_ = ResourceManager::Instance().LoadAsync(EDGE_MAT_PATH, {this, &GroundHexagonEdgeMngr::OnLoaded});
}

void GroundHexagonEdgeMngr::OnLoaded(Framework::ResourceRef resource) {
    material_ = dynamic_cast<engine::Material*>(resource->Asset());
    if (material_) return;
    base::log::Error(base::Format("无效的归属格材质: {0}", EDGE_MAT_PATH));
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
}

void GroundHexagonEdgeMngr::Fini() {
    DestroyMeshes();
    material_ = nullptr;
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
}

size_t GroundHexagonEdgeMngr::Hash::operator()(const Vector3& center) const {
    std::hash<float> hash;
    return (hash(center.x) * 31 + hash(center.y)) * 31 + hash(center.z);
}

void GroundHexagonEdgeMngr::AddHexagonEdge(int flag, const Vector3& center, int etype, const base::Color& color) {
    edges_[center] = {flag, etype, base::ToColor32(color)};
    isDirty_ = true;
}
void GroundHexagonEdgeMngr::RemoveHexagonEdge(const Vector3& center) {
    if (edges_.erase(center) > 0) isDirty_ = true;
}
void GroundHexagonEdgeMngr::ClearHexagonEdge() {
    edges_.clear();
    isDirty_ = true;
}

void GroundHexagonEdgeMngr::BuildMesh() {
    if (!std::exchange(isDirty_, false)) return;
    DestroyMeshes();
    engine::MeshData data;
    for (auto& [center, edge] : edges_) {
        AppendStrips(center, edge, data);
        constexpr size_t MOST_OF_A_CELL = 4 * MapConstant::EDGE_COUNT;
        if (data.vertices.size() + MOST_OF_A_CELL >= MAXIMUM_VERTICES) AddMesh(std::exchange(data, {}));
    }
    if (!data.vertices.empty()) AddMesh(std::move(data));
}

// A strip whose neighbouring side has none ends along that side; otherwise the two meet on the way to the centre.
void GroundHexagonEdgeMngr::AppendStrips(const Vector3& center, const Edge& edge, engine::MeshData& mesh) const {
    const auto& rules = *ConfigDataManager::Instance().WorldConstantRef;
    constexpr int SIDES = MapConstant::EDGE_COUNT;
    auto has = [&](int side) { return (edge.flag >> (side + SIDES) % SIDES & 1) != 0; };
    auto direction = [](int corner) {
        float angle = glm::radians(120.0f - 60.0f * float(corner));
        return Vector3(std::cos(angle), 0, std::sin(angle));
    };
    auto inner = [&](int corner, int next, bool isEnd) {
        Vector3 inwards = isEnd ? direction(next) - direction(corner) : -direction(corner);
        return direction(corner) * 0.5f + inwards * rules.HexagonEdgeWidth;
    };
    const auto uvs = WorldmapGridEdgeUVTools::GetGridEdgeUVs(edge.style);
    for (int side = 0; side < SIDES; ++side) {
        if (!has(side)) continue;
        const Vector3 corners[] = {direction(side) * 0.5f, direction(side + 1) * 0.5f,
                                   inner(side, side - 1, !has(side - 1)), inner(side + 1, side + 2, !has(side + 1))};
        const auto first = uint32_t(mesh.vertices.size());
        for (const Vector3& corner : corners)
            mesh.vertices.emplace_back(center.x + corner.x, rules.HexagonEdgeHeightBias, center.z + corner.z);
        mesh.uvs.insert(mesh.uvs.end(), uvs.begin(), uvs.end());
        mesh.colors.insert(mesh.colors.end(), uvs.size(), edge.color);
        mesh.AddTriangles({first, first + 1, first + 2, first + 2, first + 1, first + 3});
    }
}

void GroundHexagonEdgeMngr::AddMesh(engine::MeshData data) {
    auto& mesh = engine::Asset::Make<engine::Mesh>(std::move(data));
    mesh.DropAfterUpload();
    meshes_.emplace_back(&mesh);
}
void GroundHexagonEdgeMngr::DestroyMeshes() {
    for (auto& mesh : std::exchange(meshes_, {}))
        if (mesh) mesh->Destroy();
}

void GroundHexagonEdgeMngr::LateUpdate() {
    if (!material_) return;
    for (auto& mesh : meshes_)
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
    type.staticField("GridWidth", &Tools::GridWidth).staticField("GridHeight", &Tools::GridHeight);
    type.function("InitGridEdge", &Tools::InitGridEdge);
    type.function("GetGridEdgeUVs", [](int index) {
        auto uvs = Tools::GetGridEdgeUVs(index);
        return std::vector<Vector2>(uvs.begin(), uvs.end());
    });
}

DESCRIBE(GroundHexagonEdgeMngr, "Worldmap.GroundHexagonEdgeMngr") {
    using Edges = GroundHexagonEdgeMngr;
    type.staticProperty("Instance", &Edges::Instance);
    type.method("AddHexagonEdge", &Edges::AddHexagonEdge, Edges::DEFAULT_VCOLOR);
    type.method("RemoveHexagonEdge", &Edges::RemoveHexagonEdge).method("ClearHexagonEdge", &Edges::ClearHexagonEdge);
    type.method("BuildMesh", &Edges::BuildMesh);
    type.method("Init", &Edges::Init).method("IsInited", &Edges::IsInited).method("Fini", &Edges::Fini);
    type.method("Tick", &Edges::Tick).method("Update", &Edges::Update).method("LateUpdate", &Edges::LateUpdate);
}

}  // namespace Worldmap
