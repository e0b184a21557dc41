// A simulated player with an installed client and its servers: he sees pictures and presses buttons. The client's time
// moves with the frames; only the network takes real time.
//
//   Player player;
//   player.Await("XUIMainCity");
//   player.Press("ButtonMail");
#pragma once

#include "base/log.h"
#include "engine/graphics/image.h"
#include "engine/test_host.h"
#include "game_server.h"
#include "resource_server.h"

namespace Client {

class Player {
public:
    static constexpr int STRONG = 8192, WEAK = 1024;  // memory of phones in MB; only strong ones cache closed pages

    // After each answer, the server calls `pushes` until it returns null, and sends the messages that it returns.
    explicit Player(const std::string& scene = "worldmap", sample::GameServer::Pushes pushes = nullptr,
                    int phone = STRONG);
    ~Player();

    void Frame(double seconds = 1.0 / 30);
    void Wait(double seconds);
    // Returns false if the condition hasn't come true after some minutes of the client's time.
    bool Until(const std::function<bool()>& condition);

    bool Await(const std::string& page);  // until the page is open and has faded in
    bool Sees(const std::string& words);  // waits until an open page shows the words
    // Taps an object of an open page by its name; false if there is no visible one.
    bool Press(const std::string& button);
    void Tap(base::Vector2 place);
    void Drag(base::Vector2 from, base::Vector2 to);

    engine::Image Picture();                    // what he sees now; after the first call, all frames are drawn
    void SavePicture(const std::string& file);  // for a look at the screen while writing a test

    void RunScript(const std::string& code);  // in the client's Lua state; does nothing while there is none

    void StartAgain();            // closes the client and starts it again with its stored data
    void LoseLink();              // restarts the server
    void HandOver(int64_t role);  // another role logs in on the same phone
    engine::Engine& Engine() { return *engine_; }
    sample::ResourceServer& Files() { return files_; }
    std::vector<std::string> Errors() const;  // all errors in the log

private:
    void Start();
    void End();
    void StartServer();

    const std::string scene_;
    const int phone_;
    const sample::GameServer::Pushes pushes_;
    engine::TestHost folders_;
    const std::string home_, data_;
    sample::ResourceServer files_;
    int64_t role_ = 1001;
    std::shared_ptr<sample::Players> players_ = std::make_shared<sample::Players>();
    std::unique_ptr<sample::GameServer> server_;
    base::LogCapture log_;
    std::unique_ptr<engine::Engine> engine_;
    bool isDrawn_ = false;
};

}  // namespace Client
