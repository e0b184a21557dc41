/*
 * Lays out canvases and turns their trees of objects into draw commands. In each frame UpdateAll
 * fits the root canvases to their screen or camera, runs the layout, and lets Update refresh the
 * meshes. Collect flattens a tree into parts and a list of settings for alpha and clipping, and
 * Set recomputes those settings without walking the tree. Canvases drawn for a camera go through
 * DrawFor and overlays through DrawOverlays, both in the order of InOrder.
 */
#include "engine/canvas/canvas.h"

#include "engine/canvas/graphic.h"
#include "engine/canvas/mask.h"
#include "engine/graphics/screen.h"
#include "engine/scene_object.h"
#include "engine/world.h"

namespace engine {

using namespace base;

DESCRIBE(CanvasPlace, "CanvasPlace") {
    VALUES(Overlay, Camera, World);
}

DESCRIBE(Canvas, "Canvas") {
    type.base<Component>();
    MEMBERS(place, worldCamera, planeDistance, sortingOrder);
    type.property("scaleFactor", &Canvas::ScaleFactor);
    type.function("ForceUpdateCanvases", &Canvas::UpdateAll);
}

DESCRIBE(CanvasScaler, "CanvasScaler") {
    type.base<Component>();
    MEMBERS(referenceResolution);
}

DESCRIBE(CanvasGroup, "CanvasGroup") {
    type.base<Component>();
    MEMBERS(alpha, interactable, blocksRaycasts);
}

namespace {

struct Canvases {
    explicit Canvases(Engine& engine) { engine.AddStep(Engine::Stage::Layout, &Canvas::UpdateAll); }
};

}  // namespace

void Canvas::OnAttach() {
    // FitTo relies on this component without checking.
    GetObject().GetOrAdd<RectTransform>();
}

void Canvas::OnEnable() {
    Current().Service<Canvases>();
    Listed::OnEnable();
    if (IsRoot()) Fit();
}

void Canvas::OnDisable() {
    Listed::OnDisable();
    parts_.clear();
    // Goes with the parts: the old version would make the empty list look current.
    treeVersion_ = 0;
}

bool Canvas::IsRoot() const {
    const Transform* parent = GetTransform().Parent();
    // A canvas below another one is drawn as part of it, because Collect doesn't stop at canvases.
    return !parent || !parent->GetObject().GetAbove<Canvas>();
}

// Layout

void Canvas::UpdateAll() {
    // The order matters: layouts divide the size that Fit sets, and meshes depend on the sizes
    // that the layouts give.
    for (Canvas* canvas : InOrder()) canvas->Fit();
    Layout::Update();
    for (Canvas* canvas : InOrder()) canvas->Update();
    // A text may have found the font's atlas full, so that the font began a new one. Texts whose meshes still use the
    // old one are updated here.
    for (Canvas* canvas : InOrder())
        for (CanvasDraws::Part& part : canvas->parts_)
            if (part.renderer) part.renderer->Refresh(canvas->scaleFactor_);
}

void Canvas::MarkTree() {
    ++World::Get().treeVersion;
}

void Canvas::Update() {
    if (std::exchange(treeVersion_, World::Get().treeVersion) != treeVersion_) {
        parts_.clear();
        // Setting 0 is the base: full alpha, no clipping, and no group or mask of its own.
        settings_.assign(1, {});
        settings_[0].alpha = 1;
        Collect(GetObject(), 0);
    }
    Set();
    for (CanvasDraws::Part& part : parts_)
        if (part.renderer) part.renderer->Refresh(scaleFactor_);
}

Camera* Canvas::CameraBefore() const {
    return place == CanvasPlace::Camera ? worldCamera.Get() : nullptr;
}

Camera* Canvas::EventCamera() const {
    if (place != CanvasPlace::World) return CameraBefore();
    return worldCamera ? worldCamera.Get() : Camera::Main();
}

std::vector<Graphic*> Canvas::Graphics() const {
    std::vector<Graphic*> graphics;
    for (const CanvasDraws::Part& part : parts_)
        if (Graphic* graphic = part.renderer ? part.renderer->GetGraphic() : nullptr) graphics.push_back(graphic);
    return graphics;
}

void Canvas::Fit() {
    if (place == CanvasPlace::World) {
        scaleFactor_ = 1;
    } else if (const Camera* camera = CameraBefore()) {
        const Vector2 pixels(camera->PixelWidth(), camera->PixelHeight());
        // The height of the view at planeDistance, in units. An orthographic size of 5 gives 10;
        // over 500 pixels, that is 0.02 units per pixel.
        const float height = camera->orthographic ? camera->orthographicSize * 2
                                                  : std::tan(glm::radians(camera->fieldOfView) / 2) * 2 * planeDistance;
        const Transform& eye = camera->GetTransform();
        FitTo(pixels, eye.Position() + eye.Forward() * planeDistance, eye.Rotation(), height / pixels.y);
    } else {
        const Vector2 pixels(Screen::Get().width, Screen::Get().height);
        // One unit is one pixel here: 1920 by 1080 is centered at (960, 540), which puts the lower
        // left corner at the origin.
        FitTo(pixels, Vector3(pixels / 2.0f, 0), FromEuler(0, 0, 0), 1);
    }
}

void Canvas::FitTo(const Vector2& pixels, const Vector3& center, const Quaternion& rotation, float unitsPerPixel) {
    const auto* scaler = GetObject().Get<CanvasScaler>();
    scaleFactor_ = scaler && scaler->IsEnabled() ? scaler->ScaleFor(pixels) : 1;
    auto& rect = *GetObject().Get<RectTransform>();
    rect.SetPivot({0.5f, 0.5f});
    rect.SetSize(pixels / scaleFactor_);
    // Setting the transform marks everything on the canvas as moved, so it is only done after a change.
    Fitted now{center, rotation, scaleFactor_ * unitsPerPixel, rect.Version()};
    if (now == fitted_) return;
    rect.SetLocalScale(Vector3(now.scale));
    rect.SetPosition(center);
    rect.SetRotation(rotation);
    now.version = rect.Version();
    fitted_ = now;
}

float CanvasScaler::ScaleFor(const Vector2& pixels) const {
    const Vector2 scale = pixels / max(referenceResolution, Vector2(1));
    // The smaller factor keeps the whole reference area visible: 1920 by 1080 for 800 by 600 gives
    // 1.8, not 2.4.
    return std::min(scale.x, scale.y);
}

bool CanvasGroup::AllowsInteraction(const SceneObject& object) {
    // A single enabled group that isn't interactable decides, however far above it is.
    for (const Transform* at = &object.GetTransform(); at; at = at->Parent())
        if (const auto* group = at->GetObject().Get<CanvasGroup>())
            if (group->IsEnabled() && !group->interactable) return false;
    return true;
}

std::optional<ClipArea> Canvas::Within(const CanvasMask& mask, const ClipArea* outer) const {
    const auto* rect = dynamic_cast<const RectTransform*>(&mask.GetTransform());
    if (!rect) return std::nullopt;
    // The corners are reduced to an upright rectangle on the canvas, so a rotated mask clips by
    // its bounds. Starting inside out lets the first corner replace both.
    Vector2 min(std::numeric_limits<float>::infinity()), max = -min;
    for (const Vector3& corner : rect->WorldCorners()) {
        const Vector2 place(GetTransform().InverseTransformPoint(corner));
        min = glm::min(min, place);
        max = glm::max(max, place);
    }
    ClipArea clip;
    // Kept from before the cut with the outer area, since the shape spans the whole mask. The
    // minimum allows the divisions in placeOn.
    const Vector2 ownMin = min, ownSize = glm::max(max - min, Vector2(0.001f));
    if (outer) {
        min = glm::max(min, outer->rect.Position());
        max = glm::min(max, outer->rect.Position() + outer->rect.Size());
    }
    const Vector2 size = glm::max(max - min, Vector2(0));
    clip.rect = {min.x, min.y, size.x, size.y};
    // `worldToRect` maps the clip area to 0..1. That is impossible for an area without size: all points are mapped to
    // -1 then, so that everything is clipped.
    const bool isEmpty = size.x <= 0 || size.y <= 0;
    const Vector2 scale = isEmpty ? Vector2(0) : 1.0f / size, shift = isEmpty ? Vector2(-1) : -min * scale;
    clip.worldToRect = TRS({shift, 0}, FromEuler(0, 0, 0), {scale, 1}) * GetTransform().WorldToLocal();

    // The shape covers a rectangle (`corner`, `whole`), of which the clip area may be only a part. Returns the scale
    // (x, y) and the offset (z, w) of the shape's coordinates for that part.
    auto placeOn = [&](const Vector2& corner, const Vector2& whole, const Vector4& placement) {
        // With a mask from 0 to 100 of which 50 to 100 is left, scale and offset are both 0.5.
        const Vector2 part = size / whole, start = (min - corner) / whole;
        const Vector2 uvSize(placement), uv(placement.z, placement.w);
        return Vector4(uvSize * part, uv + uvSize * start);
    };
    const SpriteImage* image = mask.Shape();
    if (const Ref<Sprite> sprite = image ? image->SeenSprite() : nullptr; sprite && sprite->texture) {
        const Vector2 texture(sprite->texture->Width(), sprite->texture->Height());
        const SpriteImage::Borders borders = image->SlicedBorders();
        const Vector4 inTexture(sprite->rect.Size() / texture, sprite->rect.Position() / texture);
        clip.shape = sprite->texture;
        clip.slices = {placeOn(ownMin, ownSize, {1, 1, 0, 0}), borders.ofRect, borders.ofSprite, Vector4(0)};
        // For a sliced shape, the first slice vector carries the visible part, and this one keeps
        // the sprite's place in the texture. The slices are filled in first because IsSliced is
        // asked here.
        clip.shapePlacement = clip.IsSliced() ? inTexture : placeOn(ownMin, ownSize, inTexture);
    } else if (outer && outer->shape) {
        clip.shape = outer->shape;
        clip.shapePlacement = outer->shapePlacement;
        clip.slices = outer->slices;
        Vector4& place = clip.IsSliced() ? clip.slices[0] : clip.shapePlacement;
        place = placeOn(outer->rect.Position(), glm::max(outer->rect.Size(), Vector2(0.001f)), place);
    }
    return clip;
}

// Collects the active parts in the order of the tree. They are kept until the tree changes, so inactive objects, such
// as the hidden rows of a long list, cost nothing in a frame.
void Canvas::Collect(const SceneObject& object, size_t setting) {
    if (!object.IsActive()) return;
    if (const auto* group = object.Get<CanvasGroup>(); group && group->IsActiveAndEnabled()) {
        // Settings are appended on the way down, so each stands after the one it refers to.
        settings_.push_back({setting, group, nullptr, 1, {}, nullptr});
        setting = settings_.size() - 1;
    }
    const auto* mask = object.Get<CanvasMask>();
    if (mask && !mask->IsActiveAndEnabled()) mask = nullptr;
    if (auto* renderer = object.Get<CanvasRenderer>(); renderer && renderer->IsActiveAndEnabled() && renderer->IsUsed())
        parts_.push_back({renderer, setting, mask});
    if (mask) {
        // Added after the object's own part, so a mask clips its children but not its own graphic.
        settings_.push_back({setting, nullptr, mask, 1, {}, nullptr});
        setting = settings_.size() - 1;
    }
    for (const Transform* child : object.GetTransform().Children()) Collect(child->GetObject(), setting);
}

void Canvas::Set() {
    // Going forward is enough, as `above` has a lower index and is finished already. A group of
    // 0.5 in one of 0.8 gets 0.4.
    for (size_t i = 1; i < settings_.size(); ++i) {
        Setting& setting = settings_[i];
        const Setting& above = settings_[setting.above];
        setting.alpha = above.alpha * (setting.group ? setting.group->alpha : 1);
        setting.clipArea = setting.mask ? Within(*setting.mask, above.clip) : std::nullopt;
        // Points into the list itself, so the clips hold only as long as settings_ doesn't grow.
        setting.clip = setting.clipArea ? &*setting.clipArea : setting.mask ? nullptr : above.clip;
    }
    for (CanvasDraws::Part& part : parts_) {
        part.alpha = part.mask && part.mask->HidesOwnGraphic() ? 0.0f : settings_[part.setting].alpha;
        part.clip = settings_[part.setting].clip;
    }
}

// Drawing

std::vector<Canvas*> Canvas::InOrder() {
    std::vector<Canvas*> roots = All();
    std::erase_if(roots, [](const Canvas* canvas) { return !canvas->IsRoot(); });
    // Higher orders are drawn later and so lie on top; equal ones keep their order in the list.
    std::stable_sort(roots.begin(), roots.end(),
                     [](const Canvas* a, const Canvas* b) { return a->sortingOrder < b->sortingOrder; });
    return roots;
}

void Canvas::Draw(DrawList& list, int cullingMask) {
    draws_.Update(parts_, GetTransform());
    draws_.AddTo(list, cullingMask);
}

void Canvas::DrawFor(const Camera& camera, DrawList& list) {
    // World canvases are drawn for every camera, the others for their own one; an overlay has none
    // and never matches.
    for (Canvas* canvas : InOrder())
        if (canvas->place == CanvasPlace::World || canvas->CameraBefore() == &camera)
            canvas->Draw(list, camera.cullingMask);
}

void Canvas::DrawOverlays(DrawList& list) {
    std::vector<Canvas*> overlays = InOrder();
    std::erase_if(overlays, [](const Canvas* canvas) { return !canvas->IsOverlay(); });
    if (overlays.empty()) return;

    const Screen& screen = Screen::Get();
    ViewCommand view{};
    const bool hasPicture = std::any_of(list.begin(), list.end(), [](const auto& command) {
        const auto* other = std::get_if<ViewCommand>(&command);
        const auto* copy = std::get_if<CopyCommand>(&command);  // the result of an image effect
        return (other && other->target.isScreen) || (copy && copy->target.isScreen);
    });
    // A picture that is already on the screen must stay, so only the depth is cleared then.
    view.clear = hasPicture ? ClearFlags::Depth : ClearFlags::SolidColor;
    view.background = Color::BLACK;
    // Overlays are fitted at z = 0, in the middle of the depth range, which leaves room for parts
    // on either side.
    view.worldToCamera = ViewMatrix({0, 0, -OVERLAY_DEPTH}, FromEuler(0, 0, 0));
    // Matches the one unit per pixel that Fit uses for overlays.
    view.projection = Orthographic(0, float(screen.width), 0, float(screen.height), 0, OVERLAY_DEPTH * 2);
    list.push_back(std::move(view));
    // -1 has all bits set and so lets every layer through.
    for (Canvas* canvas : overlays) canvas->Draw(list, -1);
}

}  // namespace engine
