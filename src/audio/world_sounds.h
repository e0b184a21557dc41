// Sounds of scene objects: they play where the object was when they began, and end with the object.
#pragma once

#include "audio/music_controller.h"
#include "engine/audio/audio_source.h"
#include "engine/transform.h"

enum class WorldAudioPlayMode {
    PlayWhenNotLimit,  // the new sound is dropped if it is one too many
    PlayAnyway,        // another sound is stopped in that case
};

struct WorldAudioGroup {
    std::string name;
    base::Ref<engine::AudioClip> audioClip;
    base::Ref<engine::AudioMixerGroup> audioMixerGroup;
    bool isLoop = false;
    WorldAudioPlayMode playMode = WorldAudioPlayMode::PlayWhenNotLimit;
    bool onlySucuide = false;  // at the maximum number of sounds, stopped only if all of them have this flag
    bool isSingle = false;     // a second sound with this clip is one too many
};

class WorldSoundController final : public IMusicController {
public:
    using IsObject = void;

    void Play(const WorldAudioGroup& group, const engine::Transform& owner, bool is3D, float minDistance,
              float maxDistance);
    void Play(const WorldAudioGroup& group, engine::AudioSource& source, int owner, bool is3D, float minDistance,
              float maxDistance);
    void StopByParent(int owner);  // the id of a scene object
    void MoveByParent(int owner, const base::Vector3& place);

    engine::AudioSource& SpwanAudioSource();
    void RecycyleAudioSource(engine::AudioSource& source);
    void ClearPool();

    void Fini() override;
    void Tick() override;

private:
    struct WorldAudioInfo {
        WorldAudioGroup group;
        base::Ref<engine::AudioSource> source;
        int serial;
        int owner;
    };
    using Infos = std::vector<WorldAudioInfo>;

    bool MakeRoom(const WorldAudioGroup& group);
    Infos::iterator Stop(Infos::iterator info);  // returns the next element
    void StopIf(const std::function<bool(const WorldAudioInfo&)>& condition);

    int lastSerial_ = 0;
    Infos worldAudioInfoList_;  // oldest first
    std::vector<base::Ref<engine::AudioSource>> audioSourcePool_;
};

class WorldAudioPlayer : public engine::Component {
public:
    std::vector<WorldAudioGroup> worldAudioGroups;
    bool is3DSound = false;
    float minDistance3DSound = 5;
    float maxDistance3DSound = 500;

    void PlayAudio(std::string_view name);

protected:
    void OnDestroy() override;
};

// Plays its sound while it is enabled.
class WorldAutomaticallyPlayer : public engine::Component {
public:
    WorldAudioGroup wolrdAudioGroup;
    bool is3DSound = false;
    float minDistance3DSound = 5;
    float maxDistance3DSound = 500;

protected:
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;
};

// For objects without sounds: accepts the calls for a WorldAudioPlayer, and plays nothing.
class WorldAudioDummy : public engine::Component {
public:
    void PlayAudio(std::string_view) {}
};
