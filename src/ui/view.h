// What the player sees of a widget: the copy of a template, in one variant for upright and one for wide screens.
#pragma once

#include "engine/canvas/rect_transform.h"
#include "resources/resource_manager.h"
#include "ui/serializer.h"
#include "ui/tween_group.h"

namespace XUI {

// On the root of a view's template: what stands on it in the player's language.
class XUILocalizedContent : public engine::Component {
public:
    virtual void OnLocalization() = 0;
    virtual void OnEmptyLocalization() = 0;
    virtual void Clear() = 0;
};

class XUIWidget;

class XUIView {
public:
    enum class LoadState { None, Loading, Ok, Clear };

    // The widget hears whenever a variant is bound or can't be loaded, and when the view lets go of them.
    XUIView(std::string resName, XUIWidget& widget);
    ~XUIView();
    XUIView(const XUIView&) = delete;

    void Load();  // the variant for the screen as it is, unless one is bound
    void Unload();
    LoadState State() const { return state_; }

    // Whether the bound variant is the one for the screen as it is; BindRes sees to it that it is, perhaps later.
    bool CheckBindRes() const;
    void BindRes();

    // Below a parent, it lies as its template says.
    void SetParent(engine::Transform* parent);
    bool Visible() const { return isVisible_; }
    void SetVisible(bool isVisible);  // opens with its tweens

    // Of the bound variant; none, and nothing happens, without one.
    engine::SceneObject* XUIObject() const;
    engine::RectTransform* XUIRectTrans() const;  // once it has a parent
    void PlayOpenTweener();
    void EnableEventComponent(bool enabled);
    // Scripts ask for what the view's maker has listed. Anything else is looked for, with a warning.
    base::Object GetComponent(const std::string& name, const std::string& typeName) const;
    XUIAudio* GetAudioComponent(const std::string& name) const;
    std::shared_ptr<XUITweenGroup> CreateTweenGroup(int group) const;  // a new one each time
    void OnLocalization();
    void OnEmptyLocalization();

private:
    class ResData;
    struct Variant {
        Framework::ResourceRef resource;
        std::shared_ptr<ResData> data;
    };

    bool WantsEx() const;
    void OnArrival(bool isEx, const Framework::ResourceRef& resource);
    void Release(Variant& variant);

    std::string resName_;
    XUIWidget& widget_;
    LoadState state_ = LoadState::None;
    base::Ref<engine::Transform> parent_;
    bool isVisible_ = false;
    std::array<Variant, 2> variants_;  // upright, wide
    std::shared_ptr<ResData> bound_;
};

}  // namespace XUI
