#include "cinema/cinema_unit.h"

#include "base/format.h"
#include "cinema/behaviours/cinema_behaviour.h"
#include "cinema/client/proxies.h"
#include "cinema/type_mngr.h"
#include "engine/time.h"

namespace Cinema {

using namespace base;
using engine::Transform;

namespace {

constexpr int64_t SECOND = 1000000;  // microseconds

constexpr bool CAN_FOLLOW[5][5] = {
    // to BLACKSTEP, BLACK, PLAY, LIGHTSTEP, IDLE
    {false, true, false, true, true},    // from BLACKSTEP
    {false, false, true, true, true},    // from BLACK
    {false, false, false, true, true},   // from PLAY
    {false, false, false, false, true},  // from LIGHTSTEP
    {true, false, true, false, false},   // from IDLE
};

constexpr std::pair<bool CinemaCommonData::*, ClientPart> PARTS[] = {
    {&CinemaCommonData::mHideClientUI, ClientPart::Interface},
    {&CinemaCommonData::mDisableClientCamera, ClientPart::Camera},
    {&CinemaCommonData::mDisableClientLight, ClientPart::Light},
    {&CinemaCommonData::mDisableClientFog, ClientPart::Fog},
    {&CinemaCommonData::mDisableClientAmbient, ClientPart::Ambient},
    {&CinemaCommonData::mDisableClientShadow, ClientPart::Shadow},
    {&CinemaCommonData::mDisableClientSoundBg, ClientPart::Sound},
};

// All cinemas share one mask in front of the screen.
struct BlackScreen {
    std::weak_ptr<CinemaUnit> owner;  // the last cinema that began to fade to black, or to load behind the mask
    float darkness = 0;               // opacity of the mask during fades; the next fade to black continues from it

