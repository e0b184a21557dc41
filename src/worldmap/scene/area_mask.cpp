/*
 * Turns area colours into pixels, either singly by area id or as a whole array, and then applies
 * the texture.
 */
#include "worldmap/scene/area_mask.h"

#include "base/describe.h"

using base::Color;
using engine::Texture2D;

void AreaMaskUtility::FillPalette(const base::OrderedMap<int, Color>& areaId2ColorMap, Texture2D& destTexture) {
    // Ids count from the top but rows from the bottom: in a texture of 4 by 4, id 5 goes to column
    // 1, row 2. Pixels without an id keep their colour.
    for (auto& [id, color] : areaId2ColorMap)
        if (id >= 0)
            destTexture.SetPixel(id % destTexture.Width(), destTexture.Height() - 1 - id / destTexture.Width(), color);
    destTexture.Apply();
}

void AreaMaskUtility::SetPaletteArray(const std::vector<Color>& areaId2ColorMap, Texture2D& destTexture) {
    std::vector<base::Color32> pixels(size_t(destTexture.Width()) * destTexture.Height(), {255, 255, 255, 0});
    for (size_t i = 0; i < std::min(pixels.size(), areaId2ColorMap.size()); ++i)
        pixels[i] = base::ToColor32(areaId2ColorMap[i]);
    destTexture.SetPixels(std::move(pixels));
    destTexture.Apply();
}

DESCRIBE(AreaMaskUtility, "AreaMaskUtility") {
    MEMBERS(FillPalette, SetPaletteArray);
}
