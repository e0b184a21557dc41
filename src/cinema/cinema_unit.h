// One cinema: it fades to black, loads, plays frame by frame while it has parts of the game for itself, gives them
// back, and fades back.
#pragma once

#include "cinema/cinema_resource.h"
#include "cinema/registries.h"
#include "cinema/user_data.h"

namespace Cinema {

enum class PlayStatus { BLACKSTEP, BLACK, PLAY, LIGHTSTEP, IDLE };

class CinemaUnit : public std::enable_shared_from_this<CinemaUnit> {
public:
    static constexpr const char* MOUNT_NODE = "CinemaMountNode";  // on objects that carry others

    CinemaUnit() : mCinemaResource(std::make_shared<CinemaResource>(*this, "")) {}
    CinemaUnit(const CinemaUnit&) = delete;
    virtual ~CinemaUnit() = default;

    // Paths are those of assets: "Resources/Cinema/battle/cut_01".
    void Load(const std::string& path, CinemaLoadCallback callback = nullptr);  // all of it
    void LoadAndPlay(const std::string& path);
    void Play(const std::string& path);  // only the file; the rest while the screen is black
    void Play();                         // what is loaded

    void Stop() { SetStatus(PlayStatus::LIGHTSTEP); }
    void Finish();  // and destroys it when it is over
    void AutoDestroy() { mAutoDestroy = true; }
    void Destroy();
    void SetStatus(PlayStatus status);  // nothing when it can't come after the one that it has
    void Update();                      // every frame

    // Sounds heed it; the frames go on.
    void Pause() { mIsPause = true; }
    void Continue() { mIsPause = false; }
    void GotoFrame(int32_t frameIdx);
    void Reset() { GotoFrame(0); }

    bool IsPlay() const { return mStatus != PlayStatus::IDLE; }
    bool IsPause() const { return mIsPause; }
    bool IsDone() const { return mCinemaResource->IsDone(); }
    const std::string& Error() const { return mCinemaResource->LoadRes()->error; }
    float Length() const { return Data() ? Settings().mTimeLen : 0; }  // in seconds
    int32_t FPS() const { return Data() ? Settings().mFPS : 0; }
    int32_t Frame() const { return mFrameIdx; }
    const std::string& ResName() const { return mCinemaResource->Path(); }
    IUserData* GetUserData();  // none unless the game has a creator for it

    // "OnLoadFinish", "PrePlayFinish", "AftPlay", "PreDestroy", "AftDestroy", and what its tracks and actors tell.
    EventNotify evtNotify;
    CmdParse cmdParse;

    virtual void OnStartLoad() {}  // of whatever it is to load or play
    virtual void OnDestroy();      // once it has no cinema any more

    // What it consists of; nothing as long as it isn't loaded.
    engine::Transform* GetTransform() const { return mCinemaResource->GetTransform(); }
    engine::Transform* Root() const { return mCinemaResource->Root(); }  // of the actors
    engine::Camera* GetCamera() const { return mCinemaResource->GetCamera(); }
    void SetParent(engine::Transform* parent) { mCinemaResource->SetParent(parent); }
    const std::vector<std::shared_ptr<ActorNode>>& ActorNodes() const { return mCinemaResource->ActorNodes(); }
    const ActorNode* FindActor(std::string_view name) const;
    engine::Transform* GetActor(std::string_view name) const;
    engine::Transform* FindObject(const ObjectParamData& object) const;
    base::Living* GetAsset(int32_t id) const;
    std::string GetAssetName(int32_t id) const;
    const TrackNode* FindTrackNode(const engine::Transform& object, std::string_view component,
                                   std::string_view method) const;

    // Puts an object in the place of an actor's own.
    void AttachActor(std::string_view actorName, engine::Transform* actor);
    // Lets the tracks of "Actor/Child" move another object.
    void Bind(std::string_view path, engine::Transform* object);
    void UnBind(std::string_view path);

private:
    CinemaResource& StartLoad(const std::string& path);
    void OnLoadSuccess();
    void OnLoadFinish(const std::shared_ptr<CinemaLoadRes>& result);
    void PlayOnLoad(const CinemaLoadRes& result);

    void Enter(PlayStatus status);
    void Leave(PlayStatus status);
    void InterDestroyAndNotify();
    void ShowMask(bool show);
    void ShowBlack();
    void Darken(float darkness);
    static bool IsAnyBlack();
    bool Fade(float seconds, bool toBlack);  // one frame further; true when it is done
    void LoadWhileBlack();
    void WaitForLoad();
    void TakeOver();
    void GiveBack();
    void RunClock();
    void FrameStep();
    void TrackUpdate(float modTime);  // the seconds since the frame began
    template <class Call>
    void ForEachTrack(const Call& call) const;
    const AssetData* FindAsset(int32_t id) const;
    const CinemaData* Data() const { return mCinemaResource->Data(); }
    const CinemaCommonData& Settings() const;

    std::shared_ptr<CinemaResource> mCinemaResource;  // an empty one while there is no cinema
    CinemaLoadCallback mLoadCallBack;
    std::shared_ptr<IUserData> mUserData;
    PlayStatus mStatus = PlayStatus::IDLE;
    bool mAutoDestroy = false;
    bool mIsDestroying = false;
    bool mIsPause = false;
    int mJumps = 0;         // one out of the other
    int64_t mLifeTime = 0;  // in microseconds, since the status began
    int32_t mFrameIdx = 0;
    float mHalfAftScreenBlackTime = 0;
    bool mHasMask = false;
    std::optional<CinemaCommonData> mTakenOver;  // the settings by which it took parts of the game
};

}  // namespace Cinema
