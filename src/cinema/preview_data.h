// Which cinemas belong to which character, for tools that show them.
#pragma once

#include "engine/graphics/asset.h"

namespace Cinema {

struct CharacterPreviewData {
    std::string prefabName;
    std::vector<std::string> cinemaList;
};

class PreviewData final : public engine::Asset {
public:
    std::vector<CharacterPreviewData> mData;
};

}  // namespace Cinema
