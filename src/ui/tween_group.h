// Several tweens played as one.
#pragma once

#include "framework/tween/base_tweener.h"

namespace XUI {

// The callbacks of its tweens keep a group alive, so onFinish is called even if the script has dropped the group.
class XUITweenGroup : public std::enable_shared_from_this<XUITweenGroup> {
public:
    using Tweener = Framework::BaseTweener;

    // Groups all tweens of the object, but not its children's. Returns null and logs a warning if there is no object.
    static std::shared_ptr<XUITweenGroup> Create(engine::SceneObject* object);
    // Returns null for an empty list.
    static std::shared_ptr<XUITweenGroup> CreateWithTweeners(const std::vector<base::Ref<Tweener>>& tweeners);
    static void Release(const std::shared_ptr<XUITweenGroup>& group);

    XUITweenGroup() = default;
    XUITweenGroup(const XUITweenGroup&) = delete;
    void Init(engine::SceneObject* object);
    void InitWithTweeners(const std::vector<base::Ref<Tweener>>& tweeners);
    void Fini();

    void Stop();  // each tween stays where it is
    void PlayForward();
    void PlayReverse();
    void PlayStartToEnd();
    void PlayEndToStart();
    void StopAndResetToStart();

    // Called when all tweens that run once have finished. Endless tweens don't count; if there are no others, it is
    // never called.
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
    int use_ = 0;                        // incremented by Fini, so that callbacks of earlier tweens are ignored
    std::weak_ptr<XUITweenGroup> held_;  // expired once no tween's callback owns the group
};

}  // namespace XUI
