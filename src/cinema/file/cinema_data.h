// What a cinema file holds: its settings, the actors, the resources, and the tracks that move them.
#pragma once

#include "cinema/file/param_data.h"
#include "resources/resource_manager.h"

namespace Cinema {

// An asset by its path, and the asset itself once it is loaded.
class AssetData : public StreamDataBase, public std::enable_shared_from_this<AssetData> {
public:
    std::string mPath;
    base::Ref<base::Living> prefab;

    // The callback comes when the load has ended, well or not; not after UnLoad.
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
    bool mPreScreenBlack = false;  // fades to black before it begins
    float mHalfPreScreenBlackTime = 0;
    bool mAftScreenBlack = false;  // fades back from black when it is over
    float mHalfAftScreenBlackTime = 0;
    // What it takes over from the game while it plays.
    bool mDisableClientCamera = false;
    bool mDisableClientLight = false;
    bool mDisableClientFog = false;
    bool mDisableClientAmbient = false;
    bool mDisableClientShadow = false;
    bool mDisableClientSoundBg = false;
    // Where it stands: the actors below the root, the root below the pivot.
    Vector3ParamData mRootPos;
    Vector3ParamData mPivotRot;  // in degrees
    Vector3ParamData mPivotPos;
    Vector3ParamData mPivotScale;
    std::string mUserData;

    CinemaCommonData() { mPivotScale.mVal = {1, 1, 1}; }
    int64_t Interval() const { return 1000000 / mFPS; }                      // of its frames, in microseconds
    float FrameCount() const { return std::trunc(mTimeLen * float(mFPS)); }  // whole ones
    void Check() const;                                                      // fails when no clock can run like that
    int32_t TypeId() const override { return DataType::CINEMACOMMON; }
    void Visit(Fields& fields) override;
};

class ActorData : public StreamDataBase {
public:
    std::string mName;
    std::shared_ptr<AssetData> mResData = std::make_shared<AssetData>();  // its scene template

    int32_t TypeId() const override { return DataType::ACTOR; }
    void Visit(Fields& fields) override;
};

// An asset that keys refer to by its number.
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
    int32_t mFrameIdx = 0;  // a track's keys are moved by it
    std::shared_ptr<ParamData> mParamData;

    int32_t TypeId() const override { return DataType::KEYFRAME; }
    void Visit(Fields& fields) override;
};

// The keys of one member of one object.
class TrackData : public StreamDataBase {
public:
    std::string mNamePath;                                  // the actor, and what stands below it: "Hero/Body/Arm"
    std::vector<std::shared_ptr<KeyFrameData>> mFrameList;  // by their frames
    bool isDirty = true;                                    // the keys have changed since they were last played

    std::string ActorName() const { return mNamePath.substr(0, mNamePath.find('/')); }
    void SetActorName(const std::string& name);
    std::string ActorPath() const;
    // Of the component's class, and of what it has.
    virtual const std::string& ComponentName() const = 0;
    virtual void SetComponentName(const std::string& name) = 0;
    virtual const std::string& MethodName() const = 0;
    virtual int32_t ParamTypeId() const = 0;  // of the keys' values

    const KeyFrameData* GetKeyFrameData(int32_t frame) const;
    void AddKeyFrame(int32_t frame);  // with a new value, unless there is one
    void DelKeyFrame(int32_t frame);
    void MoveKeyFrame(KeyFrameData& key, int32_t frame);
    void Sort();
    std::shared_ptr<ParamData> BuildParamData() const;  // none, and a line in the log, for a kind that nobody knows

    void Visit(Fields& fields) override;
};

// Of a described member.
class TrackDataReflect : public TrackData {
public:
    std::string mClassTypeName;
    std::string mTrackName;

    const std::string& ComponentName() const override { return mClassTypeName; }
    void SetComponentName(const std::string& name) override { mClassTypeName = name; }
    const std::string& MethodName() const override { return mTrackName; }
    void Visit(Fields& fields) override;
};

// Of something that the cinema does in its own way.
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

// Several members of one component together. The player passes over them.
class TrackDataComponent : public TrackKind<DataType::PROPERTY_COMPONENT, DataType::PARAM_COMPONENT, TrackDataReflect> {
public:
    std::string mComponentName;
    std::vector<std::shared_ptr<TrackDataReflect>> mSubTrackList;
    void Visit(Fields& fields) override;
};

class CinemaData : public StreamDataBase {
public:
    AssetData mAnimClipData;  // kept for tools
    CinemaCommonData mCommonData;
    std::vector<std::shared_ptr<ActorData>> mActorList;
    std::vector<std::shared_ptr<TrackData>> mTrackList;
    std::vector<std::shared_ptr<ResData>> mResList;

    int32_t TypeId() const override { return DataType::CINEMA; }
    void Visit(Fields& fields) override;
};

}  // namespace Cinema
