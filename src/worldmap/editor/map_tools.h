// Tools for map makers: a renderer for cells, settings of what to fill a map with, and the brush.
#pragma once

#include "engine/graphics/gizmos.h"
#include "engine/graphics/renderer.h"
#include "framework/single.h"
#include "worldmap/data/hex.h"
#include "worldmap/data/map_cell.h"

// Puts filled cells and outlines into one mesh, for the MeshFilter of the same object.
class MapRenderer final : public Framework::Single<MapRenderer> {
public:
    static constexpr size_t MeshMaxVertexCount = 65000;
    enum class DrawType { Polygon, Edge };
    struct Cell {
        DrawType drawType = DrawType::Polygon;
        base::Vector3 position;
        float scale = 1;  // relative to a cell of the map
        base::Color color = base::Color::WHITE;
    };

    void BeginDraw() { cells_.clear(); }
    void AddCell(const Cell& cell) { cells_.push_back(cell); }
    void EndDraw();  // builds the mesh, unless it would exceed MeshMaxVertexCount
    void Flush() { EndDraw(); }
    static engine::Topology DrawTypeToMeshTopology(DrawType drawType) {
        return drawType == DrawType::Edge ? engine::Topology::Lines : engine::Topology::Triangles;
    }

    static base::Color& color();  // the colour of what the functions below draw
    static void DrawCell(const base::Vector3& position, float radius);
    static void DrawCell(const HPoint& point, float radius) { DrawCell(point.ToVector(), radius); }
    static void DrawEdge(const base::Vector3& position, float radius);
    static void DrawEdge(const HPoint& point, float radius) { DrawEdge(point.ToVector(), radius); }

    // Draws helper lines in the same colour.
    struct Gizmos {
        static void DrawCell(const base::Vector3& pos, float radius) {
            engine::Gizmos::Outline(pos, HPoint::vertices, color(), radius);
        }
    };

private:
    std::vector<Cell> cells_;
    base::Ref<engine::Mesh> mesh_;
};

// Draws the cells of a map into the MapRenderer.
class ICellRenderAgent {
public:
    virtual ~ICellRenderAgent() = default;
    virtual bool IsValid() const = 0;
    virtual void DrawMapCell(const Point& point) = 0;
    // These draw helper lines.
    virtual void DrawHelperGizmos() {}
    virtual void DrawCursorInCell(const HPoint& cursorPoint, const base::Color& cursorColor, float cursorSize) = 0;
    virtual void DrawGizmosSelectCell(const HPoint& selectCellPoint, const base::Color& selectEdgeColor,
                                      float cursorSize) = 0;
};

namespace MapEditor {

// Shows a part of the map, which the agent draws, with the cursor and the selected cell.
class MapEditorHelper final : public engine::Component, public engine::Editable {
public:
    static constexpr float CursorSize = 1;
    static MapEditorHelper* Instance();  // the enabled one, or null

    int viewportX = 0, viewportY = 0;  // the lower left cell
    HPoint cursorPoint, selectCellPoint;
    base::Event<> OnDrawHelper;  // for external tools; never called here

    void SetCellRenderAgent(std::shared_ptr<ICellRenderAgent> agent) { agent_ = std::move(agent); }
    void SetDirty() { isDirty_ = true; }
    void Refresh();  // redraws only if something has changed
    void RefreshNow();

    void OnEdit() override { Refresh(); }
    void OnDrawGizmos() override;

protected:
    void OnEnable() override;
    void OnUpdate() override { Refresh(); }
    void OnDisable() override;

private:
    std::shared_ptr<ICellRenderAgent> agent_;
    base::Ref<MapRenderer> renderer_;
    Point drawn_;
    bool isDirty_ = true;
};

}  // namespace MapEditor

// A data asset with settings of what to fill a map with: objects with weights. One of the settings is selected.
class MapSettings final : public engine::Asset {
public:
    struct FillResourceNode {
        float weight = 1;
        ObjectId obj;
    };
    struct FillSetting {
        std::string title = "New Fill Setting";
        std::vector<FillResourceNode> items;
    };
    int m_currentFillItemIndex = 0;  // as stored, so it may be out of range
    std::vector<FillSetting> fillSettings;

    std::vector<std::string> fillTitles() const;
    int CurrentFillItemIndex() const { return m_currentFillItemIndex; }
    void SetCurrentFillItemIndex(int index);  // ignores an index out of range
    FillSetting& CurrentFillSetting();        // adds one if there is none
    void AddFillSetting();                    // and selects it
};

// Tells a material where the brush stands on the map.
class MapEditorPresent final : public engine::Component {
public:
    base::Ref<engine::Material> TargetMaterial;
    base::Vector2 MapSize;
    float BrushSize = 0;

    const base::Vector3& WorldPosition() const { return worldPosition_; }
    void SetWorldPosition(const base::Vector3& position);

private:
    base::Vector3 worldPosition_;
};
