#include "cinema/tracks/audio_nodes.h"

#include "cinema/cinema_unit.h"
#include "cinema/client/proxies.h"

namespace Cinema {

// When the cinema is played again, the source still has the clip of the last key.
void AudioPlayTrackNode::StartPlay() {
    if (!component_) return;
    if (component_->Clip() == keyClip_) component_->SetClip(ownClip_);
    if (component_->Clip()) component_->Play();
}

void AudioPlayTrackNode::Apply(const AudioPlayParamData& value) {
    if (!component_) return;
    if (component_->Clip() != keyClip_) ownClip_ = component_->Clip();
    keyClip_ = dynamic_cast<engine::AudioClip*>(mCinemaUnit->GetAsset(value.mAudioClipData.mAssetID));
    component_->SetClip(keyClip_);
    component_->loop = value.mLoop;
    component_->mute = value.mMute || IClientProxy::Get().Audio().SoundMute();
    component_->minDistance = value.mMinDistance;
    component_->maxDistance = value.mMaxDistance;
    component_->playOnAwake = false;
    const bool hasTarget = mCinemaUnit->FindActor(value.mTargetData.mActorName);
    component_->spatialBlend = hasTarget ? 1 : 0;
    if (hasTarget) followed_ = mCinemaUnit->FindObject(value.mTargetData);

    const bool isPlaying = mCinemaUnit->IsPlay();
    if (isPlaying && mCinemaUnit->IsPause()) return component_->Pause();
    component_->Stop();
    if (isPlaying && component_->Clip()) component_->Play();
}

void AudioPlayTrackNode::Update(int32_t frameIdx, float modTime, float lifeTime) {
    TrackNode::Update(frameIdx, modTime, lifeTime);
    // An object can't follow a part of itself: each step would move that part on, too.
    if (followed_ && mDependNode && !followed_->IsChildOf(*mDependNode))
        mDependNode->SetPosition(followed_->Position());
}

// A key always applies its own value. `mUsedOriginValue` only counts for the interpolation between two keys.
void AudioVolumeTrackNode::Apply(const FloatParamData& value) {
    FloatParamData own = value;
    own.mUsedOriginValue = false;
    ReflectNode::Apply(own);
}

// Reads the source's volume as a fraction of the music's. There is none while the music's volume is 0.
bool AudioVolumeTrackNode::Read(FloatParamData& param) {
    const float music = IClientProxy::Get().Audio().MusicVolume();
    if (music <= 0 || !ReflectNode::Read(param)) return false;
    param.mVal /= music;
    return true;
}

void AudioVolumeTrackNode::Write(const FloatParamData& param) {
    FloatParamData volume = param;
    volume.mVal *= IClientProxy::Get().Audio().MusicVolume();
    ReflectNode::Write(volume);
}

}  // namespace Cinema
