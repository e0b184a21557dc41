/*
 * Follows a picture that plays a cinema from being enabled, through loading, to the release of the
 * frame buffer that such pictures share. The picture is transparent until the cinema can be shown,
 * and clones that are disabled in turn test how long the buffer lives.
 */
#include "cinema/animation_texture.h"

#include <gtest/gtest.h>

#include "cinema/cinema_manager.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/screen.h"
#include "engine/test_host.h"

namespace XUI {
namespace {

using namespace base;

TEST(AnimationTexture, ShowsACinemaWhileItIsEnabled) {
    engine::TestEngine engine;
    engine.GetHost().dataFolder = SAMPLE_DATA;
    engine::Screen::Get().SetResolution(1440, 1080);
    auto& manager = Cinema::CinemaManager::Instance();
    manager.Init();
    // Created inactive, so that colour and path are set before the picture is first enabled.
    auto& object = engine::SceneObject::Create("Picture", nullptr, false);
    auto& picture = object.Add<XUIAnimationTexture>();
    picture.SetColor(Color::WHITE);
    picture.AnimationPath = "arrival";
    object.SetActive(true);
    EXPECT_EQ(picture.GetColor().a, 0);
    // Holding on to the first buffer keeps it alive, so the later comparison can't meet a new
    // buffer at the same address.
    const auto buffer = XUIAnimationTexture::FrameBuffer();
    ASSERT_TRUE(buffer);
    EXPECT_EQ(buffer->Width(), 341);
    EXPECT_EQ(picture.GetTexture(), buffer.get());
    for (int i = 0; i < 2000 && picture.GetColor().a == 0; ++i) {
        engine.Step(1.0 / 30);
        Framework::ResourceManager::Instance().Update();
        manager.Update();
        engine.GetHost().Wait(0.001);
    }
    EXPECT_EQ(picture.GetColor().a, 1);

    auto& eye = engine::SceneObject::Create("Eye").Add<engine::Camera>();
    auto& capturer = eye.GetObject().Add<XUIAnimationTextureCapturer>();
    EXPECT_EQ(eye.targetTexture, buffer.get());
    capturer.SetEnabled(false);
    EXPECT_EQ(eye.targetTexture, nullptr);

    // A second picture replaces the shared frame buffer. The new one stays when the first picture is disabled.
    engine::SceneObject& second = object.Clone();
    EXPECT_NE(XUIAnimationTexture::FrameBuffer(), buffer);
    object.SetActive(false);
    EXPECT_TRUE(XUIAnimationTexture::FrameBuffer());
    engine::SceneObject& third = second.Clone();  // while the second one is transparent, because its cinema still loads
    second.SetActive(false);
    third.SetActive(false);
    // Cloned from a picture with alpha 0, yet it ends with 1: the temporary transparency must not
    // be taken for the picture's own colour.
    EXPECT_EQ(third.Get<XUIAnimationTexture>()->GetColor().a, 1);
    EXPECT_FALSE(XUIAnimationTexture::FrameBuffer());
    manager.Update();
    EXPECT_EQ(manager.FindCinema("arrival"), nullptr);
}

}  // namespace
}  // namespace XUI
