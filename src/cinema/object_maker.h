// Creates records and track nodes from the type numbers in cinema files (DataType). Unknown numbers give nullptr.
#pragma once

#include "cinema/file/cinema_data.h"

namespace Cinema {

class TrackNode;

std::shared_ptr<ParamData> MakeParam(int32_t type);
std::shared_ptr<TrackData> MakeTrackData(int32_t type);
// `type` comes from ClassInfo::FindParamType(), not from TrackData::TypeId(): some kinds of track are stored in the
// records of another kind.
std::shared_ptr<TrackNode> MakeTrackNode(int32_t type);

// The functions below add a type, or replace a built-in one. To assign a new type of track to the member that it
// animates, call TypeMngr::Register().
template <class Product>
using Maker = std::function<std::shared_ptr<Product>()>;
void RegParamData(int32_t type, Maker<ParamData> maker);
void RegTrackData(int32_t type, Maker<TrackData> maker);
void RegTrackNode(int32_t type, Maker<TrackNode> maker);

}  // namespace Cinema
