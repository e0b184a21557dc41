// Plays a cinema: fades to black, loads, takes over parts of the game (such as its camera and light), plays frame by
// frame, gives the parts back, and fades back from black.
#pragma once

#include "cinema/cinema_resource.h"
#include "cinema/registries.h"
#include "cinema/user_data.h"

namespace Cinema {

// Fading to black, waiting until all is loaded, playing, fading back, and none of these.
enum class PlayStatus { BLACKSTEP, BLACK, PLAY, LIGHTSTEP, IDLE };

class CinemaUnit : public std::enable_shared_from_this<CinemaUnit> {
public:
    // Tracks attach objects to an actor, or to a node in it, through a child of this name.
    static constexpr const char* MOUNT_NODE = "CinemaMountNode";

    CinemaUnit() : mCinemaResource(std::make_shared<CinemaResource>(*this, "")) {}
    CinemaUnit(const CinemaUnit&) = delete;
    virtual ~CinemaUnit() = default;

    // Paths are those of assets: "Resources/Cinema/battle/cut_01".
    void Load(const std::string& path, CinemaLoadCallback callback = nullptr);  // loads all, but doesn't play
    void LoadAndPlay(const std::string& path);
    void Play(const std::string& path);  // loads the file, fades to black if that asks for it, then loads the rest
    void Play();                         // plays what is loaded

    void Stop() { SetStatus(PlayStatus::LIGHTSTEP); }
    // If the cinema takes the game's camera, stops it, or doesn't play it when it is loaded.
    void LeaveCamera();
    void Finish();  // if the cinema plays, stops it and then destroys it
    void AutoDestroy() { mAutoDestroy = true; }
    void Destroy();
    void SetStatus(PlayStatus status);  // ignored if it can't follow the current one
    void Update();                      // to be called every frame

    // Pauses only sounds: each one pauses when its track reaches the next key. The cinema plays on.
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
    IUserData* GetUserData();  // nullptr unless GlobalObject::UserDataCreator is set

    // Events: "OnLoadFinish", "PrePlayFinish", "AftPlay", "PreDestroy", "AftDestroy", and those of tracks and actors.
    EventNotify evtNotify;
    CmdParse cmdParse;

    virtual void OnStartLoad() {}  // called before each load
    virtual void OnDestroy();      // called when the unit has no cinema any more

    // The content of the loaded cinema; null or empty while no cinema is loaded.
    engine::Transform* GetTransform() const { return mCinemaResource->GetTransform(); }
    engine::Transform* Root() const { return mCinemaResource->Root(); }  // parent of the actors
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

    // Replaces the actor's own object.
    void AttachActor(std::string_view actorName, engine::Transform* actor);
    // Makes the tracks of the object at `path` ("Hero/Body") animate `object` instead.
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
    bool Fade(float seconds, bool toBlack);  // advances the fade by a frame; true when it is done
    void LoadWhileBlack();
    void WaitForLoad();
    void TakeOver();
    void GiveBack();
    void GiveBackParts();
    void RunClock();
    void FrameStep();
    void TrackUpdate(float modTime);  // in seconds since the frame began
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
    bool mLeavesCamera = false;
    int mJumps = 0;         // depth of nested GotoFrame() calls
    int64_t mLifeTime = 0;  // in microseconds, since the fade or the playback began
    int32_t mFrameIdx = 0;
    float mHalfAftScreenBlackTime = 0;
    bool mHasMask = false;
    std::optional<CinemaCommonData> mTakenOver;  // the settings that TakeOver() followed, until GiveBackParts()
};

}  // namespace Cinema
