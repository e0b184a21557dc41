// Finds a way from cell to cell, straight towards the goal as far as it goes: quick, and not always the shortest.
#pragma once

#include "worldmap/data/hex.h"

class SearchPath {
public:
    using Test = std::function<bool(const Point&)>;
    // The test says which cells may lie on a way.
    explicit SearchPath(Test isValidPath) : isValidPath_(std::move(isValidPath)) {}

    int maxDeep = 1000;  // how many cells it looks around from before it gives up

    // Both ends included; empty when there is no way. A step leads to the next column or row.
    std::vector<Point> Execute(const Point& start, const Point& end) const;

private:
    Test isValidPath_;
};
