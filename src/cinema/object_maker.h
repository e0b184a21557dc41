// Creates records and track nodes from the type numbers in cinema files (DataType). Unknown numbers give nullptr.
#pragma once

#include "cinema/file/cinema_data.h"

namespace Cinema {

class TrackNode;

std::shared_ptr<ParamData> MakeParam(int32_t type);
std::shared_ptr<TrackData> MakeTrackData(int32_t type);
// `type` is what ClassInfo::FindParamType() returns. The track's record may have another type.
std::shared_ptr<TrackNode> MakeTrackNode(int32_t type);

// The functions below add a type, or replace a built-in one. TypeMngr::Register() says which member a new type of track
// animates.
template <class Product>
using Maker = std::function<std::shared_ptr<Product>()>;
void RegParamData(int32_t type, Maker<ParamData> maker);
void RegTrackData(int32_t type, Maker<TrackData> maker);
void RegTrackNode(int32_t type, Maker<TrackNode> maker);

}  // namespace Cinema
