#include "worldmap/prototypes/search_path.h"

#include <queue>

namespace {

struct Reached {
    int64_t distance;  // squared, to the start
    Point point;
    bool operator<(const Reached& other) const { return distance > other.distance; }  // the nearest comes first
};

struct Order {
    bool operator()(const Point& a, const Point& b) const { return std::pair(a.x, a.y) < std::pair(b.x, b.y); }
};

}  // namespace

// Searches from the end to the start, so that following `next` gives the path in its order.
std::vector<Point> SearchPath::Execute(const Point& start, const Point& end) const {
    std::priority_queue<Reached> open;
    std::map<Point, Point, Order> next;
    auto reach = [&](const Point& point, const Point& from) {
        if (next.contains(point) || !isValidPath_(point)) return;
        next.emplace(point, from);
        int64_t x = point.x - start.x, y = point.y - start.y;
        open.push({x * x + y * y, point});
    };

    reach(end, end);
    for (int round = 0; round < maxDeep && !open.empty(); ++round) {
        Point point = open.top().point;
        open.pop();
        if (point == start) {
            std::vector<Point> path{start};
            while (path.back() != end) path.push_back(next.at(path.back()));
            return path;
        }
        for (const Point& step : {Point(-1, 0), Point(1, 0), Point(0, 1), Point(0, -1)}) reach(point + step, point);
    }
    return {};
}
