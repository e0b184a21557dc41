/*
 * Gives an enabled control with a prefab a render unit and shows that unit's texture. The control
 * asks the manager, which finds a unit with the same picture or builds one, and hands it back
 * through SetRenderUnit. That method also gives units up: it counts the users, and the manager
 * drops a unit from its list when the count falls to zero. Enabling, disabling and changing the
 * prefab all go through these steps.
 */
#include "ui/controls/dynamic_texture.h"

#include "base/format.h"
#include "engine/graphics/screen.h"
#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using engine::SceneObject;

DESCRIBE(XUIDynamicTextureRenderUnit, "XUI.XUIDynamicTextureRenderUnit") {
    using Self = XUIDynamicTextureRenderUnit;
    PROPERTIES(Content, PosIndex);
    type.property("RenderTexture", &Self::Texture);
}

DESCRIBE(XUIDynamicTextureManager, "XUI.XUIDynamicTextureManager") {
    using Self = XUIDynamicTextureManager;
    MEMBERS(PerformanceCheck);
    PROPERTIES(Root);
    type.staticProperty("Instance", []() -> Self& { return Self::Instance(); });
}

DESCRIBE(XUIDynamicTexture, "XUI.XUIDynamicTexture") {
    using Self = XUIDynamicTexture;
    type.base<engine::RawImage>();
    MEMBERS(width, height, background, size, SetPrefab);
    type.field("_tempAlpha", &Self::hiddenAlpha);
    type.stored(
        "prefab", [](const Self& self) { return Ref<SceneObject>(self.Prefab()); },
        [](Self& self, const Ref<SceneObject>& prefab) { self.SetPrefab(prefab.Get()); });
    PROPERTIES(PrefabClone);
    type.property("RenderUnit", &Self::RenderUnit, &Self::SetRenderUnit);
}

// The render unit

int XUIDynamicTextureRenderUnit::ScaledSize(int size) {
    constexpr float LARGEST = 4096;  // nearly every device supports render textures of this size
    const float scale = float(engine::Screen::Get().height) / STANDARD_HEIGHT;
    // On a screen 1620 pixels high the scale is 2, so 256 becomes 512, and 3000 is cut from 6000
    // to 4096. The lower bound gives a size of zero or less a texture of one pixel.
    return int(std::lround(std::clamp(float(size) * scale, 1.0f, LARGEST)));
}

XUIDynamicTextureRenderUnit::XUIDynamicTextureRenderUnit(const XUIDynamicTexture& control, engine::Transform& parent,
                                                         int posIndex)
    : posIndex_(posIndex), prefabId_(control.Prefab()->Id()) {
    constexpr float UNIT_SIZE = 100, CHUNK_OFFSET = -1000, CAMERA_OFFSET = -5, FAR_CLIP_PLANE = 100;
    constexpr int CHUNK_WIDTHCOUNT = 10, RENDER_TEXTURE_DEPTH = 16;
    root_ = &SceneObject::Create("Unit", &parent);
    // Ten units stand in a row, 100 apart. Place 23 is column 3 of row 2, at (-700, -800).
    const int column = posIndex % CHUNK_WIDTHCOUNT, row = posIndex / CHUNK_WIDTHCOUNT;
    root_->GetTransform().SetPosition(
        {float(column) * UNIT_SIZE + CHUNK_OFFSET, float(row) * UNIT_SIZE + CHUNK_OFFSET, 0});

    texture_ =
        engine::RenderTexture::Temporary(ScaledSize(control.width), ScaledSize(control.height), RENDER_TEXTURE_DEPTH);
    camera_ = &SceneObject::Create("Camera", &root_->GetTransform()).Add<engine::Camera>();
    camera_->GetTransform().SetLocalPosition({0, 0, CAMERA_OFFSET});
    camera_->nearClipPlane = 0;
    camera_->farClipPlane = FAR_CLIP_PLANE;
    camera_->targetTexture = texture_.get();
    camera_->clearFlags = engine::ClearFlags::SolidColor;
    camera_->backgroundColor = control.background;
    camera_->orthographic = true;
    camera_->orthographicSize = control.size;

    content_ = &control.Prefab()->Clone(&root_->GetTransform());
}

XUIDynamicTextureRenderUnit::~XUIDynamicTextureRenderUnit() {
    if (root_) root_->Destroy();
}

bool XUIDynamicTextureRenderUnit::CanShare(const XUIDynamicTexture& control) const {
    // The root is tested first: once it is destroyed, its child camera, which is read below, is
    // gone too.
    return root_ && texture_->Width() == control.width && texture_->Height() == control.height &&
           Approximately(camera_->backgroundColor, control.background) && camera_->orthographicSize == control.size &&
           prefabId_ == control.Prefab()->Id();
}

