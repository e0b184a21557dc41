// What the phone's side of the app asks of the client. It calls by the name of the scene object that this stands on.
#pragma once

#include "bridges/java_bridge.h"
#include "engine/component.h"
#include "engine/routine.h"

class QarnImpForAndroidNative final : public engine::Component {
public:
    // {"methodName": "Test"}, "CallScreenCapture" or "ResetGame".
    void CallQarnInterfece(const std::string& jsonInfo);

private:
    engine::Routine SendPicture();
    JavaClass sdk_{"com.tessarine.slg.sdkbag.SDKTools"};
};
