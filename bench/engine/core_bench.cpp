/*
 * Times a frame update, the lookup of a world position and the cloning of an object tree, each
 * against plain C++ that does comparable work. The global bench::Ratio objects register
 * preparation functions, which run when main measures them. A preparation function makes a
 * TestEngine, fills its scene and returns two closures that are timed in turns. The closures use
 * raw pointers and references into that scene, so the shared pointer to the engine has to be
 * captured along with them.
 */
#include "bench/ratio.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

class Counter : public Component {
public:
    int count = 0;
    float speed = 1;
    Ref<Transform> target;
    void OnUpdate() override { ++count; }
};
// A second class, so that the compiler can't devirtualize the OnUpdate calls of the benchmark below.
class DoubleCounter : public Counter {
    // Private here, yet the benchmark can call it, because access is checked for Counter, the
    // static type of its pointers.
    void OnUpdate() override { count += 2; }
};
DESCRIBE(Counter, "Bench.Counter") {
    type.base<Component>();
    type.field("count", &Counter::count).field("speed", &Counter::speed).field("target", &Counter::target);
}

const bench::Ratio frame("engine: a frame of 10,000 components / a loop of the same calls", 2, [] {
    auto engine = std::make_shared<TestEngine>();
    std::vector<Counter*> counters;
    for (int i = 0; i < 5000; ++i) counters.push_back(&SceneObject::Create("object").Add<Counter>());
    for (int i = 0; i < 5000; ++i) counters.push_back(&SceneObject::Create("object").Add<DoubleCounter>());
    // Runs three frames before anything is timed, so their work stays out of the result.
    engine->StepFrames(3);
    return bench::Measurement{[=] { engine->Step(0.01); },
                              [=] {
                                  for (Counter* counter : counters) counter->OnUpdate();
                              }};
});

const bench::Ratio position("engine: world position 8 levels down / a stored vector", 1.5, [] {
    auto engine = std::make_shared<TestEngine>();
    std::vector<Transform*> leaves;
    std::vector<std::shared_ptr<base::Vector3>> stored;
    for (int i = 0; i < 100; ++i) {
        Transform* at = nullptr;
        // The first round passes a null parent and the later ones the previous transform. This
        // gives a chain of eight objects, with seven ancestors above the leaf.
        for (int depth = 0; depth < 8; ++depth) at = &SceneObject::Create("object", at).GetTransform();
        at->Root().SetPosition({float(i), 0, 0});
        leaves.push_back(at);
        // Allocates each vector by itself, so that the reference loop follows a pointer for each
        // item too.
        stored.push_back(std::make_shared<base::Vector3>(at->Position()));
    }
    // [=] captures just the variables that the body names, so the mention of engine is what keeps
    // the TestEngine alive.
    return bench::Measurement{[=] {
                                  (void)engine;
                                  base::Vector3 sum;
                                  for (Transform* leaf : leaves) sum += leaf->Position();
                                  bench::Keep(sum);
                              },
                              [=] {
                                  base::Vector3 sum;
                                  for (auto& vector : stored) sum += *vector;
                                  bench::Keep(sum);
                              }};
});

// The data of a scene object in plain C++, for the comparison below.
struct PlainObject : base::Living {
    std::string name, tag;
    int id = 0, layer = 0;
    std::vector<std::unique_ptr<Component>> components;
    std::vector<std::unique_ptr<PlainObject>> children;
};

const bench::Ratio clone("engine: cloning and destroying 50 objects / allocating and freeing them by hand", 2.7, [] {
    auto engine = std::make_shared<TestEngine>();
    SceneObject& tree = SceneObject::CreateTemplate("tree");
    Transform* at = &tree.GetTransform();
    for (int i = 0; i < 50; ++i) {
        // Object 0 is the root itself. A multiple of 7 starts a new branch at the root, and other
        // parts hang below the previous one: 1 to 6 form a chain, 7 to 13 the next, and 49 stands
        // alone.
        if (i > 0) at = &SceneObject::Create("part", i % 7 ? at : &tree.GetTransform()).GetTransform();
        at->GetObject().Add<Counter>().target = &tree.GetTransform();
    }
    return bench::Measurement{[engine, &tree] {
                                  tree.Clone().Destroy();
                                  // Counts any cleanup that the engine leaves to the next frame.
                                  engine->Step(0);
                              },
                              [] {
                                  // The root goes out of scope at the end of the closure, so
                                  // freeing the 50 parts is timed as well.
                                  PlainObject root;
                                  for (int i = 0; i < 50; ++i) {
                                      auto part = std::make_unique<PlainObject>();
                                      part->name = "part";
                                      part->components.push_back(std::make_unique<Transform>());
                                      part->components.push_back(std::make_unique<Counter>());
                                      root.children.push_back(std::move(part));
                                  }
                              }};
});

}  // namespace
}  // namespace engine
