/*
 * Checks how scene objects are built from JSON, cloned, loaded as scenes, sent messages and found.
 * The small components here are made known with DESCRIBE, which is how JSON and messages reach
 * their fields and methods by name. Build turns JSON into a template that stays outside the scene;
 * Clone makes the live copy, whose references within the tree lead to its own objects. Warnings
 * and errors begin with the name that Build passes on.
 */
#include <gtest/gtest.h>

#include "base/value_list.h"
#include "engine/scene.h"
#include "engine/scene_template.h"
#include "engine/test_host.h"
#include "engine/world.h"

namespace engine {
namespace {

// This sits in a list and holds a reference, so cloning has to reach references deeper than a
// component's own fields.
struct Stop {
    float wait = 0;
    Ref<Transform> at;
};
// A component with all sorts of data. It records the speed that it had in OnCreate.
class Walker : public Component {
public:
    float speed = 1;
    std::vector<Stop> way;
    Ref<SceneObject> home;
    base::Object likes;
    // This isn't described below, so JSON can't set it. It stays 0 until OnCreate has run, which
    // tells a template from a live copy.
    float speedAtCreation = 0;
    base::Event<> arrived;
    std::string heard;
    void Hear(Walker& other) { heard += other.Name(); }
    void Wake() { heard += "!"; }

protected:
    void OnCreate() override { speedAtCreation = speed; }
};
class WideTransform : public Transform {
public:
    float width = 10;
};
// Clones `original` whenever it is enabled.
class Spawner : public Component {
public:
    Ref<SceneObject> original;

protected:
    // When original is the spawner's own object, each copy refers to itself and clones again as
    // soon as it is enabled.
    void OnEnable() override { original->Clone(); }
};
// Adds the components that it needs when it is added.
class Panel : public Component {
    void OnAttach() override {
        // A WideTransform takes the place of the object's plain Transform. A Walker that is there
        // already is kept, as in TREE, which lists it before the Panel.
        GetObject().GetOrAdd<WideTransform>();
        GetObject().GetOrAdd<Walker>();
    }
};

DESCRIBE(Stop, "Test.Stop") {
    type.field("wait", &Stop::wait).field("at", &Stop::at);
}
// JSON and Get also accept a name without its prefix, while messages give the full one,
// Test.Walker.
DESCRIBE(Walker, "Test.Walker") {
    type.base<Component>();
    type.field("speed", &Walker::speed).field("way", &Walker::way).field("home", &Walker::home);
    type.field("likes", &Walker::likes);
    type.method("Hear", &Walker::Hear).method("Wake", &Walker::Wake);
}
DESCRIBE(WideTransform, "Test.WideTransform") {
    type.base<Transform>();
    type.field("width", &WideTransform::width);
}
DESCRIBE(Spawner, "Test.Spawner") {
    type.base<Component>();
    type.field("original", &Spawner::original);
}
DESCRIBE(Panel, "Test.Panel") {
    type.base<Component>();
}

// Paths start at the root of the tree: the empty one is Tree itself, and "Crown/Top" is the child
// of its child.
constexpr const char* TREE = R"({
    "name": "Tree", "tag": "Plant", "layer": "Wood", "position": [1, 2, 3], "euler": [0, 90, 0],
    "components": [
        {"type": "Walker", "speed": 2.5, "home": {"$path": ""},
         "way": [{"wait": 1, "at": {"$path": "Crown/Top"}}, {"at": {"$path": "Crown"}}]},
        {"type": "Panel", "enabled": false}
    ],
    "children": [
        {"name": "Crown", "scale": [2, 2, 2], "children": [{"name": "Top", "active": false}]}
    ]
})";

class CloneTest : public testing::Test {
protected:
    // An unknown layer name is an error, so "Wood" must be known before TREE is built.
    CloneTest() { SceneObject::NameLayer(9, "Wood"); }
    SceneObject& Build(const std::string& json) { return BuildTemplate(base::ParseJson(json, "tree"), "tree"); }
    TestEngine engine;
};

