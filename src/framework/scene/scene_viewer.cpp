/*
 * Keeps the state of every square from one culling to the next and turns the differences into
 * messages. Visit tests squares from the root down and hands those that are wholly in or out of
 * view to Set, which carries a new state down to the leaves. Changed leaves wait in came_ or went_
 * until Update delivers them. The old state travels down as a parameter, because a square's stored
 * state is overwritten before its children are handled.
 */
#include "framework/scene/scene_viewer.h"

namespace Framework {

namespace {

constexpr float MINIMUM_SCENE_NODE_SIZE = 2;
constexpr float MAXIMUM_SCENE_NODE_POSITIVE_HEIGHT = 2;
constexpr float MAXIMUM_SCENE_NODE_NEGATIVE_HEIGHT = -1;
constexpr float MAXIMUM_SCENE_OBJECT_SIZE = 1;  // objects may extend beyond their quadtree node by half of this
constexpr int LEAF_LEVEL = 10;
// 2048 / 1024 = 2: scene size, leaf level and leaf size can only be changed together.
static_assert(SceneViewer::SCENE_SIZE / (1 << LEAF_LEVEL) == MINIMUM_SCENE_NODE_SIZE);

constexpr std::pair<int, int> CHILD_DIRECTIONS[] = {{1, 1}, {0, 1}, {0, 0}, {1, 0}};

}  // namespace

SceneViewer::SceneViewer(std::shared_ptr<MessageManager> messager) : messager_(std::move(messager)) {
    // Level n has 4^n squares, from 1 at the root to 1,048,576 leaves. All start Outside, in
    // keeping with a visibleCount_ of 0.
    for (int level = 0; level <= LEAF_LEVEL; ++level) levels_.emplace_back(size_t(1) << level << level, Side::Outside);
}

// The leaf in column 0 covers x from -0.5 to 1.5, but its box reaches from -1 to 2 to include
// objects that stick out.
base::Bounds SceneViewer::Square::Box() const {
    float size = SCENE_SIZE / float(1 << level);
    float side = size + MAXIMUM_SCENE_OBJECT_SIZE;
    return {{SCENE_START + (float(column) + 0.5f) * size,
             (MAXIMUM_SCENE_NODE_POSITIVE_HEIGHT + MAXIMUM_SCENE_NODE_NEGATIVE_HEIGHT) / 2,
             SCENE_START + (float(row) + 0.5f) * size},
            {side / 2, (MAXIMUM_SCENE_NODE_POSITIVE_HEIGHT - MAXIMUM_SCENE_NODE_NEGATIVE_HEIGHT) / 2, side / 2}};
}

void SceneViewer::Cull(std::span<const base::Plane> planes) {
    Visit({0, 0, 0}, Stored({0, 0, 0}), planes);
}

// Leaves whose arrival was never reported are merely withdrawn from came_. The others are reported
// as gone before this returns.
void SceneViewer::Clear() {
    Set({0, 0, 0}, Stored({0, 0, 0}), Side::Outside);
    Update(false);
}

SceneViewer::Side SceneViewer::Test(const Square& square, std::span<const base::Plane> planes) {
    base::Bounds box = square.Box();
    Side side = Side::Inside;
    for (const base::Plane& plane : planes) {
        float distance = plane.DistanceTo(box.center);
        // Half the box's length along the plane's normal: for a leaf and the normal (1, 0, 0), it
        // is 1.5, so a center 1 behind the plane still leaves part of the box in front.
        float reach = glm::dot(glm::abs(plane.normal), box.extents);
        // Negated so that a NaN counts as Outside.
        if (!(distance + reach >= 0)) return Side::Outside;
        // No return yet, because a later plane may still exclude the square. A leaf has no
        // children to refine the answer, so one that is cut by a plane stays Inside.
        if (distance - reach < 0 && square.level < LEAF_LEVEL) side = Side::Edge;
    }
    return side;
}

void SceneViewer::Visit(const Square& square, Side before, std::span<const base::Plane> planes) {
    Side now = Test(square, planes);
    if (now != Side::Edge) return Set(square, before, now);
    Stored(square) = now;
    ForChildren(square, before, [&](const Square& child, Side childBefore) { Visit(child, childBefore, planes); });
}

// Records that a square is Inside or Outside. Descends only into squares for which that is new.
void SceneViewer::Set(const Square& square, Side before, Side now) {
    Stored(square) = now;
    // The squares below already have this state, so the whole branch can be skipped.
    if (before == now) return;
    if (square.level < LEAF_LEVEL)
        return ForChildren(square, before,
                           [&](const Square& child, Side childBefore) { Set(child, childBefore, now); });

    // Column and row in one number: column 3 and row 5 give 3 * 1024 + 5 = 3077.
    int leaf = (square.column << LEAF_LEVEL) | square.row;
    bool visible = now == Side::Inside;
    visibleCount_ += visible ? 1 : -1;
    // If the opposite message is still waiting, listeners never learned of that change, so
    // dropping it is enough. A leaf is thus in one queue at most.
    if (!(visible ? went_ : came_).Withdraw(leaf)) (visible ? came_ : went_).Add(leaf);
}

template <class Next>
void SceneViewer::ForChildren(const Square& square, Side before, Next next) {
    for (auto [right, up] : CHILD_DIRECTIONS) {
        Square child{square.level + 1, square.column * 2 + right, square.row * 2 + up};
        // Below a square that was Inside or Outside, everything had the same state, so only an
        // Edge needs a look at the children.
        next(child, before == Side::Edge ? Stored(child) : before);
    }
}

SceneViewer::Side& SceneViewer::Stored(const Square& square) {
    return levels_[square.level][(size_t(square.column) << square.level) | square.row];
}

void SceneViewer::Update(bool defered) {
    Deliver<SceneNodeInvisible>(went_, defered);
    Deliver<SceneNodeVisible>(came_, defered);
}

// Each leaf is removed from the queue before its message is sent, because a listener may throw or call Clear.
template <class News>
void SceneViewer::Deliver(Queue& queue, bool defered) {
    // Without deferring, this also sends what listeners add to the queue in the meantime.
    while (!queue.leaves.empty()) {
        int leaf = queue.TakeFirst();
        News news(Square{LEAF_LEVEL, leaf >> LEAF_LEVEL, leaf & ((1 << LEAF_LEVEL) - 1)}.Box());
        messager_->SendDirectly(news);
        if (defered) return;
    }
}

// The leaf must not be queued yet, or its earlier place would be forgotten. The stored iterator
// lets Withdraw remove it without a search through the list.
void SceneViewer::Queue::Add(int leaf) {
    places[leaf] = leaves.insert(leaves.end(), leaf);
}

bool SceneViewer::Queue::Withdraw(int leaf) {
    auto found = places.find(leaf);
    if (found == places.end()) return false;
    leaves.erase(found->second);
    places.erase(found);
    return true;
}

int SceneViewer::Queue::TakeFirst() {
    int leaf = leaves.front();
    Withdraw(leaf);
    return leaf;
}

}  // namespace Framework
