/*
 * Tests the state machine of an Animator: transitions by conditions, triggers and exit times,
 * fades, behaviours, and the errors for broken assets. The fixture reads a controller from JSON,
 * gives its states clips and hands it to the Animator, which starts in the first state, Idle.
 * Tests then set parameters or play states by name, step the engine, and compare the state's name
 * and the x of the hips.
 */
#include "engine/animation/animator.h"

#include "engine/assets/asset_kind.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;
using Track = AnimationClip::Track;

// The Animator makes the Tellers itself from the controller's JSON, so they report here instead of
// to the test. The list outlives each test and is emptied by the fixture.
std::vector<std::string> told;

struct Teller : AnimatorBehaviour {
    std::string goTo;
    void OnStateEnter(Animator&, const AnimatorStateInfo& state) override { told.push_back("enter " + state.name); }
    void OnStateUpdate(Animator&, const AnimatorStateInfo& state) override { told.push_back("update " + state.name); }
    void OnStateExit(Animator& animator, const AnimatorStateInfo& state) override {
        told.push_back("exit " + state.name);
        // Changes the state from within a change of state, since the exit is reported while
        // another Play is at work.
        if (!goTo.empty()) animator.Play(goTo);
    }
};
// The JSON finds the type by this name and fills goTo. The base has to be declared, as a state
// refuses types that aren't behaviours.
DESCRIBE(Teller, "TestTeller") {
    type.base<AnimatorBehaviour>();
    type.field("goTo", &Teller::goTo);
}

// The x of the hips shows which clip plays: Idle moves it from 0 to 1, Run from 10 to 11, Hit from 100 to 101.
class AnimatorTest : public testing::Test {
protected:
    AnimatorTest() {
        told.clear();
        FromJson(ParseJson(R"({
            "parameters": [ {"name": "speed", "type": "Float"}, {"name": "rate", "type": "Float", "value": 2},
                            {"name": "hit", "type": "Trigger"} ],
            "states": [
                { "name": "Idle", "behaviours": [ {"type": "TestTeller"} ], "transitions": [
                    { "to": "Run", "seconds": 1, "conditions": [
                        {"parameter": "speed", "test": "Greater", "value": 0.5} ] } ] },
                { "name": "Run", "speedParameter": "rate", "transitions": [
                    { "to": "Idle", "exitTime": 0.5, "conditions": [
                        {"parameter": "speed", "test": "Less", "value": 0.5} ] } ] },
                { "name": "Hit", "transitions": [ {"to": "Idle", "exitTime": 1} ] } ],
            "fromAnyState": [ {"to": "Hit", "conditions": [ {"parameter": "hit"} ]} ] })",
                           "controller"),
                 controller);
        // The indices follow the order of the states in the JSON: Idle, Run, Hit.
        controller.states[0].clip = &Clip(0, AnimationWrap::Loop);
        controller.states[1].clip = &Clip(10, AnimationWrap::Loop);
        controller.states[2].clip = &Clip(100, AnimationWrap::Once);
        controller.Check();
        animator.SetController(&controller);
    }
    AnimationClip& Clip(float start, AnimationWrap wrap) {
        Track track{"Hips", Track::Target::Position, {0, 1}, {{start, 0, 0, 0}, {start + 1, 0, 0, 0}}};
        return Asset::Make<AnimationClip>(std::vector{track}, wrap);
    }
    float Place() const { return hips.LocalPosition().x; }
    std::string State() const { return animator.CurrentState().name; }

    TestEngine engine;
    AnimatorController& controller = Asset::Make<AnimatorController>();
    SceneObject& object = SceneObject::Create("Soldier");
    Transform& hips = SceneObject::Create("Hips", &object.GetTransform()).GetTransform();
    Animator& animator = object.Add<Animator>();
};

TEST_F(AnimatorTest, ConditionsLeadFromStateToState) {
    engine.Step(0.25);
    EXPECT_FLOAT_EQ(Place(), 0.25f);
    animator.SetFloat("speed", 1);
    engine.Step(0.25);
    EXPECT_EQ(State(), "Run");
    EXPECT_TRUE(animator.IsFading());
    engine.Step(0.25);  // a quarter of the fade; Run plays at double speed
    // Idle is at 0.75 by now. Run began with the fade, and 0.25 seconds at a rate of 2 take it to
    // 10.5.
    EXPECT_NEAR(Place(), 0.75f * 0.75f + 0.25f * 10.5f, 1e-4f);
    engine.Step(0.75);
    EXPECT_FALSE(animator.IsFading());
    // Run has played for one second at double speed, two whole rounds, and is back at its start.
    EXPECT_NEAR(Place(), 10, 1e-4f);

    animator.SetFloat("speed", 0);
    engine.Step(0.125);
    EXPECT_EQ(State(), "Run");  // Run can only be left in the middle of a round
    // Run is now at 2.5 rounds, the exit time of 0.5. This transition has no seconds, so there is
    // no fade.
    engine.Step(0.125);
    EXPECT_EQ(State(), "Idle");
    EXPECT_FALSE(animator.IsFading());
}

