// Takes calls from the app's Java side, which addresses this component by the name of its scene object.
#pragma once

#include "bridges/java_bridge.h"
#include "engine/component.h"
#include "engine/routine.h"

class QarnImpForAndroidNative final : public engine::Component {
public:
    // Takes {"methodName": NAME}, where NAME is "Test", "CallScreenCapture" or "ResetGame".
    void CallQarnInterfece(const std::string& jsonInfo);

private:
    engine::Routine SendPicture();
    JavaClass sdk_{"com.tessarine.slg.sdkbag.SDKTools"};
};
