/*
 * Asks the phone through a Java class for the area clear of the notch and converts it to rendered
 * pixels; without a notch, or if anything throws, the whole screen is the answer.
 */
#include "core/safe_area.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "bridges/java_bridge.h"
#include "core/quality_manager.h"
#include "engine/graphics/screen.h"

using base::Rect;

static const char* const JAVA_CLASS_NAME = "com.tessarine.slg.notchinfo.AndroidPTools";

// The phone answers in pixels of the screen. The rendered picture may have fewer.
static std::optional<Rect> AskPhone() {
    const JavaClass notch(JAVA_CLASS_NAME);
    const bool isNotchDevice = notch.Get("IsNotchDevice", false);
    base::log::Info(base::Format("\r\nisNotchDevice : {0}", isNotchDevice));
    if (!isNotchDevice) return std::nullopt;

    const int orientation = int(engine::Screen::Get().orientation);
    const auto area = base::FromJson<std::vector<int>>(notch.Get("CallGetSafeArea", base::Json::array(), orientation));
    // The four reads below need exactly four values. GetSafeArea catches the exception and falls
    // back on the whole screen.
    if (area.size() != 4)
        throw std::runtime_error("The phone's safe area has " + std::to_string(area.size()) + " sides");
    base::log::Info(base::Format("safe area : {0}, {1}, {2}, {3}", area[0], area[1], area[2], area[3]));
    // The scale is 1 until QualityManager has adjusted the resolution. At 0.75, a value of 90
    // becomes 67.5 and is rounded to 68.
    const float scale = Client::QualityManager::Instance().GetResolutionScale();
    auto scaled = [&](int side) { return std::round(float(side) * scale); };
    return Rect{scaled(area[0]), scaled(area[1]), scaled(area[2]), scaled(area[3])};
}

Rect SafeArea::GetSafeArea() {
    const engine::Screen& screen = engine::Screen::Get();
    const Rect whole{0, 0, float(screen.width), float(screen.height)};
    try {
        // No value means a phone without a notch, which is no error and isn't logged as one.
        return AskPhone().value_or(whole);
    } catch (const std::exception& error) {
        base::log::Error(base::Format("init class {0} failed! {1}", JAVA_CLASS_NAME, error));
        return whole;
    }
}

DESCRIBE(SafeArea, "SafeArea") {
    MEMBERS(GetSafeArea);
}
