// Borders on the world map: strips along the sides of cells. Each square of the ground has its own meshes: only those
// of changed squares are rebuilt, and only those in view are drawn.
#pragma once

#include "base/color.h"
#include "engine/graphics/material.h"
#include "engine/graphics/mesh.h"
#include "framework/module.h"
#include "resources/resource_manager.h"
#include "worldmap/scene/ground_index.h"

namespace Worldmap {

// Finds the styles of borders in their texture, which is a grid of GridWidth by GridHeight pictures.
struct WorldmapGridEdgeUVTools {
    static constexpr float EdgeHorizontalRate = 0.0625f;
    static constexpr float EdgeVerticalLeftRate = 0.015625f;
    static constexpr float EdgeVerticalRightRate = 0.140625f;
    static WorldmapGridEdgeUVTools& Instance() { return engine::Current().Service<WorldmapGridEdgeUVTools>(); }
    int GridWidth = 8, GridHeight = 2;

    static void InitGridEdge(int width, int height) { Instance() = {width, height}; }
    // The texture coordinates of a strip's corners: first the two outer ones, then the two inner ones.
    static std::array<base::Vector2, 4> GetGridEdgeUVs(int index);
};

class GroundHexagonEdgeMngr final : public Framework::IModule {
public:
    static constexpr std::string_view EDGE_MAT_PATH = "Worldmap/Edge/EdgeMat";
    static constexpr size_t MAXIMUM_VERTICES = 65000;  // per mesh
    static const base::Color DEFAULT_VCOLOR;
    static GroundHexagonEdgeMngr& Instance() { return engine::Current().Service<GroundHexagonEdgeMngr>(); }

    // Sets the strips of the cell with this centre and replaces those that it has. Bit k of `flag` is the side from
    // corner k to corner k + 1, clockwise, beginning with the northern side. `etype` is the style of the border.
    void AddHexagonEdge(int flag, const base::Vector3& center, int etype, const base::Color& color = DEFAULT_VCOLOR);
    void RemoveHexagonEdge(const base::Vector3& center);
    void ClearHexagonEdge();
    void BuildMesh();  // shows all changes since the last call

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
        std::vector<base::Ref<engine::Mesh>> meshes;  // several if one would exceed MAXIMUM_VERTICES
        bool isDirty = false;
    };
    static constexpr float SQUARE_SIZE = 8;
    using Place = std::pair<int, int>;  // column and row

    static Place PlaceOf(const base::Vector3& center);
    void MarkDirty(Place place, Square& square);
    void Build(Square& square);
    void DestroyMeshes(Square& square);
    void Draw(const Square& square) const;
    void OnLoaded(Framework::ResourceRef resource);
    static void AppendStrips(const base::Vector3& center, const Edge& edge, engine::MeshData& mesh);

    std::map<Place, Square> squares_;
    std::deque<Place> dirty_;
    GroundIndex index_;  // squares that have meshes
    int drawnIn_ = -1;   // the last frame for which LateUpdate has drawn them
    Framework::ResourceRef resource_;
    base::Ref<engine::Material> material_;
};

}  // namespace Worldmap