// The manager

XUIDynamicTextureManager& XUIDynamicTextureManager::Instance() {
    return engine::Current().Service<XUIDynamicTextureManager>();
}

void XUIDynamicTextureManager::Build(XUIDynamicTexture& control) {
    if (!root_) root_ = &SceneObject::Create("DynamicTexture");
    auto shared = std::find_if(units_.begin(), units_.end(), [&](auto& unit) { return unit->CanShare(control); });
    if (shared == units_.end()) {
        // Cloning a model can call Build again before this unit is in the list, so units under
        // construction count as well. With three finished units and no free places, the outer unit
        // gets place 3 and one inside its model gets 4.
        int place = int(units_.size()) + inTheMaking_++;
        struct Made {
            int& count;
            ~Made() { --count; }
        } made{inTheMaking_};
        if (!freePlaces_.empty()) {
            place = freePlaces_.front();
            freePlaces_.pop_front();
        }
        units_.push_back(std::make_shared<XUIDynamicTextureRenderUnit>(control, root_->GetTransform(), place));
        // Units nested in the model are added during construction, before this one, so this one is
        // last. The search result is taken anew because the list has grown.
        shared = units_.end() - 1;
    }
    control.SetRenderUnit(*shared);
}

void XUIDynamicTextureManager::Leave(XUIDynamicTextureRenderUnit& unit) {
    if (--unit.users_ > 0) return;
    // A unit that is not in the list must not free its place a second time. The caller has to hold
    // the unit, since its place is read after the erasure.
    if (std::erase_if(units_, [&](const auto& each) { return each.get() == &unit; }) == 0) return;
    units_.empty() ? freePlaces_.clear() : freePlaces_.push_back(unit.PosIndex());
}

void XUIDynamicTextureManager::PerformanceCheck() const {
    auto isLarge = [](const auto& unit) {
        return std::max(unit->Texture()->Width(), unit->Texture()->Height()) >= MAXIUMU_RENDER_TEXTURE_SIZE;
    };
    // A single large texture is accepted; from two on, each is reported. One side is enough:
    // 512x100 is large, 511x511 is not.
    if (std::count_if(units_.begin(), units_.end(), isLarge) < 2) return;
    for (const auto& unit : units_)
        if (isLarge(unit))
            log::Warning(Format("发现超大XUIDynamicTexture: {0}, {1}x{2}",
                                unit->Content() ? unit->Content()->Name() : "", unit->Texture()->Width(),
                                unit->Texture()->Height()));
}

// The control

void XUIDynamicTexture::SetRenderUnit(std::shared_ptr<XUIDynamicTextureRenderUnit> unit) {
    // Counted before the old unit leaves, so that setting the same unit again takes a sole user
    // from 1 to 2 and back, not to 0, which would remove the unit.
    if (unit) ++unit->users_;
    const auto left = std::exchange(unit_, std::move(unit));
    if (left) XUIDynamicTextureManager::Instance().Leave(*left);
    SetTexture(unit_ ? unit_->Texture() : nullptr);
}

void XUIDynamicTexture::SetPrefab(SceneObject* prefab) {
    // Null is let through, so the unit is given up even if the old prefab has been destroyed
    // meanwhile.
    if (prefab && prefab == prefab_.Get()) return;
    // BuildUnit does nothing while a unit is held, so the old one has to go first.
    SetRenderUnit(nullptr);
    prefab_ = prefab;
    BuildUnit();
}

void XUIDynamicTexture::BuildUnit() {
    if (prefab_ && GetTransform().IsChildOf(prefab_->GetTransform())) {
        log::Error(GetTransform().Path() + " would show itself without end");
        prefab_ = nullptr;
    }
    if (!unit_ && prefab_ && IsActiveAndEnabled()) XUIDynamicTextureManager::Instance().Build(*this);
}

void XUIDynamicTexture::OnEnable() {
    RawImage::OnEnable();
    BuildUnit();
}

void XUIDynamicTexture::OnDisable() {
    SetRenderUnit(nullptr);
    RawImage::OnDisable();
}

void XUIDynamicTexture::OnLateUpdate() {
    Color color = GetColor();
    // An alpha of 0.8 moves to hiddenAlpha when the prefab goes, and back when there is one again.
    // The tests for 0 keep later frames from overwriting the saved value.
    if (!prefab_ && color.a != 0)
        hiddenAlpha = std::exchange(color.a, 0.0f);
    else if (prefab_ && hiddenAlpha != 0)
        color.a = std::exchange(hiddenAlpha, 0.0f);
    SetColor(color);
}

}  // namespace XUI
