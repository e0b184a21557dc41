// Cinemas as people write them, in JSON:
//
//   {"settings": {"fps": 30, "length": 4},
//    "actors": [{"name": "Hero", "asset": "Resources/models/hero"}],
//    "tracks": [{"object": "Hero", "component": "Transform", "member": "Position", "keys": [
//        {"frame": 0, "value": [0, 0, 0], "isBetween": true},
//        {"frame": 60, "value": [0, 0, 5]}]}]}
//
// What isn't written keeps its default. A record that has little more than a value may be written as that value;
// rotations are angles in degrees; a curve is a list of keys: [time, value, slope before, slope after].
#pragma once

#include "base/json.h"
#include "cinema/file/cinema_data.h"

namespace Cinema {

// Fails with the place and what is wrong there: a misspelt name or an actor that isn't there, too.
void ReadWrittenForm(const base::Json& json, CinemaData& cinema);

}  // namespace Cinema
