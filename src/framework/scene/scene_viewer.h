// Which small squares of the scene are in view, and who hears of it.
#pragma once

#include <list>

#include "base/geometry.h"
#include "framework/message_manager.h"

namespace Framework {

// Belongs to the one who sends it: listeners copy the box.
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

// A fixed square scene as a tree of squares, each with four children, down to leaves of two units. A pass goes only
// where the edge of the view is or was: its cost follows what changes, not what is seen.
class SceneViewer {
public:
    static constexpr float SCENE_SIZE = 2048, SCENE_START = -0.5f;  // the side, and where the first square begins

    explicit SceneViewer(std::shared_ptr<MessageManager> messager);

    // Finds the leaves that the planes leave in view, and queues a message for each that came or went. One that came
    // and went before anybody heard of it is no news.
    void Cull(std::span<const base::Plane> planes);
    // Delivers what is queued, leaves that went first. When deferred, one of each kind at most.
    void Update(bool defered);
    // Takes all leaves out of view and delivers everything.
    void Clear();

    int VisibleCount() const { return visibleCount_; }

private:
    enum class Side : uint8_t { Outside, Edge, Inside };  // of the view; leaves know no edge

    // A square of the tree: a level has 2^level columns and rows.
    struct Square {
        int level, column, row;
        base::Bounds Box() const;
    };
    // Leaves in the order of their news.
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
    std::vector<std::vector<Side>> levels_;  // what stands below a square that is no edge is out of date
    int visibleCount_ = 0;
    Queue came_;
    Queue went_;
};

}  // namespace Framework
