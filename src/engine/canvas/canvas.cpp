#include "engine/canvas/canvas.h"

#include "engine/canvas/graphic.h"
#include "engine/canvas/mask.h"
#include "engine/graphics/screen.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(CanvasPlace, "CanvasPlace") {
    type.value("Overlay", CanvasPlace::Overlay).value("Camera", CanvasPlace::Camera);
    type.value("World", CanvasPlace::World);
}

DESCRIBE(Canvas, "Canvas") {
    type.base<Component>();
    type.field("place", &Canvas::place).field("worldCamera", &Canvas::worldCamera);
    type.field("planeDistance", &Canvas::planeDistance).field("sortingOrder", &Canvas::sortingOrder);
    type.property("scaleFactor", &Canvas::ScaleFactor);
    type.function("ForceUpdateCanvases", &Canvas::UpdateAll);
}

DESCRIBE(CanvasScaler, "CanvasScaler") {
    type.base<Component>();
    type.field("referenceResolution", &CanvasScaler::referenceResolution);
    type.field("matchWidthOrHeight", &CanvasScaler::matchWidthOrHeight);
}

DESCRIBE(CanvasGroup, "CanvasGroup") {
    type.base<Component>();
    type.field("alpha", &CanvasGroup::alpha).field("interactable", &CanvasGroup::interactable);
    type.field("blocksRaycasts", &CanvasGroup::blocksRaycasts);
}

namespace {

struct Canvases {
    explicit Canvases(Engine& engine) { engine.AddStep(Engine::Stage::Layout, &Canvas::UpdateAll); }
};

}  // namespace

void Canvas::OnAttach() {
    GetObject().GetOrAdd<RectTransform>();
}

void Canvas::OnEnable() {
    Current().Service<Canvases>();
    RunningList<Canvas>::Get().Join(*this);
    if (IsRoot()) Fit();
}

void Canvas::OnDisable() {
    RunningList<Canvas>::Get().Leave(*this);
    parts_.clear();
}

bool Canvas::IsRoot() const {
    const Transform* parent = GetTransform().Parent();
    return !parent || !parent->GetObject().GetAbove<Canvas>();
}

// Layout

void Canvas::UpdateAll() {
    for (Canvas* canvas : InOrder()) canvas->Fit();
    Layout::Update();
    for (Canvas* canvas : InOrder()) canvas->Update();
    // Texts that need a larger atlas take it away from those before them.
    for (Canvas* canvas : InOrder())
        for (CanvasDraws::Part& part : canvas->parts_) part.renderer->Refresh(canvas->scaleFactor_);
}

void Canvas::Update() {
    parts_.clear();
    clipCount_ = 0;
    Collect(GetObject(), 1, nullptr);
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
        const float height = camera->orthographic ? camera->orthographicSize * 2
                                                  : std::tan(glm::radians(camera->fieldOfView) / 2) * 2 * planeDistance;
        const Transform& eye = camera->GetTransform();
        FitTo(pixels, eye.Position() + eye.Forward() * planeDistance, eye.Rotation(), height / pixels.y);
    } else {
        const Vector2 pixels(Screen::Get().width, Screen::Get().height);
        FitTo(pixels, Vector3(pixels / 2.0f, 0), FromEuler(0, 0, 0), 1);
    }
}

void Canvas::FitTo(const Vector2& pixels, const Vector3& center, const Quaternion& rotation, float unitsPerPixel) {
    const auto* scaler = GetObject().Get<CanvasScaler>();
    scaleFactor_ = scaler && scaler->IsEnabled() ? scaler->ScaleFor(pixels) : 1;
    auto& rect = *GetObject().Get<RectTransform>();
    rect.SetPivot({0.5f, 0.5f});
    rect.SetSize(pixels / scaleFactor_);
    rect.SetLocalScale(Vector3(scaleFactor_ * unitsPerPixel));
    rect.SetPosition(center);
    rect.SetRotation(rotation);
}

float CanvasScaler::ScaleFor(const Vector2& pixels) const {
    const Vector2 scale = pixels / max(referenceResolution, Vector2(1));
    // Half the width and twice the height meet at 1.
    return std::exp2(Lerp(std::log2(scale.x), std::log2(scale.y), matchWidthOrHeight));
}

bool CanvasGroup::AllowsInteraction(const SceneObject& object) {
    for (const Transform* at = &object.GetTransform(); at; at = at->Parent())
        if (const auto* group = at->GetObject().Get<CanvasGroup>())
            if (group->IsEnabled() && !group->interactable) return false;
    return true;
}

