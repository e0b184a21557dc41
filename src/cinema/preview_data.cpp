/*
 * Describes the two preview types for reflection, with PreviewData as a kind of engine asset.
 */
#include "cinema/preview_data.h"

#include "base/describe.h"

namespace Cinema {

DESCRIBE(CharacterPreviewData, "Cinema.CharacterPreviewData") {
    MEMBERS(prefabName, cinemaList);
}
DESCRIBE(PreviewData, "Cinema.PreviewData") {
    type.base<engine::Asset>();
    MEMBERS(mData);
}

}  // namespace Cinema