TEST_F(CloneTest, ATemplateIsNoPartOfTheScene) {
    SceneObject& tree = Build(TREE);
    EXPECT_TRUE(tree.IsTemplate());
    EXPECT_TRUE(tree.IsActive());
    // The object's own setting is active, but a template is in no scene, so it doesn't count as
    // active there. OnCreate has not run either, hence the 0 below.
    EXPECT_FALSE(tree.IsActiveInTree());
    EXPECT_EQ(tree.Get<Walker>()->speedAtCreation, 0);
    EXPECT_TRUE(Scene::Roots().empty());
    EXPECT_EQ(Scene::Find("Crown"), nullptr);
    EXPECT_EQ(tree.GetTransform().LocalPosition(), base::Vector3(1, 2, 3));
}

TEST_F(CloneTest, ACopyHasItsOwnDataAndReferences) {
    SceneObject& tree = Build(TREE);
    SceneObject& copy = tree.Clone();
    Walker& walker = *copy.Get<Walker>();
    // OnCreate runs after the fields are copied, so it sees 2.5 and not the default of 1.
    EXPECT_EQ(walker.speedAtCreation, 2.5f);
    // In the template this led to the template's own root; in the copy it has to lead to the copy.
    EXPECT_EQ(walker.home, &copy);
    ASSERT_EQ(walker.way.size(), 2u);
    EXPECT_EQ(walker.way[0].at, copy.GetTransform().Find("Crown/Top"));
    EXPECT_EQ(walker.way[0].wait, 1);
    EXPECT_EQ(copy.Name(), "Tree");
    EXPECT_EQ(copy.Tag(), "Plant");
    EXPECT_EQ(SceneObject::LayerName(copy.Layer()), "Wood");
    EXPECT_FALSE(copy.Get("Panel")->IsEnabled());
    EXPECT_EQ(copy.GetTransform().LocalEuler().y, 90);
    EXPECT_FALSE(copy.GetTransform().Find("Crown/Top")->GetObject().IsActive());
    EXPECT_EQ(Scene::Roots(), std::vector<Transform*>{&copy.GetTransform()});

    Walker& outside = SceneObject::Create("outside").Add<Walker>();
    // A reference to something outside the cloned tree is kept as it is, while the ones inside,
    // such as those in way, move to the new copy.
    walker.home = &outside.GetObject();
    SceneObject& second = copy.Clone(&outside.GetTransform());
    EXPECT_EQ(second.Get<Walker>()->home, &outside.GetObject());
    EXPECT_EQ(second.Get<Walker>()->way[1].at, second.GetTransform().Find("Crown"));
    EXPECT_NE(second.Id(), copy.Id());
}

TEST_F(CloneTest, AComponentBringsWhatItNeeds) {
    SceneObject& parent = SceneObject::Create("parent");
    SceneObject& object = SceneObject::Create("object", &parent.GetTransform());
    SceneObject& child = SceneObject::Create("child", &object.GetTransform());
    // This refers to the transform that Panel is about to replace, and has to be empty afterwards.
    Ref<Transform> plain(&object.GetTransform());
    plain->SetLocalPosition({1, 0, 0});
    // Asks for the position once before the replacement, so that a value remembered from then
    // would show in the check for 2 below.
    child.GetTransform().Position();
    object.Add<Panel>();
    EXPECT_FALSE(plain);
    auto* wide = object.Get<WideTransform>();
    ASSERT_EQ(wide, &object.GetTransform());
    EXPECT_EQ(child.GetTransform().Parent(), wide);
    EXPECT_EQ(parent.GetTransform().Children(), std::vector<Transform*>{wide});
    wide->SetLocalPosition({2, 0, 0});
    EXPECT_EQ(child.GetTransform().Position().x, 2);
    wide->width = 20;
    engine.Step(0.1);
    SceneObject& copy = object.Clone();
    EXPECT_EQ(copy.Get<WideTransform>()->width, 20);
    // These are the transform, the Walker and the Panel: nothing that Panel brings is added twice
    // in the copy.
    EXPECT_EQ(copy.GetAll<Component>().size(), 3u);
}

