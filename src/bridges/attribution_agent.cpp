/*
 * Passes the developer key to the Java side, so developerKey must be set before Init runs.
 */
#include "bridges/attribution_agent.h"

#include "base/describe.h"
#include "bridges/java_bridge.h"

void AttributionAgent::Init() const {
    JavaClass("Attribution").Call("SetDeveloperKey", developerKey);
}

DESCRIBE(AttributionAgent, "AttributionAgent") {
    MEMBERS(appleAppID, Init);
    PROPERTIES(Instance);
}
