// The ribbon that an object draws behind it as it moves.
#pragma once

#include "base/curve.h"
#include "engine/particles/changing_mesh.h"

namespace engine {

class TrailRenderer : public ChangingMeshRenderer {
public:
    float time = 5;  // seconds for which each point is seen
    // Width and colours along the trail, from its head (0) to its end (1).
    base::Curve width = base::Curve::Constant(1);
    std::vector<ColorKey> colors;
    float minVertexDistance = 0.1f;  // between two points of the trail
    bool isEmitting = true;

    void Clear();

    base::Matrix4 Matrix() const override { return base::Matrix4(1); }

protected:
    void OnDisable() override;
    void OnFollow() override;
    MeshData MakeMesh() const override;

private:
    struct Point {
        base::Vector3 place;
        double moment;
    };
    std::deque<Point> points_;  // while it emits, the last one moves with the object
};

}  // namespace engine
