/*
 * Checks that Init makes exactly one call to the Java side, SetDeveloperKey with the developer
 * key, and that the Apple id isn't passed along.
 */
#include "bridges/attribution_agent.h"

#include "bridges/java_bridge.h"
#include "engine/test_host.h"

namespace {

TEST(Attribution, HandsItsKeyToThePhoneAndNothingElse) {
    engine::TestEngine engine;
    auto java = std::make_shared<ScriptedJava>();
    JavaBridge::SetInstance(java);
    AttributionAgent& agent = AttributionAgent::Instance();
    agent.developerKey = "key";
    agent.appleAppID = "123";
    agent.Init();
    EXPECT_THAT(java->asked, testing::ElementsAre(ScriptedJava::Question{"SetDeveloperKey", "key"}));
}

}  // namespace
