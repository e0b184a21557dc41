// Makes the records and tracks that the numbers in cinema files stand for; nothing for a number without one.
#pragma once

#include "cinema/file/cinema_data.h"

namespace Cinema {

class TrackNode;

std::shared_ptr<ParamData> MakeParam(int32_t type);
std::shared_ptr<TrackData> MakeTrackData(int32_t type);
// By the kind of member that it animates (cinema/type_mngr.h), not by its record's.
std::shared_ptr<TrackNode> MakeTrackNode(int32_t type);

// A game may have kinds of its own, or others in place of the cinema's. TypeMngr says which members they animate.
template <class Product>
using Maker = std::function<std::shared_ptr<Product>()>;
void RegParamData(int32_t type, Maker<ParamData> maker);
void RegTrackData(int32_t type, Maker<TrackData> maker);
void RegTrackNode(int32_t type, Maker<TrackNode> maker);

}  // namespace Cinema