TEST_F(CloneTest, WhatNobodyKnowsIsLeftOut) {
    base::LogCapture log;
    SceneObject& built = Build(R"({"name": "a", "colour": 1, "components": [
        {"type": "Runner"}, {"type": "Walker", "sped": 1, "speed": 2, "way": [{"at": null, "hight": 3}]}]})");
    EXPECT_EQ(built.Get<Walker>()->speed, 2);
    // The transform and the Walker. Unknown names cost a warning each, and the rest is still
    // built.
    EXPECT_EQ(built.GetAll<Component>().size(), 2u);
    for (const char* told : {"tree: a: an object has no colour", "tree: a: there is no component \"Runner\"",
                             "tree: a: there is no Test.Walker.sped to set", "tree: a: Test.Walker.way has no hight"})
        EXPECT_TRUE(log.Has(base::LogLevel::Warning, told)) << told;
}

TEST_F(CloneTest, MistakesAreNamedAndLeaveNothingBehind) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"name": "a", "components": [{"type": "Walker", "speed": "fast"}]})",
         "tree: a: Test.Walker.speed: expected a number, got a text"},
        {R"({"name": "a", "components": [{"type": "Walker", "home": {"$path": "x/y"}}]})",
         "tree: a: Test.Walker.home: there is no object x/y"},
        {R"({"name": "a", "components": [{"type": "Walker", "home": {"$asset": "oak"}}]})",
         "tree: a: Test.Walker.home: there is no asset oak"},
        {R"({"name": "a", "components": [{"type": "Walker", "likes": {}}]})",
         "tree: a: Test.Walker.likes: unknown reference {}"},
        {R"({"name": "a", "components": [{"type": "SceneObject"}]})",
         "tree: a: SceneObject: SceneObject is no component that can be made"},
        {R"({"name": "a", "layer": "Sky"})", "tree: a: layer: there is no layer \"Sky\""},
        {R"({"name": "a", "children": 5})", "tree: a: children are no list"},
        {R"([])", "tree: (unnamed): expected a record, got []"},
    };
    // A message names the way to the mistake as far as it is known: template, object, component,
    // field. The texts are compared whole.
    for (auto [json, expected] : cases) {
        try {
            Build(json);
            FAIL() << json;
        } catch (const base::ValueError& error) {
            EXPECT_STREQ(error.what(), expected);
        }
    }
    EXPECT_THROW(Build("{"), base::ValueError);
    std::string deep;
    // Nesting this deep has to end in an error before it exhausts the stack.
    for (int i = 0; i < 5000; ++i) deep += R"({"children":[)";
    for (int i = 0; i < 5000; ++i) deep += "]}";
    EXPECT_THROW(Build(deep), base::ValueError);
    // The step gives the engine a frame to clear away what the failed builds left, before the list
    // of templates is checked.
    engine.Step(0.1);
    EXPECT_TRUE(World::Get().templates.empty());
}

