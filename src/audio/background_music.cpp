/*
 * Plays a music template on three layers, each with a slot for an audio source. Play starts the
 * keynote and sets the state; the main theme begins and advances in Tick, a state machine that
 * goes from the queue through a pause to random tracks with pauses between them. It moves on when
 * the main theme's player reports its end, and a new main track also re-evaluates the minor theme.
 * Stop keeps the template, so Replay can start it again. Players are replaced, not reused, for the
 * next track.
 */
#include "audio/background_music.h"

#include "audio/audio_source_manager.h"
#include "base/describe.h"
#include "engine/time.h"
#include "framework/console_text.h"

using Framework::ConsoleText::FormatMessage;

// Playing a single track

BackgroundMusicPlayer::BackgroundMusicPlayer(const Data& data, BGMAudioSourceType layer)
    : assets_(data.AudioClipPath, data.AudioMixerPath, data.AudioMixerGroupSearchPath), layer_(layer) {}

void BackgroundMusicPlayer::Load() {
    if (!isDestroyed_) assets_.Load([this] { Play(); });
}

void BackgroundMusicPlayer::Play() {
    if (isDestroyed_ || !IsLoaded() || IsPlaying()) return;
    if (!assets_.Clip())
        return base::log::Error(FormatMessage("BackgroundMusicPlayer::Play {0} is null AudioClip", assets_.ClipPath()));
    audioSource_ = AudioSourceManager::Instance().BackgroundMusicController.GetBackgroundMusicAudioSource(layer_);
    // Set before the source is checked: without a source IsPlaying stays false, so IsPlayEnded
    // becomes true and the queue moves on instead of waiting.
    isPlayStarted_ = true;
    if (!audioSource_) return;
    audioSource_->playOnAwake = false;
    audioSource_->spatialBlend = 0;
    audioSource_->pitch = 1;
    audioSource_->loop = AudioLoop;
    ApplySettings();
    assets_.PlayOn(*audioSource_);
}

void BackgroundMusicPlayer::Stop() {
    if (!IsPlaying()) return;
    audioSource_->Stop();
    // Keeps a deliberate stop from counting as the end of the track in IsPlayEnded.
    isPlayStarted_ = false;
}

void BackgroundMusicPlayer::Recover() {
    if (isDestroyed_ || !assets_.IsLost()) return;
    // Without this reset the silent source would read as an ended track while the clip is
    // reloading, and the main theme would skip to its next step.
    isPlayStarted_ = false;
    assets_.Release();
    Load();
    Play();
}

void BackgroundMusicPlayer::ApplySettings() {
    if (!audioSource_) return;
    const auto& hub = AudioSourceManager::Instance();
    audioSource_->volume = hub.BGMusicVolume();
    audioSource_->mute = hub.IsMusicSilent();
}

void BackgroundMusicPlayer::Destroy() {
    if (std::exchange(isDestroyed_, true)) return;
    SoundAssets::Remove(audioSource_.Get());
    audioSource_ = nullptr;
    assets_.Release();
}

// The three layers of the music: keynote, main theme and minor theme

void BackgroundMusicController::Play(int templateId, bool isForceStopLoopKeynote) {
    Template* found = ConfigDataManager::Instance().GetBackgroundMusicTemplate(templateId);
    if (!found) return base::log::Warning(FormatMessage("BackgroundMusicManager::Play _bgMusicTemplate is null"));
    // Stops before the new values are set, because StopTheme clears the state and the minor
    // theme's rule.
    isForceStopLoopKeynote ? Stop() : StopTheme();
    bgMusicTemplate_ = base::Shared<Template>(found);
    isForceStopLoopKeynote_ = isForceStopLoopKeynote;
    mainThemePlayState_ = MainThemePlayState::MainThemeQueue;
    curMainThemeQueueIdx_ = 0;
    curMainThemeSilentSeconds_ = 0;
    curMainThemeRandomIdx_ = -1;
    curMinorThemeRule_ = found->MinorThemeRule;
    if (HasLoopKeynote()) SwitchLoopKeynote(found->LoopKeynoteBGM.get());
    if (!HasMainTheme()) SwitchMinorTheme(curMinorThemeRule_);
}

void BackgroundMusicController::Replay() {
    if (bgMusicTemplate_) Play(bgMusicTemplate_->Id, isForceStopLoopKeynote_);
}

void BackgroundMusicController::Stop() {
    SwitchLoopKeynote(nullptr);
    StopTheme();
}

void BackgroundMusicController::StopTheme() {
    mainThemePlayState_ = MainThemePlayState::None;
    SwitchMainTheme(nullptr);
    SwitchMinorTheme(nullptr);
}

