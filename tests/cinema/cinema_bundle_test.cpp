/*
 * Loads a container through CinemaBundle from the stage's client and checks the bytes, the assets
 * found by path, the error texts and that Destroy releases what was loaded. Requests wait until
 * client.Answer() delivers them.
 */
#include "cinema/cinema_bundle.h"

#include <gtest/gtest.h>

#include "tests/cinema/stage.h"

namespace Cinema {
namespace {

TEST(CinemaBundle, GivesTheFileAndItsAssets) {
    Stage stage;
    CinemaScriptableObject container;
    container.mData = {1, 2, 3};
    container.mAssetList = {{"hero", base::ObjectOf(&stage.hero)}};
    stage.client.assets["Cinema/packed"] = &container;
    stage.client.assets["Cinema/other"] = &stage.hero;

    auto bundle = std::make_shared<CinemaBundle>();
    std::string file;
    bundle->Load("other", nullptr);  // makes way for the next one
    EXPECT_TRUE(bundle->Load("packed", [&](std::string_view bytes) { file = bytes; }));
    stage.client.Answer();
    EXPECT_EQ(file, "\1\2\3");
    EXPECT_EQ(stage.client.loaded, 1) << "its assets are in use";
    AssetData asset;
    asset.mPath = "hero";
    EXPECT_EQ(bundle->LoadAsset(asset), &stage.hero);
    asset.mPath = "horse";
    EXPECT_EQ(bundle->LoadAsset(asset), nullptr);
    bundle->Destroy();
    EXPECT_EQ(stage.client.loaded, 0);

    struct Case {
        const char *name, *error;
    };
    // Three ways to fail: nothing lies under the path, the asset is a scene object and no
    // container, or the callback throws. In the last case its message follows on a new line. After
    // each, the count of loaded assets must be back at 0.
    for (auto [name, error] : {Case{"missing", "客户端加载动画文件失败:Cinema/missing"},
                               {"other", "客户端加载动画文件格式错误Cinema/other"},
                               {"packed", "客户端解析动画文件失败Cinema/packed\nno cinema"}}) {
        bundle->Load(name, [](std::string_view) { throw std::runtime_error("no cinema"); });
        stage.client.Answer();
        EXPECT_EQ(bundle->Error(), error);
        bundle->Destroy();
        EXPECT_EQ(stage.client.loaded, 0);
    }
}

}  // namespace
}  // namespace Cinema
