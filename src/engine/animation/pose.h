// What several clips together say about where the parts of a tree stand.
#pragma once

#include "engine/animation/animation_clip.h"
#include "engine/animation/skinned_mesh_renderer.h"
#include "engine/transform.h"

namespace engine {

class Pose {
public:
    Pose() = default;
    Pose(const Pose&) = delete;
    ~Pose();

    // The joints that a clip's tracks move, found below the root once.
    using Joints = std::vector<int>;
    Joints Bind(Transform& root, const AnimationClip& clip);

    // Between Begin and Apply each clip adds what it says at its moment, as far as it counts.
    void Begin();
    void Add(const AnimationClip& clip, const Joints& joints, float time, float weight);
    void Apply();

    // Calls `show`, which does all that: at once, or when somebody sees what follows the bones.
    template <class Show>
    void ShowWhenSeen(Show show) {
        waiting_ = show;
        if (!IsOutOfSight()) ShowNow();
    }
    void ShowNow() {
        if (auto show = std::exchange(waiting_, nullptr)) show();
    }
    bool IsWaiting() const { return bool(waiting_); }

private:
    struct Joint {
        std::string path;
        Ref<Transform> transform;
        base::Vector4 values[3];  // by the tracks' targets
        float weights[3];
    };
    int JointOf(Transform& root, const std::string& path);
    void FindSkins(Transform& root);
    bool IsOutOfSight() const;

    std::vector<Joint> joints_;
    std::vector<Ref<SkinnedMeshRenderer>> skins_;  // none where it moves more than their bones
    std::function<void()> waiting_;
};

}  // namespace engine
