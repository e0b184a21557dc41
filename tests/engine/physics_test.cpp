/*
 * Casts rays at colliders and compares the hits with places worked out by hand or by a slower way.
 * Place() and PlaceMesh() put one collider on an object of its own, and DownAt() gives a ray that
 * falls from a height of 10, so a surface at height h is hit at distance 10 - h. Queries go
 * through Physics::Raycast() for the whole scene or through Raycast() of one collider. Hardly any
 * test steps the engine, as changes have to count for the next query without a frame in between.
 */
#include "engine/physics.h"

#include <gtest/gtest.h>

#include "engine/graphics/mesh.h"
#include "engine/scene_object.h"
#include "engine/scene_template.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

constexpr float NEAR = 1e-4f;

class PhysicsTest : public testing::Test {
protected:
    template <class T>
    static T& Place(const Vector3& position) {
        SceneObject& object = SceneObject::Create("Collider");
        object.GetTransform().SetPosition(position);
        return object.Add<T>();
    }
    static MeshCollider& PlaceMesh(const Vector3& position, MeshData data) {
        auto& collider = Place<MeshCollider>(position);
        collider.SetMesh(&Asset::Make<Mesh>(std::move(data)));
        return collider;
    }
    // The direction is deliberately not of length 1: distances must come out in units of the
    // world, not in multiples of it.
    static constexpr Ray DownAt(float x, float z) { return {{x, 10, z}, {0, -2, 0}}; }

    TestEngine engine;
};

TEST_F(PhysicsTest, EveryShapeIsHitOnItsSurface) {
    std::vector<Collider*> colliders = {&Place<BoxCollider>({0, 0, 0}), &Place<SphereCollider>({10, 0, 0}),
                                        &Place<PlaneCollider>({20, 0, 0}), &PlaceMesh({30, 0, 0}, MakeBox())};
    for (Collider* collider : colliders) {
        Transform& at = collider->GetTransform();
        // The shapes are one unit high by default, so a scale of 2 puts their tops 1 above the
        // centre. The plane has no height. Turning about y leaves the tops where they are.
        at.SetLocalScale({4, 2, 4});
        at.SetLocalEuler({0, 30, 0});
        const bool isFlat = dynamic_cast<PlaneCollider*>(collider);
        const Vector3 top = at.Position() + UP * (isFlat ? 0.0f : 1.0f);

        auto hit = Physics::Raycast(DownAt(top.x, 0));
        ASSERT_TRUE(hit) << collider->ClassName();
        EXPECT_EQ(hit->collider, collider);
        EXPECT_NEAR(hit->distance, 10 - top.y, NEAR);
        EXPECT_LT(glm::distance(hit->point, top), NEAR);
        EXPECT_LT(glm::distance(hit->normal, UP), NEAR);

        // The limit is tested just beyond and just short of the surface, at 9 for the solid shapes
        // and 10 for the plane.
        EXPECT_TRUE(collider->Raycast(DownAt(top.x, 0), 10 - top.y + NEAR));
        EXPECT_FALSE(collider->Raycast(DownAt(top.x, 0), 10 - top.y - NEAR));
        // The corners of the turned box reach out to 2.83, half the diagonal of its 4 by 4 base,
        // so 3 is past them.
        EXPECT_FALSE(collider->Raycast(DownAt(top.x + 3, 0))) << "beside it";
        EXPECT_FALSE(collider->Raycast({{top.x, 10, 0}, UP})) << "behind the ray";
        // Surfaces are hit from their front only. For the plane, this ray comes from below.
        EXPECT_FALSE(collider->Raycast({{top.x, -0.1f, 0}, UP})) << "from inside";
        EXPECT_FALSE(collider->Raycast({{top.x, 10, 0}, {0, 0, 0}})) << "without a direction";
    }
    // The normal stays perpendicular to a stretched surface, here on the slope of an ellipsoid.
    auto hit = colliders[1]->Raycast({{10 + std::sqrt(2.0f), 10, 0}, -UP});
    ASSERT_TRUE(hit);
    EXPECT_LT(glm::distance(hit->normal, Normalized(Vector3(1, 2, 0))), 1e-3f);
}

