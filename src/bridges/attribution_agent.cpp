#include "bridges/attribution_agent.h"

#include "base/describe.h"
#include "bridges/java_bridge.h"

std::string AttributionAgent::DEVELOPER_KEY;
std::string AttributionAgent::APPLE_APP_ID;

void AttributionAgent::Init() const {
    JavaClass("Attribution").Call("SetDeveloperKey", DEVELOPER_KEY);
}

DESCRIBE(AttributionAgent, "AttributionAgent") {
    type.staticProperty("Instance", &AttributionAgent::Instance);
    type.field("appleAppID", &AttributionAgent::appleAppID);
    type.method("Init", &AttributionAgent::Init);
}
