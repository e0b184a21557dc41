/*
 * Tests how renderers below a root are combined into one mesh and how they leave it again. Each
 * test puts boxes under a root, calls StaticBatch::Combine, changes some boxes and looks at
 * drawnBy, which is empty for a renderer that draws itself. After such changes the engine is
 * stepped before the batches are examined.
 */
#include "scene/static_batch.h"

#include <gtest/gtest.h>

#include "engine/animation/animation.h"
#include "engine/graphics/drawing.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace {

using namespace engine;

TEST(StaticBatch, FixedObjectsBecomeOne) {
    TestEngine engine;
    auto& mesh = Asset::Make<Mesh>(MakeBox());
    auto& stone = Asset::Make<Material>(*Shader::Find("Lit"));
    auto& glass = Asset::Make<Material>(*Shader::Find("Unlit Transparent"));
    SceneObject& root = SceneObject::Create("location");
    root.GetTransform().SetPosition({100, 0, 0});
    auto add = [&](base::Vector3 position, Material& material, base::Vector3 scale = {1, 1, 1}) -> MeshRenderer& {
        SceneObject& object = SceneObject::Create("box", &root.GetTransform());
        object.GetTransform().SetLocalPosition(position);
        object.GetTransform().SetLocalScale(scale);
        object.Add<MeshFilter>().mesh = &mesh;
        auto& renderer = object.Add<MeshRenderer>();
        renderer.SetSharedMaterial(&material);
        return renderer;
    };
    // The scale of -1 reverses the corner order of the second box's triangles. Without it, the
    // loop over the indices below could not notice a batch that forgets to turn them back.
    MeshRenderer &left = add({-5, 0, 0}, stone), &mirrored = add({5, 0, 0}, stone, {-1, 1, 1});
    MeshRenderer &window = add({0, 0, 0}, glass), &flag = add({0, 0, 0}, stone);
    flag.GetObject().Add<Animation>();

    StaticBatch::Combine(root);
    EXPECT_TRUE(left.drawnBy && mirrored.drawnBy);
    EXPECT_FALSE(window.drawnBy || flag.drawnBy) << "what shines through has its order, and what moves its place";
    auto* batch = root.GetBelow<StaticBatch>(false);
    ASSERT_TRUE(batch);
    EXPECT_EQ(batch->Bounds().center, base::Vector3(100, 0, 0));
    // The boxes at -5 and 5 reach from -5.5 to 5.5, which makes 11.
    EXPECT_EQ(batch->Bounds().Size(), base::Vector3(11, 1, 1));

    // Every triangle faces the side to which its normals point.
    const MeshData& data = batch->DrawnMesh()->Data();
    ASSERT_EQ(data.subMeshes.size(), 1);
    auto& indices = data.subMeshes[0].indices;
    for (size_t i = 0; i < indices.size(); i += 3) {
        auto corner = [&](size_t at) { return data.vertices[indices[i + at]]; };
        // The cross product of two edges points to the side given by the corner order, and a
        // positive dot product means that the normal agrees.
        EXPECT_GT(dot(cross(corner(1) - corner(0), corner(2) - corner(0)), data.normals[indices[i]]), 0) << i;
    }

    // Hidden and destroyed objects leave their batch. If only one object remains, it is drawn by itself.
    MeshRenderer &third = add({0, 0, 5}, stone), &fourth = add({0, 0, 9}, stone);
    StaticBatch::Combine(root);
    ASSERT_EQ(third.drawnBy, fourth.drawnBy);
    // Hiding left leaves mirrored alone although third and fourth are under the same root: a
    // second Combine does not merge new boxes into an existing batch.
    left.GetObject().SetActive(false);
    engine.Step(0);
    EXPECT_FALSE(mirrored.drawnBy) << "it is alone now";
    mirrored.SetEnabled(false);
    third.GetObject().Destroy();
    engine.Step(0);
    EXPECT_TRUE(root.GetAllBelow<StaticBatch>(false).empty());
    EXPECT_FALSE(fourth.drawnBy);
    left.GetObject().SetActive(true);
    mirrored.SetEnabled(true);
    StaticBatch::Combine(root);
    base::Ref<Mesh> combined = root.GetBelow<StaticBatch>(false)->DrawnMesh();

    // All objects are hidden, and one of them is shown again: only that one is drawn.
    SceneObject::Create("eye").Add<Camera>().GetTransform().SetPosition({100, 0, -30});
    // The loop runs over a copy of the list, so it does not depend on the live one while objects
    // change.
    for (Transform* child : std::vector(root.GetTransform().Children())) child->GetObject().SetActive(false);
    left.GetObject().SetActive(true);
    engine.Step(0);
    auto isLeft = [&](auto& command) {
        auto* draw = std::get_if<DrawCommand>(&command);
        // All boxes use this mesh, so the count covers every box drawn by itself, and a hidden one
        // would raise it above 1.
        return draw && draw->mesh == &mesh;
    };
    EXPECT_EQ(std::ranges::count_if(Graphics::LastFrame(), isLeft), 1);
    root.Destroy();
    engine.Step(0);
    // The Ref turns false once its mesh is gone, which shows that the combined mesh does not
    // outlive the root.
    EXPECT_FALSE(combined);
}

TEST(StaticBatch, OneThatIsGivenAnotherLookShowsIt) {
    TestEngine engine;
    auto& mesh = Asset::Make<Mesh>(MakeBox());
    auto &stone = Asset::Make<Material>(*Shader::Find("Lit")), &snow = Asset::Make<Material>(*Shader::Find("Lit"));
    SceneObject& root = SceneObject::Create("location");
    std::vector<MeshRenderer*> boxes;
    for (int i = 0; i < 5; ++i) {
        SceneObject& object = SceneObject::Create("box", &root.GetTransform());
        object.Add<MeshFilter>().mesh = &mesh;
        boxes.push_back(&object.Add<MeshRenderer>());
        boxes.back()->SetSharedMaterial(&stone);
    }
    StaticBatch::Combine(root);

    boxes[0]->SetSharedMaterial(&snow);
    engine.Step(0);
    // Another shared material does not drive a box out. The batch draws with both materials
    // instead.
    EXPECT_EQ(boxes[0]->drawnBy->SharedMaterials(), (std::vector<base::Ref<Material>>{&snow, &stone}));

    MaterialPropertyBlock red;
    red.SetColor("_Color", {1, 0, 0});
    boxes[1]->SetPropertyBlock(red);
    engine.Step(0);
    boxes[2]->GetObject().SetLayer(3);
    engine.Step(0);
    // A property block or another layer does take a box out, while the untouched boxes 3 and 4
    // stay together.
    EXPECT_FALSE(boxes[1]->drawnBy || boxes[2]->drawnBy);
    EXPECT_TRUE(boxes[3]->drawnBy && boxes[3]->drawnBy == boxes[4]->drawnBy);
}

}  // namespace