TEST_F(PhysicsTest, TheNearestOfThoseThatCountIsHit) {
    Collider& low = Place<BoxCollider>({0, 0, 0});
    Collider& high = Place<SphereCollider>({0, 4, 0});
    auto hit = [](int mask = -1, float distance = ANY_DISTANCE) -> const Collider* {
        auto found = Physics::Raycast(DownAt(0, 0), distance, mask);
        return found ? found->collider.Get() : nullptr;
    };
    EXPECT_EQ(hit(), &high);
    high.GetObject().SetLayer(9);
    // The mask has one bit for each layer, and this one leaves out layer 9 alone.
    EXPECT_EQ(hit(~(1 << 9)), &low);
    EXPECT_EQ(hit(1 << 9), &high);
    // The top of the sphere is at 4.5, thus 5.5 away, and the box is farther still.
    EXPECT_EQ(hit(-1, 5), nullptr);

    high.SetEnabled(false);
    EXPECT_EQ(hit(), &low);
    // A disabled collider isn't hit even when it is asked directly.
    EXPECT_FALSE(high.Raycast(DownAt(0, 0)));
    high.SetEnabled(true);
    high.GetObject().SetActive(false);
    EXPECT_EQ(hit(), &low);
    high.GetObject().SetActive(true);
    EXPECT_EQ(hit(), &high);
    high.GetObject().Destroy();
    EXPECT_EQ(hit(), &low);
}

TEST_F(PhysicsTest, MovesAndNewShapesCountAtOnce) {
    SceneObject& parent = SceneObject::Create("Parent");
    auto& box = Place<BoxCollider>({0, 0, 0});
    box.GetTransform().SetParent(&parent.GetTransform());
    EXPECT_TRUE(Physics::Raycast(DownAt(0, 0)));
    // The second move comes after queries have been made, so a place remembered from the first
    // would show here.
    for (float x : {5.0f, 7.0f}) {
        parent.GetTransform().SetPosition({x, 0, 0});
        EXPECT_FALSE(Physics::Raycast(DownAt(0, 0)));
        EXPECT_TRUE(Physics::Raycast(DownAt(x, 0)));
    }
    // The top rises to 8, which is 2 below the start of the ray.
    box.SetSize({1, 16, 1});
    EXPECT_NEAR(Physics::Raycast(DownAt(7, 0))->distance, 2, NEAR);
    // The centre is relative to the object, which its parent has moved to 7, so the box is back at
    // 0.
    box.SetCenter({-7, 0, 0});
    EXPECT_TRUE(Physics::Raycast(DownAt(0, 0)));
    // A width of 0 leaves the box at x = 7 without any volume, and the ray straight through it
    // must miss.
    parent.GetTransform().SetLocalScale({0, 1, 1});
    EXPECT_FALSE(Physics::Raycast(DownAt(7, 0))) << "nothing is left of it";
}

// A ground with hills. Its triangles share edges at every whole number of x and z.
MeshData MakeHills(int size) {
    MeshData hills;
    for (int z = 0; z <= size; ++z)
        for (int x = 0; x <= size; ++x) hills.vertices.push_back({x, (x * 7 + z * 3) % 4, z});
    // A row has one vertex more than it has cells.
    const uint32_t row = size + 1;
    for (uint32_t z = 0; z < uint32_t(size); ++z)
        for (uint32_t x = 0; x < uint32_t(size); ++x) {
            const uint32_t at = z * row + x;
            // Both triangles of a cell go the same way round, so that both face up and can be hit
            // from above.
            hills.AddTriangles({at, at + row, at + 1, at + 1, at + row, at + row + 1});
        }
    return hills;
}