std::shared_ptr<const ClipArea> Canvas::Within(const CanvasMask& mask, const ClipArea* outer) {
    const auto* rect = dynamic_cast<const RectTransform*>(&mask.GetTransform());
    if (!rect) return nullptr;
    Vector2 min(std::numeric_limits<float>::infinity()), max = -min;
    for (const Vector3& corner : rect->WorldCorners()) {
        const Vector2 place(GetTransform().InverseTransformPoint(corner));
        min = glm::min(min, place);
        max = glm::max(max, place);
    }
    auto clip = std::make_shared<ClipArea>();
    clip->number = ++clipCount_;
    const Vector2 ownMin = min, ownSize = glm::max(max - min, Vector2(0.001f));
    if (outer) {
        min = glm::max(min, outer->rect.Position());
        max = glm::min(max, outer->rect.Position() + outer->rect.Size());
    }
    const Vector2 size = glm::max(max - min, Vector2(0));
    clip->rect = {min.x, min.y, size.x, size.y};
    // Nothing is in an area without size, which no matrix can say: this one has all stand outside.
    const bool isEmpty = size.x <= 0 || size.y <= 0;
    const Vector2 scale = isEmpty ? Vector2(0) : 1.0f / size, shift = isEmpty ? Vector2(-1) : -min * scale;
    clip->worldToRect = TRS({shift, 0}, FromEuler(0, 0, 0), {scale, 1}) * GetTransform().WorldToLocal();

    // A picture covers its own rectangle, whatever is left of that.
    auto placeOn = [&](const Vector2& corner, const Vector2& whole, const Vector4& placement) {
        const Vector2 part = size / whole, start = (min - corner) / whole;
        const Vector2 uvSize(placement), uv(placement.z, placement.w);
        return Vector4(uvSize * part, uv + uvSize * start);
    };
    if (const Sprite* sprite = mask.Shape(); sprite && sprite->texture) {
        const Vector2 texture(sprite->texture->Width(), sprite->texture->Height());
        clip->shape = sprite->texture;
        clip->shapePlacement =
            placeOn(ownMin, ownSize, {sprite->rect.Size() / texture, sprite->rect.Position() / texture});
    } else if (outer && outer->shape) {
        clip->shape = outer->shape;
        clip->shapePlacement =
            placeOn(outer->rect.Position(), glm::max(outer->rect.Size(), Vector2(0.001f)), outer->shapePlacement);
    }
    return clip;
}

void Canvas::Collect(SceneObject& object, float alpha, std::shared_ptr<const ClipArea> clip) {
    if (!object.IsActive()) return;
    if (const auto* group = object.Get<CanvasGroup>(); group && group->IsEnabled()) alpha *= group->alpha;
    const auto* mask = object.Get<CanvasMask>();
    if (mask && !mask->IsActiveAndEnabled()) mask = nullptr;
    if (auto* renderer = object.Get<CanvasRenderer>(); renderer && renderer->IsActiveAndEnabled()) {
        renderer->Refresh(scaleFactor_);
        const bool isHidden = mask && mask->HidesOwnGraphic();
        parts_.push_back({renderer, isHidden ? 0.0f : alpha, clip});
    }
    if (mask) clip = Within(*mask, clip.get());
    for (const Transform* child : object.GetTransform().Children()) Collect(child->GetObject(), alpha, clip);
}

// Drawing

std::vector<Canvas*> Canvas::InOrder() {
    std::vector<Canvas*> roots = RunningList<Canvas>::Get().All();
    std::erase_if(roots, [](const Canvas* canvas) { return !canvas->IsRoot(); });
    std::stable_sort(roots.begin(), roots.end(),
                     [](const Canvas* a, const Canvas* b) { return a->sortingOrder < b->sortingOrder; });
    return roots;
}

void Canvas::Draw(DrawList& list, int cullingMask) {
    draws_.Update(parts_, GetTransform());
    draws_.AddTo(list, cullingMask);
}

void Canvas::DrawFor(const Camera& camera, DrawList& list) {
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
        return other && other->target.isScreen;
    });
    view.clear = hasPicture ? ClearFlags::Depth : ClearFlags::SolidColor;
    view.background = Color::BLACK;
    view.worldToCamera = ViewMatrix({0, 0, -OVERLAY_DEPTH}, FromEuler(0, 0, 0));
    view.projection = Orthographic(0, float(screen.width), 0, float(screen.height), 0, OVERLAY_DEPTH * 2);
    list.push_back(std::move(view));
    for (Canvas* canvas : overlays) canvas->Draw(list, -1);
}

}  // namespace engine
