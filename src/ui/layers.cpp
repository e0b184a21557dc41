/*
 * Looks up the interface's root objects by name, and below them a layer and a mask for each kind
 * in `XUIType::KINDS`. Init stores what it finds, and the other methods work on these references,
 * skipping those that are null. Fini drops the touch masks and the tween, but keeps the references
 * to roots and layers.
 */
#include "ui/layers.h"

#include "engine/scene.h"

namespace XUI {

using namespace base;
using engine::SceneObject, engine::Transform;

namespace {

// Also called for its effect alone: the object found survives scene changes.
SceneObject* FindRoot(const char* name) {
    SceneObject* root = engine::Scene::Find(name);
    if (root) root->KeepAcrossScenes();
    return root;
}

SceneObject* ObjectAt(const Transform* parent, const char* path) {
    Transform* found = parent ? parent->Find(path) : nullptr;
    return found ? &found->GetObject() : nullptr;
}

engine::Camera* CameraOf(const Ref<SceneObject>& root) {
    auto* canvas = root ? root->Get<engine::Canvas>() : nullptr;
    return canvas ? canvas->EventCamera() : nullptr;
}

}  // namespace

void XUILayers::Init(const Callback<void()>& onTouchBesideDialog) {
    root = FindRoot("XUIRoot");
    FindRoot("XUIRootScreen");
    rootScene = FindRoot("XUIRootScene");
    rootBoard = FindRoot("XUIRootBoard");
    sceneCamera = CameraOf(rootScene);
    boardCamera = CameraOf(rootBoard);
    for (size_t i = 0; i < layers_.size(); ++i) {
        const auto type = UIType(i);
        const XUIKind& kind = XUIType::KINDS[i];
        // Scene and board widgets have roots of their own; all other types lie below "XUIRoot".
        const auto& above = type == UIType::Scene ? rootScene : type == UIType::Board ? rootBoard : root;
        if (!above || !kind.layer) continue;
        layers_[i] = above->GetTransform().Find(kind.layer);
        // The mask's path starts at the layer, so `layers_[i]` must be set first. Only the
        // dialogs' mask reports touches.
        if (kind.mask)
            masks_[i] = std::make_unique<XUITouchMask>(ObjectAt(Of(type), kind.mask),
                                                       type == UIType::Dialog ? onTouchBesideDialog : nullptr);
    }
    // Everything below belongs to "XUIRoot"; layers of the other two roots have been found by now.
    if (!root) return;
    canvasScaler_ = root->Get<engine::CanvasScaler>();
    maskWindow_ = ObjectAt(Of(UIType::Window), "MaskWindow");
    tweenMaskWindow_ = XUITweenGroup::Create(maskWindow_.Get());
    if (SceneObject* mask = ObjectAt(Of(UIType::Loading), "MaskCinema")) maskCinema = mask->Get<engine::Graphic>();
    maskRoot = ObjectAt(&root->GetTransform(), "MaskRoot");
    if (maskRoot) maskRoot->SetActive(false);
}

void XUILayers::Fini() {
    Enable(true);
    masks_ = {};
    XUITweenGroup::Release(std::exchange(tweenMaskWindow_, nullptr));
    for (SceneObject* mask : {maskRoot.Get(), maskWindow_.Get(), maskCinema ? &maskCinema->GetObject() : nullptr})
        if (mask) mask->SetActive(false);
}

void XUILayers::FitScreen(bool isWide) const {
    // The same two lengths, swapped when the screen is turned.
    if (canvasScaler_) canvasScaler_->referenceResolution = isWide ? Vector2(1280, 720) : Vector2(720, 1280);
}

void XUILayers::Enable(bool enable) const {
    // The types Scene and Board are absent, so widgets that stand in the world stay as they are.
    for (UIType type : {UIType::Main, UIType::Window, UIType::Dialog, UIType::MessageBox, UIType::Pop, UIType::Tips,
                        UIType::Guide, UIType::Loading})
        if (Transform* layer = Of(type)) layer->GetObject().SetActive(enable);
}

// `type` is used as an index, so it must be one of the kinds in `XUIType::KINDS`.
void XUILayers::EnableMask(UIType type, bool enable) const {
    if (auto& mask = masks_[size_t(type)]) mask->SetEnabled(enable);
}

bool XUILayers::IsMasked(UIType type) const {
    auto& mask = masks_[size_t(type)];
    return mask && mask->IsEnabled();
}

void XUILayers::EnableWindowMask(bool enable) const {
    if (!maskWindow_) return;
    maskWindow_->SetActive(enable);
    // The tween plays only when the mask appears; hiding takes effect at once.
    if (enable && tweenMaskWindow_) tweenMaskWindow_->PlayStartToEnd();
}

}  // namespace XUI