TEST_F(PhysicsTest, NoRayFallsThroughTheSeamsOfTheGround) {
    PlaceMesh({-20, 0, -20}, MakeHills(40)).GetTransform().SetLocalEuler({0, 0, 0});
    for (int i = 0; i < 160 * 160; ++i) {
        // Rays are a quarter of a unit apart, so many of them fall exactly on edges, diagonals and
        // corners, where neighbouring triangles could each leave the hit to the other.
        const float x = float(i % 160) / 4 - 20, z = float(i / 160) / 4 - 20;
        auto hit = Physics::Raycast(DownAt(x, z), 50);
        ASSERT_TRUE(hit) << x << " " << z;
        // At whole numbers the ray meets a vertex, whose height is known from MakeHills(). At x =
        // -19 and z = -20 it is (1 * 7 + 0) % 4 = 3.
        if (i % 4 == 0 && i / 160 % 4 == 0) {
            ASSERT_NEAR(hit->point.y, (int(x + 20) * 7 + int(z + 20) * 3) % 4, 1e-3f) << x << " " << z;
        }
    }
}

TEST_F(PhysicsTest, ManyCollidersGiveWhatEachOfThemGives) {
    std::vector<Collider*> all;
    Random& random = engine.GetRandom();
    for (int i = 0; i < 2000; ++i) {
        const Vector3 position = random.InsideUnitSphere() * 20.0f;
        Collider& collider = i % 2 ? static_cast<Collider&>(Place<BoxCollider>(position))
                                   : static_cast<Collider&>(Place<SphereCollider>(position));
        collider.GetTransform().SetLocalEuler(random.InsideUnitSphere() * 180.0f);
        all.push_back(&collider);
    }
    int hits = 0;
    for (int i = 0; i < 300; ++i) {
        const Ray ray{random.InsideUnitSphere() * 30.0f, random.InsideUnitSphere()};
        const Collider* nearest = nullptr;
        float distance = 50;
        // Asks every collider in turn and shortens the limit with each hit, so the last one found
        // is the nearest. The search through the whole scene must agree with it.
        for (Collider* collider : all)
            if (auto hit = collider->Raycast(ray, distance)) {
                nearest = collider;
                distance = hit->distance;
            }
        auto hit = Physics::Raycast(ray, 50);
        EXPECT_EQ(hit ? hit->collider.Get() : nullptr, nearest);
        hits += nearest != nullptr;
    }
    // Without enough hits, the comparison above would mostly be of null with null.
    EXPECT_GT(hits, 50);
}

TEST_F(PhysicsTest, CollidersComeFromTemplatesAndAreCloned) {
    Mesh& mesh = Asset::Make<Mesh>(MakeBox());
    SceneObject& rock = BuildTemplate(Json::parse(R"({"name": "Rock", "components": [
        {"type": "MeshCollider"}, {"type": "BoxCollider", "size": [1, 3, 1]},
        {"type": "SphereCollider", "radius": 0.1}, {"type": "PlaneCollider", "size": [2, 2]}]})"),
                                      "rock.json");
    rock.Get<MeshCollider>()->SetMesh(&mesh);
    // The template itself takes no part in the scene, only its clones do.
    EXPECT_FALSE(Physics::Raycast(DownAt(0, 0)));
    // The collider has copied the triangles, so the mesh may drop its data.
    mesh.DropAfterUpload();
    // Tells the mesh that its upload is done, which is when it drops its data.
    mesh.Uploaded();
    SceneObject& clone = rock.Clone();
    EXPECT_NEAR(clone.Get<MeshCollider>()->Raycast(DownAt(0, 0))->distance, 9.5f, NEAR);
    // The box of height 3 reaches 1.5 and is nearer than the mesh, which reaches 0.5.
    EXPECT_NEAR(Physics::Raycast(DownAt(0, 0))->distance, 8.5f, NEAR);

    // Destroying the mesh takes the shape from the collider, although it has triangles of its own.
    mesh.Destroy();
    EXPECT_FALSE(clone.Get<MeshCollider>()->Raycast(DownAt(0, 0)));
    Mesh& dropped = Asset::Make<Mesh>(MakeBox());
    dropped.DropAfterUpload();
    dropped.Uploaded();
    EXPECT_THROW(clone.Get<MeshCollider>()->SetMesh(&dropped), std::invalid_argument);
}

}  // namespace
}  // namespace engine
