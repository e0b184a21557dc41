// What the keys of a cinema's tracks contain: the value of the animated member, and how it is interpolated towards the
// next key.
#pragma once

#include "cinema/file/data_type.h"
#include "cinema/file/stream_data.h"

namespace Cinema {

class ParamData : public StreamDataBase {
public:
    bool mIsBetween = false;              // interpolates to the next key, if the track can; otherwise the value stays
    base::Curve mCurve = DefaultCurve();  // easing towards the next key
    bool mUsedOriginValue = false;        // ReflectNode only: uses the value that the member had before the cinema
    bool mValidSection = false;           // also applied when the cinema jumps to a frame between this key and the next

    static base::Curve DefaultCurve() { return {{{0, 0, 0, 1}, {1, 1, 1, 0}}}; }

    // Copies the value without the settings above, and throws if `data` is of another type. Types that don't override
    // it copy nothing.
    virtual void SetData(const ParamData& data) { (void)data; }
    std::shared_ptr<ParamData> DeepCopy() const;

    void Visit(Fields& fields) override;
};

template <int32_t ID, class Base = ParamData>
class ParamKind : public Base {
public:
    static constexpr int32_t TYPE = ID;
    int32_t TypeId() const override { return ID; }
};

template <int32_t ID, class Value>
class ValueParamData : public ParamKind<ID> {
public:
    using Held = Value;
    Value mVal{};

    void Visit(Fields& fields) override {
        ParamData::Visit(fields);
        fields("value", mVal);
    }
    void SetData(const ParamData& data) override { mVal = dynamic_cast<const ValueParamData&>(data).mVal; }
};

using IntParamData = ValueParamData<DataType::PARAM_INT, int32_t>;
using FloatParamData = ValueParamData<DataType::PARAM_FLOAT, float>;
using BoolParamData = ValueParamData<DataType::PARAM_BOOL, bool>;
using StringParamData = ValueParamData<DataType::PARAM_STRING, std::string>;
using Vector2ParamData = ValueParamData<DataType::PARAM_VECTOR2, base::Vector2>;
using Vector3ParamData = ValueParamData<DataType::PARAM_VECTOR3, base::Vector3>;
using QuaternionParamData = ValueParamData<DataType::PARAM_QUATERNION, base::Quaternion>;

class ColorParamData : public ValueParamData<DataType::PARAM_COLOR, base::Color> {
public:
    ColorParamData() { mVal = base::Color::BLACK; }
};

class EnumParamData : public ParamKind<DataType::PARAM_ENUM> {
public:
    std::string mTypeName;
    int32_t mVal = 0;
    void SetData(const ParamData& data) override;
    void Visit(Fields& fields) override;
};

// Refers to an actor of the cinema, or to an object below it.
class ObjectParamData : public ParamKind<DataType::PARAM_OBJECT> {
public:
    std::string mActorName;
    std::string mGoPath;
    void Visit(Fields& fields) override;
};
using TransformParamData = ParamKind<DataType::PARAM_TRANSFORM, ObjectParamData>;

// Refers to one of the cinema's resources.
class AssetParamData : public ParamKind<DataType::PARAM_ASSET> {
public:
    int32_t mAssetID = 0;
    void SetData(const ParamData& data) override;
    void Visit(Fields& fields) override;
};
using TextureParamData = ParamKind<DataType::PARAM_TEXTURE, AssetParamData>;
using AudioClipParamData = ParamKind<DataType::PARAM_AUDIOCLIP, AssetParamData>;
using AnimationClipParamData = ParamKind<DataType::PARAM_ANIMATIONCLIP, AssetParamData>;

class ComponentParamData : public ParamKind<DataType::PARAM_COMPONENT> {
public:
    std::vector<std::shared_ptr<ParamData>> mDataList;
    void Visit(Fields& fields) override;
};

// Each of the classes below belongs to one type of track.

class TransformPositionParamData : public ParamKind<DataType::PARAM_TRANSFORM_POSITION, Vector3ParamData> {
public:
    CurveType mCurveType = CurveType::LINE;
    std::vector<base::Vector3> mCtrlPosList;  // the two inner control points, for BEZIER
    void Visit(Fields& fields) override;
};

class TransformRotationParamData : public ParamKind<DataType::PARAM_TRANSFORM_ROTATION, QuaternionParamData> {
public:
    int32_t mCircleCount = 0;  // full turns on the way to the next key
    void Visit(Fields& fields) override;
};

using TransformZoomParamData = ParamKind<DataType::PARAM_TRANSFORM_ZOOM, Vector3ParamData>;

class AnimationPlayParamData : public ParamKind<DataType::PARAM_ANIMATION_PLAY> {
public:
    std::string mAnimClipName;
    float mFadeLength = 0;    // in seconds
    float mStartTime = 0;     // seconds into the clip
    float mSpeed = 1;         // seconds of the clip per second of the cinema
    bool mWaitOther = false;  // begins when the clips that are playing end
    void Visit(Fields& fields) override;
};

class ParticlePlayParamData : public ParamKind<DataType::PARAM_PARTICLE_PLAY> {
public:
    bool mPlay = false;
    bool mPause = false;
    void Visit(Fields& fields) override;
};

class AudioPlayParamData : public ParamKind<DataType::PARAM_AUDIO_PLAY> {
public:
    bool mMute = false;
    bool mLoop = false;
    float mMinDistance = 1;
    float mMaxDistance = 100;
    TransformParamData mTargetData;  // what the sound follows
    AudioClipParamData mAudioClipData;
    void Visit(Fields& fields) override;
};

}  // namespace Cinema
