// The type numbers of the records in cinema files.
#pragma once

#include <cstdint>

namespace Cinema::DataType {

// These numbers identify records in existing files, so a new type takes a free number and the
// others keep theirs.
inline constexpr int32_t NONE = 0;
inline constexpr int32_t ASSET = 1;
// Pairs an ASSET record with the ID that keys use to refer to it.
inline constexpr int32_t RES = 2;
inline constexpr int32_t ACTOR = 0x1000;
inline constexpr int32_t KEYFRAME = 0x4000;
inline constexpr int32_t EVENT = 0x5000;
inline constexpr int32_t CINEMA = 0x6000;
inline constexpr int32_t CINEMACOMMON = 0x6001;

// Tracks. Those named REFLECT animate members described with DESCRIBE: one for each type of value.
inline constexpr int32_t PROPERTY_REFLECT_INT = 0x2002;
// The last digits don't match those of the value types: FLOAT is 0x2003 here but 0x3004 among the
// values. Neither number can be computed from the other, which is why TrackKind takes both.
inline constexpr int32_t PROPERTY_REFLECT_FLOAT = 0x2003;
inline constexpr int32_t PROPERTY_REFLECT_BOOL = 0x2004;
inline constexpr int32_t PROPERTY_REFLECT_VEC2 = 0x2005;
inline constexpr int32_t PROPERTY_REFLECT_VEC3 = 0x2006;
inline constexpr int32_t PROPERTY_REFLECT_QUAT = 0x2007;
inline constexpr int32_t PROPERTY_REFLECT_COLOR = 0x2008;
inline constexpr int32_t PROPERTY_REFLECT_OBJECT = 0x2009;
inline constexpr int32_t PROPERTY_REFLECT_TRANSFORM = 0x200A;
inline constexpr int32_t PROPERTY_REFLECT_STRING = 0x200B;
inline constexpr int32_t PROPERTY_REFLECT_ENUM = 0x200C;
inline constexpr int32_t PROPERTY_REFLECT_TEXTURE = 0x200D;
inline constexpr int32_t PROPERTY_REFLECT_AUDIOCLIP = 0x200E;
inline constexpr int32_t PROPERTY_REFLECT_ANIMATIONCLIP = 0x200F;
// Belongs to TrackDataComponent, whose values are of type PARAM_COMPONENT.
inline constexpr int32_t PROPERTY_COMPONENT = 0x2101;
inline constexpr int32_t PROPERTY_TRANSFORM_POSITION = 0x2801;
inline constexpr int32_t PROPERTY_TRANSFORM_ROTATION = 0x2802;
inline constexpr int32_t PROPERTY_TRANSFORM_ZOOM = 0x2803;
inline constexpr int32_t PROPERTY_TRANSFORM_PARENT = 0x2804;
inline constexpr int32_t PROPERTY_TRANSFORM_ENABLE = 0x2805;
inline constexpr int32_t PROPERTY_ANIMATION_PLAY = 0x2810;
inline constexpr int32_t PROPERTY_PARTICLE_PLAY = 0x2811;
inline constexpr int32_t PROPERTY_AUDIO_PLAY = 0x2821;
// This track and the layer track lie far above the others, so a test for 0x2000 to 0x2FFF would
// miss them.
inline constexpr int32_t PROPERTY_AUDIO_VOLUME = 0x8000;
inline constexpr int32_t PROPERTY_TRANSFORM_LAYER = 0x8003;

// Values of keys. They are numbered separately: a track and a value may share a number.
inline constexpr int32_t PARAM_VECTOR3 = 0x3001;
inline constexpr int32_t PARAM_QUATERNION = 0x3002;
inline constexpr int32_t PARAM_INT = 0x3003;
inline constexpr int32_t PARAM_FLOAT = 0x3004;
inline constexpr int32_t PARAM_BOOL = 0x3005;
inline constexpr int32_t PARAM_VECTOR2 = 0x3006;
inline constexpr int32_t PARAM_COLOR = 0x3007;
inline constexpr int32_t PARAM_STRING = 0x3008;
inline constexpr int32_t PARAM_OBJECT = 0x3009;
// Has the same fields as PARAM_OBJECT, an actor and a path. Only the number differs.
inline constexpr int32_t PARAM_TRANSFORM = 0x300A;
inline constexpr int32_t PARAM_ENUM = 0x300B;
inline constexpr int32_t PARAM_ASSET = 0x300C;
// Like the two types after it, this has the layout of PARAM_ASSET: the ID of a resource, not a
// path.
inline constexpr int32_t PARAM_TEXTURE = 0x300D;
inline constexpr int32_t PARAM_AUDIOCLIP = 0x300E;
inline constexpr int32_t PARAM_ANIMATIONCLIP = 0x300F;
inline constexpr int32_t PARAM_ANIMATION_PLAY = 0x3010;
inline constexpr int32_t PARAM_PARTICLE_PLAY = 0x3011;
inline constexpr int32_t PARAM_TRANSFORM_POSITION = 0x3012;
// A value, although its number lies among those of the tracks.
inline constexpr int32_t PARAM_TRANSFORM_ROTATION = 0x2806;
// 0x2803 is also the number of the zoom track, so a single switch or table can't tell the two
// kinds apart.
inline constexpr int32_t PARAM_TRANSFORM_ZOOM = 0x2803;
inline constexpr int32_t PARAM_AUDIO_PLAY = 0x3021;
inline constexpr int32_t PARAM_COMPONENT = 0x3101;

}  // namespace Cinema::DataType