TEST_F(AnimatorTest, ATriggerServesOnce) {
    animator.SetTrigger("hit");
    engine.Step(0.1);
    EXPECT_EQ(State(), "Hit");
    EXPECT_FALSE(animator.GetBool("hit"));
    engine.StepFrames(2, 0.4);
    // Hit begins at the end of the step that took the trigger, so two steps of 0.4 make 0.8. A
    // trigger that wasn't used up would lead back to Hit after its end.
    EXPECT_NEAR(Place(), 100.8f, 1e-4f);
    engine.Step(0.3);
    EXPECT_EQ(State(), "Idle");
    engine.Step(0.1);
    EXPECT_EQ(State(), "Idle");
}

TEST_F(AnimatorTest, AStateEndsAlsoBackwardsAndWithASinglePose) {
    AnimatorState& hit = controller.states[2];
    // At negative speed, the clip starts at its end and runs towards 0. The exit time of 1 is then
    // reached after one round backwards, which the third step completes at 1.25 seconds.
    hit.speed = -1;
    animator.Play("Hit");
    engine.Step(0.25);
    EXPECT_NEAR(Place(), 100.75f, 1e-4f);
    engine.Step(0.5);
    EXPECT_NEAR(Place(), 100.25f, 1e-4f);
    engine.Step(0.5);
    EXPECT_EQ(State(), "Idle");

    hit.speed = 1;
    // A single key gives the clip no length, so the exit time can't be a share of it. The state
    // lasts one second instead: it holds at 0.9 and has ended at 1.1.
    const Track pose{"Hips", Track::Target::Position, {0}, {{7, 0, 0, 0}}};
    hit.clip = &Asset::Make<AnimationClip>(std::vector{pose});
    animator.Play("Hit");
    engine.Step(0.9);
    EXPECT_EQ(Place(), 7);
    engine.Step(0.2);
    EXPECT_EQ(State(), "Idle");
}

TEST_F(AnimatorTest, StatesArePlayedByName) {
    EXPECT_FALSE(animator.Play("Fly"));
    EXPECT_TRUE(animator.Play("Hit", 0.5f));
    const AnimatorStateInfo state = animator.CurrentState();
    EXPECT_TRUE(state.IsName("Hit") && state.normalizedTime == 0.5f && state.length == 1 && !state.loop);
    animator.speed = 0.5f;
    engine.Step(0.5);
    // It began at 0.5, and half a second at half speed adds 0.25.
    EXPECT_NEAR(Place(), 100.75f, 1e-4f);
    object.SetActive(false);
    EXPECT_FALSE(animator.Play("Run"));
    object.SetActive(true);
    EXPECT_EQ(State(), "Idle");
}

TEST_F(AnimatorTest, AFadeThatBeginsAnewInEachFrameStaysAsCheap) {
    auto seconds = [&] {
        const std::clock_t start = std::clock();
        for (int i = 0; i < 200; ++i) {
            // Each fade begins long before the last one is over. If the Animator kept all the
            // unfinished ones, the work per frame would grow with every call. 4000 fades lie
            // between the two measurements, and the factor of 4 leaves room for noise.
            animator.CrossFade("Run", 10);
            engine.Step(0.001);
        }
        return double(std::clock() - start);
    };
    const double first = seconds();
    for (int i = 0; i < 20; ++i) seconds();
    EXPECT_LT(seconds(), 4 * first);
}

TEST_F(AnimatorTest, BehavioursAreToldAndMayChangeTheState) {
    engine.Step(0.1);
    animator.Play("Run");
    EXPECT_EQ(told, (std::vector<std::string>{"enter Idle", "update Idle", "exit Idle"}));

    controller.states[0].behaviours[0]["goTo"] = "Hit";
    // Set again so that the behaviours are made anew with goTo. Leaving Idle for Run then makes
    // the Teller play Hit, and this inner choice must win over the outer one.
    animator.SetController(&controller);
    animator.Play("Run");
    EXPECT_EQ(State(), "Hit");
    animator.Play("Idle");
    controller.Destroy();
    engine.Step(0.1);
    EXPECT_EQ(State(), "");
}

TEST_F(AnimatorTest, CopiesBeginAnew) {
    animator.Play("Hit");
    animator.SetFloat("speed", 1);
    SceneObject& copy = object.Clone();
    engine.Step(0.25);
    // Idle is at 0.25 after this step; a copy that went on with Hit would be above 100.
    EXPECT_FLOAT_EQ(copy.GetTransform().Find("Hips")->LocalPosition().x, 0.25f);
}

TEST_F(AnimatorTest, AssetsWithWrongNamesSayWhichOnes) {
    struct Case {
        const char *json, *error;
    };
    for (auto [json, error] :
         {Case{R"({"states": [{"name": "A", "transitions": [{"to": "B", "exitTime": 1}]}]})", "no state \"B\""},
          {R"({"states": [{"name": "A", "transitions": [{"to": "A"}]}]})", "neither conditions nor"},
          {R"({"states": [{"name": "A", "speedParameter": "x"}]})", "no parameter \"x\""},
          {R"({"states": [{"name": "A", "behaviours": [{"type": "Animator"}]}]})", "states \"Animator\""}}) {
        try {
            DecodedAsset::Parts parts;
            // Reached only if neither decoding nor making the asset throws. Each message must name
            // the culprit, so that the author of the asset can find it.
            AssetKind::Of("a.animator.json").decode(json, "a").make(parts);
            ADD_FAILURE() << json;
        } catch (const std::exception& caught) {
            EXPECT_NE(std::string(caught.what()).find(error), std::string::npos) << caught.what();
        }
    }
}

}  // namespace
}  // namespace engine
