// What a player sees in the sample game, and which buttons he can press.
#include <gtest/gtest.h>

#include <thread>

#include "app/game.h"
#include "app/startup/entry.h"
#include "core/net_data_manager.h"
#include "engine/canvas/text.h"
#include "engine/input.h"
#include "engine/scene.h"
#include "engine/test_host.h"
#include "game_server.h"
#include "ui/manager.h"

namespace Client {
namespace {

using XUI::XUIManager;

// Runs the client against a sample server in the same process. Tests wait for pages with Await,
// press buttons by moving the pointer, and read texts with Shows. All of these move the game on
// through Frame.
class Interface : public testing::Test {
protected:
    Interface() {
        engine.GetHost().dataFolder = SAMPLE_DATA;
        engine::Scene::Load("scenes/interface.json");
        NetDataManager::Instance().NetMessageData.CommonKey = COMMON_KEY;
        // The server's address and key are filled in before Main is added, so they are there from
        // the client's first frame.
        auto& address = NetDataManager::Instance().NetMessageData;
        address.HostName = "127.0.0.1";
        address.HostPort = server.Port();
        engine::SceneObject::Create("Client").Add<Main>();
    }
    // The body of the destructor runs before the members are destroyed, so the game shuts down
    // while engine, log and server still exist.
    ~Interface() override { Game::Instance().Fini(); }

    // Waits until the page is open.
    void Await(const std::string& name) {
        // The root is looked for first, so GetUI isn't called before the interface exists.
        auto isThere = [&] { return engine::Scene::Find("XUIRoot") && XUIManager::GetUI(name)->IsOpen(); };
        for (int i = 0; i < 20000 && !isThere(); ++i) Frame();
        // A failed ASSERT leaves only this method. The test itself goes on after it.
        ASSERT_TRUE(isThere()) << name;
        for (int i = 0; i < 20; ++i) Frame();  // the page fades in
    }
    // Returns whether the widget shows the words, now or soon.
    bool Shows(const std::string& widget, const char* words) {
        auto has = [&](engine::Text* text) { return text->GetText().find(words) != std::string::npos; };
        // The texts are collected anew for each frame, so words that arrive late are found as
        // well.
        for (int i = 0; i < 2000; ++i, Frame()) {
            const auto texts = XUIManager::GetUI(widget)->XUIObject()->GetAllBelow<engine::Text>(false);
            if (std::any_of(texts.begin(), texts.end(), has)) return true;
        }
        return false;
    }
    void Frame() {
        engine.Step(1.0 / 30);
        // The step moves only the engine's time. Messages to and from the server need real time,
        // which this pause gives them.
        std::this_thread::sleep_for(std::chrono::microseconds(500));
    }
    void Press(const std::string& widget, const char* button) {
        auto* found = XUIManager::GetUI(widget)->XUIObject()->GetTransform().FindDeep(button);
        const auto corners = static_cast<engine::RectTransform*>(found)->WorldCorners();
        // Two opposite corners give the button's middle.
        engine::Input::MovePointer(base::Vector2(corners[0] + corners[2]) / 2.0f);
        engine::Input::Press(engine::Input::POINTER);
        // Press and release fall into separate frames, so the interface can see the button held
        // down before it is let go.
        Frame();
        engine::Input::Release(engine::Input::POINTER);
        Frame();
    }

    static constexpr const char* COMMON_KEY = "0123456789012345678";
    // The server comes last but is still built before the constructor's body, which asks it for
    // its port.
    engine::TestEngine engine;
    base::LogCapture log;
    sample::GameServer server{{.commonKey = COMMON_KEY}};
};

TEST_F(Interface, LeadsFromTheLoadingScreenToWindowsAndBack) {
    Await("XUILoading");
    Await("XUIMainCity");
    EXPECT_FALSE(XUIManager::GetUI("XUILoading")->IsOpen());
    Press("XUIMainCity", "ButtonMail");
    Await("XUIWindowMail");
    EXPECT_FALSE(XUIManager::GetUI("XUIMainCity")->IsOpen());
    EXPECT_TRUE(Shows("XUIWindowMail", "the heroes"));
    Press("XUIWindowMail", "ButtonBack");
    Await("XUIMainCity");
    EXPECT_FALSE(XUIManager::GetUI("XUIWindowMail")->IsOpen());
    // The log has been recording since before the client was created, so an error during loading
    // fails the test too.
    for (auto& line : log.Lines()) EXPECT_LT(line.level, base::LogLevel::Error) << line.text;
}

}  // namespace
}  // namespace Client
