/*
 * Checks how images get their sprites and how controls turn gray. Sprites load in the background
 * through a shared manager, which answers at once if the sprite is there already and otherwise
 * remembers who asked. The image wrapper adds a default for names that fail. Gray materials come
 * from a second manager that must finish its own load before it has any to give.
 */
#include <gmock/gmock.h>

#include "core/net_data_manager.h"
#include "engine/scene_object.h"
#include "resources/back_ends.h"
#include "tests/engine/assets/asset_folder.h"
#include "ui/controls/button.h"
#include "ui/controls/tool.h"
#include "ui/material_manager.h"

namespace XUI {
namespace {

using namespace base;
using engine::SceneObject;
using engine::SpriteImage;
using testing::ElementsAre;

// Writes two sprites, each wrapped in the asset type that the sprite manager expects. Both
// managers are singletons and are ended after each test, so that no test finds sprites loaded by
// another.
class SpritesTest : public engine::AssetTest {
protected:
    SpritesTest() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        for (const char* name : {"sword", "common_Error"}) {
            Write(std::string("sprites/") + name + ".data.json", R"({"type": "Sprite"})");
            Write(std::string("prefabs/ui/Sprite/") + name + ".data.json",
                  std::string(R"({"type": "XUI.XUISpriteObject", "sprite": {"$asset": "sprites/)") + name + "\"}}");
        }
    }
    ~SpritesTest() override {
        XUISpriteManager::Instance().Fini();
        XUIMaterialManager::Instance().Fini();
    }

