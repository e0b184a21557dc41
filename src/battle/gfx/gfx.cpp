/*
 * Collects the animators, particle systems, trails and animations of a loaded effect and runs them
 * against two timers, one for the life time and one for the fade-out. Play resets both and does
 * nothing until the asset is loaded. Tick advances the first timer and calls Stop when it has run
 * out, and then the second one runs. Once both have run out, GFXManager::Update ends the effect
 * and drops it from its list.
 */
#include "battle/gfx/gfx.h"

#include "engine/time.h"

namespace Client::GFXProcessor {

using namespace base;

template <class T>
static std::vector<Ref<T>> AllIn(engine::SceneObject* instance) {
    if (!instance) return {};
    const auto all = instance->GetAllBelow<T>(true);
    return {all.begin(), all.end()};
}

template <class T, class Call>
static void ForEach(const std::vector<Ref<T>>& all, Call call) {
    for (auto& each : all)
        if (each) call(*each);
}

void GFX::_OnRebuild(engine::SceneObject* instance) {
    // Without an instance, the old components must be cleared here, before the lists below are
    // replaced by empty ones and the references are lost.
    if (!instance) {
        ForEach(particleSystems_, [](auto& particles) {
            particles.Stop(false);
            particles.Clear(false);
        });
        ForEach(trailRenderers_, [](auto& trail) { trail.Clear(); });
        ForEach(animations_, [](auto& animation) { animation.Stop(); });
    }
    animators_ = AllIn<engine::Animator>(instance);
    particleSystems_ = AllIn<engine::ParticleSystem>(instance);
    trailRenderers_ = AllIn<engine::TrailRenderer>(instance);
    animations_ = AllIn<engine::Animation>(instance);
    ForEach(animators_, [&](auto& animator) { animator.speed = GFXSpeed; });
    ForEach(particleSystems_, [&](auto& particles) {
        particles.playbackSpeed = GFXSpeed;
        particles.Simulate(0, false);
        if (IsPlaying()) particles.Play(false);
    });
}

void GFX::Play() {
    if (IsDestroyed() || !IsLoaded || isPlaying_) return;
    SetVisible(true);
    isPlaying_ = true;
    lifeTimer_.Reset();
    disapperTimer_.Reset();
    ForEach(animators_, [&](auto& animator) { animator.speed = GFXSpeed; });
    ForEach(particleSystems_, [&](auto& particles) {
        particles.playbackSpeed = GFXSpeed;
        particles.Play(false);
    });
}

void GFX::Stop() {
    if (!IsPlaying()) return;
    isPlaying_ = false;
    // With the life time used up, IsDisapper depends on the fade-out timer alone, which starts
    // anew here.
    lifeTimer_.Exceed();
    disapperTimer_.Reset();
    ForEach(animators_, [](auto& animator) { animator.speed = 0; });
    ForEach(particleSystems_, [](auto& particles) { particles.Stop(false); });
}

void GFX::Disapper() {
    if (IsDestroyed()) return;
    isPlaying_ = false;
    lifeTimer_.Exceed();
    disapperTimer_.Exceed();
}

void GFX::Tick(float deltaTime) {
    if (IsDestroyed()) return;
    // GFXManager has already applied its own Speed, so the two multiply: a frame of 0.02 s at
    // Speed 2 and GFXSpeed 1.5 gives a step of 0.06 s.
    const float step = GFXSpeed * deltaTime;
    if (isPlaying_ && lifeTimer_.Increase(step)) {
        Stop();
        if (!Visible()) disapperTimer_.Exceed();  // a hidden effect needs no fade-out
    }
    // This is no else branch: the tick that ends the life time also counts its step towards the
    // fade-out.
    if (lifeTimer_.IsExceed() && disapperTimer_.IsNotExceed()) disapperTimer_.Increase(step);
    ResourceGameObject::Tick(step);
}

void GFX::Destroy() {
    // Disapper must come first, because it returns early once the object is destroyed.
    Disapper();
    ResourceGameObject::Destroy();
}

// GFXManager

GFXRef GFXManager::CreateGFX() {
    auto gfx = std::make_shared<GFX>();
    gfx->IsUsePool = IsUsePool;
    return gfxs_.emplace_back(std::move(gfx));
}

// Also remembers the path of the effect's asset, so that ClearPools can clear its pool at the end of the battle.
void GFXManager::End(GFX& gfx) {
    if (IsUsePool && gfx.Resource()) poolKeys_.insert(gfx.Resource()->Path());
    gfx.Destroy();
}

// Takes the reference by value, so that erasing from gfxs_ cannot change the value it compares
// with, even if the caller passed an element of that list.
void GFXManager::DestroyGFX(GFXRef gfx) {
    if (!gfx) return;
    End(*gfx);
    std::erase(gfxs_, gfx);
}

void GFXManager::DestroyAllGFX() {
    for (auto& gfx : std::exchange(gfxs_, {})) End(*gfx);
}

bool GFXManager::HasGFX(const GFXRef& gfx) const {
    return std::find(gfxs_.begin(), gfxs_.end(), gfx) != gfxs_.end();
}

void GFXManager::ClearPools() {
    for (auto& path : std::exchange(poolKeys_, {})) Framework::GameObjectPool::ClearPool(path);
}

void GFXManager::Fini() {
    // Ending the effects adds their paths to poolKeys_, so the pools must be cleared afterwards.
    DestroyAllGFX();
    ClearPools();
}

void GFXManager::Update() {
    const float step = engine::Time::Delta() * Speed;
    // gfxs_ may change in this loop, because a component of an effect may end other effects, or the battle.
    for (size_t i = 0; i < gfxs_.size(); ++i) {
        const GFXRef gfx = gfxs_[i];
        gfx->Tick(step);
        if (gfx->IsDisapper()) End(*gfx);
    }
    std::erase_if(gfxs_, [](auto& gfx) { return gfx->IsDestroyed(); });
}

}  // namespace Client::GFXProcessor
