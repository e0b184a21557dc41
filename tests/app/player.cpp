/*
 * Runs a whole client inside the test's process, against a game server and a file server of its
 * own, and acts as the person who holds the phone. Input goes into the engine as pointer events,
 * and frames are stepped so that the client can react; what is seen is read from the active
 * objects below the interface's roots. The server has to run before the client starts, because the
 * client is given its port. Folders, role and `players_` belong to the player and outlast each
 * engine and server, so a restart finds the earlier data.
 */
#include "tests/app/player.h"

#include <filesystem>
#include <thread>

#include "app/game.h"
#include "app/opening_scene.h"
#include "app/startup/entry.h"
#include "core/net_data_manager.h"
#include "engine/canvas/text.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/window.h"
#include "engine/input.h"
#include "engine/scene.h"
#include "framework/thread_safe_logger.h"
#include "lua/lua_manager.h"
#include "ui/manager.h"

namespace Client {
namespace {

namespace fs = std::filesystem;
using XUI::XUIManager;

constexpr const char* COMMON_KEY = "0123456789012345678";

// The clock of this host moves with the frames. Its folders outlive it.
class Phone final : public engine::Host {
public:
    Phone(std::string data, std::string home, int memory)
        : data_(std::move(data)), home_(std::move(home)), memory_(memory) {}
    double SteadySeconds() override { return seconds_; }
    // A second has 1e7 ticks, so one second after the start gives 637134336010000000. A new Phone
    // counts from zero again, so the client's time jumps back after StartAgain.
    int64_t UtcTicks() override { return 637134336000000000 + int64_t(seconds_ * 1e7); }
    int LocalOffsetMinutes(int64_t) override { return 0; }
    void Advance(double seconds) override { seconds_ += seconds; }
    std::string DataFolder() override { return data_; }
    std::string WritableFolder() override { return home_; }
    void Describe(engine::Device& device) override {
        device.memorySize = memory_;
        // 8192 MB give eight processors and 1024 MB give one; less than 1024 would give none.
        device.processorCount = memory_ / 1024;
    }
    void ShowUrl(const std::string&) override {}

private:
    const std::string data_, home_;
    const int memory_;
    double seconds_ = 0;
};

template <class T>
bool AnyBelow(engine::Transform& transform, const T& matches) {
    // An inactive object hides its whole branch, so Sees and Press find nothing below it.
    if (!transform.GetObject().IsActiveInTree()) return false;
    if (matches(transform)) return true;
    return std::ranges::any_of(transform.Children(), [&](auto* child) { return AnyBelow(*child, matches); });
}

template <class T>
bool AnyOnPages(const T& matches) {
    // The roots are null until the interface exists. The first match in this order ends the
    // search, and it is the one that Press taps.
    for (auto* root : {XUIManager::XUIRoot(), XUIManager::XUIRootBoard(), XUIManager::XUIRootScene()})
        if (root && AnyBelow(root->GetTransform(), matches)) return true;
    return false;
}

}  // namespace

Player::Player(const std::string& scene, sample::GameServer::Pushes pushes, int phone)
    : scene_(scene),
      phone_(phone),
      pushes_(std::move(pushes)),
      home_(folders_.WritableFolder() + "/home"),
      data_(folders_.WritableFolder() + "/app"),
      files_(SAMPLE_FILES) {
    // Both folders lie in `folders_`, which has to stay declared before `home_` and `data_`:
    // members are initialised in the order of the class, not of the list above.
    fs::create_directory(home_);
    fs::copy(SAMPLE_APP, data_, fs::copy_options::recursive | fs::copy_options::copy_symlinks);
    // Written after the copy, so that it replaces a file from the sample. The address of the file
    // server is known only now.
    engine::Files::Write(data_ + "/AppInfo/appinfo.json",
                         nlohmann::json{{"appVersion", "1.0.0"}, {"startUrl", files_.Url()}}.dump());
    StartServer();
    Start();
}

Player::~Player() {
    End();
    server_ = nullptr;
    Framework::ThreadSafeLogger::Instance().Update();  // the server's last errors aren't for the next player
}

void Player::Start() {
    // Picture has to set up a device again for the new engine.
    isDrawn_ = false;
    engine_ = std::make_unique<engine::Engine>(std::make_unique<Phone>(data_, home_, phone_));
    engine::Screen::Get().SetResolution(1280, 720);
    OpenScene(FindScene(scene_));
    NetDataManager::Instance().NetMessageData.CommonKey = COMMON_KEY;
    auto& address = NetDataManager::Instance().NetMessageData;
    address.HostName = "127.0.0.1";
    address.HostPort = server_->Port();
    engine::SceneObject::Create("Client").Add<Main>();
}

void Player::End() {
    // The game ends while its engine still exists. A second call finds no engine and does nothing.
    if (engine_) Game::Instance().Fini();
    engine_ = nullptr;
}

void Player::StartAgain() {
    End();
    Start();
}

void Player::StartServer() {
    // The first server gets port 0 and Port() tells which one it really has. Later ones take over
    // that port, because a running client keeps the address it got in Start. The old server has to
    // be gone before the new one can listen there.
    const uint16_t port = server_ ? server_->Port() : 0;
    server_ = nullptr;
    // It is always noon, because the map's light depends on the time and mustn't differ from test to test.
    const nlohmann::json noon = {{"ServerTickSync_Re", {{"servertick", 1577880000}, {"timescale", 1}}}};
    const nlohmann::json script = {{"announce", {{"roleid", role_}}},
                                   {"answers", {{{"on", "ServerTickSync"}, {"send", {noon}}}}}};
    server_ = std::make_unique<sample::GameServer>(sample::GameServer::Settings{
        .commonKey = COMMON_KEY, .port = port, .script = script, .players = players_, .pushes = pushes_});
}

void Player::HandOver(int64_t role) {
    End();
    // StartServer puts the role into the server's script, so it has to be set before.
    role_ = role;
    StartServer();
    Start();
}

void Player::LoseLink() {
    StartServer();
}

// Time

void Player::Frame(double seconds) {
    engine_->Step(seconds);
    // The network runs in real time, so each frame leaves it a moment to answer.
    std::this_thread::sleep_for(std::chrono::microseconds(300));
}

void Player::Wait(double seconds) {
    // Rounds up to whole frames: 0.05 seconds take two.
    for (; seconds > 0; seconds -= 1.0 / 30) Frame();
}

bool Player::Until(const std::function<bool()>& condition) {
    // The condition is checked before the first frame, so one that already holds costs no time.
    // 5000 frames are about 167 seconds for the client.
    for (int i = 0; i < 5000; ++i, Frame())
        if (condition()) return true;
    return false;
}

// What the player sees and does

bool Player::Await(const std::string& page) {
    if (!Until([&] { return XUIManager::XUIRoot() && XUIManager::GetUI(page)->IsOpen(); })) return false;
    Wait(1);
    return true;
}

bool Player::Sees(const std::string& words) {
    return Until([&] {
        return AnyOnPages([&](engine::Transform& transform) {
            auto* text = transform.GetObject().Get<engine::Text>();
            return text && text->GetText().find(words) != std::string::npos;
        });
    });
}

bool Player::Press(const std::string& button) {
    base::Vector2 place;
    if (!AnyOnPages([&](engine::Transform& transform) {
            if (transform.GetObject().Name() != button) return false;
            // Corners 0 and 2 are opposite each other, so half their sum is the middle: (100, 50)
            // and (300, 90) give (200, 70). Unlike Sees, this looks only once, so the page has to
            // be open already.
            const auto corners = static_cast<engine::RectTransform&>(transform).WorldCorners();
            place = base::Vector2(corners[0] + corners[2]) / 2.0f;
            return true;
        }))
        return false;
    Tap(place);
    return true;
}

void Player::Tap(base::Vector2 place) {
    Drag(place, place);
}

void Player::Drag(base::Vector2 from, base::Vector2 to) {
    engine::Input::MovePointer(from);
    engine::Input::Press(engine::Input::POINTER);
    Frame();
    // A stroke of 100 pixels moves 10 in each of ten frames. When both places are equal the loop
    // is skipped, and press and release in two frames make a tap.
    for (int i = 1; from != to && i <= 10; ++i) {
        engine::Input::MovePointer(from + (to - from) * (float(i) / 10));
        Frame();
    }
    engine::Input::Release(engine::Input::POINTER);
    Frame();
}

void Player::RunScript(const std::string& code) {
    auto lua = LuaManager::Instance().Lua();
    if (!lua) return;
    try {
        lua->LoadBufferFenv(code, "player");
    } catch (const std::exception& error) {
        // A script's error doesn't end the test; it goes to the log, where Errors finds it.
        base::log::Error(error.what());
    }
}

engine::Image Player::Picture() {
    // The device stays, because meshes are handed over to it only once.
    if (!std::exchange(isDrawn_, true))
        engine::Graphics::SetDevice(engine::MakeGlDevice(engine::MakeOffscreenContext()));
    // A step of zero seconds brings the picture up to date without moving the client's clock.
    engine_->Step(0);
    return engine::Graphics::ReadPixels();
}

void Player::SavePicture(const std::string& file) {
    const auto png = engine::EncodePng(Picture());
    engine::Files::Write(file, {reinterpret_cast<const char*>(png.data()), png.size()});
}

std::vector<std::string> Player::Errors() const {
    std::vector<std::string> errors;
    for (auto& line : log_.Lines())
        if (line.level >= base::LogLevel::Error) errors.push_back(line.text);
    return errors;
}

}  // namespace Client
