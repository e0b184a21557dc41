/*
 * Loads a widget's view in up to two variants, normal and Ex, and forwards calls to the one that
 * is bound. Load goes to BindRes, which binds the wanted variant if it is there and otherwise
 * requests it; OnArrival builds a ResData and calls Load again, so that the choice is made anew. A
 * variant that isn't wanted at the moment stays in variants_ for later. state_ goes from None
 * through Loading to Ok, and Unload leads through Clear back to None.
 */
#include "ui/view.h"

#include "base/format.h"
#include "framework/helpers/extensions.h"
#include "ui/audio.h"
#include "ui/manager.h"

namespace XUI {

using namespace base;
using engine::RectTransform, engine::SceneObject, engine::Transform;
using Framework::ResourceManager, Framework::ResourceRef;

// One variant of the view: a copy of its template, and references to its parts.
class XUIView::ResData {
public:
    ResData(const SceneObject& original, std::string resName, bool isEx, Callback<void()> onLost);
    ~ResData();

    bool IsEx() const { return isEx_; }
    SceneObject* Object() const { return object_.Get(); }
    RectTransform* RectTrans() const { return rectTrans_.Get(); }
    void SetParent(Transform* parent);
    void SetVisible(bool isVisible);
    void PlayOpenTweener();

    base::Object GetComponent(const std::string& name, const std::string& typeName) const;
    XUIAudio* GetAudioComponent(const std::string& name) const;

    Ref<XUISerializer> serializer;
    Ref<XUILocalizedContent> localization;
    bool isDeaf = false;  // scripts have disabled the player's input

private:
    Transform* Find(const std::string& name) const;
    std::string Describe(const std::string& name) const;

