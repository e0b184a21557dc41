#include "battle/placement.h"

namespace Client::Battle {

// A unit alone in the back row stands at the side if there is just one in front, so that both can be seen.
static std::vector<int> Columns(size_t count, bool isFront, size_t totalCount) {
    if (count == 1) return {isFront || totalCount != 2 ? 1 : 0};
    if (count == 2) return {0, 2};
    if (count == 3) return {0, 1, 2};
    return {};
}

base::OrderedMap<int64_t, int> UnitPosHelper::SortUnitScenePosDic(const base::OrderedMap<int, int64_t>& posInfoDic,
                                                                  PlayerUIPosType side) {
    std::vector<int64_t> rows[2];
    for (auto& [position, unit] : posInfoDic)
        if (position >= 1 && position <= 6) rows[position > 3].push_back(unit);
    base::OrderedMap<int64_t, int> places;
    for (int row = 0; row < 2; ++row) {
        const auto columns = Columns(rows[row].size(), row == 0, posInfoDic.size());
        for (size_t i = 0; i < columns.size(); ++i) places[rows[row][i]] = 6 * int(side) + 3 * row + columns[i];
    }
    return places;
}

}  // namespace Client::Battle
