// Finds a path from cell to cell by a greedy search: fast, but the path isn't always the shortest.
#pragma once

#include "worldmap/data/hex.h"

class SearchPath {
public:
    using Test = std::function<bool(const Point&)>;
    // The test says which cells a path may use.
    explicit SearchPath(Test isValidPath) : isValidPath_(std::move(isValidPath)) {}

    int maxDeep = 1000;  // how many cells are expanded before the search gives up

    // The path includes both ends, and is empty if there is none. Each step changes the column or the row by one.
    std::vector<Point> Execute(const Point& start, const Point& end) const;

private:
    Test isValidPath_;
};
