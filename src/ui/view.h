// The visible part of a widget: a copy of a template. Some views have a second variant, for wide screens.
#pragma once

#include "engine/canvas/rect_transform.h"
#include "resources/resource_manager.h"
#include "ui/serializer.h"
#include "ui/tween_group.h"

namespace XUI {

// Base of the component on a view's root that shows the view's texts and pictures in the player's language.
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

    // The widget is notified when a variant is bound, when the needed one fails to load, and when the view is unloaded
    // or destroyed.
    XUIView(std::string resName, XUIWidget& widget);
    ~XUIView();
    XUIView(const XUIView&) = delete;

    void Load();  // loads the variant for the current screen, unless one is bound
    void Unload();
    LoadState State() const { return state_; }

    // Whether the bound variant is the one for the current screen. BindRes binds that one, after loading it if
    // necessary.
    bool CheckBindRes() const;
    void BindRes();

    // Also resets the view to the layout of its template, unless the parent is null.
    void SetParent(engine::Transform* parent);
    bool Visible() const { return isVisible_; }
    void SetVisible(bool isVisible);  // plays the opening tweens when it is shown

    // These concern the bound variant. Without one, they return null or do nothing.
    engine::SceneObject* XUIObject() const;
    engine::RectTransform* XUIRectTrans() const;  // null until the view has a parent
    void PlayOpenTweener();
    void EnableEventComponent(bool enabled);
    // Looks the component up in the view's XUISerializer. If it isn't listed there, logs a warning and searches the
    // view's objects for the name.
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
    std::array<Variant, 2> variants_;  // the usual one, and the one for wide screens
    std::shared_ptr<ResData> bound_;
};

}  // namespace XUI
