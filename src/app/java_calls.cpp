/*
 * Carries out calls that arrive as JSON with a method's name. A screen capture runs as a routine:
 * SendPicture waits for the end of the frame, CaptureSafeArea copies the safe area, and the JPEG
 * goes to Java through sdk_. A reset is passed on to the game state manager.
 */
#include "app/java_calls.h"

#include "base/log.h"
#include "config/json_wrapper.h"
#include "core/game_state.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/image.h"
#include "engine/graphics/screen.h"

void QarnImpForAndroidNative::CallQarnInterfece(const std::string& jsonInfo) {
    if (jsonInfo.empty()) return;
    const base::Json method = JsonWrapper(jsonInfo).Get("methodName");
    // A missing name, or one that is no text, becomes "" and ends in the message about unmatched
    // calls.
    const std::string name = method.is_string() ? method.get<std::string>() : "";
    base::log::Info(name);
    if (name == "CallScreenCapture")
        StartRoutine(SendPicture());
    else if (name == "ResetGame")
        Client::GameStateManager::Instance().Change("ReconnectState");
    else if (name != "Test")
        base::log::Info("There is no matched CallQarnInterfece! Please check native codes.");
}

// A picture as large as the screen, with the safe area's content in the lower left corner, and black elsewhere.
static engine::Image CaptureSafeArea() {
    const engine::Image screen = engine::Graphics::ReadPixels();
    const base::Rect area = engine::Screen::Get().SafeArea();
    engine::Image picture(screen.width, screen.height, {0, 0, 0, 255});
    const int left = std::clamp(int(area.x), 0, screen.width), bottom = std::clamp(int(area.y), 0, screen.height);
    // The limit depends on `left`, so the copy stays inside the screen: if that is 2400 wide, an
    // area that starts at 100 with a width of 2350 is cut to 2300.
    const int width = std::clamp(int(area.width), 0, screen.width - left);
    const int height = std::clamp(int(area.height), 0, screen.height - bottom);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) picture.At(x, y) = screen.At(left + x, bottom + y);
    return picture;
}

engine::Routine QarnImpForAndroidNative::SendPicture() {
    base::log::Info("CallScreenCapture");
    // Earlier in the frame, the picture might not be fully drawn.
    co_await engine::EndOfFrame();
    const std::vector<uint8_t> jpeg = engine::EncodeJpeg(CaptureSafeArea());
    base::log::Info("_setBmpData");
    sdk_.Call("_setBmpData", base::Json::binary(jpeg));
}

DESCRIBE(QarnImpForAndroidNative, "QarnImpForAndroidNative") {
    type.base<engine::Component>();
    MEMBERS(CallQarnInterfece);
}
