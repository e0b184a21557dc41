/*
 * Plays sounds at the places of scene objects and records which object owns each of them. A
 * component asks the controller to play a group; MakeRoom decides whether it may, a source comes
 * from the pool or is newly made, and a record joins the list. Stopping reverses this: the source
 * is cleared, switched off and pooled, and the record erased. Tick does so for sounds that have
 * ended, and the components do so by owner id when they are disabled or destroyed.
 */
#include "audio/world_sounds.h"

#include "audio/audio_source_manager.h"
#include "audio/short_sounds.h"
#include "base/describe.h"
#include "framework/helpers/collections.h"

using engine::AudioSource;

void WorldSoundController::Play(const WorldAudioGroup& group, const engine::Transform& owner, bool is3D,
                                float minDistance, float maxDistance) {
    if (!MakeRoom(group)) return;
    // Taken after MakeRoom, because a sound stopped there has just put its source into the pool,
    // where it can be reused.
    AudioSource& source = SpwanAudioSource();
    source.GetTransform().SetPosition(owner.Position());
    Play(group, source, owner.GetObject().Id(), is3D, minDistance, maxDistance);
}

// Returns whether the new sound may start, and may stop one other sound for it. Sounds that have
// ended still count until the next Tick removes them.
bool WorldSoundController::MakeRoom(const WorldAudioGroup& group) {
    const bool isForced = group.playMode == WorldAudioPlayMode::PlayAnyway;
    if (group.isSingle) {
        auto same = std::ranges::find_if(worldAudioInfoList_,
                                         [&](auto& info) { return info.group.audioClip == group.audioClip; });
        if (same != worldAudioInfoList_.end()) {
            if (isForced) Stop(same);
            // The limit needs no check here: a forced sound takes the place of the one just
            // stopped, so the count does not grow.
            return isForced;
        }
    }
    const int limit = SoundLimit(ConfigDataManager::Instance().AudioConstConfigRef->WorldSoundPlayLimit);
    if (int(worldAudioInfoList_.size()) < limit) return true;
    // False sorts before true, so the oldest sound without onlySucuide goes first. Given (true,
    // 3), (false, 5) and (false, 7), the one with serial 5 is stopped. SoundLimit returns at least
    // 1, so the list can't be empty here and the iterator is valid.
    if (isForced)
        Stop(std::ranges::min_element(worldAudioInfoList_, {},
                                      [](auto& info) { return std::tuple(info.group.onlySucuide, info.serial); }));
    return isForced;
}

// Does not call MakeRoom, so the limit and isSingle are not checked here. The source belongs to
// the controller from now on: when the sound stops, it is switched off and goes into the pool. The
// record holds its own copy of the group and doesn't depend on the component that supplied it.
void WorldSoundController::Play(const WorldAudioGroup& group, AudioSource& source, int owner, bool is3D,
                                float minDistance, float maxDistance) {
    source.loop = group.isLoop;
    source.mute = AudioSourceManager::Instance().SFXMute();
    source.minDistance = minDistance;
    source.maxDistance = maxDistance;
    source.SetClip(group.audioClip);
    source.outputAudioMixerGroup = group.audioMixerGroup;
    source.spatialBlend = is3D ? 1 : 0;
    source.Play();
    worldAudioInfoList_.push_back({group, &source, ++lastSerial_, owner});
}

WorldSoundController::Infos::iterator WorldSoundController::Stop(Infos::iterator info) {
    // A source destroyed with its scene leaves an empty reference; then there is nothing to pool,
    // and just the record goes.
    if (info->source) {
        SoundAssets::Remove(info->source.Get());
        RecycyleAudioSource(*info->source);
    }
    return worldAudioInfoList_.erase(info);
}

void WorldSoundController::StopIf(const std::function<bool(const WorldAudioInfo&)>& condition) {
    // Erasing invalidates the iterator, so the loop goes on from the one that Stop returns.
    for (auto at = worldAudioInfoList_.begin(); at != worldAudioInfoList_.end();)
        at = condition(*at) ? Stop(at) : at + 1;
}