    static BlackScreen& Get() { return engine::Current().Service<BlackScreen>(); }
};

}  // namespace

// Loading

// Ends the unit's previous cinema first. Even if that is already destroyed, its fade from black may still be running.
CinemaResource& CinemaUnit::StartLoad(const std::string& path) {
    Leave(std::exchange(mStatus, PlayStatus::IDLE));
    const auto previous = std::exchange(mCinemaResource, std::make_shared<CinemaResource>(*this, path));
    if (previous->Path().empty()) mCinemaResource->SetParent(previous->Parent());  // set before the load
    previous->Destroy();
    mLoadCallBack = nullptr;
    mAutoDestroy = false;
    mLeavesCamera = false;
    mLifeTime = 0;
    mFrameIdx = 0;
    OnStartLoad();
    return *mCinemaResource;
}

void CinemaUnit::Load(const std::string& path, CinemaLoadCallback callback) {
    CinemaResource& resource = StartLoad(path);
    mLoadCallBack = std::move(callback);
    resource.Load([unit = weak_from_this()](const std::shared_ptr<CinemaLoadRes>& result) {
        if (auto self = unit.lock()) self->OnLoadFinish(result);
    });
}

void CinemaUnit::Play(const std::string& path) {
    StartLoad(path).LoadData([unit = weak_from_this()](const std::shared_ptr<CinemaLoadRes>& result) {
        if (auto self = unit.lock()) self->PlayOnLoad(*result);
    });
}

void CinemaUnit::LoadAndPlay(const std::string& path) {
    StartLoad(path).Load([unit = weak_from_this()](const std::shared_ptr<CinemaLoadRes>& result) {
        auto self = unit.lock();
        if (!self) return;
        if (result->error.empty()) self->OnLoadSuccess();
        self->PlayOnLoad(*result);
    });
}

void CinemaUnit::OnLoadFinish(const std::shared_ptr<CinemaLoadRes>& result) {
    auto callback = std::exchange(mLoadCallBack, nullptr);  // a listener may begin the next load
    if (result->error.empty())
        OnLoadSuccess();
    else
        log::Info(result->error);
    if (callback) callback(result);
}

// Registers the classes of all components, so that tracks can animate them, and hands this unit to the behaviours.
void CinemaUnit::OnLoadSuccess() {
    if (Transform* root = Root())
        for (auto* component : root->GetObject().GetAllBelow<engine::Component>(true)) {
            if (!component->IsAlive()) continue;
            TypeMngr::Instance().Register(component->GetType());
            if (auto* behaviour = dynamic_cast<CinemaBehaviour*>(component)) behaviour->Init(shared_from_this());
        }
    mCinemaResource->InitTracks();
    evtNotify.Notify("OnLoadFinish");
}

void CinemaUnit::PlayOnLoad(const CinemaLoadRes& result) {
    if (!result.error.empty())
        log::Info(result.error);
    else if (!mLeavesCamera || !Settings().mDisableClientCamera)
        return Play();
    if (mAutoDestroy) Destroy();
}

void CinemaUnit::Play() {
    if (!Data()) return log::Error("please call this func after cinema load done");
    const bool isEnding = mTakenOver || mIsDestroying;
    if (!isEnding) SetStatus(PlayStatus::BLACKSTEP);
}

void CinemaUnit::LeaveCamera() {
    mLeavesCamera = true;
    if (IsPlay() && Settings().mDisableClientCamera) Stop();
}

void CinemaUnit::Finish() {
    mAutoDestroy = true;
    SetStatus(PlayStatus::LIGHTSTEP);
}

// Event handlers may begin another cinema while this one ends. The new one isn't destroyed.
void CinemaUnit::Destroy() {
    mAutoDestroy = true;
    if (IsPlay()) return SetStatus(PlayStatus::IDLE);
    InterDestroyAndNotify();
}

void CinemaUnit::InterDestroyAndNotify() {
    if (std::exchange(mIsDestroying, true)) return;
    if (const auto cinema = mCinemaResource; !ResName().empty()) {
        evtNotify.Notify("PreDestroy");
        if (mCinemaResource == cinema) mCinemaResource = std::make_shared<CinemaResource>(*this, "");
        cinema->Destroy();
        evtNotify.Notify("AftDestroy");
    }
    mIsDestroying = false;
    if (!IsPlay() && ResName().empty()) OnDestroy();
}

void CinemaUnit::OnDestroy() {
    cmdParse.Clear();
    evtNotify.Clear();
}

// Status

// The new status is set before Leave(), since event handlers that are called there may destroy the cinema or begin
// another one.
void CinemaUnit::SetStatus(PlayStatus status) {
    if (!CAN_FOLLOW[int(mStatus)][int(status)]) return;
    const auto cinema = mCinemaResource;
    Leave(std::exchange(mStatus, status));
    if (mStatus == status && mCinemaResource == cinema) Enter(status);
}

void CinemaUnit::Enter(PlayStatus status) {
    switch (status) {
        case PlayStatus::BLACKSTEP:
            mLifeTime = 0;
            if (!Settings().mPreScreenBlack) break;
            ShowMask(true);
            Darken(Settings().mHalfPreScreenBlackTime > 0 ? BlackScreen::Get().darkness : 1);
            BlackScreen::Get().owner = weak_from_this();
            break;
        case PlayStatus::BLACK:
            if (Settings().mPreScreenBlack) {
                ShowBlack();
                BlackScreen::Get().owner = weak_from_this();
            }
            LoadWhileBlack();
            break;
        case PlayStatus::PLAY:
            TakeOver();
            break;
        case PlayStatus::LIGHTSTEP:
            mLifeTime = 0;
            mCinemaResource->Visible(false);
            mHalfAftScreenBlackTime = Settings().mAftScreenBlack ? Settings().mHalfAftScreenBlackTime : 0;
            if (mHalfAftScreenBlackTime <= 0) break;
            ShowBlack();
            if (!mAutoDestroy) break;
            InterDestroyAndNotify();
            IClientProxy::Get().MemoryClear();
            break;
        case PlayStatus::IDLE:
            if (mAutoDestroy) Destroy();
            break;
    }
}

void CinemaUnit::Leave(PlayStatus status) {
    if (status == PlayStatus::PLAY) GiveBack();
    if (status == PlayStatus::LIGHTSTEP && IsAnyBlack()) mHasMask = false;  // another cinema still needs the mask
    ShowMask(false);
    if (status == PlayStatus::BLACKSTEP) mLifeTime = 0;
}

void CinemaUnit::Update() {
    switch (mStatus) {
        case PlayStatus::BLACKSTEP:
            if (!Settings().mPreScreenBlack || Fade(Settings().mHalfPreScreenBlackTime, true))
                SetStatus(PlayStatus::BLACK);
            break;
        case PlayStatus::BLACK:
            WaitForLoad();
            break;
        case PlayStatus::PLAY:
            RunClock();
            break;
        case PlayStatus::LIGHTSTEP:
            if (IsAnyBlack() || Fade(mHalfAftScreenBlackTime, false)) SetStatus(PlayStatus::IDLE);
            break;
        case PlayStatus::IDLE:
            break;
    }
}

// The black screen

void CinemaUnit::ShowMask(bool show) {
    if (!show && !mHasMask) return;
    mHasMask = show;
    IClientProxy::Get().UI().TopMaskShow(show);
    if (!show) BlackScreen::Get().darkness = 0;
}

void CinemaUnit::ShowBlack() {
    ShowMask(true);
    Darken(1);
}

void CinemaUnit::Darken(float darkness) {
    BlackScreen::Get().darkness = darkness;
    IClientProxy::Get().UI().TopMaskColor({0, 0, 0, darkness});
}

bool CinemaUnit::IsAnyBlack() {
    const auto owner = BlackScreen::Get().owner.lock();
    return owner && owner->mHasMask && owner->mStatus <= PlayStatus::BLACK;
}

bool CinemaUnit::Fade(float seconds, bool toBlack) {
    if (!(seconds > 0)) return true;
    mLifeTime += int64_t(engine::Time::Delta() * SECOND);
    float done = Clamp01(float(mLifeTime) / SECOND / seconds);
    if (toBlack) done = std::max(done, BlackScreen::Get().darkness);
    Darken(toBlack ? done : 1 - done);
    return done >= 1;
}

void CinemaUnit::LoadWhileBlack() {
    if (!Data() || mCinemaResource->IsLoading() || mCinemaResource->IsDone()) return;
    mCinemaResource->LoadResource([unit = weak_from_this()](const std::shared_ptr<CinemaLoadRes>& result) {
        if (auto self = unit.lock()) self->OnLoadFinish(result);
    });
}

// A failed load ends the cinema, so that the screen doesn't stay black.
void CinemaUnit::WaitForLoad() {
    if (!ResName().empty() && Error().empty()) {
        if (IsDone()) SetStatus(PlayStatus::PLAY);
        return;
    }
    log::Error("Load actors failed cinemaDestroy");
    Destroy();
}

// Playing

void CinemaUnit::TakeOver() {
    const CinemaCommonData taken = Settings();
    for (auto [isWanted, part] : PARTS)
        if (taken.*isWanted) IClientProxy::Get().TakeOver(part);
    mTakenOver = taken;
    if (mStatus != PlayStatus::PLAY) return GiveBackParts();  // a page that closed for the cinema has ended it
    mCinemaResource->Visible(true);
    ForEachTrack([](TrackNode& track) { track.StartPlay(); });
    mFrameIdx = 0;
    mLifeTime = 0;
    evtNotify.Notify("PrePlayFinish");
    if (mStatus == PlayStatus::PLAY) TrackUpdate(0);
}

void CinemaUnit::GiveBack() {
    mFrameIdx = 0;
    mLifeTime = 0;
    ForEachTrack([](TrackNode& track) { track.EndPlay(); });
    evtNotify.Notify("AftPlay");
    GiveBackParts();
}

void CinemaUnit::GiveBackParts() {
    const auto taken = std::exchange(mTakenOver, std::nullopt);
    for (auto [isWanted, part] : PARTS)
        if (taken && (*taken).*isWanted) IClientProxy::Get().GiveBack(part);
}

// Advances in steps of at most one frame of the cinema, and updates the tracks after each. From frame 0 it takes only
// one step, however much time has passed, so that a slow start doesn't skip the beginning.
void CinemaUnit::RunClock() {
    auto isRunning = [this] { return mStatus == PlayStatus::PLAY && IsDone(); };  // a track may end the cinema
    if (!isRunning()) return;
    const int64_t interval = Settings().Interval();
    auto time = int64_t(engine::Time::Delta() * SECOND);
    if (mFrameIdx == 0) time = std::min(time, interval);
    while (time > 0 && isRunning()) {
        const int64_t step = std::min(time, interval);
        if (mLifeTime % interval + step >= interval) FrameStep();
        mLifeTime += step;
        time -= step;
        TrackUpdate(float(mLifeTime % interval) / SECOND);
    }
    if (isRunning() && !(float(mFrameIdx) <= Settings().FrameCount())) Stop();
}

void CinemaUnit::FrameStep() {
    mFrameIdx = mCinemaResource->RedirectionFrameIdx(mFrameIdx).value_or(int32_t(int64_t(mFrameIdx) + 1));
}

// The frame's events may cause further jumps. The limit stops those that go round in a circle.
void CinemaUnit::GotoFrame(int32_t frameIdx) {
    constexpr int MOST_JUMPS = 16;
    mFrameIdx = frameIdx;
    if (!Data()) return;
    if (mJumps == MOST_JUMPS) return log::Error(ResName() + " jumps from frame to frame without an end");
    ++mJumps;
    TrackUpdate(0);
    --mJumps;
}

// A track's event may end the cinema or make it jump. The remaining tracks are then skipped, because they have been
// reset, or updated for the new frame.
void CinemaUnit::TrackUpdate(float modTime) {
    const float lifeTime = float(mLifeTime) / SECOND;
    ForEachTrack([=, this, frame = mFrameIdx, status = mStatus](TrackNode& track) {
        if (mStatus == status && mFrameIdx == frame) track.Update(frame, modTime, lifeTime);
    });
}

// A track may destroy the cinema, which empties the list of tracks. An error in one is logged, and the others go on.
template <class Call>
void CinemaUnit::ForEachTrack(const Call& call) const {
    const auto resource = mCinemaResource;
    for (size_t i = 0; i < resource->TrackNodes().size(); ++i) {
        TrackNode& track = *resource->TrackNodes()[i];
        try {
            call(track);
        } catch (const std::exception& error) {
            log::Error(Format("{0}, {1}/{2}/{3}: {4}", resource->Path(), track.Data()->mNamePath,
                              track.Data()->ComponentName(), track.Data()->MethodName(), error));
        }
    }
}

// Settings and user data

const CinemaCommonData& CinemaUnit::Settings() const {
    static const CinemaCommonData NONE;
    return Data() ? Data()->mCommonData : NONE;
}

IUserData* CinemaUnit::GetUserData() {
    auto& create = GlobalObject::Instance().UserDataCreator;
    if (!mUserData && create) mUserData = create();
    return mUserData.get();
}

// Actors, assets and tracks

const ActorNode* CinemaUnit::FindActor(std::string_view name) const {
    for (auto& actor : ActorNodes())
        if (actor->Name() == name) return actor.get();
    return nullptr;
}

Transform* CinemaUnit::GetActor(std::string_view name) const {
    const ActorNode* actor = FindActor(name);
    return actor ? actor->GetTransform() : nullptr;
}

Transform* CinemaUnit::FindObject(const ObjectParamData& object) const {
    Transform* actor = GetActor(object.mActorName);
    return actor && !object.mGoPath.empty() ? actor->Find(object.mGoPath) : actor;
}

const AssetData* CinemaUnit::FindAsset(int32_t id) const {
    if (Data())
        for (auto& resource : Data()->mResList)
            if (resource->mID == id) return resource->mAssetData.get();
    return nullptr;
}

Living* CinemaUnit::GetAsset(int32_t id) const {
    const AssetData* asset = FindAsset(id);
    return asset ? asset->prefab.Get() : nullptr;
}

std::string CinemaUnit::GetAssetName(int32_t id) const {
    const AssetData* asset = FindAsset(id);
    return asset ? asset->mPath : "";
}

const TrackNode* CinemaUnit::FindTrackNode(const Transform& object, std::string_view component,
                                           std::string_view method) const {
    for (auto& track : mCinemaResource->TrackNodes())
        if (track->GetTransform() == &object && track->Data()->ComponentName() == component &&
            track->Data()->MethodName() == method)
            return track.get();
    return nullptr;
}

// Tracks that animate the actor look up their objects by path again, because the actor's old object is destroyed.
void CinemaUnit::AttachActor(std::string_view actorName, Transform* actor) {
    auto node =
        std::find_if(ActorNodes().begin(), ActorNodes().end(), [&](auto& each) { return each->Name() == actorName; });
    if (!actor || node == ActorNodes().end() || !(*node)->GetTransform()) return;
    std::vector<std::shared_ptr<TrackNode>> inside;
    for (auto& track : mCinemaResource->TrackNodes())
        if (track->InActor(*(*node)->GetTransform())) inside.push_back(track);
    (*node)->AttachActor(actor);
    for (auto& track : inside) track->Init(*this, track->Data());
}

void CinemaUnit::Bind(std::string_view path, Transform* object) {
    ForEachTrack([&](TrackNode& track) {
        if (track.Data()->mNamePath == path) track.Bind(object);
    });
}

void CinemaUnit::UnBind(std::string_view path) {
    ForEachTrack([&](TrackNode& track) {
        if (track.Data()->mNamePath == path) track.UnBind();
    });
}

}  // namespace Cinema
