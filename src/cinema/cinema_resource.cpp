/*
 * Brings a cinema from a path to objects and tracks in the scene, and takes it down again. Control
 * passes through callbacks: LoadData() parses the file into `data_`, LoadAssets() counts its
 * assets down to zero, and LoadActors() builds the scene and counts the actors down with the same
 * `toCome_`. InitTracks() isn't part of that chain. CinemaUnit calls it after a successful load,
 * when the objects that tracks animate exist. Destroy() may come at any stage, so the two stored
 * callbacks also serve as flags for a stage that is still wanted.
 */
#include "cinema/cinema_resource.h"

#include "base/format.h"
#include "cinema/cinema_unit.h"
#include "cinema/client/proxies.h"
#include "cinema/file/block_file.h"
#include "cinema/object_maker.h"
#include "cinema/type_mngr.h"
#include "engine/assets/text_asset.h"

namespace Cinema {

using namespace base;
using engine::SceneObject, engine::Transform, engine::Camera;

namespace {

// Empties `pending` before the call, because the callback may destroy this cinema or start the
// next stage, which stores a new callback. A second call for the same stage then does nothing.
void Tell(CinemaLoadCallback& pending, const std::shared_ptr<CinemaLoadRes>& result) {
    if (auto callback = std::exchange(pending, nullptr)) callback(result);
}

std::shared_ptr<CinemaData> Parse(std::string_view bytes) {
    auto data = std::make_shared<CinemaData>();
    ReadBlock(bytes, *data);
    data->mCommonData.Check();
    return data;
}

}  // namespace

// The cinema's file

void CinemaResource::Load(CinemaLoadCallback callback) {
    // Assets are loaded only if the file has no error. Otherwise the caller gets the failed result
    // at once, and no scene is built.
    LoadData([this, callback](const std::shared_ptr<CinemaLoadRes>& result) {
        if (result->error.empty())
            LoadResource(callback);
        else if (callback)
            callback(result);
    });
}

void CinemaResource::LoadData(CinemaLoadCallback callback) {
    onDataLoaded_ = std::move(callback);
    IClientProxy* client = IClientProxy::Find();
    if (!client) {
        loadRes_->error = "请先为 CinemaUnit.resLoader 指定相应的资源加载器";
        log::Error("<color=red>" + loadRes_->error + ".</color>");
        return Tell(onDataLoaded_, loadRes_);
    }
    // The answer holds a strong reference, so this object outlives a Destroy() that comes before
    // the file does.
    auto answer = [self = shared_from_this()](const Framework::ResourceRef& file) { self->OnDataLoaded(file); };
    if (client->ResLoader().LoadAsync(path_, answer)) return;
    loadRes_->error = Format(" CinemaUnit.resLoaderRT.LoadAsync({0}) return null", path_);
    Tell(onDataLoaded_, loadRes_);
}

void CinemaResource::OnDataLoaded(const Framework::ResourceRef& file) {
    // Destroy() has cleared the callback while the file was on its way. `file_` isn't set yet at
    // that point, so Destroy() couldn't unload the file, and it has to happen here.
    if (!onDataLoaded_) {
        IClientProxy::Get().ResLoader().Unload(file);
        return log::Info("load cinema success after destroy");
    }
    file_ = file;
    if (!file) {
        loadRes_->error = "load cinema failed res is null:" + path_;
    } else if (!file->Asset()) {
        loadRes_->error = "load cinema failed asset invalid:" + file->Path();
    } else {
        // An exception from Parse() leaves `data_` empty and becomes the error text, so the
        // callback is told of a broken file just as of a missing one.
        try {
            auto* bytes = dynamic_cast<engine::TextAsset*>(file->Asset());
            if (!bytes) throw std::runtime_error("It is no file of bytes");
            data_ = Parse(bytes->Bytes());
            if (IUserData* userData = unit_->GetUserData()) userData->Deserilize(data_->mCommonData.mUserData);
        } catch (const std::exception& error) {
            loadRes_->error = Format("parse cinema data failed:{0} {1}", file->Path(), error);
        }
    }
    Tell(onDataLoaded_, loadRes_);
}

// Assets

void CinemaResource::LoadResource(CinemaLoadCallback callback) {
    onResourceLoaded_ = std::move(callback);
    LoadAssets();
}

// All assets are counted before the first one is loaded, since a load may end at once.
void CinemaResource::LoadAssets() {
    // Entries without a path would never be loaded. They are removed from the data itself, because
    // IsDone() compares the number of actor nodes with this list.
    std::erase_if(data_->mActorList, [](auto& actor) { return actor->mResData->mPath.empty(); });
    std::erase_if(data_->mResList, [](auto& resource) { return resource->mAssetData->mPath.empty(); });
    std::vector<std::shared_ptr<AssetData>> assets;
    for (auto& actor : data_->mActorList) assets.push_back(actor->mResData);
    for (auto& resource : data_->mResList) assets.push_back(resource->mAssetData);
    // With 3 actors and 2 resources this is 5, and the fifth answer starts LoadActors(). Without
    // assets no answer would come, so the next line goes on directly.
    toCome_ = assets.size();
    if (assets.empty()) return LoadActors();
    for (auto& asset : assets)
        asset->Load([self = shared_from_this()](const AssetData& loaded) { self->OnAssetLoaded(loaded); });
}

void CinemaResource::OnAssetLoaded(const AssetData& asset) {
    // A failed asset is counted like a loaded one, otherwise the cinema would wait for it forever.
    if (!asset.prefab) log::Error(Format("cinema load asset {0} {1} failed", path_, asset.mPath));
    if (--toCome_ == 0) LoadActors();
}

// Objects

void CinemaResource::LoadActors() {
    BuildScene();
    toCome_ = data_->mActorList.size();
    if (toCome_ == 0) return Tell(onResourceLoaded_, loadRes_);
    // Loops over a copy, since a callback may call Destroy(), which drops `data_` and its list.
    for (auto& actor : std::vector(data_->mActorList)) {
        if (!root_) return;  // a callback of the previous actor has destroyed the cinema
        auto node = actors_.emplace_back(std::make_shared<ActorNode>(actor, root_.Get()));
        // An actor's CinemaAssetLoader may say more than once that it is done.
        node->Load([resource = weak_from_this(), node = std::weak_ptr(node), isThere = false]() mutable {
            // The node is held weakly, so that a callback stored in the node doesn't keep the node
            // itself alive.
            auto self = resource.lock();
            auto loaded = node.lock();
            if (self && loaded && !std::exchange(isThere, true)) self->OnActorLoaded(*loaded);
        });
    }
}

void CinemaResource::OnActorLoaded(const ActorNode& actor) {
    // An actor that has no object adds no cameras but still counts as loaded.
    if (actor.GetTransform())
        for (Camera* camera : actor.GetTransform()->GetObject().GetAllBelow<Camera>(false)) cameras_.push_back(camera);
    if (--toCome_ == 0) Tell(onResourceLoaded_, loadRes_);
}

// Until the cinema plays, the root is inactive, which hides the actors.
void CinemaResource::BuildScene() {
    auto make = [](const std::string& name, Transform* parent, bool isActive = true) {
        return &SceneObject::Create(name, parent, isActive).GetTransform();
    };
    // "battle/cut_01.bytes" gives "cut_01.bytes" here and the object name "Cinema_cut_01" below.
    // Without a slash, npos + 1 wraps to 0 and the whole path is kept.
    std::string name = path_.substr(path_.find_last_of("/\\") + 1);
    cinema_ = make("Cinema_" + name.substr(0, name.rfind('.')), parent_.Get());
    Transform* pivot = make("pivot", cinema_.Get());
    const CinemaCommonData& settings = data_->mCommonData;
    pivot->SetLocalPosition(settings.mPivotPos.mVal);
    pivot->SetLocalEuler(settings.mPivotRot.mVal);
    pivot->SetLocalScale(settings.mPivotScale.mVal);
    root_ = make("root", pivot, false);
    root_->SetLocalPosition(settings.mRootPos.mVal);
}

// Tracks

void CinemaResource::InitTracks() {
    tracks_.clear();
    redirection_ = nullptr;
    std::vector<const TrackData*> lost;
    for (auto& track : data_->mTrackList) {
        auto node = MakeNode(*track);
        if (!node) continue;
        // A track that can't be set up is left out, and the others still play.
        if (!node->Init(*unit_, track)) {
            lost.push_back(track.get());
            continue;
        }
        AddTrackNode(std::move(node));
    }
    for (const TrackData* track : lost)
        log::Error(Format("轨道丢失{0}/{1}/{2}", track->mNamePath, track->ComponentName(), track->MethodName()));
}

void CinemaResource::AddTrackNode(std::shared_ptr<TrackNode> node) {
    const TrackData& track = *node->Data();
    if (track.ComponentName() == "CinemaController" && track.MethodName() == "GotoFrame") redirection_ = node;
    tracks_.push_back(std::move(node));
}

void CinemaResource::RemoveTrackNode(const TrackData& track) {
    auto found =
        std::find_if(tracks_.begin(), tracks_.end(), [&](auto& node) { return AreEqual(*node->Data(), track); });
    if (found == tracks_.end()) return;
    if (*found == redirection_) redirection_ = nullptr;
    // CinemaUnit may be inside a call to this very track, so the node is kept instead of being
    // freed.
    ended_.push_back(std::move(*found));
    tracks_.erase(found);
}

std::shared_ptr<TrackNode> CinemaResource::MakeNode(TrackData& track) const {
    const TypeMngr& types = TypeMngr::Instance();
    const ClassInfo* info = types.FindClassInfo(track.ComponentName());
    // If only the second lookup finds the class, its short name is written into the track's data,
    // so that later comparisons by component name use that one.
    if (!info && (info = types.FindClassInfoByName(track.ComponentName())))
        track.SetComponentName(info->type->ShortName());
    if (!info) {
        log::Error(Format("<color=green>节点中不再存在组件{0}{1}</color>", track.mNamePath, track.ComponentName()));
        return nullptr;
    }
    auto type = info->FindParamType(track.MethodName());
    if (!type) {
        log::Error(Format("<color=green>节点中不再存在组件{0} {1} {2}</color>", track.mNamePath, track.ComponentName(),
                          track.MethodName()));
        return nullptr;
    }
    return MakeTrackNode(*type);
}

// If frame 40 has a key with the value 10, the result is 10. A key that points to its own frame
// gives nullopt, so CinemaUnit goes on to 41 instead of standing still.
std::optional<int32_t> CinemaResource::RedirectionFrameIdx(int32_t frameIdx) const {
    const KeyFrameData* key = redirection_ ? redirection_->Data()->GetKeyFrameData(frameIdx) : nullptr;
    if (!key) return std::nullopt;
    int32_t next = static_cast<const IntParamData&>(*key->mParamData).mVal;
    return next == frameIdx ? std::nullopt : std::optional(next);
}

// The cinema as a whole

bool CinemaResource::IsDone() const {
    // `toCome_` is also 0 before LoadResource() runs. For a file with 3 actors, the comparison of
    // 3 with 0 nodes then shows that they are still missing.
    return data_ && actors_.size() == data_->mActorList.size() && toCome_ == 0;
}

bool CinemaResource::IsLoading() const {
    // The stored callback is the only sign of a running load, so LoadResource() needs one that
    // isn't empty.
    return bool(onResourceLoaded_);
}

void CinemaResource::Visible(bool isShow) {
    if (root_) root_->GetObject().SetActive(isShow);
}

void CinemaResource::SetParent(Transform* parent) {
    // Remembered even without a scene, because BuildScene() creates the cinema's object below it
    // later.
    parent_ = parent;
    if (!cinema_) return;
    cinema_->SetParent(parent);
    cinema_->SetLocalPosition({0, 0, 0});
    cinema_->SetLocalScale({1, 1, 1});
    cinema_->SetLocalEuler({0, 0, 0});
}

Camera* CinemaResource::GetCamera() const {
    for (auto& camera : cameras_)
        if (camera && camera->IsActiveAndEnabled()) return camera.Get();
    return nullptr;
}

// A track may call this while CinemaUnit loops over the tracks. The loop then ends, because `tracks_` is empty, and
// `ended_` keeps the calling track alive.
void CinemaResource::Destroy() {
    for (auto& track : std::exchange(tracks_, {})) {
        ended_.push_back(track);
        track->Fini();
    }
    redirection_ = nullptr;
    cameras_.clear();
    for (auto& actor : std::exchange(actors_, {})) actor->Destroy();
    // Taking `data_` out first makes IsDone() false, and a repeated Destroy() doesn't unload the
    // assets twice.
    if (auto data = std::exchange(data_, nullptr)) {
        for (auto& actor : data->mActorList) actor->mResData->UnLoad();
        for (auto& resource : data->mResList) resource->mAssetData->UnLoad();
    }
    if (cinema_) cinema_->GetObject().Destroy();
    // The empty path marks this cinema as destroyed. CinemaUnit::StartLoad() checks it to decide
    // whether the next cinema takes over the parent.
    path_.clear();
    onDataLoaded_ = nullptr;
    onResourceLoaded_ = nullptr;
    if (auto file = std::exchange(file_, nullptr)) IClientProxy::Get().ResLoader().Unload(file);
}

}  // namespace Cinema
