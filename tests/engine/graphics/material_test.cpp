/*
 * Covers materials and what they work with: shaders, property blocks, renderers, meshes and
 * temporary render textures. Much of it is about ownership: which values are copied, who destroys
 * a copy, and when a Ref turns empty. The rest checks that faulty input throws, names its fault
 * and leaves nothing half changed.
 */
#include "engine/graphics/material.h"

#include <gmock/gmock.h>

#include "engine/graphics/mesh.h"
#include "engine/graphics/renderer.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;
using testing::HasSubstr;
using testing::ThrowsMessage;

class MaterialTest : public testing::Test {
protected:
    // Declared before lit, so the engine is running when the shader is looked up.
    TestEngine engine;
    Shader& lit = *Shader::Find("Lit");
};

TEST_F(MaterialTest, BeginsWithTheShadersValuesAndKeepsItsOwn) {
    Material& material = Asset::Make<Material>(lit);
    EXPECT_TRUE(material.HasProperty("_TintColor"));
    EXPECT_FALSE(material.HasProperty("_Param"));
    EXPECT_EQ(material.MainTextureScale(), Vector2(1, 1));

    material.SetMainTextureOffset({0.25f, 0.5f});
    // Offset and scale belong to the material, not to the texture, so taking the texture away must
    // leave them alone.
    material.SetTexture("_MainTex", nullptr);
    // The shader doesn't declare _Param, yet the value is kept, even across the change of shader.
    material.SetVector("_Param", {1, 2, 3, 4});
    material.SetShader(*Shader::Find("Unlit"));
    EXPECT_EQ(material.MainTextureOffset(), Vector2(0.25f, 0.5f));
    EXPECT_EQ(material.GetVector("_Param"), Vector4(1, 2, 3, 4));
}

TEST_F(MaterialTest, CopiesOfValuesDontFollowChanges) {
    MaterialPropertyBlock block;
    block.SetFloat("_Progress", 1);
    MaterialPropertyBlock copy = block;
    // Changes the original after copying. If both still shared their storage, the copy would show
    // 2 as well.
    block.SetFloat("_Progress", 2);
    EXPECT_EQ(copy.GetFloat("_Progress"), 1);
    EXPECT_EQ(block.GetFloat("_Progress"), 2);
}

TEST_F(MaterialTest, IsReadFromAFileAndNamesItsFaults) {
    Texture2D stone(1, 1);
    auto read = [&](const char* text) -> Material& {
        // The last argument resolves names of assets; here each name leads to the same stone.
        return Material::Read(ParseJson(text, "wall"), "wall", [&](const std::string&) -> Texture& { return stone; });
    };
    Material& material = read(R"({"shader": "Lit", "queue": 2100, "properties": {
        "_Color": [1, 0.5, 0, 1], "_MainTex": {"$asset": "stone", "scale": [2, 3]}}})");
    EXPECT_EQ(material.Queue(), 2100);
    EXPECT_EQ(material.MainColor(), Color(1, 0.5f, 0, 1));
    EXPECT_EQ(material.MainTexture(), &stone);
    EXPECT_EQ(material.MainTextureScale(), Vector2(2, 3));

    // Pairs a faulty text with a word the message must hold besides the name of the file. The
    // cases are an unknown shader, none at all, a queue too large for an int, an unknown property,
    // and two values of the wrong type.
    struct Case {
        const char* text;
        const char* fault;
    };
    for (auto [text, fault] : {Case{R"({"shader": "Velvet"})", "Velvet"},
                               {"{}", "shader"},
                               {R"({"shader": "Lit", "queue": 1e300})", "queue"},
                               {R"({"shader": "Lit", "properties": {"_Colour": 1}})", "_Colour"},
                               {R"({"shader": "Lit", "properties": {"_Color": "red"}})", "_Color"},
                               {R"({"shader": "Lit", "properties": {"_MainTex": 3}})", "_MainTex"}})
        EXPECT_THAT(([&, text = text] { read(text); }),
                    ThrowsMessage<std::runtime_error>(AllOf(HasSubstr("wall"), HasSubstr(fault))))
            << text;
}

