// Writes the colours of the world map's areas into a texture, from which shaders take them.
#pragma once

#include "base/ordered_map.h"
#include "engine/graphics/texture.h"

struct AreaMaskUtility {
    // Ids run from the top left, row by row. Those beyond the texture are left out.
    static void FillPalette(const base::OrderedMap<int, base::Color>& areaId2ColorMap, engine::Texture2D& destTexture);
    // The whole texture, from the lower left; clear white where there is no colour.
    static void SetPaletteArray(const std::vector<base::Color>& areaId2ColorMap, engine::Texture2D& destTexture);
};
