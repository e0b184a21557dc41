/*
 * Turns the type numbers of cinema files into new values, track records and track nodes. A
 * constant table lists the built-in kinds of track, with a function for each object that a kind
 * needs. On first use, these functions are copied into three maps, one for each sort of object.
 * The Make functions look numbers up there, and the Reg functions write to the same maps, so a
 * registered type counts from the next object on.
 */
#include "cinema/object_maker.h"

#include "cinema/tracks/animation_node.h"
#include "cinema/tracks/audio_nodes.h"
#include "cinema/tracks/particle_node.h"
#include "cinema/tracks/reflect_node.h"
#include "cinema/tracks/transform_nodes.h"

namespace Cinema {

using namespace DataType;

namespace {

// Each pair of types gives a plain function, whose address can stand in a constexpr table. The
// result is held as the base type Product.
template <class Product, class Made>
std::shared_ptr<Product> New() {
    return std::make_shared<Made>();
}

// A kind of track: its record, its keys' values, and the node that plays it. Some use the record of another kind.
struct Kind {
    int32_t type, paramType;
    std::shared_ptr<TrackData> (*data)();
    std::shared_ptr<TrackNode> (*node)();
    std::shared_ptr<ParamData> (*param)();
};

// RECORD_ID differs from ID where a kind is stored in the record of another.
// PROPERTY_TRANSFORM_ENABLE, for instance, makes a TrackKind of PROPERTY_REFLECT_BOOL, but its own
// number still finds TransformEnableTrackNode.
template <int32_t ID, class Param, class Node, class Base = TrackDataCustom, int32_t RECORD_ID = ID>
constexpr Kind Track() {
    return {ID, Param::TYPE, New<TrackData, TrackKind<RECORD_ID, Param::TYPE, Base>>, New<TrackNode, Node>,
            New<ParamData, Param>};
}
template <int32_t ID, class Param>
constexpr Kind Member() {
    return Track<ID, Param, ReflectNode<Param>, TrackDataReflect>();
}

constexpr Kind KINDS[] = {
    Member<PROPERTY_REFLECT_INT, IntParamData>(),
    Member<PROPERTY_REFLECT_FLOAT, FloatParamData>(),
    Member<PROPERTY_REFLECT_BOOL, BoolParamData>(),
    Member<PROPERTY_REFLECT_VEC2, Vector2ParamData>(),
    Member<PROPERTY_REFLECT_VEC3, Vector3ParamData>(),
    Member<PROPERTY_REFLECT_QUAT, QuaternionParamData>(),
    Member<PROPERTY_REFLECT_COLOR, ColorParamData>(),
    Member<PROPERTY_REFLECT_OBJECT, ObjectParamData>(),
    Member<PROPERTY_REFLECT_TRANSFORM, TransformParamData>(),
    Member<PROPERTY_REFLECT_STRING, StringParamData>(),
    Member<PROPERTY_REFLECT_ENUM, EnumParamData>(),
    Member<PROPERTY_REFLECT_TEXTURE, TextureParamData>(),
    Member<PROPERTY_REFLECT_AUDIOCLIP, AudioClipParamData>(),
    Member<PROPERTY_REFLECT_ANIMATIONCLIP, AnimationClipParamData>(),
    {PROPERTY_COMPONENT, PARAM_COMPONENT, New<TrackData, TrackDataComponent>, nullptr,
     New<ParamData, ComponentParamData>},

    Track<PROPERTY_ANIMATION_PLAY, AnimationPlayParamData, AnimationPlayTrackNode>(),
    Track<PROPERTY_AUDIO_PLAY, AudioPlayParamData, AudioPlayTrackNode>(),
    Track<PROPERTY_AUDIO_VOLUME, FloatParamData, AudioVolumeTrackNode, TrackDataReflect>(),
    Track<PROPERTY_PARTICLE_PLAY, ParticlePlayParamData, ParticlePlayTrackNode>(),
    Track<PROPERTY_TRANSFORM_ENABLE, BoolParamData, TransformEnableTrackNode, TrackDataReflect,
          PROPERTY_REFLECT_BOOL>(),
    Track<PROPERTY_TRANSFORM_LAYER, StringParamData, TransformLayerTrackNode>(),
    Track<PROPERTY_TRANSFORM_POSITION, TransformPositionParamData, TransformPositionTrackNode>(),
    Track<PROPERTY_TRANSFORM_PARENT, TransformParamData, TransformParentTrackNode, TrackDataReflect,
          PROPERTY_REFLECT_TRANSFORM>(),
    Track<PROPERTY_TRANSFORM_ROTATION, TransformRotationParamData, TransformRotationTrackNode>(),
    Track<PROPERTY_TRANSFORM_ZOOM, TransformZoomParamData, TransformZoomTrackNode>(),
};

template <class Product>
using Makers = std::unordered_map<int32_t, Maker<Product>>;

// The functions that create objects, by type number. All engines of the process share them.
struct AllMakers {
    Makers<ParamData> params{{PARAM_ASSET, New<ParamData, AssetParamData>}};  // not in KINDS, as no track uses it
    Makers<TrackData> tracks;
    Makers<TrackNode> nodes;

    AllMakers() {
        for (const Kind& kind : KINDS) {
            // Kinds may share a type of value: FloatParamData comes up for members and for the
            // audio volume, and the same function is stored twice.
            params[kind.paramType] = kind.param;
            tracks[kind.type] = kind.data;
            // PROPERTY_COMPONENT has no node. Storing its null pointer would leave an empty
            // function in the map, and Make() would throw on calling it instead of returning
            // nullptr.
            if (kind.node) nodes[kind.type] = kind.node;
        }
    }
    static AllMakers& Get() {
        // Created by the first call, with the built-in kinds already in it. A type registered
        // early, even before main(), therefore replaces a built-in one and isn't overwritten
        // later.
        static AllMakers all;
        return all;
    }
};

template <class Product>
std::shared_ptr<Product> Make(const Makers<Product>& makers, int32_t type) {
    auto found = makers.find(type);
    return found == makers.end() ? nullptr : found->second();
}

}  // namespace

std::shared_ptr<ParamData> MakeParam(int32_t type) {
    return Make(AllMakers::Get().params, type);
}
std::shared_ptr<TrackData> MakeTrackData(int32_t type) {
    return Make(AllMakers::Get().tracks, type);
}
std::shared_ptr<TrackNode> MakeTrackNode(int32_t type) {
    return Make(AllMakers::Get().nodes, type);
}

// Make() calls the maker unchecked, so it must hold a function.
void RegParamData(int32_t type, Maker<ParamData> maker) {
    AllMakers::Get().params[type] = std::move(maker);
}
void RegTrackData(int32_t type, Maker<TrackData> maker) {
    AllMakers::Get().tracks[type] = std::move(maker);
}
void RegTrackNode(int32_t type, Maker<TrackNode> maker) {
    AllMakers::Get().nodes[type] = std::move(maker);
}

}  // namespace Cinema