    std::string resName_;
    bool isEx_;
    Ref<SceneObject> object_;
    // Empty until SetParent has been called with a parent.
    Ref<RectTransform> rectTrans_;
    // The template's rectangle. Callers may move the view, so SetParent resets it to this.
    Ref<const RectTransform> layout_;
    std::shared_ptr<XUITweenGroup> openTweener_;
    // By group id; a group without tweens is null.
    OrderedMap<int, std::shared_ptr<XUITweenGroup>> openRandomTweener_;
};

XUIView::ResData::ResData(const SceneObject& original, std::string resName, bool isEx, Callback<void()> onLost)
    : resName_(std::move(resName)), isEx_(isEx), layout_(original.Get<RectTransform>()) {
    object_ = &original.Clone();
    object_->KeepAcrossScenes();
    object_->SetActive(true);  // OnDestroy is only called for objects that were active once
    serializer = &object_->GetOrAdd<XUISerializer>();
    serializer->OnLost = std::move(onLost);
    localization = object_->Get<XUILocalizedContent>();
    // The lists belong to the copy, so these groups move the copy's tweens and not the template's.
    openTweener_ = XUITweenGroup::CreateWithTweeners(serializer->openTweenerList);
    for (int group : serializer->openRandomTweenerIDList)
        openRandomTweener_[group] =
            XUITweenGroup::CreateWithTweeners(TweenersOf(serializer->openRandomTweenerList, group));
    // The copy stays hidden until SetVisible shows it.
    object_->SetActive(false);
}

XUIView::ResData::~ResData() {
    // Comes first, so that destroying the object below isn't reported to the widget as a loss.
    if (serializer) serializer->OnLost = nullptr;
    XUITweenGroup::Release(openTweener_);
    for (auto& [id, group] : openRandomTweener_) XUITweenGroup::Release(group);
    if (serializer) serializer->Clear();
    if (localization) localization->Clear();
    if (object_) object_->Destroy();
}

void XUIView::ResData::SetParent(Transform* parent) {
    if (!object_) return;
    object_->GetTransform().SetParent(parent);
    // Detaching leaves the rectangle as it is; it is reset when the next parent is set.
    if (!parent) return;
    rectTrans_ = object_->Get<RectTransform>();
    if (!rectTrans_ || !layout_) return;
    rectTrans_->SetAnchorMin(layout_->AnchorMin());
    rectTrans_->SetAnchorMax(layout_->AnchorMax());
    rectTrans_->SetOffsetMin(layout_->OffsetMin());
    rectTrans_->SetOffsetMax(layout_->OffsetMax());
    // Read after anchors and offsets have been set, because these determine x and y. Only z is
    // taken from the template.
    Vector3 position = rectTrans_->LocalPosition();
    position.z = layout_->LocalPosition().z;
    rectTrans_->SetLocalPosition(position);
    rectTrans_->SetLocalRotation(layout_->LocalRotation());
    rectTrans_->SetLocalScale(layout_->LocalScale());
}

void XUIView::ResData::SetVisible(bool isVisible) {
    if (!object_) return;
    object_->SetActive(isVisible);
    if (isVisible) PlayOpenTweener();
}

void XUIView::ResData::PlayOpenTweener() {
    // Tweens are started only on a visible view; SetVisible activates the object before it calls
    // this.
    if (!object_ || !object_->IsActive()) return;
    if (openTweener_) openTweener_->PlayStartToEnd();
    if (openRandomTweener_.empty() || !serializer) return;
    // Returns all random tweens to their start, so that nothing remains of the group chosen last
    // time.
    for (auto& tweener : serializer->openRandomTweenerList) {
        if (!tweener) continue;
        tweener->ResetToStart();
        tweener->SetEnabled(false);
    }
    auto& groups = serializer->openRandomTweenerIDList;
    if (groups.empty()) return;
    // Draws from the list and not from the map, so an id that is listed twice takes two places in
    // the draw.
    const int chosen = groups[engine::Current().GetRandom().Int(0, int(groups.size()))];
    if (auto* group = openRandomTweener_.Find(chosen); group && *group) (*group)->PlayStartToEnd();
}

std::string XUIView::ResData::Describe(const std::string& name) const {
    return Format("{0} XUI name = {1}  isEx = {2}", name, resName_, isEx_);
}

Transform* XUIView::ResData::Find(const std::string& name) const {
    if (!object_) return nullptr;
    Transform& root = object_->GetTransform();
    // The view's own name stands for its root; other names are searched for below it.
    return name == resName_ ? &root : Framework::ExtendedTransform::DeepFindEx(&root, name);
}

base::Object XUIView::ResData::GetComponent(const std::string& name, const std::string& typeName) const {
    // The serializer's list comes first. If the name isn't listed, or its object is missing, the
    // search goes on by name through the hierarchy, with a warning.
    if (auto* listed = serializer ? serializer->GetComponent(name, typeName) : nullptr) {
        if (!listed->Object.IsMissing()) return listed->Object;
        log::Error("XUIError: componentData error ! ComponentName = " + Describe(name));
    }
    log::Warning("XUIWarning: Can not found Component: ComponentName = " + Describe(name));
    Transform* found = Find(name);
    if (!found) {
        log::Error("Can not found transform ! ComponentName = " + Describe(name));
        return {};
    }
    // For these types the caller gets the scene object itself, not a component of it.
    const bool wantsObject = typeName.find("SceneObject") != typeName.npos || typeName.find("XUI.") != typeName.npos;
    if (wantsObject) return ObjectOf(&found->GetObject());
    return ObjectOf(found->GetObject().Get(typeName));
}

XUIAudio* XUIView::ResData::GetAudioComponent(const std::string& name) const {
    // A listed entry is final: even if its audio component is null, the hierarchy isn't searched.
    if (auto* listed = serializer ? serializer->GetAudioComponent(name) : nullptr) return listed->audioComponent.Get();
    if (Transform* found = Find(name)) return found->GetObject().Get<XUIAudio>();
    log::Warning(
        Format("Can not found transform ! ComponentName = XUIAudio, AudioName = {0}, XUIWindow name = {1}  "
               "isEx = {2}",
               name, resName_, isEx_));
    return nullptr;
}

// Loading

XUIView::XUIView(std::string resName, XUIWidget& widget) : resName_(std::move(resName)), widget_(widget) {}

XUIView::~XUIView() {
    // Frees the variants without telling the widget, unlike Unload.
    for (Variant& variant : variants_) Release(variant);
}

bool XUIView::WantsEx() const {
    // The Ex variant is used only if both the manager is in Ex mode and this view's name matches.
    return XUIManager::IsEx() && XUIManager::CheckViewMatch(resName_);
}

void XUIView::Load() {
    // In state Ok this does nothing, so a second variant that arrives late doesn't replace the
    // bound one. Changing variants takes a call of BindRes.
    if (state_ == LoadState::None || state_ == LoadState::Loading) BindRes();
}

void XUIView::BindRes() {
    const bool isEx = WantsEx();
    Variant& variant = variants_[isEx];
    if (variant.data) {
        bound_ = variant.data;
        // When a tutorial ends, it enables the input of the variant that is bound then, not that of this one.
        if (bound_->isDeaf) EnableEventComponent(true);
        // Set before the widget is told, so that it finds the view loaded.
        state_ = LoadState::Ok;
        return widget_.OnLoadedPart();
    }
    state_ = LoadState::Loading;
    // A resource without data means that its request is still under way; OnArrival will continue
    // from there.
    if (variant.resource) return;  // already loading
    // For "XUIWindowMail" this gives "prefabs/ui/XUIWindowMail" or "prefabs/ui/XUIWindowMail_ex".
    const std::string path = "prefabs/ui/" + resName_ + (isEx ? "_ex" : "");
    variant.resource = ResourceManager::Instance().LoadAsync(
        path, [this, isEx](const ResourceRef& resource) { OnArrival(isEx, resource); });
}

void XUIView::OnArrival(bool isEx, const ResourceRef& resource) {
    Variant& variant = variants_[isEx];
    auto* original = resource ? dynamic_cast<SceneObject*>(resource->Asset()) : nullptr;
    if (original && state_ != LoadState::Clear) {
        variant.data = std::make_shared<ResData>(*original, resName_, isEx, [this] { widget_.OnLostView(); });
        // The parent may have been set before the variant arrived; SetParent keeps it in parent_
        // for this purpose.
        variant.data->SetParent(parent_.Get());
        return Load();
    }
    Release(variant);
    if (!original)
        log::Warning(Format("XUI Error:Load UI resource {0} faild! resName = {1}", isEx ? "Ex" : "Normal", resName_));
    // If the screen was turned while this variant loaded, the other one is needed now.
    isEx == WantsEx() ? widget_.GiveUp() : Load();
}

void XUIView::Release(Variant& variant) {
    // Both references are dropped before the resource is unloaded, so that the copy goes before
    // its template, unless a caller such as SetVisible still holds the data.
    if (bound_ == variant.data) bound_ = nullptr;
    variant.data = nullptr;
    if (variant.resource) ResourceManager::Instance().Unload(std::exchange(variant.resource, nullptr));
}

bool XUIView::CheckBindRes() const {
    // True for a view whose name doesn't match, even if nothing is bound. For the others, the
    // bound variant must fit the current mode.
    return !XUIManager::CheckViewMatch(resName_) || (bound_ && bound_->IsEx() == XUIManager::IsEx());
}

void XUIView::Unload() {
    // While the state is Clear, Load does nothing and OnArrival creates no data. The widget is
    // told before the variants are released, so it can still reach the bound view.
    state_ = LoadState::Clear;
    widget_.OnUnloadedPart();
    for (Variant& variant : variants_) Release(variant);
    state_ = LoadState::None;
    isVisible_ = false;
}

// What is shown

void XUIView::SetParent(Transform* parent) {
    parent_ = parent;
    for (Variant& variant : variants_)
        if (variant.data) variant.data->SetParent(parent);
}

void XUIView::SetVisible(bool isVisible) {
    isVisible_ = isVisible;
    // The local copy keeps the data alive if activating the object leads to Unload. With nothing
    // bound, showing starts a load only from None; hiding loads nothing.
    if (auto bound = bound_)
        bound->SetVisible(isVisible);
    else if (isVisible && state_ == LoadState::None)
        Load();
}

SceneObject* XUIView::XUIObject() const {
    return bound_ ? bound_->Object() : nullptr;
}

RectTransform* XUIView::XUIRectTrans() const {
    return bound_ ? bound_->RectTrans() : nullptr;
}

void XUIView::PlayOpenTweener() {
    if (auto bound = bound_) bound->PlayOpenTweener();
}

void XUIView::EnableEventComponent(bool enabled) {
    if (!bound_ || !bound_->serializer) return;
    // Remembered for each variant, so that BindRes can enable the input again when it returns to
    // one that was left disabled.
    bound_->isDeaf = !enabled;
    bound_->serializer->EnableEventComponent(enabled);
}

base::Object XUIView::GetComponent(const std::string& name, const std::string& typeName) const {
    return bound_ ? bound_->GetComponent(name, typeName) : base::Object();
}

XUIAudio* XUIView::GetAudioComponent(const std::string& name) const {
    return bound_ ? bound_->GetAudioComponent(name) : nullptr;
}

std::shared_ptr<XUITweenGroup> XUIView::CreateTweenGroup(int group) const {
    // Each call creates a new group from the bound variant's tweens; the result is null if none
    // belong to `group`.
    if (!bound_ || !bound_->serializer) return nullptr;
    return XUITweenGroup::CreateWithTweeners(TweenersOf(bound_->serializer->groupTweenerList, group));
}

void XUIView::OnLocalization() {
    if (bound_ && bound_->localization) bound_->localization->OnLocalization();
}

void XUIView::OnEmptyLocalization() {
    if (bound_ && bound_->localization) bound_->localization->OnEmptyLocalization();
}

}  // namespace XUI
