// Writes the colours of the world map's areas into a texture, which shaders read.
#pragma once

#include "base/ordered_map.h"
#include "engine/graphics/texture.h"

struct AreaMaskUtility {
    // Area ids number the pixels from the top left, row by row. Ids beyond the last pixel are ignored.
    static void FillPalette(const base::OrderedMap<int, base::Color>& areaId2ColorMap, engine::Texture2D& destTexture);
    // Replaces the whole texture, from the lower left, row by row. Pixels without a colour become transparent white.
    static void SetPaletteArray(const std::vector<base::Color>& areaId2ColorMap, engine::Texture2D& destTexture);
};
