// What a cinema file holds: settings, actors, the tracks that animate them, and resources.
#pragma once

#include "cinema/file/param_data.h"
#include "resources/resource_manager.h"

namespace Cinema {

// An asset by its path, and the asset itself once it is loaded.
class AssetData : public StreamDataBase, public std::enable_shared_from_this<AssetData> {
public:
    std::string mPath;
    base::Ref<base::Living> prefab;

    // Calls back when the load has ended, even if it failed, but not after UnLoad().
    void Load(base::Callback<void(AssetData&)> callback);
    void UnLoad();

    int32_t TypeId() const override { return DataType::ASSET; }
    void Visit(Fields& fields) override { fields("value", mPath); }

private:
    void OnLoaded(const Framework::ResourceRef& resource);

    Framework::ResourceRef resource_;
    base::Callback<void(AssetData&)> onLoadFinish_;
};

class CinemaCommonData : public StreamDataBase {
public:
    int32_t mFPS = 30;
    float mTimeLen = 1;  // in seconds
    bool mHideClientUI = false;
    bool mPreScreenBlack = false;       // fades to black before the cinema begins
    float mHalfPreScreenBlackTime = 0;  // duration of that fade, in seconds
    bool mAftScreenBlack = false;       // fades back from black when the cinema is over
    float mHalfAftScreenBlackTime = 0;  // duration of that fade, in seconds
    // Parts of the game that the cinema takes over while it plays.
    bool mDisableClientCamera = false;
    bool mDisableClientLight = false;
    bool mDisableClientFog = false;
    bool mDisableClientAmbient = false;
    bool mDisableClientShadow = false;
    bool mDisableClientSoundBg = false;
    // Placement of the cinema: the actors are children of the root, and the root is a child of the pivot.
    Vector3ParamData mRootPos;
    Vector3ParamData mPivotRot;  // in degrees
    Vector3ParamData mPivotPos;
    Vector3ParamData mPivotScale;
    std::string mUserData;

    CinemaCommonData() { mPivotScale.mVal = {1, 1, 1}; }
    int64_t Interval() const { return 1000000 / mFPS; }                      // from frame to frame, in microseconds
    float FrameCount() const { return std::trunc(mTimeLen * float(mFPS)); }  // whole frames only
    void Check() const;                                                      // throws if the frame rate is impossible
    int32_t TypeId() const override { return DataType::CINEMACOMMON; }
    void Visit(Fields& fields) override;
};

class ActorData : public StreamDataBase {
public:
    std::string mName;
    std::shared_ptr<AssetData> mResData = std::make_shared<AssetData>();  // the prefab that is copied for the actor

    int32_t TypeId() const override { return DataType::ACTOR; }
    void Visit(Fields& fields) override;
};

// An asset that keys refer to by its ID.
class ResData : public StreamDataBase {
public:
    int32_t mID = 0;
    std::shared_ptr<AssetData> mAssetData = std::make_shared<AssetData>();

    int32_t TypeId() const override { return DataType::RES; }
    void Visit(Fields& fields) override;
};

class KeyFrameData : public StreamDataBase {
public:
    explicit KeyFrameData(std::shared_ptr<ParamData> value) : mParamData(std::move(value)) {}
    int32_t mFrameIdx = 0;  // change it with TrackData::MoveKeyFrame(), which keeps the keys sorted
    std::shared_ptr<ParamData> mParamData;

    int32_t TypeId() const override { return DataType::KEYFRAME; }
    void Visit(Fields& fields) override;
};

// The keys that animate one member of one object.
class TrackData : public StreamDataBase {
public:
    std::string mNamePath;                                  // path of the object, from its actor on: "Hero/Body/Arm"
    std::vector<std::shared_ptr<KeyFrameData>> mFrameList;  // sorted by frame
    bool isDirty = true;                                    // the keys have changed since the last TrackNode::Update()

    std::string ActorName() const { return mNamePath.substr(0, mNamePath.find('/')); }
    void SetActorName(const std::string& name);
    std::string ActorPath() const;
    // Names of the component's class and of the member that is animated.
    virtual const std::string& ComponentName() const = 0;
    virtual void SetComponentName(const std::string& name) = 0;
    virtual const std::string& MethodName() const = 0;
    virtual int32_t ParamTypeId() const = 0;  // DataType of the keys' values

    const KeyFrameData* GetKeyFrameData(int32_t frame) const;
    void AddKeyFrame(int32_t frame);  // adds a key with a default value, if the frame has none yet
    void DelKeyFrame(int32_t frame);
    void MoveKeyFrame(KeyFrameData& key, int32_t frame);
    void Sort();
    std::shared_ptr<ParamData> BuildParamData() const;  // nullptr, and a line in the log, for an unknown type

    void Visit(Fields& fields) override;
};

// Animates a single value: a member that is described with DESCRIBE, or whether an object is active.
class TrackDataReflect : public TrackData {
public:
    std::string mClassTypeName;
    std::string mTrackName;

    const std::string& ComponentName() const override { return mClassTypeName; }
    void SetComponentName(const std::string& name) override { mClassTypeName = name; }
    const std::string& MethodName() const override { return mTrackName; }
    void Visit(Fields& fields) override;
};

// Animates something that usually takes more than setting a member, such as playing a clip.
class TrackDataCustom : public TrackData {
public:
    std::string mComponent;
    std::string mMethod;

    const std::string& ComponentName() const override { return mComponent; }
    void SetComponentName(const std::string& name) override { mComponent = name; }
    const std::string& MethodName() const override { return mMethod; }
    void Visit(Fields& fields) override;
};

template <int32_t ID, int32_t PARAM_ID, class Base>
class TrackKind : public Base {
public:
    int32_t TypeId() const override { return ID; }
    int32_t ParamTypeId() const override { return PARAM_ID; }
};

// Animates several members of one component together. Files may contain such tracks, but the client doesn't play them.
class TrackDataComponent : public TrackKind<DataType::PROPERTY_COMPONENT, DataType::PARAM_COMPONENT, TrackDataReflect> {
public:
    std::string mComponentName;
    std::vector<std::shared_ptr<TrackDataReflect>> mSubTrackList;
    void Visit(Fields& fields) override;
};

class CinemaData : public StreamDataBase {
public:
    AssetData mAnimClipData;  // only tools use it
    CinemaCommonData mCommonData;
    std::vector<std::shared_ptr<ActorData>> mActorList;
    std::vector<std::shared_ptr<TrackData>> mTrackList;
    std::vector<std::shared_ptr<ResData>> mResList;

    int32_t TypeId() const override { return DataType::CINEMA; }
    void Visit(Fields& fields) override;
};

}  // namespace Cinema
