#include "cinema/preview_data.h"

#include "base/describe.h"

namespace Cinema {

DESCRIBE(CharacterPreviewData, "Cinema.CharacterPreviewData") {
    type.field("prefabName", &CharacterPreviewData::prefabName);
    type.field("cinemaList", &CharacterPreviewData::cinemaList);
}
DESCRIBE(PreviewData, "Cinema.PreviewData") {
    type.base<engine::Asset>();
    type.field("mData", &PreviewData::mData);
}

}  // namespace Cinema
