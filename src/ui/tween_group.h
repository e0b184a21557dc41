// Several tweens played as one.
#pragma once

#include "framework/tween/base_tweener.h"

namespace XUI {

// The tweens hold the group, so that it tells of their end even when the script has forgotten it.
class XUITweenGroup : public std::enable_shared_from_this<XUITweenGroup> {
public:
    using Tweener = Framework::BaseTweener;

    // Of all tweens on the object itself; none, with a warning, without an object.
    static std::shared_ptr<XUITweenGroup> Create(engine::SceneObject* object);
    // None for an empty list.
    static std::shared_ptr<XUITweenGroup> CreateWithTweeners(const std::vector<base::Ref<Tweener>>& tweeners);
    static void Release(const std::shared_ptr<XUITweenGroup>& group);

    XUITweenGroup() = default;
    XUITweenGroup(const XUITweenGroup&) = delete;
    void Init(engine::SceneObject* object);
    void InitWithTweeners(const std::vector<base::Ref<Tweener>>& tweeners);
    void Fini();

    void Stop();  // each stays where it is
    void PlayForward();
    void PlayReverse();
    void PlayStartToEnd();
    void PlayEndToStart();
    void StopAndResetToStart();

    // When all those that run once have finished. Tweens that never end don't count; without others it never comes.
    void SetOnFinish(base::Callback<void()> onFinish);
    engine::SceneObject* Obj() const { return object_.Get(); }

private:
    void ForEach(void (Tweener::*call)());
    void OnSingleTweenFinish();

    std::vector<base::Ref<Tweener>> tweeners_;
    size_t countOnce_ = 0;
    size_t countFinish_ = 0;
    base::Ref<engine::SceneObject> object_;
    base::Callback<void()> onFinish_;
    int use_ = 0;                        // tweens of an earlier one may still tell it of their end
    std::weak_ptr<XUITweenGroup> held_;  // by its tweens
};

}  // namespace XUI
