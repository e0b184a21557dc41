// Makes the records and tracks that the numbers in cinema files stand for; nothing for a number without one.
#pragma once

#include "cinema/file/cinema_data.h"

namespace Cinema {

class TrackNode;

std::shared_ptr<ParamData> MakeParam(int32_t type);
std::shared_ptr<TrackData> MakeTrackData(int32_t type);
// By the kind of member that it animates (cinema/type_mngr.h), not by its record's.
std::shared_ptr<TrackNode> MakeTrackNode(int32_t type);

}  // namespace Cinema
