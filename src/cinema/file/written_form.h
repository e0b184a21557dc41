// Cinemas as people write them, in JSON:
//
//   {"settings": {"fps": 30, "length": 4},
//    "actors": [{"name": "Hero", "asset": "Resources/models/hero"}],
//    "tracks": [{"object": "Hero", "component": "Transform", "member": "Position", "keys": [
//        {"frame": 0, "value": [0, 0, 0], "isBetween": true},
//        {"frame": 60, "value": [0, 0, 5]}]}]}
//
// Missing fields keep their defaults. A record with a field "value" may be written as that value alone; rotations are
// angles in degrees; a curve is a list of keys: [time, value, slope before, slope after].
#pragma once

#include "base/json.h"
#include "cinema/file/cinema_data.h"

namespace Cinema {

// Throws an error that says what is wrong, and where. Unknown names are errors, and so are references to actors that
// don't exist.
void ReadWrittenForm(const base::Json& json, CinemaData& cinema);

}  // namespace Cinema