    SpriteImage& Image(engine::Transform* parent = nullptr) {
        return SceneObject::Create("Image", parent).Add<SpriteImage>();
    }
    // Hides the base version to update the resource manager before each look at the condition,
    // because finished loads are delivered there.
    void Await(const std::function<bool()>& condition) {
        AssetTest::Await([&] {
            Framework::ResourceManager::Instance().Update();
            return condition();
        });
    }
    // Returns the part after the last slash, so "sprites/sword" gives "sword". Without a slash,
    // npos + 1 wraps to 0 and the whole name is kept, as for "none".
    static std::string NameOf(const SpriteImage& image) {
        const std::string name = image.GetSprite() ? image.GetSprite()->Name() : "none";
        return name.substr(name.rfind('/') + 1);
    }
};

// Follows one shared load through its awkward cases: an image destroyed while waiting, a callback
// that throws, a missing asset and one of the wrong type.
TEST_F(SpritesTest, OneLoadServesAllThatAsk) {
    Write("prefabs/ui/Sprite/text.data.json", R"({"type": "Sprite"})");
    SpriteImage &first = Image(), &second = Image(), &gone = Image();
    std::vector<std::string> told;
    XUISpriteManager::FillSprite("sword", &first);
    XUISpriteManager::FillSprite("sword", &gone);
    // The exception must stay with this one callback; the callback after it and the waiting image
    // still have to be served.
    XUISpriteManager::FillSprite("sword", [](const auto&) { throw std::runtime_error("a faulty page"); });
    XUISpriteManager::FillSprite("sword", [&](const Ref<engine::Sprite>&) { told.push_back(NameOf(first)); });
    gone.GetObject().Destroy();
    Await([&] { return first.GetSprite() != nullptr; });
    EXPECT_THAT(told, ElementsAre("none"));  // callbacks run before the images get the sprite
    // The sprite is loaded by now, so it is set within the call and needs no waiting.
    XUISpriteManager::FillSprite("sword", &second);
    EXPECT_EQ(NameOf(second), "sword");

    XUISpriteManager::FillSprite("nothing", &second);
    Await([&] { return log.Has(LogLevel::Info, "XUI Error:Load UI resource faild! resName = nothing"); });
    XUISpriteManager::FillSprite("text", &second);
    Await([&] { return log.Has(LogLevel::Error, "this is no XUI.XUISpriteObject, Path: prefabs/ui/Sprite/text"); });
    auto& settings = Client::NetDataManager::Instance().RuntimeEnvironmentData;
    // With unloading off, EmptySprite keeps the loaded sprite and the next request is served at
    // once. With it on, the sprite is given up, so the same request first leaves the image empty
    // and needs a new load.
    settings.UIModelUnloadOnClose = false;
    XUISpriteManager::EmptySprite("sword");
    second.SetSprite(nullptr);
    XUISpriteManager::FillSprite("sword", &second);
    EXPECT_EQ(NameOf(second), "sword");
    settings.UIModelUnloadOnClose = true;
    XUISpriteManager::EmptySprite("sword");
    second.SetSprite(nullptr);
    XUISpriteManager::FillSprite("sword", &second);
    EXPECT_EQ(NameOf(second), "none");
    Await([&] { return second.GetSprite() != nullptr; });
}

// Requests for one image can finish out of order, and a late one must not replace the sprite of a
// newer request.
TEST_F(SpritesTest, AnImageShowsWhatWasAskedForLast) {
    SpriteImage &reused = Image(), &other = Image(), &early = Image();
    XUISpriteManager::FillSprite("common_Error", &other);
    Await([&] { return other.GetSprite() != nullptr; });
    XUISpriteManager::FillSprite("sword", &reused);  // still loads when the next one is there at once
    XUISpriteManager::FillSprite("common_Error", &reused);
    XUISpriteManager::FillSprite("common_Error", &early);
    XUISpriteManager::FillSprite("sword", &early);
    // Waiting for early also proves that the sword load has finished. Only then does it mean
    // something that reused still shows common_Error.
    Await([&] { return NameOf(early) == "sword"; });
    EXPECT_EQ(NameOf(reused), "common_Error");
}

// A sprite that can't be loaded is replaced by common_Error, and a later valid name replaces that
// in turn.
TEST_F(SpritesTest, AnImageFallsBackOnItsDefault) {
    SpriteImage& control = Image();
    const auto image = XUIImage::Create(&control);
    image->SetSprite("nothing");
    Await([&] { return control.GetSprite() != nullptr; });
    EXPECT_EQ(NameOf(control), "common_Error");
    image->SetSprite("sword");
    Await([&] { return NameOf(control) == "sword"; });
    image->EmptySprite(false);
    EXPECT_EQ(NameOf(control), "none");
    // EmptySprite(false) took the sprite off the image but left it loaded, so it is back without
    // waiting.
    image->SetSprite("sword");
    EXPECT_EQ(NameOf(control), "sword");
    image->SetSprite("");
    EXPECT_TRUE(log.Has(LogLevel::Error, "sprite name is null or empty! GameObject name = Image"));
    EXPECT_EQ(NameOf(control), "common_Error");
}

// Gray is applied to the images below an object. The test goes from the plain tool function to a
// button that grays itself when disabled.
TEST_F(SpritesTest, WhatIsOffTurnsGray) {
    Write("materials/gray.material.json", R"({"shader": "Canvas Gray"})");
    Write("materials/opaque.material.json", R"({"shader": "Canvas Gray", "properties": {"_Opaque": 1}})");
    Write("prefabs/ui/Material/Material.template.json",
          R"({"components": [{"type": "XUI.XUIMaterialResources", "Gray": {"$asset": "materials/gray"},
                              "GrayOpaque": {"$asset": "materials/opaque"}}]})");
    auto& materials = XUIMaterialManager::Instance();
    // Before Init has finished there is no material, and callers get null instead of waiting.
    EXPECT_EQ(materials.MaterialGray(), nullptr);
    materials.Init();
    Await([&] { return materials.IsInited(); });
    ASSERT_TRUE(materials.MaterialGray());

    auto& sprite = engine::Asset::Make<engine::Sprite>();
    SceneObject& object = SceneObject::Create("Button");
    auto& control = object.Add<engine::Button>();
    SpriteImage &icon = Image(&object.GetTransform()), &plain = Image(&object.GetTransform());
    icon.SetSprite(&sprite);
    // The last argument selects the opaque material. The image without a sprite is passed over and
    // keeps its null material.
    XUITool::SetGray(&object, true, true);
    EXPECT_EQ(icon.GetMaterial(), materials.MaterialGrayOpaque());
    EXPECT_EQ(plain.GetMaterial(), nullptr);
    const auto button = XUIButton::Create(&control);
    // The button now hangs below an inactive page. Graying has to reach its images all the same,
    // or a page prepared before it is shown would come up in the wrong colors.
    SceneObject& page = SceneObject::Create("Page", nullptr, false);  // not shown yet
    object.GetTransform().SetParent(&page.GetTransform());
    button->SetEnabled(false);
    EXPECT_EQ(icon.GetMaterial(), materials.MaterialGray());
    button->SetEnabled(true);
    EXPECT_EQ(icon.GetMaterial(), nullptr);
    // With a render image set, only that image turns gray, even though it has no sprite, and the
    // icon is left alone.
    button->SetRenderImage(XUIImage::Create(&plain));
    button->SetEnabled(false);
    EXPECT_EQ(plain.GetMaterial(), materials.MaterialGray());
    EXPECT_EQ(icon.GetMaterial(), nullptr);
}

}  // namespace
}  // namespace XUI