// Matches by object, not by component: if two components on one object play sounds, either of them
// ends the sounds of both.
void WorldSoundController::StopByParent(int owner) {
    StopIf([owner](const WorldAudioInfo& info) { return info.owner == owner; });
}

void WorldSoundController::MoveByParent(int owner, const base::Vector3& place) {
    for (auto& info : worldAudioInfoList_)
        if (info.owner == owner && info.source) info.source->GetTransform().SetPosition(place);
}

void WorldSoundController::Tick() {
    // A looped sound keeps playing, so it stays in the list until its owner or a forced sound
    // stops it, or its source is destroyed.
    StopIf([](const WorldAudioInfo& info) { return !info.source || !info.source->IsPlaying(); });
}

void WorldSoundController::Fini() {
    // Must precede ClearPool: stopping moves the sources into the pool, and ClearPool then
    // destroys them there.
    StopIf([](const WorldAudioInfo&) { return true; });
    ClearPool();
}

// Skips pooled sources that were destroyed with their scene.
AudioSource& WorldSoundController::SpwanAudioSource() {
    while (!audioSourcePool_.empty()) {
        const auto source = Extend::Pop(audioSourcePool_);
        if (!source) continue;
        // RecycyleAudioSource switched the object off, so it has to be active again before the
        // caller plays on it.
        source->GetObject().SetActive(true);
        return *source;
    }
    auto& source = engine::SceneObject::Create("SpwanAudioSource").Add<AudioSource>();
    source.playOnAwake = false;
    return source;
}

void WorldSoundController::RecycyleAudioSource(AudioSource& source) {
    source.GetObject().SetActive(false);
    audioSourcePool_.emplace_back(&source);
}

void WorldSoundController::ClearPool() {
    for (auto& source : std::exchange(audioSourcePool_, {}))
        if (source) source->GetObject().Destroy();
}

DESCRIBE(WorldSoundController, "WorldSoundController") {
    MEMBERS(Init, Fini, Tick);
}

// The components that play world sounds

namespace {

WorldSoundController& Sounds() {
    return AudioSourceManager::Instance().WorldSoundController;
}

}  // namespace

void WorldAudioPlayer::PlayAudio(std::string_view name) {
    // The first group with this name is used; an unknown name is ignored without a message.
    auto group = std::ranges::find(worldAudioGroups, name, &WorldAudioGroup::name);
    if (group != worldAudioGroups.end())
        Sounds().Play(*group, GetTransform(), is3DSound, minDistance3DSound, maxDistance3DSound);
}

// Disabling this component does not end its sounds, unlike those of WorldAutomaticallyPlayer; they
// go on until the component is destroyed.
void WorldAudioPlayer::OnDestroy() {
    Sounds().StopByParent(GetObject().Id());
}

void WorldAutomaticallyPlayer::OnEnable() {
    Sounds().Play(wolrdAudioGroup, GetTransform(), is3DSound, minDistance3DSound, maxDistance3DSound);
}

// Models get their place after they are made, when the sound has begun already.
void WorldAutomaticallyPlayer::OnStart() {
    Sounds().MoveByParent(GetObject().Id(), GetTransform().Position());
}

void WorldAutomaticallyPlayer::OnDisable() {
    Sounds().StopByParent(GetObject().Id());
}

DESCRIBE(WorldAudioPlayMode, "WorldAudioPlayMode") {
    VALUES(PlayWhenNotLimit, PlayAnyway);
}

DESCRIBE(WorldAudioGroup, "WorldAudioGroup") {
    MEMBERS(name, audioClip, audioMixerGroup, isLoop, playMode, onlySucuide, isSingle);
}

DESCRIBE(WorldAudioPlayer, "WorldAudioPlayer") {
    type.base<engine::Component>();
    MEMBERS(worldAudioGroups, is3DSound, minDistance3DSound, maxDistance3DSound, PlayAudio);
}

DESCRIBE(WorldAutomaticallyPlayer, "WorldAutomaticallyPlayer") {
    type.base<engine::Component>();
    MEMBERS(wolrdAudioGroup, is3DSound, minDistance3DSound, maxDistance3DSound);
}

DESCRIBE(WorldAudioDummy, "WorldAudioDummy") {
    type.base<engine::Component>();
    MEMBERS(PlayAudio);
}