bool BackgroundMusicController::HasLoopKeynote() const {
    return bgMusicTemplate_ && bgMusicTemplate_->LoopKeynoteBGM &&
           !bgMusicTemplate_->LoopKeynoteBGM->AudioClipPath.empty();
}

bool BackgroundMusicController::HasMainTheme() const {
    if (!bgMusicTemplate_) return false;
    const auto& random = bgMusicTemplate_->MainThemeRandomRule;
    return !bgMusicTemplate_->MainThemeQueues.empty() || (random && !random->BGMusicList.empty());
}

void BackgroundMusicController::Switch(Player& player, const Track* track, BGMAudioSourceType layer) {
    // The old player goes first because both use the layer's one source, and its Destroy would
    // otherwise hit the new track.
    if (player) player->Destroy();
    player = nullptr;
    if (!track) return;
    player = std::make_unique<BackgroundMusicPlayer>(*track, layer);
    // Must precede Load, whose callback runs Play, which copies the flag to the source. The main
    // theme doesn't loop, so that its tracks can end and the next step can follow.
    player->AudioLoop = layer == BGMAudioSourceType::Keynote;
    player->Load();
}

void BackgroundMusicController::SwitchLoopKeynote(const Track* track) {
    Switch(loopKeynoteBGMPlayer_, track, BGMAudioSourceType::Keynote);
}

void BackgroundMusicController::SwitchMainTheme(const Track* track) {
    Switch(mainThemeBGMPlayer_, track, BGMAudioSourceType::MainTheme);
}

void BackgroundMusicController::SwitchMinorTheme(base::Shared<MinorTheme> rule) {
    auto track = [](const base::Shared<MinorTheme>& rule) { return rule ? rule->BGMusicData.get() : nullptr; };
    const Track *next = track(rule), *current = track(curMinorThemeRule_);
    // This is also called whenever the main theme changes its track. If the minor theme's clip stays the same, it plays
    // on instead of starting anew.
    if (next && current && minorThemeBGMPlayer_ && next->AudioClipPath == current->AudioClipPath) return;
    curMinorThemeRule_ = std::move(rule);
    // The minor theme needs a main theme player to accompany, which is why PlayTheme switches the
    // main theme first.
    const bool canPlay = HasMainTheme() && mainThemeBGMPlayer_;
    Switch(minorThemeBGMPlayer_, canPlay ? next : nullptr, BGMAudioSourceType::MinorTheme);
}

void BackgroundMusicController::SetBackgroundMusicAudioSource(Source keynote, Source mainTheme, Source minorTheme) {
    // The order follows BGMAudioSourceType, with an empty slot for None.
    sources_ = {nullptr, std::move(keynote), std::move(mainTheme), std::move(minorTheme)};
}

engine::AudioSource* BackgroundMusicController::GetBackgroundMusicAudioSource(BGMAudioSourceType layer) const {
    return size_t(layer) < sources_.size() ? sources_[size_t(layer)].Get() : nullptr;
}

void BackgroundMusicController::ApplySettings() {
    for (auto* player : {&loopKeynoteBGMPlayer_, &mainThemeBGMPlayer_, &minorThemeBGMPlayer_})
        if (*player) (*player)->ApplySettings();
}

// The main theme

void BackgroundMusicController::Tick() {
    // After a single play the ended player is still there; recovering it would start the finished
    // theme again.
    const bool isThemeOver = mainThemePlayState_ == MainThemePlayState::None;
    if (loopKeynoteBGMPlayer_) loopKeynoteBGMPlayer_->Recover();
    if (mainThemeBGMPlayer_ && !isThemeOver) mainThemeBGMPlayer_->Recover();
    if (minorThemeBGMPlayer_) minorThemeBGMPlayer_->Recover();
    const auto random = bgMusicTemplate_ ? bgMusicTemplate_->MainThemeRandomRule : nullptr;
    // Every state but None implies a template: Play sets it before the state, and nothing clears
    // it.
    switch (mainThemePlayState_) {
        case MainThemePlayState::None:
            return;
        case MainThemePlayState::MainThemeQueue:
            return PlayQueue();
        case MainThemePlayState::MainThemeSilent:
            return WaitSilence(bgMusicTemplate_->MainThemeSilents);
        case MainThemePlayState::MainThemeRandomMusic:
            return PlayRandom();
        case MainThemePlayState::MainThemeRandomSilent:
            return WaitSilence(random ? random->BGMusicSilentList : decltype(random->BGMusicSilentList)());
    }
}

void BackgroundMusicController::PlayTheme(const Track* track) {
    SwitchMainTheme(track);
    SwitchMinorTheme(curMinorThemeRule_);
}

