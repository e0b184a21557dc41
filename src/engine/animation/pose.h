// Where clips put the joints of an object: each between what several clips say, by their weights.
#pragma once

#include "base/geometry.h"
#include "engine/animation/animation_clip.h"
#include "engine/transform.h"

namespace engine {

class Pose final : public LatePlacer {
public:
    explicit Pose(std::function<void()> show) : show_(std::move(show)) {}  // it calls the three below
    Pose(const Pose&) = delete;
    ~Pose() { LetGo(); }

    // The joints that a clip's tracks move, found below the root once.
    struct Joints {
        Ref<const AnimationClip> clip;
        std::vector<int> numbers;
    };
    void Bind(Transform& root, const AnimationClip& clip, Joints& joints);

    void Begin();
    void Add(const Joints& joints, float time, float weight);
    void Apply();

    // Shows it when somebody asks where one of the joints is.
    void ShowLater();
    void ShowNow() {
        if (isWaiting_) PlaceAll();
    }

private:
    struct Joint {
        std::string path;
        Ref<Transform> transform;
        base::Bounds range;       // of its places, as far as the clips are known
        base::Vector4 values[3];  // by target
        float weights[3];
    };
    int JointOf(Transform& root, const std::string& path);
    void LetGo();
    void PlaceAll() override;
    float Travel() const override { return travel_; }

    std::vector<Joint> joints_;
    std::function<void()> show_;
    bool isWaiting_ = false;
    float travel_ = 0;
};

}  // namespace engine
