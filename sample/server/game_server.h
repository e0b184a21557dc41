// A small game server. With it the client's link is tested against a real peer, which misbehaves on demand.
#pragma once

#include <functional>
#include <list>
#include <nlohmann/json.hpp>
#include <random>
#include <thread>

#include "net/protocol.h"
#include "players.h"

namespace sample {

// What the server does differently from usual; see README.md. All connections share it.
class Script {
public:
    explicit Script(nlohmann::json script) : script_(std::move(script)) {}
    // Returns the first answer that is for this event, has been used fewer than `times` times, and passes its `chance`;
    // nullptr if there is none.
    const nlohmann::json* Next(const std::string& event);
    template <class T>
    T Setting(const char* name, T usual) const {
        return script_.value(name, usual);
    }

private:
    const nlohmann::json script_;
    std::mutex lock_;  // guards what follows
    std::unordered_map<const nlohmann::json*, int> used_;
    std::mt19937 random_;
};

class GameServer {
public:
    // Returns a message for the server to send without being asked. Called after each message of a client that is
    // logged in, until it returns null.
    using Pushes = std::function<base::Shared<Vortel::IO::Protocol>()>;
    using Hears = std::function<void(const Vortel::IO::Protocol& message)>;  // gets what clients send, on any thread
    struct Settings {
        std::string commonKey;  // shared with the clients
        std::string host = "127.0.0.1";
        uint16_t port = 0;                                 // 0 for any that is free
        nlohmann::json script = nlohmann::json::object();  // see README.md
        // If the next server gets the same object, players can resume their sessions after a restart.
        std::shared_ptr<Players> players = std::make_shared<Players>();
        Pushes pushes = nullptr;
        Hears hears = nullptr;
    };

    explicit GameServer(Settings settings);  // listens from here on
    ~GameServer();                           // drops every connection

    uint16_t Port() const { return port_; }
    Player::Counts Count() const { return players_->Count(); }
    void Wait() { accepting_.join(); }

private:
    struct Connection {
        ~Connection();
        int socket;
        std::atomic<bool> done = false;
        std::thread thread;
    };
    void Accept();

    const std::string commonKey_;
    const std::shared_ptr<Players> players_;
    const Pushes pushes_;
    const Hears hears_;
    Script script_;
    int listening_ = -1;
    uint16_t port_ = 0;
    std::atomic<bool> stopping_ = false;
    std::list<Connection> connections_;  // used by the accepting thread only
    std::thread accepting_;
};

}  // namespace sample
