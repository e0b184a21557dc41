// Components on a graphic's object that add to what the graphic draws.
#pragma once

#include "engine/canvas/graphic.h"

namespace engine {

// Effects are applied in the order of the components, each time the graphic's mesh is made.
class MeshEffect : public Component {
public:
    virtual void ChangeMesh(MeshData& mesh) const = 0;

protected:
    void OnEnable() override { MarkGraphic(); }
    void OnDisable() override { MarkGraphic(); }
    void MarkGraphic();
};

class Shadow : public MeshEffect {
public:
    const base::Color& EffectColor() const { return color_; }
    void SetEffectColor(const base::Color& color) { Change(color_, color, &Shadow::MarkGraphic, this); }
    const base::Vector2& EffectDistance() const { return distance_; }
    void SetEffectDistance(const base::Vector2& distance) { Change(distance_, distance, &Shadow::MarkGraphic, this); }
    bool UsesGraphicAlpha() const { return usesAlpha_; }  // the shadow fades with the graphic
    void SetUsesGraphicAlpha(bool uses) { Change(usesAlpha_, uses, &Shadow::MarkGraphic, this); }

    void ChangeMesh(MeshData& mesh) const override;

protected:
    // Adds copies of the mesh in the effect's colour behind it, one for each offset.
    void AddBehind(MeshData& mesh, std::span<const base::Vector2> offsets) const;

private:
    base::Color color_{0, 0, 0, 0.5f};
    base::Vector2 distance_{1, -1};
    bool usesAlpha_ = true;
};

class Outline : public Shadow {
public:
    void ChangeMesh(MeshData& mesh) const override;
};

}  // namespace engine