TEST_F(MaterialTest, ARendererMakesItsOwnCopiesOnceAndTakesThemWithIt) {
    Material& shared = Asset::Make<Material>(lit);
    auto& renderer = SceneObject::Create("Door").Add<MeshRenderer>();
    renderer.SetSharedMaterial(&shared);

    // The first call makes the copy and later ones return it. A Ref doesn't keep the material
    // alive, so it shows below that the copy goes with its object while the shared one stays.
    Ref<Material> own = renderer.OwnMaterial();
    own->SetMainColor({1, 0, 0});
    EXPECT_NE(own, &shared);
    EXPECT_EQ(renderer.OwnMaterial(), own);
    EXPECT_EQ(renderer.SharedMaterial(), &shared);
    EXPECT_EQ(shared.MainColor(), Color::WHITE);

    renderer.GetObject().Destroy();
    EXPECT_FALSE(own);
    EXPECT_TRUE(shared.IsAlive());
}

// A new mesh often gets the memory address of the one destroyed before, so the address can't tell the two apart.
TEST_F(MaterialTest, ARendererIsAsLargeAsItsMesh) {
    SceneObject& object = SceneObject::Create("Wall");
    auto& filter = object.Add<MeshFilter>();
    auto& renderer = object.Add<MeshRenderer>();
    for (int size = 1; size < 50; ++size) {
        MeshData data = MakeBox();
        for (base::Vector3& vertex : data.vertices) vertex *= float(size);
        filter.mesh = &Asset::Make<Mesh>(std::move(data));
        ASSERT_EQ(renderer.Bounds().Size(), base::Vector3(float(size)));
        // Frees the memory before the next round, so that the next mesh may get the same address.
        // Bounds remembered by address alone would then still have the old size.
        filter.mesh->Destroy();
    }
    MeshData glow = MakeBox();
    // An offset of (3, 4) is 5 long and may point any way, so it adds 5 on each side. With the box
    // scaled to 0.5 that makes 10.5; scaling the offsets too would give 5.5.
    glow.billboardOffsets.assign(glow.vertices.size(), {3, 4, 0, 0});
    filter.mesh = &Asset::Make<Mesh>(std::move(glow));
    object.GetTransform().SetLocalScale(base::Vector3(0.5f));
    EXPECT_EQ(renderer.Bounds().Size(), base::Vector3(10.5f)) << "billboard offsets are in units of the world";
}

TEST_F(MaterialTest, AShaderNamesTheLineAtFault) {
    EXPECT_THAT([] { Shader::Add("#pragma shader \"Mist\"\n#pragma pass blend=thick\n"); },
                ThrowsMessage<std::runtime_error>(AllOf(HasSubstr("Mist, line 2"), HasSubstr("thick"))));
    // The shader that failed must not stay behind under its name.
    EXPECT_EQ(Shader::Find("Mist"), nullptr);
}

TEST_F(MaterialTest, AMeshRefusesIndicesThatLeadNowhere) {
    Mesh mesh(MakeBox());
    MeshData broken = MakeQuad();
    // A quad has corners 0 to 3, so index 4 is one past the end. Set must check this before it
    // changes anything, since the mesh is expected to keep the bounds of the box.
    broken.AddTriangles({0, 1, 4});
    EXPECT_THROW(mesh.Set(broken), std::invalid_argument);
    EXPECT_EQ(mesh.Bounds(), (base::Bounds{{0, 0, 0}, {0.5f, 0.5f, 0.5f}}));
}

TEST_F(MaterialTest, TemporaryTexturesHaveSeveralOwnersAndServeAgain) {
    auto first = RenderTexture::Temporary(64, 32);
    auto second = first;
    first.reset();
    EXPECT_EQ(RenderTexture::TemporariesInUse(), 1);
    // Watches the texture without owning it, so it doesn't count as a use.
    Ref<RenderTexture> seen = second.get();
    second.reset();
    EXPECT_EQ(RenderTexture::TemporariesInUse(), 0);
    // The texture given back is handed out again for the same size, but not for one that differs
    // by a single row. Each one taken here returns at the end of its statement.
    EXPECT_EQ(RenderTexture::Temporary(64, 32).get(), seen.Get());
    EXPECT_NE(RenderTexture::Temporary(64, 33).get(), seen.Get());

    // A texture that nobody takes for this many frames is destroyed, not kept for good.
    for (int i = 0; i < 20; ++i) RenderTexture::EndFrame();
    EXPECT_FALSE(seen);
}

}  // namespace
}  // namespace engine
