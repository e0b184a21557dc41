// Borders on the world map: strips along the sides of cells, in meshes for each square of the ground, of which only
// those that have changed are built and only those in view are drawn.
#pragma once

#include "base/color.h"
#include "engine/graphics/material.h"
#include "engine/graphics/mesh.h"
#include "framework/module.h"
#include "resources/resource_manager.h"
#include "worldmap/scene/ground_index.h"

namespace Worldmap {

// Where the styles of borders lie in their texture: in columns and rows.
struct WorldmapGridEdgeUVTools {
    static constexpr float EdgeHorizontalRate = 0.0625f;
    static constexpr float EdgeVerticalLeftRate = 0.015625f;
    static constexpr float EdgeVerticalRightRate = 0.140625f;
    static WorldmapGridEdgeUVTools& Instance() { return engine::Current().Service<WorldmapGridEdgeUVTools>(); }
    int GridWidth = 8, GridHeight = 2;

    static void InitGridEdge(int width, int height) { Instance() = {width, height}; }
    // For the corners of a strip: the outer two, then the inner two.
    static std::array<base::Vector2, 4> GetGridEdgeUVs(int index);
};

class GroundHexagonEdgeMngr final : public Framework::IModule {
public:
    static constexpr std::string_view EDGE_MAT_PATH = "Worldmap/Edge/EdgeMat";
    static constexpr size_t MAXIMUM_VERTICES = 65000;  // of a mesh
    static const base::Color DEFAULT_VCOLOR;
    static GroundHexagonEdgeMngr& Instance() { return engine::Current().Service<GroundHexagonEdgeMngr>(); }

    // The strips of the cell with this centre, in place of those that it has. The flag's bit k is the side from corner
    // k to the next one: clockwise, the northern side first.
    void AddHexagonEdge(int flag, const base::Vector3& center, int etype, const base::Color& color = DEFAULT_VCOLOR);
    void RemoveHexagonEdge(const base::Vector3& center);
    void ClearHexagonEdge();
    void BuildMesh();  // changes show from then on

    void Init() override;
    void Fini() override;
    void LateUpdate() override;

private:
    struct Edge {
        int flag;
        int style;
        base::Color32 color;
    };
    struct Hash {
        size_t operator()(const base::Vector3& center) const;
    };
    struct Square : GroundIndex::Item {
        std::unordered_map<base::Vector3, Edge, Hash> edges;
        std::vector<base::Ref<engine::Mesh>> meshes;  // several where there are very many strips
        bool isDirty = false;
    };
    static constexpr float SQUARE_SIZE = 8;
    using Place = std::pair<int, int>;  // by column and row

    static Place PlaceOf(const base::Vector3& center);
    void MarkDirty(Place place, Square& square);
    void Build(Square& square);
    void DestroyMeshes(Square& square);
    void OnLoaded(Framework::ResourceRef resource);
    static void AppendStrips(const base::Vector3& center, const Edge& edge, engine::MeshData& mesh);

    std::map<Place, Square> squares_;
    std::vector<Place> dirty_;
    GroundIndex index_;  // of those with meshes
    Framework::ResourceRef resource_;
    base::Ref<engine::Material> material_;
};

}  // namespace Worldmap
