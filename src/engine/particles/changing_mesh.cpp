/*
 * Remakes a renderer's mesh on demand: however often Outdate is called, MakeMesh runs once, at the
 * next DrawnMesh. ColorAt blends gradient colours for such meshes.
 */
#include "engine/particles/changing_mesh.h"

namespace engine {

using namespace base;

Mesh* ChangingMeshRenderer::DrawnMesh() const {
    if (!std::exchange(isCurrent_, true)) {
        if (!mesh_) mesh_ = &Asset::Make<Mesh>();
        mesh_->Set(MakeMesh());
    }
    return mesh_ && mesh_->SubMeshCount() > 0 ? mesh_.Get() : nullptr;
}

void ChangingMeshRenderer::OnDestroy() {
    if (mesh_) mesh_->Destroy();
    Renderer::OnDestroy();
}

Color ColorAt(const std::vector<ColorKey>& keys, float time) {
    if (keys.empty()) return Color::WHITE;
    // Expects keys in ascending order of time. For keys at 0.2 and 0.6, time 0.3 blends by 0.1 /
    // 0.4 = 0.25. The divisor is positive, since last.time <= time < next->time.
    auto next = std::find_if(keys.begin(), keys.end(), [&](auto& key) { return key.time > time; });
    if (next == keys.begin()) return keys.front().color;
    if (next == keys.end()) return keys.back().color;
    const ColorKey& last = *(next - 1);
    return LerpUnclamped(last.color, next->color, (time - last.time) / (next->time - last.time));
}

DESCRIBE(ColorKey, "ColorKey") {
    MEMBERS(time, color);
}

}  // namespace engine
