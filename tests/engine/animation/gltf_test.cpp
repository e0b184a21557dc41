#include <gtest/gtest.h>

#include "base/random.h"
#include "engine/animation/animation.h"
#include "engine/animation/skinned_mesh_renderer.h"
#include "engine/assets/asset_kind.h"
#include "engine/files.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

DecodedAsset Decode(const std::string& bytes) {
    return AssetKind::Of("x.glb").decode(bytes, "folder/x");
}

TEST(GltfTest, AModelStandsOnItsBones) {
    TestEngine engine;
    DecodedAsset::Parts parts;
    auto& soldier = dynamic_cast<SceneObject&>(Decode(Files::Read("sample/models/soldier_red.glb")).make(parts));
    EXPECT_EQ(soldier.Name(), "x");
    soldier.Get<Animation>()->playOnAwake = false;
    SceneObject& copy = soldier.Clone();
    copy.GetTransform().SetPosition({10, 0, 0});
    auto& body = *copy.GetBelow<SkinnedMeshRenderer>(true);
    ASSERT_EQ(body.bones.size(), body.mesh->BindPoses().size());
    // Its right hand is at its right, and the copy's body follows the copy's bones.
    Transform* hand = copy.GetTransform().Find("Hips/Spine/ArmR/ForeR/HandR");
    EXPECT_NEAR(hand->Position().x, 10.31f, 0.001f);
    EXPECT_TRUE(body.Bounds().Contains({10, 1.8f, 0}) && !body.Bounds().Contains({5, 1, 0}));

    std::vector<Matrix4> pose;
    body.AddPose(pose);
    for (size_t i = 0; i < pose.size(); ++i)
        EXPECT_NEAR(length(TransformPoint(pose[i], {1, 2, 3}) - Vector3(11, 2, 3)), 0, 0.001);

    auto* animation = copy.Get<Animation>();
    EXPECT_EQ(animation->ClipNames(), (std::vector<std::string>{"idle", "run", "attack", "hit", "die"}));
    EXPECT_EQ(animation->State("run")->wrapMode, AnimationWrap::Loop);
    EXPECT_EQ(animation->State("die")->wrapMode, AnimationWrap::Once);
    EXPECT_NEAR(animation->State("attack")->Length(), 1, 0.001);
}

TEST(GltfTest, DamagedFilesFailOrLoadButDoNoHarm) {
    TestEngine engine;
    const std::string good = Files::Read("sample/models/banner_red.glb");
    const size_t text = good.find("BIN");
    Random random(5);
    int failed = 0;
    for (int i = 0; i < 2000; ++i) {
        std::string bytes = good;
        // Mostly in the description, where the sizes and places stand.
        for (int change = random.Int(1, 4); change-- > 0;)
            bytes[size_t(random.Int(12, int(i % 4 ? text : good.size())))] = "0123456789-\"[],:\xFF"[random.Int(0, 17)];
        DecodedAsset::Parts parts;
        try {
            Decode(bytes).make(parts);
        } catch (const std::exception&) {
            ++failed;
        }
        for (Living* part : parts) static_cast<Asset*>(part)->Destroy();
    }
    EXPECT_GT(failed, 200);
    EXPECT_LT(failed, 2000);
    for (size_t length : {0, 3, 20, 500, 5000}) EXPECT_THROW(Decode(good.substr(0, length)), std::runtime_error);
}

}  // namespace
}  // namespace engine
