// Creates records and track nodes from the type numbers in cinema files (DataType). Unknown numbers give nullptr.
#pragma once

#include "cinema/file/cinema_data.h"

namespace Cinema {

class TrackNode;

std::shared_ptr<ParamData> MakeParam(int32_t type);
std::shared_ptr<TrackData> MakeTrackData(int32_t type);
// Takes the type from ClassInfo::FindParamType(), which may differ from that of the track's record.
std::shared_ptr<TrackNode> MakeTrackNode(int32_t type);

// A game may register types of its own, or replace these. TypeMngr::Register() says which members they animate.
template <class Product>
using Maker = std::function<std::shared_ptr<Product>()>;
void RegParamData(int32_t type, Maker<ParamData> maker);
void RegTrackData(int32_t type, Maker<TrackData> maker);
void RegTrackNode(int32_t type, Maker<TrackNode> maker);

}  // namespace Cinema
