// What is loaded of a cinema: its file, its assets, the objects in the scene and the tracks that animate them.
#pragma once

#include "cinema/actor_node.h"
#include "cinema/tracks/track_node.h"
#include "engine/graphics/camera.h"

namespace Cinema {

// The result of a load.
struct CinemaLoadRes {
    std::string error;  // empty if the load succeeded
    using IsObject = void;
};
using CinemaLoadCallback = base::Callback<void(std::shared_ptr<CinemaLoadRes>)>;

class CinemaResource : public std::enable_shared_from_this<CinemaResource> {
public:
    CinemaResource(CinemaUnit& unit, std::string path) : unit_(&unit), path_(std::move(path)) {}

    // Loads everything, in this order: the file, the assets that it names, the actors. Missing assets are only logged.
    void Load(CinemaLoadCallback callback);
    void LoadData(CinemaLoadCallback callback);      // only the file
    void LoadResource(CinemaLoadCallback callback);  // only assets and actors
    void InitTracks();
    void Destroy();

    const std::string& Path() const { return path_; }  // empty before CinemaUnit loads a cinema, and after Destroy()
    const CinemaData* Data() const { return data_.get(); }
    const std::shared_ptr<CinemaLoadRes>& LoadRes() const { return loadRes_; }
    bool IsDone() const;     // the file and all actors are loaded
    bool IsLoading() const;  // assets or actors are being loaded

    void Visible(bool isShow);
    void SetParent(engine::Transform* parent);
    engine::Transform* Parent() const { return parent_.Get(); }
    engine::Transform* GetTransform() const { return cinema_.Get(); }
    engine::Transform* Root() const { return root_.Get(); }  // parent of the actors
    engine::Camera* GetCamera() const;                       // the first active one

    const std::vector<std::shared_ptr<ActorNode>>& ActorNodes() const { return actors_; }
    const std::vector<std::shared_ptr<TrackNode>>& TrackNodes() const { return tracks_; }
    void AddTrackNode(std::shared_ptr<TrackNode> node);
    void RemoveTrackNode(const TrackData& track);  // the first node whose data equals `track`
    // The frame to which the GotoFrame track jumps after `frameIdx`. nullopt if the cinema goes on to the next frame.
    std::optional<int32_t> RedirectionFrameIdx(int32_t frameIdx) const;

private:
    void OnDataLoaded(const Framework::ResourceRef& file);
    void LoadAssets();
    void OnAssetLoaded(const AssetData& asset);
    void LoadActors();
    void OnActorLoaded(const ActorNode& actor);
    void BuildScene();
    std::shared_ptr<TrackNode> MakeNode(TrackData& track) const;

    CinemaUnit* unit_;
    std::string path_;
    std::shared_ptr<CinemaLoadRes> loadRes_ = std::make_shared<CinemaLoadRes>();
    Framework::ResourceRef file_;
    std::shared_ptr<CinemaData> data_;

    CinemaLoadCallback onDataLoaded_;
    CinemaLoadCallback onResourceLoaded_;
    size_t toCome_ = 0;  // number of assets, then of actors, that aren't loaded yet

    base::Ref<engine::Transform> parent_;
    base::Ref<engine::Transform> cinema_;
    base::Ref<engine::Transform> root_;
    std::vector<std::shared_ptr<ActorNode>> actors_;
    std::vector<std::shared_ptr<TrackNode>> tracks_, ended_;
    std::vector<base::Ref<engine::Camera>> cameras_;
    std::shared_ptr<TrackNode> redirection_;
};

}  // namespace Cinema
