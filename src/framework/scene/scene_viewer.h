// Finds out which small squares of the scene are in view, and sends a message when one enters or leaves it.
#pragma once

#include <list>

#include "base/geometry.h"
#include "framework/message_manager.h"

namespace Framework {

// The message is destroyed after its delivery: listeners that need the box later copy it.
struct SceneNodeMessageBase : Message {
    explicit SceneNodeMessageBase(const base::Bounds& box) : SceneNodeAABB(box) {}
    const base::Bounds SceneNodeAABB;
};
struct SceneNodeVisible final : SceneNodeMessageBase {
    using SceneNodeMessageBase::SceneNodeMessageBase;
};
struct SceneNodeInvisible final : SceneNodeMessageBase {
    using SceneNodeMessageBase::SceneNodeMessageBase;
};

// A quadtree over a scene of fixed size. Its leaves are two units wide. Culling descends only to the edge of the view
// and to what changes, so its cost hardly depends on how much is visible.
class SceneViewer {
public:
    static constexpr float SCENE_SIZE = 2048, SCENE_START = -0.5f;  // width and depth; lowest x and z

    explicit SceneViewer(std::shared_ptr<MessageManager> messager);

    // Finds the leaves that are at least partly inside the frustum planes, and queues a message for each that has
    // entered or left the view. If a leaf changes back before its message is sent, the message is withdrawn.
    void Cull(std::span<const base::Plane> planes);
    // Sends the queued messages, those of leaves that left the view first. If deferred, at most one of each kind.
    void Update(bool defered);
    // Takes all leaves out of view and sends all queued messages.
    void Clear();

    int VisibleCount() const { return visibleCount_; }

private:
    enum class Side : uint8_t { Outside, Edge, Inside };  // relative to the view; leaves are never Edge

    // A node of the quadtree: a level has 2^level columns and rows.
    struct Square {
        int level, column, row;
        base::Bounds Box() const;
    };
    // Leaves that await their message, in the order in which they changed.
    struct Queue {
        std::list<int> leaves;
        std::unordered_map<int, std::list<int>::iterator> places;
        void Add(int leaf);
        bool Withdraw(int leaf);
        int TakeFirst();
    };

    static Side Test(const Square& square, std::span<const base::Plane> planes);
    void Visit(const Square& square, Side before, std::span<const base::Plane> planes);
    void Set(const Square& square, Side before, Side now);
    template <class Next>
    void ForChildren(const Square& square, Side before, Next next);
    Side& Stored(const Square& square);
    template <class News>
    void Deliver(Queue& queue, bool defered);

    std::shared_ptr<MessageManager> messager_;
    // The state of each square, by level. All squares below one that is Inside or Outside have the same state.
    std::vector<std::vector<Side>> levels_;
    int visibleCount_ = 0;
    Queue came_;
    Queue went_;
};

}  // namespace Framework
