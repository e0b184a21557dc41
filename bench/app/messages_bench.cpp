// The cost of passing received messages to a script, compared with decoding them and calling the script directly.
#include <time.h>

#include <thread>

#include "bench/ratio.h"
#include "core/net/net_message_manager.h"
#include "core/net_data_manager.h"
#include "engine/test_host.h"
#include "game_server.h"
#include "lua/binding/lua_state.h"

namespace {

using Client::NetMessageManager;
using Vortel::IO::LuaProtocol;
using Vortel::IO::Protocol;

constexpr int PUSHES = 1000;
constexpr int32_t ASK = 40000, PUSH = 40010;
constexpr int BODY = 100;

double ThreadSeconds() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

template <class Work>
double Spent(Work work) {
    double start = ThreadSeconds();
    work();
    return ThreadSeconds() - start;
}

template <class Condition>
void Await(Condition condition) {
    while (!condition()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

const char* SCRIPT = R"(
    local heard, bytes = 0, 0
    Client.NetMessageLuaConnector.Register(function(type, body) heard, bytes = heard + 1, bytes + #body end)
    return {heard = function() return heard end}
)";

// The network thread decodes the messages before the tick. The time for that is measured apart and added to both sides.
bench::Figure pushes("1,000 pushes in a tick, against decoding them and calling the script", 1.6, [] {
    engine::TestEngine engine;
    nlohmann::json push = {{std::to_string(PUSH), std::string(2 * BODY, 'a')}};
    nlohmann::json script = {
        {"answers", {{{"on", std::to_string(ASK)}, {"push", std::vector<nlohmann::json>(PUSHES, push)}}}}};
    Client::NetDataManager::Instance().NetMessageData.CommonKey = "key";
    sample::GameServer server({.commonKey = "key", .script = script});
    Client::NetDataManager::Instance().NetMessageData.HostName = "127.0.0.1";
    Client::NetDataManager::Instance().NetMessageData.HostPort = server.Port();

    NetMessageManager& manager = NetMessageManager::Instance();
    manager.Init();
    LuaState state{[](const std::string&) { return std::nullopt; }};
    LuaTable table = state.LoadBufferFenv(SCRIPT, "bench");
    auto heard = [count = table.GetFunction("heard")] { return count.Call<int>(); };
    manager.ConnectAsync();
    Await([&] { return manager.Tick(), server.Count().requests == 1; });

    LuaProtocol sample(PUSH);
    sample.SetSerial(Protocol::FLAG_LUA | Protocol::FLAG_SYNC | 1);
    sample.data = std::vector<uint8_t>(BODY, 0xaa);
    const Vortel::Common::Octets frame = sample.Encode();
    auto listener = manager.LuaMessageListener;

    auto waitAndWarmUp = [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        for (int i = 0; i < PUSHES; ++i) listener(PUSH, *sample.data);
    };

    double fastest[2] = {1e9, 1e9};
    for (int round = 0; round < 15; ++round) {
        auto ask = base::MakeShared<LuaProtocol>(ASK);
        manager.SendMessage(ask);
        Await([&] { return server.Count().pushes == (round + 1) * PUSHES; });
        waitAndWarmUp();  // gives the network thread time to decode the pushes
        int before = heard();
        double tick = Spent([&] { manager.Tick(); });
        if (heard() != before + PUSHES) throw std::runtime_error("not every push came");

        // The reference, too, decodes all of them on another thread before it calls the script.
        std::vector<base::Shared<Protocol>> messages;
        double decode = 0;
        std::thread([&] {
            decode = Spent([&] {
                for (int i = 0; i < PUSHES; ++i) messages.push_back(Protocol::Decode(frame));
            });
        }).join();
        waitAndWarmUp();  // so that the processor's caches are in the same state as before the tick
        double direct = Spent([&] {
            for (auto& message : messages) {
                listener(PUSH, *static_cast<LuaProtocol&>(*message).data);
                message = nullptr;
            }
        });
        fastest[0] = std::min(fastest[0], decode + tick);
        fastest[1] = std::min(fastest[1], decode + direct);
    }
    manager.Fini();
    return fastest[0] / fastest[1];
});

}  // namespace
