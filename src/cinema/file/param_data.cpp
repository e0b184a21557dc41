/*
 * Lists the fields of each kind of key value for reading and writing, and copies values. Each
 * Visit() passes on to its base class first, so a record begins with the interpolation settings
 * and goes on with the value itself. The order of the calls is the order in the file and must stay
 * as it is.
 */
#include "cinema/file/param_data.h"

#include "base/describe.h"
#include "cinema/file/block_file.h"
#include "cinema/object_maker.h"

namespace Cinema {

void ParamData::Visit(Fields& fields) {
    fields("isBetween", mIsBetween);
    fields("curve", mCurve);
    int version = fields.Version();
    // A record of version 4 has this field but not the next, and one of version 1 has neither.
    // Raising LATEST_VERSION to 7 would drop both unless these conditions change too.
    if (version >= 2 && version <= 6) fields("usedOriginValue", mUsedOriginValue);
    if (version == 6) fields("validSection", mValidSection);
}

std::shared_ptr<ParamData> ParamData::DeepCopy() const {
    auto copy = MakeParam(TypeId());
    // Copies by writing the record and reading it back, so a field that Visit() doesn't list is
    // not copied. The result is null if MakeParam() can't make the type.
    if (copy) ReadBlock(WriteBlock(*this), *copy);
    return copy;
}

void EnumParamData::SetData(const ParamData& data) {
    // The cast to a reference throws std::bad_cast before anything has changed.
    auto& other = dynamic_cast<const EnumParamData&>(data);
    mTypeName = other.mTypeName;
    mVal = other.mVal;
}

void EnumParamData::Visit(Fields& fields) {
    ParamData::Visit(fields);
    fields("enum", mTypeName);
    fields("value", mVal);
}

void ObjectParamData::Visit(Fields& fields) {
    ParamData::Visit(fields);
    fields("actor", mActorName);
    fields("path", mGoPath);
}

void AssetParamData::SetData(const ParamData& data) {
    // Textures, audio clips and animation clips derive from this class, so their IDs can be copied
    // to one another.
    mAssetID = dynamic_cast<const AssetParamData&>(data).mAssetID;
}

void AssetParamData::Visit(Fields& fields) {
    ParamData::Visit(fields);
    fields("value", mAssetID);
}

void ComponentParamData::Visit(Fields& fields) {
    ParamData::Visit(fields);
    fields("values", mDataList, [](int32_t type) { return MakeParam(type); });
}

DESCRIBE(CurveType, "Cinema.CurveType") {
    VALUES(LINE, BEZIER);
}

void TransformPositionParamData::Visit(Fields& fields) {
    Vector3ParamData::Visit(fields);
    fields.Later("curveType", mCurveType);
    fields.Later("controlPoints", mCtrlPosList);
}

void TransformRotationParamData::Visit(Fields& fields) {
    QuaternionParamData::Visit(fields);
    fields.Later("circleCount", mCircleCount);
}

void AnimationPlayParamData::Visit(Fields& fields) {
    ParamData::Visit(fields);
    fields("clip", mAnimClipName);
    fields("fadeLength", mFadeLength);
    // A record may end before any of these three. New fields go after them, also with Later(), or
    // older records would be misread.
    fields.Later("startTime", mStartTime);
    fields.Later("speed", mSpeed);
    fields.Later("waitOther", mWaitOther);
}

void ParticlePlayParamData::Visit(Fields& fields) {
    ParamData::Visit(fields);
    fields("play", mPlay);
    fields("pause", mPause);
}

void AudioPlayParamData::Visit(Fields& fields) {
    ParamData::Visit(fields);
    fields("mute", mMute);
    fields("loop", mLoop);
    fields("minDistance", mMinDistance);
    fields("maxDistance", mMaxDistance);
    // A full record with its own interpolation settings, as is the clip.
    fields("target", mTargetData);
    fields("clip", mAudioClipData);
}

}  // namespace Cinema
