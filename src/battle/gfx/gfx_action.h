// Effect actions show a skill's hit, a buff or a reaction to a hit. Each is a timeline of visual effects (casts),
// sounds, camera shakes, and changes to the unit and the screen.
#pragma once

#include "audio/effect_sounds.h"
#include "battle/units/unit.h"
#include "config/tables/GFXActionTemplate.h"
#include "config/tables/GFXCastTemplate.h"
#include "framework/module.h"

namespace Client::GFXProcessor::GFXAction {

using Battle::Unit::GFXCasts;
using Battle::Unit::UnitBase;

// Records sorted by StartTime. Fire calls `call` once for each record, as soon as it is due.
template <class Record>
class Track {
public:
    using Item = base::Shared<Record>;

    void Set(const base::List<Item>& items) {
        std::copy_if(items.begin(), items.end(), std::back_inserter(items_), [](auto& item) { return bool(item); });
        std::stable_sort(items_.begin(), items_.end(), [](auto& a, auto& b) { return a->StartTime < b->StartTime; });
        next_ = items_.size();
    }
    const std::vector<Item>& Items() const { return items_; }
    float LatestStart() const { return items_.empty() ? 0 : items_.back()->StartTime; }

    void Restart() { next_ = 0; }
    void End() { next_ = items_.size(); }
    // `call` may end the track.
    template <class Call>
    void Fire(float now, Call call) {
        while (next_ < items_.size() && items_[next_]->StartTime <= now) {
            const Item due = items_[next_++];
            call(due);
        }
    }

private:
    std::vector<Item> items_;
    size_t next_ = 0;
};

class GFXAction {
public:
    // An unknown id is logged, and its action never plays.
    GFXAction(int gfxActionId, std::shared_ptr<UnitBase> unit, GFXCasts casts);

    void Play(float speed = 1);  // from the start; ignored while the action plays
    void Tick(float deltaTime);
    void Stop();  // also ends its sounds; everything else that it has begun goes on by itself

    std::string Name() const { return template_ ? std::string(template_->Name) : ""; }
    bool IsPlaying() const { return isPlaying_; }
    bool CanDestroy() const { return !isPlaying_ && effectiveTimer_.IsExceed(); }
    float EffectiveTime() const { return effectiveTimer_.Total(); }

    float GFXActionSpeed = 1;

private:
    float CalcEffectiveTime();
    void Fire();
    void PlayGFXCast(const base::Shared<GameConfiguration::GFXCastTemplate>& cast);
    void PlaySFX(const GameConfiguration::SFXKeyFrame& keyFrame);
    void TickSounds(float deltaTime);
    int HitIndexOf(const GameConfiguration::GFXCastTemplate& cast) const;

    base::Shared<GameConfiguration::GFXActionTemplate> template_;
    std::shared_ptr<UnitBase> unit_;
    std::shared_ptr<const GFXCasts> casts_;  // also held by the action's GFXSubCasters, which may outlive it
    bool isPlaying_ = false;
    Framework::Counter effectiveTimer_;

    std::tuple<Track<GameConfiguration::GFXCastTemplate>, Track<GameConfiguration::SFXKeyFrame>,
               Track<GameConfiguration::CameraShakeKeyFrame>, Track<GameConfiguration::FrameChangeKeyFrame>,
               Track<GameConfiguration::BlackScreenKeyFrame>, Track<GameConfiguration::BattleUnitScaleKeyFrame>,
               Track<GameConfiguration::BattleUnitHideKeyFrame>>
        tracks_;
    template <class Record>
    Track<Record>& TrackOf() {
        return std::get<Track<Record>>(tracks_);
    }
    std::vector<const GameConfiguration::GFXCastTemplate*> hits_;  // the casts with a HitEffect, sorted by StartTime
    std::vector<std::shared_ptr<SFXSoundPlayer>> soundPlayers_;
};

using GFXActionRef = std::shared_ptr<GFXAction>;

class GFXActionManager final : public Framework::IModule {
public:
    static GFXActionManager& Instance() { return engine::Current().Service<GFXActionManager>(); }

    float Speed = 1;  // 0 while the battle is paused
    bool DisableCameraShake = false;

    // The caller plays the action. The manager drops it when it has ended.
    GFXActionRef CreateGFXAction(int gfxActionID, std::shared_ptr<UnitBase> unit, GFXCasts casts);
    void DestroyGFXAction(const GFXActionRef& gfxAction);
    void DestroyAllGFXAction();

    void Fini() override { DestroyAllGFXAction(); }
    void Update() override;

private:
    std::vector<GFXActionRef> gfxActions_;
};

}  // namespace Client::GFXProcessor::GFXAction
