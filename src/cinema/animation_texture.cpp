/*
 * Plays a cinema into an off-screen buffer and shows that buffer as an image. On enabling, the
 * image hides itself, creates a buffer, publishes it through a shared service and starts the
 * cinema. A capturer that is enabled afterwards points its camera at the published buffer. The
 * image gets its alpha back once the cinema reports that it is done, or at the latest on
 * disabling.
 */
#include "cinema/animation_texture.h"

#include "base/format.h"
#include "cinema/cinema_manager.h"
#include "engine/graphics/camera.h"
#include "engine/scene_object.h"
#include "ui/controls/dynamic_texture.h"

namespace XUI {

using namespace base;

DESCRIBE(XUIAnimationTexture, "XUI.XUIAnimationTexture") {
    using Self = XUIAnimationTexture;
    type.base<engine::RawImage>();
    MEMBERS(Width, Height, AnimationPath);
    type.field("_tempAlpha", &Self::hiddenAlpha);
    type.staticProperty("FrameBuffer", [] { return Ref<engine::RenderTexture>(Self::FrameBuffer().get()); });
}

DESCRIBE(XUIAnimationTextureCapturer, "XUI.XUIAnimationTextureCapturer") {
    type.base<engine::Component>();
}

namespace {

struct Shared {
    std::shared_ptr<engine::RenderTexture> buffer;
    static std::shared_ptr<engine::RenderTexture>& Buffer() { return engine::Current().Service<Shared>().buffer; }
};

}  // namespace

const std::shared_ptr<engine::RenderTexture>& XUIAnimationTexture::FrameBuffer() {
    return Shared::Buffer();
}

void XUIAnimationTexture::OnEnable() {
    RawImage::OnEnable();
    if (std::max(Width, Height) > LARGEST)
        log::Warning(Format("发现超大XUIAnimationTexture: {0}, {1}x{2}", AnimationPath, Width, Height));
    Color color = GetColor();
    // Only a visible color is saved. With alpha 0.8, hiddenAlpha becomes 0.8 and the color's alpha
    // 0; if the alpha is 0 already, saving it would overwrite the value to be restored.
    if (color.a != 0) hiddenAlpha = std::exchange(color.a, 0.0f);
    SetColor(color);
    if (AnimationPath.empty()) return;

    constexpr int DEPTH_BITS = 16;
    // The buffer has to be published before PlayCinema(), since a capturer reads it only at the
    // moment it is enabled.
    buffer_ = Shared::Buffer() = engine::RenderTexture::Temporary(
        XUIDynamicTextureRenderUnit::ScaledSize(Width), XUIDynamicTextureRenderUnit::ScaledSize(Height), DEPTH_BITS);
    SetTexture(buffer_.get());
    animation_ = Cinema::LuaCinemaUnit::Create();
    animation_->PlayCinema(AnimationPath);
}

void XUIAnimationTexture::OnLateUpdate() {
    if (animation_ && animation_->IsDone()) Unhide();
}

void XUIAnimationTexture::OnDisable() {
    if (animation_) std::exchange(animation_, nullptr)->Destroy();
    SetTexture(nullptr);
    if (Shared::Buffer() == buffer_) Shared::Buffer() = nullptr;  // unless another XUIAnimationTexture has set its own
    buffer_ = nullptr;
    Unhide();
    RawImage::OnDisable();
}

void XUIAnimationTexture::Unhide() {
    // Zero means that nothing is hidden. This makes the call from each OnLateUpdate() harmless to
    // an alpha that was set after the first one.
    if (hiddenAlpha == 0) return;
    Color color = GetColor();
    color.a = std::exchange(hiddenAlpha, 0.0f);
    SetColor(color);
}

void XUIAnimationTextureCapturer::OnEnable() {
    if (auto* camera = GetObject().Get<engine::Camera>())
        camera->targetTexture = XUIAnimationTexture::FrameBuffer().get();
}
void XUIAnimationTextureCapturer::OnDisable() {
    if (auto* camera = GetObject().Get<engine::Camera>()) camera->targetTexture = nullptr;
}

}  // namespace XUI