TEST_F(CloneTest, ScenesReplaceEachOtherWholeOrNotAtAll) {
    SceneObject::Create("old");
    SceneObject& kept = SceneObject::Create("kept");
    // The mark is set on a child, yet its parent survives the change of scene with it.
    SceneObject::Create("part", &kept.GetTransform()).KeepAcrossScenes();
    int loaded = 0;
    Scene::OnLoaded().Add([&] { ++loaded; });
    auto scene = [](const char* home) {
        return base::Json::parse(R"({"objects": [{"name": "A", "components": [{"type": "Walker", "home": {"$path": ")" +
                                 std::string(home) +
                                 R"("}}]}, {"name": "B"}, {"name": "B", "children": [{"name": "C"}]}]})");
    };
    // The bad reference fails the whole load: the old scene still stands, and the count of loaded
    // scenes doesn't rise.
    EXPECT_THROW(Scene::Load(scene("Nowhere"), "city"), base::ValueError);
    EXPECT_NE(Scene::Find("old"), nullptr);
    // The first B has no child, so the search has to go on to the second one to find C.
    Scene::Load(scene("B/C"), "city");
    EXPECT_EQ(Scene::Find("old"), nullptr);
    EXPECT_NE(Scene::Find("kept/part"), nullptr);
    ASSERT_NE(Scene::FindFirst<Walker>(), nullptr);
    EXPECT_EQ(Scene::FindFirst<Walker>()->home, Scene::Find("B/C"));
    EXPECT_EQ(loaded, 1);
    EXPECT_THROW(Scene::Load("nowhere.json"), std::runtime_error);
}

TEST_F(CloneTest, MessagesReachTheMethodsOfTheirName) {
    SceneObject& object = SceneObject::Create("object");
    Walker& first = object.Add<Walker>();
    Walker& second = object.Add<Walker>();
    object.Send("Hear", base::ObjectOf(&first));
    object.Send("Wake", base::ObjectOf(&first));
    object.Send("Wake");
    object.Send("Nobody");
    // Each Walker hears one name and wakes twice, since Wake also runs when the message carries an
    // argument that it doesn't take. A message that no method answers is passed over.
    EXPECT_EQ(first.heard + second.heard, "object!!object!!");
}

TEST_F(CloneTest, ObjectsAreFoundByTagNameAndKind) {
    SceneObject& a = SceneObject::Create("a");
    SceneObject& hidden = SceneObject::Create("hidden", &a.GetTransform(), false);
    SceneObject& b = SceneObject::Create("b", &hidden.GetTransform());
    SceneObject& c = SceneObject::Create("c");
    for (SceneObject* object : {&c, &b, &a}) {
        object->SetTag("Light");
        object->Add<Walker>();
    }
    // b is left out because its parent is inactive. c comes before a, though it was created later,
    // as it got the tag first.
    EXPECT_EQ(Scene::FindAllByTag("Light"), (std::vector<SceneObject*>{&c, &a}));
    c.SetTag("Lamp");
    EXPECT_EQ(Scene::FindByTag("Light"), &a);
    a.SetActive(false);
    EXPECT_EQ(Scene::FindByTag("Light"), nullptr);
    a.SetActive(true);
    c.SetTag("Light");
    EXPECT_EQ(Scene::FindAll<Walker>().size(), 2u);
    // With true, b counts although it is inactive in the tree; with false, a alone remains.
    EXPECT_EQ(a.GetAllBelow<Walker>(true).size(), 2u);
    EXPECT_EQ(a.GetAllBelow<Walker>(false).size(), 1u);
    // b is searched although an object above it is inactive.
    EXPECT_EQ(b.GetBelow<Walker>(false), b.Get<Walker>());
    EXPECT_EQ(b.GetAbove<WideTransform>(), nullptr);
    EXPECT_EQ(b.Get("Test.Walker"), b.Get<Walker>());
    // The name of a base type matches too, so the first component answers, which is the transform.
    EXPECT_EQ(b.Get("Component"), &b.GetTransform());
}

TEST_F(CloneTest, WhatCopiesItselfEndsWithAnError) {
    base::LogCapture log;
    Build(R"({"name": "Endless", "components": [{"type": "Spawner", "original": {"$path": ""}}]})").Clone();
    // Just the first copy remains, and the message comes once, not once per level. The template
    // itself is no root of the scene.
    EXPECT_EQ(Scene::Roots().size(), 1u);
    EXPECT_EQ(log.Count("Endless copies itself without end"), 1);
}

}  // namespace
}  // namespace engine
