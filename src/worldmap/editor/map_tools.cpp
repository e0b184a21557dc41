/*
 * Draws a window of map cells into one mesh and holds the data that map makers edit. The helper
 * compares its viewport with the one it drew last; on a change it has the agent draw the window
 * cell by cell, while the renderer collects the cells and turns them into a mesh in EndDraw. The
 * drawing colour and the enabled helper live in one shared service, where the static functions
 * find them. The fill settings and the brush component work independently of this.
 */
#include "worldmap/editor/map_tools.h"

#include "base/log.h"

using base::Vector3;

namespace {
struct Current {
    base::Color color;
    base::Ref<MapEditor::MapEditorHelper> helper;
    static Current& Get() { return engine::Current().Service<Current>(); }
};
}  // namespace

base::Color& MapRenderer::color() {
    return Current::Get().color;
}

void MapRenderer::EndDraw() {
    constexpr uint32_t CORNERS = 6;
    // With six vertices for each cell, 10833 cells still fit (64998 vertices) and 10834 don't
    // (65004). Beyond that, the mesh of the last successful call stays in place.
    if (cells_.size() * CORNERS > MeshMaxVertexCount) return base::log::Info("[MapRenderer]VertexBuffer overflow!");
    engine::MeshData data;
    data.subMeshes.resize(2);
    data.subMeshes[1].topology = DrawTypeToMeshTopology(DrawType::Edge);
    for (const Cell& cell : cells_) {
        const auto first = uint32_t(data.vertices.size());
        for (const Vector3& corner : HPoint::vertices) {
            data.vertices.push_back(cell.position + corner * cell.scale);
            data.colors.push_back(base::ToColor32(cell.color));
        }
        auto add = [&](auto& subMesh, std::initializer_list<uint32_t> corners) {
            for (uint32_t corner : corners) subMesh.indices.push_back(first + corner);
        };
        // An outline takes six lines, the last one back to corner 0. A filled cell takes four
        // triangles: three cut off the corners 1, 3 and 5, and 0-4-2 fills the middle.
        if (cell.drawType == DrawType::Edge)
            add(data.subMeshes[1], {0, 1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 0});
        else
            add(data.subMeshes[0], {0, 2, 1, 2, 4, 3, 0, 5, 4, 0, 4, 2});
    }
    if (!mesh_) {
        mesh_ = &engine::Asset::Make<engine::Mesh>();
        mesh_->SetName("Map Mesh");
        GetObject().GetOrAdd<engine::MeshFilter>().mesh = mesh_;
    }
    mesh_->Set(std::move(data));
    mesh_->DropAfterUpload();
}

// The colour is copied into the cell, so changing color() later affects only cells added after
// that.
void MapRenderer::DrawCell(const Vector3& position, float radius) {
    Instance().AddCell({DrawType::Polygon, position, radius, color()});
}
void MapRenderer::DrawEdge(const Vector3& position, float radius) {
    Instance().AddCell({DrawType::Edge, position, radius, color()});
}

namespace MapEditor {

MapEditorHelper* MapEditorHelper::Instance() {
    return Current::Get().helper.Get();
}

void MapEditorHelper::OnEnable() {
    renderer_ = engine::Scene::FindFirst<MapRenderer>();
    Current::Get().helper = this;
}
void MapEditorHelper::OnDisable() {
    // If another helper was enabled later, it holds the slot and must keep it.
    if (Instance() == this) Current::Get().helper = nullptr;
    renderer_ = nullptr;
}

void MapEditorHelper::Refresh() {
    if (drawn_ != Point(viewportX, viewportY)) isDirty_ = true;
    if (std::exchange(isDirty_, false)) RefreshNow();
}

void MapEditorHelper::RefreshNow() {
    // Noted before the checks, so without a renderer or a valid agent the window still counts as
    // drawn, and the next draw needs SetDirty or a moved viewport.
    drawn_ = {viewportX, viewportY};
    if (!renderer_ || !agent_ || !agent_->IsValid()) return;
    renderer_->BeginDraw();
    for (int y = 0; y < MapConstant::ViewportHeight; ++y)
        for (int x = 0; x < MapConstant::ViewportWidth; ++x) agent_->DrawMapCell(drawn_ + Point(x, y));
    renderer_->EndDraw();
}

void MapEditorHelper::OnDrawGizmos() {
    if (!agent_ || !agent_->IsValid()) return;
    agent_->DrawHelperGizmos();
    agent_->DrawCursorInCell(cursorPoint, MapConstant::CursorColor, CursorSize);
    agent_->DrawGizmosSelectCell(selectCellPoint, MapConstant::SelectEdgeColor, CursorSize);
}

}  // namespace MapEditor

std::vector<std::string> MapSettings::fillTitles() const {
    std::vector<std::string> titles;
    for (const FillSetting& setting : fillSettings) titles.push_back(setting.title);
    return titles;
}
void MapSettings::SetCurrentFillItemIndex(int index) {
    if (index >= 0 && size_t(index) < fillSettings.size()) m_currentFillItemIndex = index;
}
MapSettings::FillSetting& MapSettings::CurrentFillSetting() {
    if (fillSettings.empty()) AddFillSetting();
    // With three settings, a stored 7 becomes 2 and -1 becomes 0. The list must not be empty here,
    // as std::clamp needs a lower bound that doesn't exceed the upper one.
    m_currentFillItemIndex = std::clamp(m_currentFillItemIndex, 0, int(fillSettings.size()) - 1);
    return fillSettings[size_t(m_currentFillItemIndex)];
}
void MapSettings::AddFillSetting() {
    fillSettings.emplace_back();
    m_currentFillItemIndex = int(fillSettings.size()) - 1;
}

void MapEditorPresent::SetWorldPosition(const Vector3& position) {
    // An unchanged position ends here, so a new BrushSize or material takes effect only at the
    // next move.
    if (worldPosition_ == position) return;
    worldPosition_ = position;
    // Gives the position as a share of the map: (50, 20) on a map of 200 by 100 becomes (0.25,
    // 0.2).
    if (TargetMaterial)
        TargetMaterial->SetVector("_Curor", {position.x / MapSize.x, position.y / MapSize.y, BrushSize, 0});
}

DESCRIBE(MapRenderer, "MapRenderer") {
    type.base<engine::Component>();
}
namespace MapEditor {
DESCRIBE(MapEditorHelper, "MapEditor.MapEditorHelper") {
    type.base<engine::Component>();
    MEMBERS(viewportX, viewportY);
}
}  // namespace MapEditor
DESCRIBE(MapSettings::FillResourceNode, "MapSettings.FillResourceNode") {
    type.constructor<>();
    MEMBERS(weight, obj);
}
DESCRIBE(MapSettings::FillSetting, "MapSettings.FillSetting") {
    type.constructor<>();
    MEMBERS(title, items);
}
DESCRIBE(MapSettings, "MapSettings") {
    type.base<engine::Asset>();
    MEMBERS(m_currentFillItemIndex, fillSettings);
}
DESCRIBE(MapEditorPresent, "MapEditorPresent") {
    using Present = MapEditorPresent;
    type.base<engine::Component>();
    MEMBERS(TargetMaterial, MapSize, BrushSize);
    type.stored("_worldPosition", &Present::WorldPosition, &Present::SetWorldPosition);
}
