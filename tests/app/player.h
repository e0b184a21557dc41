// Somebody who plays: an installed client with its servers, which shows him pictures and has buttons to press. The
// client's time moves with the frames; only the network takes real time.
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
    static constexpr int STRONG = 8192, WEAK = 1024;  // phones, by their memory in MB: only strong ones keep pages

    // After each of its answers the server sends what `pushes` gives, until that is nothing.
    explicit Player(const std::string& scene = "worldmap", sample::GameServer::Pushes pushes = nullptr,
                    int phone = STRONG);
    ~Player();

    void Frame(double seconds = 1.0 / 30);
    void Wait(double seconds);
    // False when it hasn't come true after some minutes of the client's time.
    bool Until(const std::function<bool()>& condition);

    bool Await(const std::string& page);  // until it is open and has faded in
    bool Sees(const std::string& words);  // on any open page, now or soon
    // A named object of an open page, with his finger; false when nothing of that name can be seen.
    bool Press(const std::string& button);
    void Tap(base::Vector2 place);
    void Drag(base::Vector2 from, base::Vector2 to);

    engine::Image Picture();                    // of what he sees now; from the first one on, all frames are drawn
    void SavePicture(const std::string& file);  // to look at while a journey is written

    void RunScript(const std::string& code);  // as the game's own scripts run; not while there are none

    void StartAgain();            // closes the client, and opens it on what it has kept
    void LoseLink();              // the server is gone and comes back
    void HandOver(int64_t role);  // somebody else plays on the same phone
    engine::Engine& Engine() { return *engine_; }
    sample::ResourceServer& Files() { return files_; }
    std::vector<std::string> Errors() const;  // in the log so far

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
