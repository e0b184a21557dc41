/*
 * Measures whether the cost of a leaf that enters or leaves the view grows with the number of
 * leaves in view. MovingView moves the view, divides the time of a move by the visibility messages
 * it causes, and AgainstAThousand divides that by the same value for 1,000 leaves. A result near 1
 * means that the size of the view doesn't matter.
 */
#include "bench/ratio.h"
#include "framework/scene/scene_viewer.h"

namespace Framework {
namespace {

// A square view that moves to and fro by one leaf of the SceneViewer's quadtree. Measures the time for each leaf that
// comes into view or leaves it.
class MovingView {
public:
    // With leaves 2 wide, 10,000 of them need a side of 200, which is 100 by 100 leaves.
    explicit MovingView(int leaves) : side_(2 * std::sqrt(float(leaves))) {
        Move();
        viewer_.Update(false);
        bus_->Register<SceneNodeVisible>([this](Message&) { ++changes_; });
        bus_->Register<SceneNodeInvisible>([this](Message&) { ++changes_; });
    }

    double SecondsForEachChange() {
        const double seconds = bench::Seconds([this] { Move(), viewer_.Update(false); });
        // The timed runs repeat the move an unknown number of times, so one more move is made to
        // count its messages.
        changes_ = 0;
        Move();
        viewer_.Update(false);
        return seconds / changes_;
    }

private:
    void Move() {
        left_ = left_ == 500 ? 502 : 500;
        const std::array<base::Plane, 4> planes{
            {{{1, 0, 0}, -left_}, {{-1, 0, 0}, left_ + side_}, {{0, 0, 1}, -500}, {{0, 0, -1}, 500 + side_}}};
        viewer_.Cull(planes);
    }

    float side_;
    float left_ = 0;
    int changes_ = 0;
    // Must stay above viewer_, whose initializer uses it.
    std::shared_ptr<MessageManager> bus_ = std::make_shared<MessageManager>();
    SceneViewer viewer_{bus_};
};

double AgainstAThousand(int leaves) {
    return MovingView(leaves).SecondsForEachChange() / MovingView(1000).SecondsForEachChange();
}

bench::Figure tenThousand("visibility, time for a changed leaf among 10,000 to one among 1,000", 1.2,
                          [] { return AgainstAThousand(10'000); });
bench::Figure hundredThousand("visibility, time for a changed leaf among 100,000 to one among 1,000", 1.2,
                              [] { return AgainstAThousand(100'000); });

}  // namespace
}  // namespace Framework
