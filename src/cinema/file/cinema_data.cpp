/*
 * Describes the records of a cinema file, edits the keys of tracks, and loads assets. Each Visit()
 * lists the fields of its record once, and the same list serves to read, write and compare it; a
 * derived track visits its base first, so the shared fields come first in the file. Keys get their
 * values from BuildParamData(), which goes by the type of their track. Methods that add, delete or
 * move keys mark the track as dirty and keep its keys ordered by frame.
 */
#include "cinema/file/cinema_data.h"

#include "base/format.h"
#include "base/log.h"
#include "cinema/client/proxies.h"
#include "cinema/object_maker.h"

namespace Cinema {

// Assets

void AssetData::Load(base::Callback<void(AssetData&)> callback) {
    // The callback is stored before the request, since an empty `onLoadFinish_` tells OnLoaded()
    // that the asset is no longer wanted. The request holds a shared pointer to this object, which
    // must therefore be owned by one.
    onLoadFinish_ = std::move(callback);
    auto answer = [self = shared_from_this()](const Framework::ResourceRef& resource) { self->OnLoaded(resource); };
    // An empty path gets no answer from the loader, so it is reported here as finished without a
    // resource; otherwise the caller would wait forever.
    if (!IClientProxy::Get().ResLoader().LoadAsync(mPath, answer)) OnLoaded(nullptr);
}

void AssetData::OnLoaded(const Framework::ResourceRef& resource) {
    if (!onLoadFinish_) {
        base::log::Info(base::Format("load asset data {0} after destroy", mPath));
        IClientProxy::Get().ResLoader().Unload(resource);
        return;
    }
    resource_ = resource;
    if (resource) prefab = resource->Asset();
    // Cleared before the call, so that a callback which starts another load doesn't lose the new
    // callback.
    std::exchange(onLoadFinish_, nullptr)(*this);
}

// An answer that is still on its way finds no callback and gives its resource back in OnLoaded().
// A second call does nothing.
void AssetData::UnLoad() {
    onLoadFinish_ = nullptr;
    if (auto resource = std::exchange(resource_, nullptr)) IClientProxy::Get().ResLoader().Unload(resource);
}

// Records

void CinemaCommonData::Visit(Fields& fields) {
    // The block reader goes by order alone, so a new setting belongs after the last one.
    fields.Later("fps", mFPS);
    fields.Later("length", mTimeLen);
    fields.Later("hideClientUI", mHideClientUI);
    fields.Later("preScreenBlack", mPreScreenBlack);
    fields.Later("halfPreScreenBlackTime", mHalfPreScreenBlackTime);
    fields.Later("aftScreenBlack", mAftScreenBlack);
    fields.Later("halfAftScreenBlackTime", mHalfAftScreenBlackTime);
    fields.Later("disableClientCamera", mDisableClientCamera);
    fields.Later("disableClientLight", mDisableClientLight);
    fields.Later("disableClientFog", mDisableClientFog);
    fields.Later("disableClientAmbient", mDisableClientAmbient);
    fields.Later("disableClientShadow", mDisableClientShadow);
    fields.Later("disableClientSoundBg", mDisableClientSoundBg);
    fields.Later("rootPosition", mRootPos);
    fields.Later("pivotRotation", mPivotRot);
    fields.Later("pivotPosition", mPivotPos);
    fields.Later("pivotScale", mPivotScale);
    fields.Later("userData", mUserData);
}

void CinemaCommonData::Check() const {
    constexpr int32_t MAX_FPS = 1000000;  // the cinema's clock counts microseconds
    // At the highest rate a frame lasts one microsecond, the smallest step of that clock.
    if (mFPS < 1 || mFPS > MAX_FPS) throw std::runtime_error(base::Format("It has {0} frames in a second", mFPS));
}

void ActorData::Visit(Fields& fields) {
    fields("name", mName);
    fields("asset", *mResData);
}

void ResData::Visit(Fields& fields) {
    fields("id", mID);
    fields("asset", *mAssetData);
}

void KeyFrameData::Visit(Fields& fields) {
    fields("frame", mFrameIdx);
    // The value is missing if BuildParamData() didn't know the track's type.
    if (!mParamData) throw std::runtime_error("A key of a track without a kind of values");
    fields(Fields::INLINE, *mParamData);
}

void TrackData::SetActorName(const std::string& name) {
    // "Hero/Body" becomes "Enemy/Body". Without a slash, find() returns npos and the whole path is
    // replaced.
    mNamePath.replace(0, mNamePath.find('/'), name);
}

std::string TrackData::ActorPath() const {
    size_t slash = mNamePath.find('/');
    // "Hero/Body/Head" gives "Body/Head", and "Hero" alone gives an empty path.
    return slash == std::string::npos ? "" : mNamePath.substr(slash + 1);
}

const KeyFrameData* TrackData::GetKeyFrameData(int32_t frame) const {
    for (auto& key : mFrameList)
        if (key->mFrameIdx == frame) return key.get();
    return nullptr;
}

void TrackData::AddKeyFrame(int32_t frame) {
    isDirty = true;
    if (GetKeyFrameData(frame)) return;
    mFrameList.push_back(std::make_shared<KeyFrameData>(BuildParamData()));
    mFrameList.back()->mFrameIdx = frame;
    Sort();
}

void TrackData::DelKeyFrame(int32_t frame) {
    isDirty = true;
    std::erase_if(mFrameList, [&](auto& key) { return key->mFrameIdx == frame; });
}

void TrackData::MoveKeyFrame(KeyFrameData& key, int32_t frame) {
    // The target frame may already have a key. With keys at 10 and 20, moving the first to 20
    // keeps both, and GetKeyFrameData(20) then finds the moved one, because the sort is stable.
    if (std::exchange(key.mFrameIdx, frame) != frame) Sort();
}

void TrackData::Sort() {
    isDirty = true;
    std::stable_sort(mFrameList.begin(), mFrameList.end(),
                     [](auto& a, auto& b) { return a->mFrameIdx < b->mFrameIdx; });
}

std::shared_ptr<ParamData> TrackData::BuildParamData() const {
    auto value = MakeParam(ParamTypeId());
    if (!value) base::log::Error(base::Format("BuildParamData error {0}", ParamTypeId()));
    return value;
}

void TrackData::Visit(Fields& fields) {
    fields("object", mNamePath);
    int32_t paramType = ParamTypeId();  // ignored when read: the track's own type decides
    fields("paramType", paramType);
    // The type in a key's block is ignored too: every key gets a value of the track's own kind.
    fields("keys", mFrameList, [&](int32_t) { return std::make_shared<KeyFrameData>(BuildParamData()); });
}

void TrackDataReflect::Visit(Fields& fields) {
    TrackData::Visit(fields);
    fields("component", mClassTypeName);
    fields("member", mTrackName);
}

void TrackDataCustom::Visit(Fields& fields) {
    TrackData::Visit(fields);
    fields("component", mComponent);
    fields("member", mMethod);
}

void TrackDataComponent::Visit(Fields& fields) {
    TrackDataReflect::Visit(fields);
    // Sub-tracks of a type other than TrackDataReflect become null in the cast, just like unknown
    // types.
    fields("componentName", mComponentName);
    fields("tracks", mSubTrackList,
           [](int32_t type) { return std::dynamic_pointer_cast<TrackDataReflect>(MakeTrackData(type)); });
}

// Version 1 had no settings but these two. Versions 1 and 2 had no resources.
void CinemaData::Visit(Fields& fields) {
    fields("animationClip", mAnimClipData);
    // This is the version of the cinema's own block. In version 1 the two values stand directly in
    // that block, and later versions nest a settings record there.
    if (fields.Version() == 1) {
        fields("fps", mCommonData.mFPS);
        fields("length", mCommonData.mTimeLen);
    } else {
        fields("settings", mCommonData);
    }
    fields("actors", mActorList, [](int32_t) { return std::make_shared<ActorData>(); });
    fields("tracks", mTrackList, MakeTrackData);
    if (fields.Version() == 1 || fields.Version() == 2) return;
    fields("resources", mResList,
           [](int32_t type) { return type == DataType::RES ? std::make_shared<ResData>() : nullptr; });
}

}  // namespace Cinema
