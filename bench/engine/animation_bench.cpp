// The cost of animated heroes out of view.
#include "bench/ratio.h"
#include "engine/animation/animation.h"
#include "engine/animation/skinned_mesh_renderer.h"
#include "engine/graphics/camera.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

// A hero with a chain of 20 bones, which a clip rotates.
SceneObject& MakeHero() {
    constexpr int BONES = 20;
    using Track = AnimationClip::Track;
    SceneObject& hero = SceneObject::Create("Hero");
    auto& skin = SceneObject::Create("Skin", &hero.GetTransform()).Add<SkinnedMeshRenderer>();
    MeshData data = MakeBox();
    data.bones.resize(data.vertices.size());
    // Each vertex gives its full weight to the first of its four bones and none to the others.
    data.boneWeights.resize(data.vertices.size(), {1, 0, 0, 0});
    // One bind pose for each bone: the loop below makes exactly BONES of them.
    data.bindPoses.resize(BONES, Matrix4(1));
    skin.mesh = &Asset::Make<Mesh>(std::move(data));
    skin.SetSharedMaterial(&Asset::Make<Material>(*Shader::Find("Lit")));
    std::vector<Track> tracks;
    std::string path;
    for (Transform* at = &hero.GetTransform(); int(tracks.size()) < BONES;) {
        at = &SceneObject::Create("Bone", at).GetTransform();
        at->SetLocalPosition({0, 0.1f, 0});
        skin.bones.push_back(at);
        // The bones share one name, so the path tells them apart by depth: Bone, Bone/Bone and so
        // on up to 20 names.
        path += tracks.empty() ? "Bone" : "/Bone";
        // Turns from nothing at time 0 to about 11.5 degrees around y at time 1, as quaternions
        // with w last.
        tracks.push_back({path, Track::Target::Rotation, {0, 1}, {{0, 0, 0, 1}, {0, 0.1f, 0, 0.99f}}});
    }
    auto& animation = hero.Add<Animation>();
    animation.clip = &Asset::Make<AnimationClip>(std::move(tracks), AnimationWrap::Loop);
    animation.AddClip(animation.clip, "idle");
    animation.Play();
    return hero;
}

bench::Figure unseen("5,000 animated heroes out of sight, milliseconds a frame", 1, [] {
    TestEngine engine;
    SceneObject::Create("Eye").Add<Camera>();
    SceneObject& first = MakeHero();
    first.GetTransform().SetPosition({0, 0, -20});
    // Spreads the clones in rows of 100, each row at a lower z: clone 250 stands at x = 0, z =
    // -22, and the last one at x = 49, z = -69.
    for (int i = 1; i < 5000; ++i) first.Clone().GetTransform().SetPosition({i % 100 - 50, 0, -20 - i / 100});
    // Lets the one-time work of the first frames pass before the measurement.
    for (int i = 0; i < 3; ++i) engine.Step(0.01);
    return 1000 * bench::Seconds([&] { engine.Step(0.01); });
});

}  // namespace
}  // namespace engine
