/*
 * Plays, resets and stops a list of tweens together and reports once when those that run once have
 * all finished. InitWithTweeners gives each of these a callback that leads to OnSingleTweenFinish,
 * which counts up to countOnce_. Initialising calls Fini first, which drops onFinish_, so
 * SetOnFinish has to come afterwards. The group must already be owned by a shared_ptr, because
 * InitWithTweeners uses shared_from_this.
 */
#include "ui/tween_group.h"

namespace XUI {

using namespace base;
using engine::SceneObject;

static void WarnOfNone() {
    log::Warning("XUIWarning: Create TweenGroup using null!");
}

std::shared_ptr<XUITweenGroup> XUITweenGroup::Create(SceneObject* object) {
    if (!object) return WarnOfNone(), nullptr;
    auto group = std::make_shared<XUITweenGroup>();
    group->Init(object);
    return group;
}

std::shared_ptr<XUITweenGroup> XUITweenGroup::CreateWithTweeners(const std::vector<Ref<Tweener>>& tweeners) {
    if (tweeners.empty()) return nullptr;
    auto group = std::make_shared<XUITweenGroup>();
    group->InitWithTweeners(tweeners);
    return group;
}

void XUITweenGroup::Release(const std::shared_ptr<XUITweenGroup>& group) {
    if (group) group->Fini();
}

void XUITweenGroup::Init(SceneObject* object) {
    Fini();
    if (!object) return WarnOfNone();
    auto found = object->GetAll<Tweener>();
    if (!found.empty()) InitWithTweeners({found.begin(), found.end()});
    // Set last, because the Fini inside InitWithTweeners clears it.
    object_ = object;
}

void XUITweenGroup::InitWithTweeners(const std::vector<Ref<Tweener>>& tweeners) {
    Fini();
    if (tweeners.empty()) return WarnOfNone();
    tweeners_ = tweeners;
    // The tweens' callbacks own the group through copies of `held`. When the last callback is gone, the group drops
    // onFinish_: this script function usually refers to the group, so the two would keep each other alive.
    const std::shared_ptr<XUITweenGroup> held(this, [self = shared_from_this()](auto*) mutable {
        const auto last = std::move(self);  // `held_` keeps this deleter in memory, so `self` mustn't stay in it
        if (last->held_.expired()) last->onFinish_ = nullptr;
    });
    // Must precede the loop: replacing callbacks of an earlier use may destroy their `held`, whose
    // deleter then finds held_ in use again and leaves onFinish_ alone.
    held_ = held;
    for (auto& tweener : tweeners_) {
        if (!tweener) {
            WarnOfNone();
        } else if (tweener->style == Tweener::Style::Once) {
            ++countOnce_;
            tweener->SetOnFinished(Callback<void()>([held, use = use_] {
                if (held->use_ == use) held->OnSingleTweenFinish();
            }));
        }
    }
    Stop();
}

void XUITweenGroup::Fini() {
    Stop();
    tweeners_.clear();
    countOnce_ = 0;
    object_ = nullptr;
    onFinish_ = nullptr;
    ++use_;
}

void XUITweenGroup::SetOnFinish(Callback<void()> onFinish) {
    // Without a tween that runs once, held_ has expired by the end of InitWithTweeners, and the
    // function is dropped here.
    if (!held_.expired()) onFinish_ = std::move(onFinish);
}

void XUITweenGroup::ForEach(void (Tweener::*call)()) {
    // Goes through a copy, because a tween's callback may reach Init or Fini and change tweeners_.
    for (auto& tweener : std::vector(tweeners_))
        if (tweener) (*tweener.*call)();
}

void XUITweenGroup::Stop() {
    countFinish_ = 0;
    for (auto& tweener : std::vector(tweeners_))
        if (tweener) tweener->SetEnabled(false);
}

void XUITweenGroup::PlayForward() {
    // Reset before the tweens start, so that one that finishes at once is counted.
    countFinish_ = 0;
    ForEach(&Tweener::PlayForward);
}

void XUITweenGroup::PlayReverse() {
    countFinish_ = 0;
    ForEach(&Tweener::PlayReverse);
}

void XUITweenGroup::PlayStartToEnd() {
    ForEach(&Tweener::ResetToStart);
    PlayForward();
}

void XUITweenGroup::PlayEndToStart() {
    ForEach(&Tweener::ResetToEnd);
    PlayReverse();
}

void XUITweenGroup::StopAndResetToStart() {
    ForEach(&Tweener::ResetToStart);
    Stop();
}

void XUITweenGroup::OnSingleTweenFinish() {
    if (++countFinish_ < countOnce_) return;
    // Stops before the call, so that onFinish can play the group again without being stopped
    // afterwards. It is called through a copy, because it may also replace or clear onFinish_.
    Stop();
    if (auto onFinish = onFinish_) onFinish();
}

DESCRIBE(XUITweenGroup, "XUI.XUITweenGroup") {
    using Self = XUITweenGroup;
    type.constructor<>();
    MEMBERS(Create, CreateWithTweeners, Release, Init, InitWithTweeners, Fini, Stop, StopAndResetToStart, PlayForward,
            PlayReverse, PlayStartToEnd, PlayEndToStart);
    PROPERTIES(Obj);
    type.property("OnFinish", nullptr, &Self::SetOnFinish);
}

}  // namespace XUI
