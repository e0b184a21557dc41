// One visual effect of a battle: a loaded asset with particles, animators and trails that plays for its lifetime and
// then fades out.
#pragma once

#include <set>

#include "engine/animation/animation.h"
#include "engine/animation/animator.h"
#include "engine/particles/particle_system.h"
#include "engine/particles/trail_renderer.h"
#include "framework/module.h"
#include "resources/model.h"

namespace Client::GFXProcessor {

// Hidden until it is loaded and its creator calls Play.
class GFX final : public Framework::ResourceGameObject {
public:
    GFX() { SetVisible(false); }

    // Seconds at a speed of 1; a negative time never ends. Setting a time restarts it.
    float LifeTime() const { return lifeTimer_.Total(); }
    void SetLifeTime(float seconds) { lifeTimer_.Redefine(seconds); }
    float DisapperTime() const { return disapperTimer_.Total(); }
    void SetDisapperTime(float seconds) { disapperTimer_.Redefine(seconds); }
    float GFXSpeed = 1;  // applied to animators and particles when the effect is loaded and played
    bool Visible() const { return IsResourceGameObjectActive(); }
    void SetVisible(bool visible) { SetResourceGameObjectActive(visible); }

    void Play();
    void Stop();      // starts to fade out
    void Disapper();  // ends without fading out
    bool IsPlaying() const { return !IsDestroyed() && isPlaying_; }
    bool IsDisapper() const { return IsDestroyed() || (lifeTimer_.IsExceed() && disapperTimer_.IsExceed()); }

    void Tick(float deltaTime) override;
    void Destroy() override;

protected:
    void _OnRebuild(engine::SceneObject* instance) override;

private:
    bool isPlaying_ = false;
    Framework::Counter lifeTimer_;
    Framework::Counter disapperTimer_{0};
    std::vector<base::Ref<engine::Animator>> animators_;
    std::vector<base::Ref<engine::ParticleSystem>> particleSystems_;
    std::vector<base::Ref<engine::TrailRenderer>> trailRenderers_;
    std::vector<base::Ref<engine::Animation>> animations_;
};

using GFXRef = std::shared_ptr<GFX>;

// Owns all visual effects and ends them, even if others hold references to them.
class GFXManager final : public Framework::IModule {
public:
    static GFXManager& Instance() { return engine::Current().Service<GFXManager>(); }

    bool IsUsePool = true;
    float Speed = 1;  // 0 while the battle is paused

    // The caller sets the effect's times, places it and loads it.
    GFXRef CreateGFX();
    // Makes an effect with the times of its record; returns null without a record.
    template <class Record>
    GFXRef CreateGFX(const Record* record, float gfxSpeed) {
        if (!record) return nullptr;
        auto gfx = CreateGFX();
        gfx->SetLifeTime(record->EffectiveTime);
        gfx->SetDisapperTime(record->DisapperTime);
        gfx->GFXSpeed = gfxSpeed;
        return gfx;
    }
    void DestroyGFX(GFXRef gfx);
    void DestroyAllGFX();
    bool HasGFX(const GFXRef& gfx) const;
    // Clears the pools of all effects that have ended.
    void ClearPools();

    void Fini() override;
    void Update() override;

private:
    void End(GFX& gfx);

    std::vector<GFXRef> gfxs_;
    std::set<std::string> poolKeys_;
};

}  // namespace Client::GFXProcessor