void BackgroundMusicController::PlayQueue() {
    const auto& queue = bgMusicTemplate_->MainThemeQueues;
    if (queue.empty()) {
        mainThemePlayState_ = MainThemePlayState::MainThemeRandomMusic;
        return;
    }
    auto playCurrent = [&] {
        const auto& entry = queue[curMainThemeQueueIdx_];
        PlayTheme(entry ? entry->BGMusicData.get() : nullptr);
    };
    if (!mainThemeBGMPlayer_) {
        if (curMainThemeQueueIdx_ < queue.size()) playCurrent();
        return;
    }
    if (!mainThemeBGMPlayer_->IsPlayEnded() || EndSingle()) return;
    // With two entries, the end of entry 0 raises the index to 1 and plays that one; the end of
    // entry 1 raises it to 2, the size, and the pause begins.
    if (++curMainThemeQueueIdx_ < queue.size()) return playCurrent();
    StartSilence(MainThemePlayState::MainThemeSilent);
}

void BackgroundMusicController::PlayRandom() {
    const auto& rule = bgMusicTemplate_->MainThemeRandomRule;
    if (!rule || rule->BGMusicList.empty()) {
        mainThemePlayState_ = MainThemePlayState::MainThemeQueue;
        curMainThemeQueueIdx_ = 0;
        return;
    }
    if (!mainThemeBGMPlayer_) {
        const int count = int(rule->BGMusicList.size());
        random_.Seed(uint64_t(engine::Time::FrameCount()));
        // Draws again while the pick repeats the last one: with 3 tracks and last index 1, the
        // result is 0 or 2. A single track is exempt, or the loop would not end.
        int next = random_.Int(0, count);
        while (count > 1 && next == curMainThemeRandomIdx_) next = random_.Int(0, count);
        curMainThemeRandomIdx_ = next;
        return PlayTheme(rule->BGMusicList[size_t(next)].get());
    }
    if (!mainThemeBGMPlayer_->IsPlayEnded() || EndSingle()) return;
    StartSilence(MainThemePlayState::MainThemeRandomSilent);
}

bool BackgroundMusicController::EndSingle() {
    if (!bgMusicTemplate_->MainThemePlaySingle) return false;
    // State and minor theme are settled before the callback, so a handler that calls Play doesn't
    // have its new state overwritten. The local copy of the callback survives a handler that
    // replaces the member.
    mainThemePlayState_ = MainThemePlayState::None;
    SwitchMinorTheme(nullptr);
    if (auto onEnd = onBGMMainThemePlaySingleEnd) onEnd(bgMusicTemplate_->Id);
    return true;
}

void BackgroundMusicController::StartSilence(MainThemePlayState state) {
    // PlayRandom picks a track only when there is no player, so the pause must leave none.
    SwitchMainTheme(nullptr);
    // Also clears the current rule, so the tracks after the pause play without a minor theme.
    SwitchMinorTheme(nullptr);
    mainThemePlayState_ = state;
    silenceStart_ = engine::Time::RealNow();
}

namespace {

using GameConfiguration::BackgroundMusicSilentData, GameConfiguration::MainThemeMusicSilentData;

int SecondsOf(const base::Shared<BackgroundMusicSilentData>& silence) {
    return silence ? silence->SilentSeconds : 0;
}
int SecondsOf(const base::Shared<MainThemeMusicSilentData>& silence) {
    return silence ? SecondsOf(silence->BGMusicSilentData) : 0;
}

}  // namespace

// Zero seconds stand for no length drawn yet: the first call of a pause picks an entry, and later
// calls keep it. A pause begun at 100 with 30 seconds drawn lasts until 130, and the reset to 0
// makes the next pause draw anew. An empty list ends the pause at once.
template <class Silences>
void BackgroundMusicController::WaitSilence(const Silences& silences) {
    if (!silences.empty()) {
        if (curMainThemeSilentSeconds_ == 0)
            curMainThemeSilentSeconds_ = SecondsOf(silences[size_t(random_.Int(0, int(silences.size())))]);
        if (engine::Time::RealNow() - silenceStart_ < curMainThemeSilentSeconds_) return;
        curMainThemeSilentSeconds_ = 0;
    }
    // Both kinds of pause lead here; if the template has no random list, PlayRandom goes back to
    // the first queue entry.
    mainThemePlayState_ = MainThemePlayState::MainThemeRandomMusic;
}

DESCRIBE(BackgroundMusicController, "BackgroundMusicController") {
    MEMBERS(Play, Replay, Stop, SwitchMinorTheme, onBGMMainThemePlaySingleEnd);
    PROPERTIES(BGMusicTemplate);
}
