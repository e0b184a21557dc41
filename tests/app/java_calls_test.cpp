/*
 * Plays the Java side of the Android bridge: JSON requests go into the native component, and the
 * tests look at the log, at the game state and at the questions that a scripted bridge has
 * recorded. The last test takes the opposite way, from a notification to the text that Java is
 * asked to show.
 */
#include "app/java_calls.h"

#include "base/log.h"
#include "bridges/notification_manager.h"
#include "core/game_state.h"
#include "engine/graphics/gl_context.h"
#include "engine/graphics/image.h"
#include "engine/graphics/screen.h"
#include "engine/scene.h"
#include "engine/test_host.h"

namespace {

class JavaCalls : public testing::Test {
protected:
    // The body runs after all members are initialised, so java is already set, though it is
    // declared further down.
    JavaCalls() { JavaBridge::SetInstance(java); }

    engine::TestEngine engine;
    base::LogCapture log;
    std::shared_ptr<ScriptedJava> java = std::make_shared<ScriptedJava>();
    QarnImpForAndroidNative& native = engine::SceneObject::Create("AndroidNative").Add<QarnImpForAndroidNative>();
};

TEST_F(JavaCalls, NameWhatTheyWant) {
    const char* const unknown = "There is no matched CallQarnInterfece!";
    native.CallQarnInterfece("");
    native.CallQarnInterfece(R"({"methodName": "Test"})");
    EXPECT_FALSE(log.Has(base::LogLevel::Info, unknown));
    // The check for silence has to come before this request, which is expected to log that very
    // text.
    native.CallQarnInterfece("{}");
    EXPECT_TRUE(log.Has(base::LogLevel::Info, unknown));
    native.CallQarnInterfece(R"({"methodName": "ResetGame"})");
    EXPECT_EQ(Client::GameStateManager::Instance().CurrentState()->Name(), "ReconnectState");
}

TEST_F(JavaCalls, GetThePictureWithoutWhatANotchTakes) {
    engine::Screen::Get().SetResolution(64, 32);
    // The picture stays 64 pixels wide although 32 are usable: column 8 shows the white
    // background, column 56 lies past the usable part and stays dark.
    engine::Screen::Get().safeArea = {32, 0, 32, 32};
    engine::Graphics::SetDevice(engine::MakeGlDevice(engine::MakeOffscreenContext()));
    auto& camera = engine::SceneObject::Create("Eye").Add<engine::Camera>();
    camera.clearFlags = engine::ClearFlags::SolidColor;
    camera.backgroundColor = base::Color::WHITE;
    native.CallQarnInterfece(R"({"methodName": "CallScreenCapture"})");
    engine.Step(0.1);
    ASSERT_EQ(java->Count("_setBmpData"), 1);
    const engine::Image picture = engine::DecodeImage(java->asked.back().argument.get_binary(), "picture");
    ASSERT_EQ(picture.width, 64);
    EXPECT_GT(picture.At(8, 16).r, 240);
    EXPECT_LT(picture.At(56, 16).r, 15);
}

// If a text was cut in the middle of a character, the phone gets U+FFFD instead of that character.
TEST_F(JavaCalls, SetAlarms) {
    // E4 opens a character of three bytes and only two are there, so both together become one
    // U+FFFD.
    for (auto [text, shown] : {std::pair("stand", "stand"), {"stand\xE4\xB8", "stand\uFFFD"}}) {
        NotificationManager::SetLocalNotification(5, "The walls", text, 60);
        EXPECT_EQ(
            java->asked.back(),
            (ScriptedJava::Question{"CallSetAlarms", std::string(R"({"AlarmId":5,"Title":"The walls","Content":")") +
                                                         shown + R"(","DelaySecond":60})"}));
    }
}

}  // namespace
