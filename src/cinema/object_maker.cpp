#include "cinema/object_maker.h"

#include "cinema/tracks/animation_node.h"
#include "cinema/tracks/audio_nodes.h"
#include "cinema/tracks/particle_node.h"
#include "cinema/tracks/reflect_node.h"
#include "cinema/tracks/transform_nodes.h"

namespace Cinema {

using namespace DataType;

namespace {

template <class Product>
using Maker = std::shared_ptr<Product> (*)();
template <class Product, class Made>
std::shared_ptr<Product> New() {
    return std::make_shared<Made>();
}

// A kind of track: its record, the values of its keys, and what plays it. Some have the records of another kind.
struct Kind {
    int32_t type, paramType;
    Maker<TrackData> data;
    Maker<TrackNode> node;
    Maker<ParamData> param;
};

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

}  // namespace

std::shared_ptr<ParamData> MakeParam(int32_t type) {
    if (type == PARAM_ASSET) return std::make_shared<AssetParamData>();  // of no track
    for (const Kind& kind : KINDS)
        if (kind.paramType == type) return kind.param();
    return nullptr;
}

std::shared_ptr<TrackData> MakeTrackData(int32_t type) {
    for (const Kind& kind : KINDS)
        if (kind.type == type) return kind.data();
    return nullptr;
}

std::shared_ptr<TrackNode> MakeTrackNode(int32_t type) {
    for (const Kind& kind : KINDS)
        if (kind.type == type && kind.node) return kind.node();
    return nullptr;
}

}  // namespace Cinema
