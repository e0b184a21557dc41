// Tests the message layer against the sample server. The client's clock moves only as frames are stepped, so what takes
// minutes in the game takes no longer than the network does.
#include <gtest/gtest.h>

#include <thread>

#include "base/log.h"
#include "bridges/distribution_manager.h"
#include "config/local_storage.h"
#include "core/game_state.h"
#include "core/net/net_message_lua_connector.h"
#include "core/net/session_messages.h"
#include "core/net_data_manager.h"
#include "core/purchases.h"
#include "core/recorded_screens.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/storage.h"
#include "engine/test_host.h"
#include "framework/thread_safe_logger.h"
#include "game_server.h"
#include "lua/binding/lua_state.h"
#include "net/io/game_linker.h"
#include "net/io/poll_io.h"
#include "net/messages/ClientAsk.h"
#include "net/messages/GDeviceInfo.h"
#include "net/messages/KeepAlive.h"
#include "net/messages/KickOut.h"
#include "net/messages/PurchaseRequest.h"
#include "net/messages/Response.h"
#include "net/security/digest.h"
#include "utils/date_time_util.h"

namespace Client {
namespace {

using namespace std::chrono_literals;
using nlohmann::json;
using Bytes = std::vector<uint8_t>;
using Clock = std::chrono::steady_clock;

// Client and server both get this key; without the same one on both sides the handshake fails.
const std::string COMMON_KEY = "0123456789012345678";
constexpr int32_t ASK = 40000;  // a type of request that scripts send; the server's answer has the type ASK + 1
// A type that the server sends without being asked.
constexpr int32_t PUSH = 40010;

// Writes a number as three bytes, the highest first: 300 becomes 0, 1, 44. Numbers from 2^24 on
// wouldn't fit.
Bytes Numbered(int number) {
    return {uint8_t(number >> 16), uint8_t(number >> 8), uint8_t(number)};
}

// Reverses Numbered. A body of fewer than three bytes throws.
int NumberOf(const Bytes& body) {
    return body.at(0) << 16 | body.at(1) << 8 | body.at(2);
}

// Connects the client's real message layer to a sample server in the same process. A test usually
// calls Serve, then LogIn, then Ask, and waits with Until for what it expects in `heard`, the log
// or the screens. The manager is a single shared instance, so the fixture starts it before a test
// and ends it afterwards.
class Messages : public testing::Test {
protected:
    Messages() {
        NetDataManager::Instance().NetMessageData.CommonKey = COMMON_KEY;
        manager.Init();
        Listen();
    }
    ~Messages() override { manager.Fini(); }

    // Collects the messages that scripts would get. A test that registers a listener of its own no
    // longer fills `heard`.
    void Listen() {
        NetMessageLuaConnector::Register([this](int32_t type, const Bytes& body) { heard.emplace_back(type, body); });
    }

    void Serve(json script = json::object()) {
        // A later server takes over the port of the one before, so the client can find it again as
        // if the same server had come back. The old one has to be gone first, or the port would
        // still be taken. `players` is passed on, so sessions survive the change.
        uint16_t port = server ? server->Port() : 0;
        server.reset();
        auto hears = [this](const Protocol& message) {
            std::lock_guard guard(lock);
            // Keeps a copy, since tests look at the message long after this call has returned.
            told[std::string(message.Name())] = message.Clone();
            if (auto* paid = dynamic_cast<const Vortel::Realm::PurchaseRequest*>(&message))
                receipts.push_back(paid->purchaseData);
        };
        server = std::make_unique<sample::GameServer>(sample::GameServer::Settings{.commonKey = COMMON_KEY,
                                                                                   .port = port,
                                                                                   .script = std::move(script),
                                                                                   .players = players,
                                                                                   .pushes = pushes,
                                                                                   .hears = hears});
        NetDataManager::Instance().NetMessageData.HostName = "127.0.0.1";
        NetDataManager::Instance().NetMessageData.HostPort = server->Port();
    }

    // One frame of the client: first the network, then the engine with its clock, then the
    // manager, which handles what has arrived. Step(0) does all this without letting time pass.
    void Step(double seconds) {
        Vortel::IO::PollIO::Poll(0us);  // an extra pass, because the network thread sleeps between its own
        engine.Step(seconds);
        manager.Tick();
        Framework::ThreadSafeLogger::Instance().Update();
    }

    // Waits in real time for the network, while the client's clock stands still.
    bool Until(const std::function<bool()>& condition, Clock::duration patience = 20s) {
        // The condition is checked before each step and once more after the deadline, so a result
        // from the last step still counts.
        for (auto end = Clock::now() + patience; Clock::now() < end; std::this_thread::sleep_for(100us)) {
            if (condition()) return true;
            Step(0);
        }
        return condition();
    }
    // Lets the client's clock run in frames of 0.1 s, with a short real pause after each so that
    // the network threads can keep up. Pass(30) takes about 300 frames and only a fraction of that
    // time.
    void Pass(double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.1, std::this_thread::sleep_for(200us)) Step(0.1);
    }

    // Puts the client into the state of a new run, while the server goes on. Clearing the game
    // state matters to LogIn, which takes any state as a sign of success.
    void Restart() {
        manager.Fini();
        manager.Init();
        Listen();
        heard.clear();
        GameStateManager::Instance().Change(std::shared_ptr<GameState>());
    }

    template <class Message>
    const Message& Told() {
        // Call this only after the server has got such a message, as the entry is empty before.
        // The reference holds until the next message of the same type replaces the entry.
        std::lock_guard guard(lock);
        return static_cast<const Message&>(*told[std::string(Message().Name())]);
    }

    // Logs in, and waits for the answers to all requests that belong to it.
    bool LogIn() {
        // Expects that no game state is set yet; one left from an earlier login would fulfil the
        // first half of the condition at once.
        manager.ConnectAsync();
        return Until([&] { return !StateName().empty() && !screens.IsOpen("XUILoadingWait"); });
    }
    // Starts over with a server that announces the given role and follows the given answers.
    // Players are shared between servers, so logging in as the same role again continues its
    // story.
    bool LogInAs(int role, const json& answers = json::array()) {
        Restart();
        Serve({{"announce", {{"roleid", role}}}, {"answers", answers}});
        return LogIn();
    }

    void Ask(const Bytes& body, bool important = true) { NetMessageLuaConnector::Send("Ask", ASK, body, 0, important); }

    static std::string StateName() {
        auto state = GameStateManager::Instance().CurrentState();
        return state ? state->Name() : "";
    }
    // Counts how often a screen was opened since the test began, including those closed since. A
    // test with several rounds has to compare with the count before.
    int Shown(const std::string& screen) {
        return int(std::count(screens.history.begin(), screens.history.end(), "+" + screen));
    }

    engine::TestEngine engine;
    base::LogCapture log;
    RecordedScreens& screens = XUILogic::Record();
    NetMessageManager& manager = NetMessageManager::Instance();
    std::shared_ptr<sample::Players> players = std::make_shared<sample::Players>();
    std::mutex lock;                                     // guards `told` and `receipts`
    std::map<std::string, base::Shared<Protocol>> told;  // the last message of each type that the server got
    std::vector<std::string> receipts;                   // that the server got
    // Handed over when Serve makes the server, so a test sets it before.
    sample::GameServer::Pushes pushes;
    // Declared behind the lock and the maps that `hears` uses, so it is destroyed before them and
    // can't call into destroyed members.
    std::unique_ptr<sample::GameServer> server;
    std::vector<std::pair<int32_t, Bytes>> heard;
};

TEST_F(Messages, LogsInAndTalks) {
    // The rule applies once, to the first request. That is why the push is heard behind the answer
    // to 7, and only the answer comes for 8.
    Serve({{"answers", {{{"on", "40000"}, {"times", 1}, {"push", {{{"40010", "0102"}}}}}}}});
    NetDataManager::Instance().RuntimeEnvironmentData.NetMessageLog = true;
    Ask({7});  // sent after the login, which begins a new session: a waiting request doesn't make it resume an old one
    ASSERT_TRUE(LogIn());
    EXPECT_EQ(StateName(), "LoginAnimState");
    // Connecting is allowed only without a connection, just as disconnecting is further down.
    EXPECT_THROW(manager.ConnectAsync(), std::logic_error);

    Ask({8});
    Ask({9}, false);
    ASSERT_TRUE(Until([&] { return heard.size() == 3; }));
    EXPECT_EQ(heard[0], std::pair(ASK + 1, Bytes{7}));
    EXPECT_EQ(heard[1], std::pair(PUSH, Bytes{1, 2}));
    EXPECT_EQ(heard[2], std::pair(ASK + 1, Bytes{8}));
    EXPECT_EQ(server->Count().lost + server->Count().doubled, 0);
    EXPECT_FALSE(screens.IsOpen("XUILoadingWait"));

    EXPECT_EQ(log.Count("Send Message: "), 8);
    // With NetMessageLog on, sent messages are written to the log, so it is searched for the key
    // and for values that must not appear there.
    for (const char* secret : {COMMON_KEY.c_str(), "pushtoken", "1000:"}) EXPECT_EQ(log.Count(secret), 0) << secret;

    bool isCalled = false;
    // The callback belongs to this one disconnect and has to be called by the time the state is
    // Disconnected.
    manager.DisconnectAsync([&] { isCalled = true; });
    ASSERT_TRUE(Until([&] { return manager.State() == NetworkState::Disconnected; }));
    EXPECT_TRUE(isCalled);
    EXPECT_THROW(manager.DisconnectAsync(), std::logic_error);
}

TEST_F(Messages, TellWhoLogsInAndKeepWhoThatIs) {
    auto java = std::make_shared<ScriptedJava>();
    JavaBridge::SetInstance(java);
    java->answers = {{"CallSyncContext", R"({"channelUserId": "ann of the shop", "token": "shop token"})"},
                     {"CallGetDistribution", "shop"},
                     {"CallGetChannel", "channel"},
                     {"CallGetAdBanner", "banner"},
                     {"CallGetDeviceToken", "push token"},
                     {"CallGetNotificationChannelID", 3},
                     {"CallGetAppBundleId", "game.app"},
                     {"CallGetModelEnable", true},
                     {"CallGetChannelId", 8}};
    NetDataManager::Instance().RuntimeEnvironmentData.ServerCheckCode = "check";
    NetDataManager::Instance().NetMessageData.device_model = "phone";
    // One character more than the client is ready to send. It must leave the field empty and not
    // cut the value.
    NetDataManager::Instance().NetMessageData.device_id = std::string(257, 'x');
    const std::string device = engine::Device::Get().UniqueId();
    auto& account = DistributionManager::Instance();
    struct Case {
        bool isGuest, hasOwnName;
        std::string user, token;
    };
    // A guest without a name of his own logs in with the device's ID and no token. With a name,
    // the editor's account is used. A player who is no guest gets the account of the shop,
    // although the editor's account is set in this case, too.
    for (auto& [isGuest, hasOwnName, user, token] :
         {Case{true, false, device, ""}, Case{true, true, "bob", "guest token"},
          Case{false, false, "ann of the shop", "shop token"}}) {
        account.isGuest = isGuest;
        account.CustomUserName = hasOwnName;
        account.SetEditorAccount("bob", "guest token");
        // The announced role and the server's clock are checked after the loop. The tick
        // 1,600,000,000 counts seconds since 1970 and falls on 2020-09-13, in UTC as well as three
        // hours ahead.
        Serve({{"announce", {{"roleid", 77}, {"zoneid", 5}, {"serverid", 6}}},
               {"answers",
                {{{"on", "ServerTickSync"},
                  {"send",
                   {{{"ServerTickSync_Re", {{"servertick", 1'600'000'000}, {"timezone", 3}, {"timescale", 1}}}}}}}}}});
        ASSERT_TRUE(LogIn());
        const auto& response = Told<Vortel::Realm::Response>();
        EXPECT_EQ(response.isGuest, isGuest);
        EXPECT_EQ(response.channelUserId, user);
        EXPECT_EQ(response.token, token);
        EXPECT_EQ(response.uuid, device);
        EXPECT_EQ(response.channel, "shop");
        Restart();
    }
    const auto& asked = Told<Vortel::Realm::ClientAsk>();
    EXPECT_EQ(asked.version, "check");
    const auto& about = *asked.deviceinfo;
    EXPECT_EQ(about.device_model, "phone");
    EXPECT_EQ(about.device_id, "") << "a cut one would be another's";
    EXPECT_EQ(about.device_token, "push token");
    EXPECT_EQ(about.push_channel, 3);
    EXPECT_EQ(about.bundle_id, "game.app");
    EXPECT_EQ(about.ad_channel, "channel");
    EXPECT_EQ(about.ad_banner, "banner");

    const auto& role = NetDataManager::Instance().roleInfo;
    EXPECT_EQ((std::tuple(role.UserID, role.ZoneId, role.ServerId)), std::tuple(77, 5, 6));
    // The player's storage is named after zone and role, so roles on the same device don't share
    // it.
    EXPECT_EQ(LocalStorageAgent::Player().localName, "5#77");
    EXPECT_EQ(DateTimeUtil::GameTimeNow().Text("yyyy-MM-dd"), "2020-09-13");
    // The server's time zone is 3, so noon in the configuration is 09:00 here.
    EXPECT_EQ(DateTimeUtil::ConfigTimeToLocalTime(DateTime(2020, 1, 1, 12)), DateTime(2020, 1, 1, 9));

    ASSERT_TRUE(LogIn());
    PurchaseManagerAgent::Instance().OnProcessPurchase("gold", "transaction", "the receipt");
    ASSERT_TRUE(Until([&] { return !screens.IsOpen("XUILoadingWait"); }));
    const auto& paid = Told<Vortel::Realm::PurchaseRequest>();
    EXPECT_EQ(paid.purchaseData, "the receipt");
    // Comes from CallGetChannelId; the 3 above is the channel for notifications and must not be
    // mixed up with it.
    EXPECT_EQ(paid.purchaseChannel, 8);
}

// Some stores deliver a receipt only once, so the client keeps it. If the server answers with an error or not at all,
// the client sends the receipt again at the player's next login, even in a later run.
TEST_F(Messages, ReceiptsAreToldUntilTheServerHasThem) {
    const json answer = {{"PurchaseRequest_Re", json::object()}}, error = {{"ErrorInfo", {{"retcode", 1}}}};
    // The first receipt is answered with an error, and the second is confirmed twice, where the
    // surplus confirmation must do no harm. Later servers get no such rules.
    const json once = {{{"on", "PurchaseRequest"}, {"times", 1}, {"send", {error}}},
                       {{"on", "PurchaseRequest"}, {"times", 1}, {"send", {answer, answer}}}};
    auto& store = PurchaseManagerAgent::Instance();
    auto buy = [&](const std::string& receipt) { store.OnProcessPurchase("gold", "transaction", receipt); };
    ASSERT_TRUE(LogInAs(1, once));
    buy("refused");
    buy("taken");
    ASSERT_TRUE(Until([&] { return !screens.IsOpen("XUILoadingWait"); }));
    buy("refused");  // a store may deliver an unconfirmed receipt again; the client ignores that
    // With the server gone, the next receipt gets no answer at all, neither a confirmation nor an
    // error.
    server.reset();
    buy("unheard");
    Step(0);
    const auto kept = engine::Files::Read(engine.GetHost().WritableFolder() + "/storage.json");
    EXPECT_EQ(kept.find("unheard"), kept.npos) << "in the clear";

    ASSERT_TRUE(LogInAs(2));
    EXPECT_THAT(receipts, testing::ElementsAre("refused", "taken")) << "the others aren't his";
    store = PurchaseManagerAgent();  // as at the beginning of a new run
    // The first login sends the refused and the unheard receipt again. The second must send
    // nothing, since both have been confirmed by then; otherwise the list below would have more
    // than four entries.
    ASSERT_TRUE(LogInAs(1));
    ASSERT_TRUE(LogInAs(1));
    EXPECT_THAT(receipts, testing::ElementsAre("refused", "taken", "refused", "unheard"));
}

// Role 1 has paid, but the client ended before it got the receipt. The store delivers that to whoever plays next.
TEST_F(Messages, ARefusedReceiptIsToldForAnotherPlayerToWhomTheStoreOffersIt) {
    // Has no "times", so the server refuses every receipt as long as it runs.
    const json refuses = {{{"on", "PurchaseRequest"}, {"send", {{{"ErrorInfo", {{"retcode", 1}}}}}}}};
    auto& store = PurchaseManagerAgent::Instance();
    auto offer = [&](const std::string& receipt) {
        store.OnProcessPurchase("gold", "transaction", receipt);
        return Until([&] { return !screens.IsOpen("XUILoadingWait"); });
    };
    ASSERT_TRUE(LogInAs(2, refuses));
    ASSERT_TRUE(offer("of role 1"));
    server.reset();
    // Nobody hears this one, so it is kept for role 2 without being marked as refused.
    store.OnProcessPurchase("gold", "transaction", "of role 2");

    store = PurchaseManagerAgent();  // as at the beginning of a new run
    ASSERT_TRUE(LogInAs(1));
    // Role 1 is offered both receipts. The refused one is sent for him, too, while the unheard one
    // still belongs to role 2 and is sent only when that role logs in below.
    ASSERT_TRUE(offer("of role 1") && offer("of role 2"));
    EXPECT_THAT(receipts, testing::ElementsAre("of role 1", "of role 1")) << "what nobody refused stays its buyer's";
    ASSERT_TRUE(LogInAs(2));
    EXPECT_THAT(receipts, testing::ElementsAre("of role 1", "of role 1", "of role 2"));
}

// Earlier versions of the client stored receipts without the field for refusals.
TEST_F(Messages, ReceiptsOfFormerVersionsAreTold) {
    using namespace Vortel::Common::Security;
    // Rebuilds by hand what such a version stored: the salt, followed by the list as CBOR,
    // encrypted with a key made from the device's ID and the salt. The entry has four fields.
    const std::string salt(32, '0');
    auto cipher = Security::Create(Security::Type::Arc4);
    cipher->SetParameter(MD5Hash::Digest(engine::Device::Get().UniqueId() + salt));
    Vortel::Common::Octets list(json::to_cbor(json::parse(R"([["", 8, "transaction", "old"]])")));
    engine::Storage::SetText("Receipts", salt + cipher->Update(list).ToString());
    // A new agent has to be made after the text is stored, as the present one may already have its
    // list.
    PurchaseManagerAgent::Instance() = PurchaseManagerAgent();
    ASSERT_TRUE(LogInAs(1));
    EXPECT_THAT(receipts, testing::ElementsAre("old"));
}

// The token is cleared only when the server refuses the account, which it checks in the last step of the handshake.
TEST_F(Messages, KeepTheTokenUntilItIsRefused) {
    auto java = std::make_shared<ScriptedJava>();
    JavaBridge::SetInstance(java);
    int failed = 0;
    // Pairs the step at which the server sends an error with the number of times the token has
    // been cleared by then. The Java calls are counted over all rounds, so the step that clears it
    // has to be the last.
    for (auto [step, cleared] : {std::pair("ClientAsk", 0), {"Response", 0}, {"KeyExchange", 1}}) {
        Serve({{"answers", {{{"on", step}, {"send", {{{"ErrorInfo", {{"retcode", 1}}}}}}}}}});
        const int alerts = Shown("XUIAlertConnectFailed");
        ++failed;
        manager.ConnectAsync();
        // The log isn't emptied between the rounds, so round n waits for the n-th failure.
        ASSERT_TRUE(Until([&] {
            return log.Count("握手失败") == failed && manager.State() == NetworkState::Disconnected;
        })) << step;
        EXPECT_EQ(java->Count("CallClearToken"), cleared) << step;
        EXPECT_EQ(Shown("XUIAlertConnectFailed") - alerts, cleared) << step;
        // A failed handshake must leave neither a role nor a game state behind.
        EXPECT_EQ(NetDataManager::Instance().roleInfo.UserID, 0);
        EXPECT_EQ(StateName(), "");
        Restart();
    }
}

TEST_F(Messages, ScriptsTalkThroughTheConnector) {
    Serve();
    // The loader finds no modules, so the script has to manage with what the client binds.
    LuaState state{[](const std::string&) { return std::nullopt; }};
    LuaFunction told = state
                           .LoadBufferFenv(R"(
        local story = ""
        local connector = Client.NetMessageLuaConnector
        connector.Register(function(type, body) story = story .. type .. body .. " " end)
        connector.SendGroup(function() connector.Send("Ask", 40000, "a\0b", 100, true) end,
                            function() story = story .. "done" end)
        Client.NetMessageManager.Instance:ConnectAsync()
        return {told = function() return story end}
    )",
                                           "script")
                           .GetFunction("told");
    ASSERT_TRUE(Until([&] { return told.Call<std::string>().ends_with("done"); }));
    // The body contains a zero byte, which must get through Lua and the network. The length is
    // given because a plain literal would end at that byte: 5 for the type, 3 for the body, a
    // space and "done" make 13.
    EXPECT_EQ(told.Call<std::string>(), std::string("40001a\0b done", 13));
    // `state` is destroyed before the fixture is, and the connector has been given functions that
    // belong to it. So the manager is ended here, while they still exist.
    manager.Fini();
}

// A group is complete with the answer to its last request, even if a listener throws.
TEST_F(Messages, GroupsCompleteWithTheirLastAnswer) {
    Serve();
    ASSERT_TRUE(LogIn());
    int completed = 0;
    auto count = [&] { ++completed; };
    // A request that isn't important doesn't hold up its group, so this one is complete at once.
    manager.SendMessageGroup([&] { Ask({1}, false); }, count);
    EXPECT_EQ(completed, 1);

    // If the function that sends the group throws, the exception gets through and the group
    // doesn't count as completed, which the listener below checks.
    EXPECT_THROW(manager.SendMessageGroup([] { throw std::runtime_error("script"); }, count), std::runtime_error);
    NetMessageLuaConnector::Register([&](int32_t, const Bytes& body) {
        EXPECT_EQ(completed, 1);
        if (body[0] == 3) throw std::runtime_error("script");
    });
    // Both requests belong to one group. While their answers are heard the count is still 1, and
    // it rises to 2 although the listener throws at the last answer.
    manager.SendMessageGroup([&] { Ask({2}), Ask({3}); }, count);
    EXPECT_TRUE(Until([&] { return completed == 2; }));
    EXPECT_TRUE(log.Has(base::LogLevel::Exception, "script")) << "and the messages behind it are taken all the same";
    // No group is open here, not even after the one that threw.
    EXPECT_THROW(manager.EndMessageGroupState(nullptr), std::logic_error);
}

TEST_F(Messages, PairsAnswersWithRequests) {
    Serve({{"answers",
            {{{"on", "40000"}, {"times", 1}, {"wait", 50}},
             {{"on", "FactionViewMap"}, {"send", {{{"ErrorInfo", json::object()}}}}}}}});
    ASSERT_TRUE(LogIn());
    // Hands the manager an answer with a serial number of our choice, as if it had come from the
    // network.
    auto receive = [&](int32_t serial) {
        auto message = base::MakeShared<Vortel::IO::LuaProtocol>(ASK + 1);
        message->SetSerial(serial | Protocol::FLAG_LUA);
        manager.OnReceiveMessage(message);
    };
    // The script delays this answer, so the request is still waiting when a wrong number arrives,
    // and that number has to be refused.
    Ask({1});
    EXPECT_THROW(receive(77), std::runtime_error);
    ASSERT_TRUE(Until([&] { return heard.size() == 1; }));
    receive(2);  // the last answer arrives twice more: while no request is waiting, and while one is
    Ask({2});
    receive(2);
    // One real answer and two repeated ones: a repeated answer is passed on, but it must not count
    // as the answer to the waiting request 2.
    EXPECT_EQ(heard.size(), 3u);
    ASSERT_TRUE(Until([&] { return heard.size() == 4; }));
    EXPECT_THROW(receive(77), std::runtime_error);

    // An error goes to the processor that waits for the answer.
    manager.GetProcessor<FactionViewMapMessage>()->Send(0, 0);
    Ask({3});
    ASSERT_TRUE(Until([&] { return heard.size() == 5; }));
    EXPECT_EQ(log.Count("收到无法处理的消息"), 0);

    // Important messages are numbered one by one. From 5 to 7 there is a gap, which is logged
    // once; 7 to 8 is fine, and the first number has nothing to be compared with. All three are
    // still heard, so five become eight.
    for (int number : {5, 7, 8}) receive(number | Protocol::FLAG_SYNC);
    EXPECT_EQ(log.Count("服务器重要消息序列号不连续: 5 -> 7"), 1);
    EXPECT_EQ(log.Count("服务器重要消息序列号不连续"), 1);
    EXPECT_EQ(heard.size(), 8u);
}

TEST_F(Messages, AKickedOutPlayerSeesWhy) {
    struct Case {
        int reason;
        const char* alert;
    };
    // The reason decides which alert is shown. In both cases the client must stay disconnected and
    // not try again.
    for (Case given : {Case{2, "XUIAlertLoginByOthers"}, Case{3, "XUIAlertReconnectFailed"}}) {
        Serve({{"answers", {{{"on", "40000"}, {"push", {{{"KickOut", {{"reason", given.reason}}}}}}}}}});
        manager.ConnectAsync();
        Ask({1});
        ASSERT_TRUE(Until([&] { return Shown(given.alert) == 1; })) << given.alert;
        EXPECT_EQ(manager.State(), NetworkState::Disconnected);
    }
}

TEST_F(Messages, OfTwoClientsTheEarlierOneIsTold) {
    Serve();
    ASSERT_TRUE(LogIn());
    // Only its address is used: it stands for another client that logs in as the same player.
    const int otherClient = 0;
    players->Get(engine::Device::Get().UniqueId()).Enter(&otherClient);
    Ask({1});
    ASSERT_TRUE(Until([&] { return Shown("XUIAlertLoginByOthers") == 1; }));
    // Long enough for a client that reconnects by itself to do so.
    Pass(30);
    EXPECT_EQ(manager.State(), NetworkState::Disconnected) << "it doesn't take the link back";
}

// The wait mask opens with the first request, and its script may ask for something, too.
TEST_F(Messages, WhatTheWaitMaskAsksForWaitsItsTurn) {
    struct AskingScreens final : XUIScreens {
        explicit AskingScreens(std::function<void()> ask) : ask(std::move(ask)) {}
        bool IsUp() const override { return true; }
        void OpenUI(const std::string&) override {
            // The function is taken out before it is called. It sends a request, which may open a
            // screen again, and would otherwise be called from within itself.
            if (auto once = std::exchange(ask, nullptr)) once();
        }
        void CloseUI(const std::string&) override {}
        void VisibleMaskCinema(bool) override {}
        void SetMaskCinemaColor(const base::Color&) override {}
        std::function<void()> ask;
    };
    Serve();
    ASSERT_TRUE(LogIn());
    // Replaces the recorded screens, so from here on the test can only wait for `heard`.
    XUILogic::SetScreens(std::make_shared<AskingScreens>([&] { Ask({2}); }));
    Ask({1});
    ASSERT_TRUE(Until([&] { return heard.size() == 2; }));
    // Request 2 is made while request 1 is still being sent, but must not overtake it.
    EXPECT_EQ(heard[0].second, Bytes{1});
    EXPECT_EQ(server->Count().lost + server->Count().doubled, 0);
}

// While the app is in the background no frames pass, but the link goes on.
TEST_F(Messages, WhatCameWhileTheAppWasAwayIsHeard) {
    // Only the network is polled here: no frame is stepped and the manager isn't ticked. Then the
    // clock jumps by a minute, as a device's clock goes on while the app is away.
    auto stayAway = [&](const std::function<bool()>& untilItCame) {
        for (bool hasCome = false; !hasCome; Vortel::IO::PollIO::Poll(0us)) hasCome = untilItCame();
        engine.GetHost().steadySeconds += 60;
    };
    Serve();
    manager.ConnectAsync();
    // The link comes up during the absence. The minute that follows must not be taken for a
    // connection that failed.
    stayAway([] { return Vortel::GameLinker::Instance().Status() == Vortel::Linker::LinkState::Connected; });
    ASSERT_TRUE(Until([&] { return StateName() == "LoginAnimState"; }));
    EXPECT_EQ(Shown("XUIAlertConnectFailed"), 0);

    const int otherClient = 0;
    players->Get(engine::Device::Get().UniqueId()).Enter(&otherClient);
    Ask({1});
    // The counter is a total for the whole process, so its value from before is captured and
    // compared.
    stayAway([before = Vortel::Realm::KickOut().TotalRecv()] { return Vortel::Realm::KickOut().TotalRecv() > before; });
    ASSERT_TRUE(Until([&] { return Shown("XUIAlertLoginByOthers") == 1; }));
    EXPECT_EQ(log.Count("-> Connecting"), 1);
}

// Even after a long time in the background, the client sends a KeepAlive before it gives up the link.
TEST_F(Messages, AnAbsenceCostsNoLink) {
    Serve();
    ASSERT_TRUE(LogIn());
    // To the client it looks as if nothing had come for a minute, far longer than it tolerates
    // from a silent server.
    engine.GetHost().steadySeconds += 60;
    ASSERT_TRUE(Until(
        [before = Vortel::Realm::KeepAlive().TotalRecv()] { return Vortel::Realm::KeepAlive().TotalRecv() > before; }));
    // Longer than the five seconds that a server has to answer a KeepAlive.
    Pass(6);
    EXPECT_EQ(log.Count("NetworkState: Connected -> "), 0);
}

TEST_F(Messages, GivesUpWhatIsHopeless) {
    Serve();
    uint16_t port = server->Port();
    // Nothing listens on the port any more. Since no link has been up yet, the client must give up
    // after a single attempt.
    server.reset();
    manager.ConnectAsync();
    ASSERT_TRUE(Until([&] { return Shown("XUIAlertConnectFailed") == 1; }));
    EXPECT_EQ(manager.State(), NetworkState::Disconnected);
    EXPECT_EQ(log.Count("-> Connecting"), 1);
    EXPECT_EQ(log.Count("The server can't be reached: Connection refused"), 1);

    // Once a link has come up, the client keeps trying: six times, if the server drops every connection.
    NetDataManager::Instance().NetMessageData.HostPort = port;
    Serve({{"answers", {{{"on", "ClientAsk"}, {"drop", "unheard"}}}}});
    manager.ConnectAsync();
    ASSERT_TRUE(Until([&] { return Shown("XUIAlertReconnectTimeout") == 1; }));
    // The log still has the one attempt from the first half of the test.
    EXPECT_EQ(log.Count("-> Connecting"), 1 + 6);
    EXPECT_EQ(log.Count("The link to the server is lost: the server closed it"), 6);
    EXPECT_EQ(manager.State(), NetworkState::Disconnected);
}

// A message of a later version, whose content this one can't read.
struct UnreadableKickOut final : Protocol {
    // Bears the type number of KickOut, so the client tries to read it as one, but carries only
    // the fields of the base class.
    UnreadableKickOut() : Protocol(Vortel::Realm::KickOut::PROTOCOL_TYPE, 0) {}
    const base::Schema& GetSchema() const override { return Protocol::SCHEMA; }
};

// After each new connection, the server repeats the message that couldn't be read. A new session begins behind it.
TEST_F(Messages, AnUnreadableMessageEndsTheSessionInsteadOfReconnectingForEver) {
    std::atomic<bool> isSent = false;
    // The server may call this from its own thread, hence the atomic flag. exchange returns the
    // old value, so the message is made exactly once, and any repetition comes from the server's
    // own memory; nullptr means that there is nothing to push.
    pushes = [&]() -> base::Shared<Protocol> {
        if (isSent.exchange(true)) return nullptr;
        return base::MakeShared<UnreadableKickOut>();
    };
    Serve();
    manager.ConnectAsync();
    // Waits for a shorter time than usual, because a client that keeps reconnecting would never
    // show the alert.
    ASSERT_TRUE(Until([&] { return Shown("XUIAlertReconnectFailed") == 1; }, 5s));
    EXPECT_EQ(manager.State(), NetworkState::Disconnected);
    // The first connection and one more, on which the same message comes again.
    EXPECT_EQ(log.Count("-> Connecting"), 2);
    Restart();
    ASSERT_TRUE(LogIn());
    Ask({1});
    ASSERT_TRUE(Until([&] { return heard.size() == 1; }));
}

TEST_F(Messages, AWrongKeyEndsTheHandshake) {
    Serve();
    // Changed after Serve, which has given the server the right key, so only the client's differs.
    NetDataManager::Instance().NetMessageData.CommonKey = "another key";
    manager.ConnectAsync();
    ASSERT_TRUE(Until([&] { return Shown("XUIAlertReconnectFailed") == 1; }));
    EXPECT_EQ(log.Count("握手失败"), 1);
}

// Until both sides have the new keys, the client sends only the handshake, because the server could read nothing else.
TEST_F(Messages, WaitsForASlowHandshake) {
    Serve({{"answers", {{{"on", "Response"}, {"times", 1}, {"wait", 500}}}}});
    manager.ConnectAsync();
    ASSERT_TRUE(Until([&] { return manager.State() == NetworkState::Connected; }));
    // Lets the client get as far as waiting for the delayed answer before KeepAlives are counted.
    for (int i = 0; i < 5; ++i, std::this_thread::sleep_for(20ms)) Step(0);
    const int before = Vortel::Realm::KeepAlive().TotalSend();
    Ask({1}, false);
    // Longer than the silence after which a connected client would send a KeepAlive. During the
    // handshake it must neither send one nor give up the link.
    Pass(12);
    ASSERT_TRUE(Until([&] { return StateName() == "LoginAnimState"; }));
    EXPECT_EQ(Vortel::Realm::KeepAlive().TotalSend(), before);
    EXPECT_EQ(log.Count("NetworkState: Connected -> "), 0);
    // The request wasn't important, so it is dropped during the handshake and not sent afterwards.
    EXPECT_TRUE(heard.empty());
}

TEST_F(Messages, AResetForgetsTheLinkBefore) {
    Serve();
    ASSERT_TRUE(LogIn());
    bool isCalled = false;
    // Restart follows at once, before the disconnect is finished, so its callback must be
    // forgotten.
    manager.DisconnectAsync([&] { isCalled = true; });
    Restart();
    ASSERT_TRUE(LogIn());
    Restart();
    server.reset();
    manager.ConnectAsync();
    ASSERT_TRUE(Until([&] { return Shown("XUIAlertConnectFailed") == 1; }));
    // Two logins and one attempt. If the client remembered the earlier link, it would keep trying
    // and the count would be higher.
    EXPECT_EQ(log.Count("-> Connecting"), 3) << "no link has been up since the reset";
    EXPECT_FALSE(isCalled);
}

// A silent server is sent one KeepAlive, and the client leaves it five seconds later.
TEST_F(Messages, LeavesASilentServer) {
    // An empty "send" means no answer. The rule applies once, so the server answers again after
    // the client has reconnected.
    Serve({{"answers", {{{"on", "KeepAlive"}, {"times", 1}, {"send", json::array()}}}}});
    ASSERT_TRUE(LogIn());
    auto asked = [before = Vortel::Realm::KeepAlive().TotalSend()] {
        return Vortel::Realm::KeepAlive().TotalSend() - before;
    };
    Pass(9.5);
    EXPECT_EQ(asked(), 0);
    // Goes on in steps of 0.1 s until the KeepAlive is sent, so that the five seconds can be
    // measured from there.
    for (double waited = 0; waited < 5 && asked() == 0; waited += 0.1) Pass(0.1);
    // After 4.5 s the link is still kept, and one second later, at 5.5 s, it must have been left.
    Pass(4.5);
    EXPECT_EQ(asked(), 1);
    EXPECT_EQ(log.Count("NetworkState: Connected -> "), 0);
    Pass(1);
    EXPECT_EQ(log.Count("NetworkState: Connected -> "), 1);
    EXPECT_EQ(log.Count("the server is silent"), 1);
    ASSERT_TRUE(Until([&] { return log.Count("重连成功") == 1; }));
    EXPECT_EQ(StateName(), "LoginAnimState");
}

// Wherever in the handshake the link is lost, the next attempt succeeds, both for a new session and a resumed one.
TEST_F(Messages, SurvivesADropAtEveryStepOfTheHandshake) {
    // Four steps and two kinds of drop make eight rounds. Each has a new session first and then,
    // with the same fault on a new server, a resumed one.
    for (const char* step : {"connect", "ClientAsk", "Response", "KeyExchange"})
        for (const char* drop : {"unheard", "unanswered"}) {
            json misdeed = {{"answers", {{{"on", step}, {"times", 1}, {"drop", drop}}}}};
            Serve(misdeed);
            manager.ConnectAsync();
            // Asked before the link is up, so the request has to survive the failed attempt as
            // well.
            Ask({1});
            ASSERT_TRUE(Until([&] { return heard.size() == 1; })) << step << ' ' << drop;
            Serve(misdeed);
            Ask({2});
            ASSERT_TRUE(Until([&] { return heard.size() == 2; })) << step << ' ' << drop;
            EXPECT_EQ(StateName(), "LoginAnimState");
            // No request may be open when Restart cuts the session off.
            ASSERT_TRUE(Until([&] { return !screens.IsOpen("XUILoadingWait"); })) << step << ' ' << drop;

            Restart();
        }
    EXPECT_EQ(server->Count().lost + server->Count().doubled, 0);
}

TEST_F(Messages, AServerThatForgotThePlayerCantGoOn) {
    Serve();
    ASSERT_TRUE(LogIn());
    // The new servers share this empty list, so they don't know the session that the client wants
    // to resume.
    players = std::make_shared<sample::Players>();
    // The second server announces a text where the client expects a number. That must be treated
    // like an unknown session.
    for (json script : {json::object(), json{{"announce", {{"versions", {{"clientSerialTo", "one"}}}}}}}) {
        // Cleared so that the wait below sees the state entered this time.
        GameStateManager::Instance().Change(std::shared_ptr<GameState>());
        Serve(script);
        ASSERT_TRUE(Until([&] { return !StateName().empty(); }));
        EXPECT_EQ(StateName(), "ReconnectState");
    }
}

// Ten minutes of requests over a link that is lost again and again, at any message and in any way.
TEST_F(Messages, RandomDropsLoseNothing) {
    // The login goes to a faultless server. The next one takes over its port and players and
    // causes the drops.
    Serve();
    ASSERT_TRUE(LogIn());
    json push = {{{std::to_string(PUSH), "00"}}};
    // Each message may lose the link in three ways with a chance of 1% each, and about every third
    // request brings a push.
    Serve(json{{"answers",
                {{{"on", "any"}, {"chance", 0.01}, {"drop", "unheard"}},
                 {{"on", "any"}, {"chance", 0.01}, {"drop", "unanswered"}, {"push", push}},
                 {{"on", "any"}, {"chance", 0.01}, {"drop", "answered"}, {"push", push}},
                 {{"on", std::to_string(ASK)}, {"chance", 0.3}, {"push", push}}}}});

    int asked = 0, answered = 0, pushes = 0;
    // Requests are numbered from 1, and each answer must have exactly the next number, so a lost,
    // doubled or misplaced one is noticed at once.
    NetMessageLuaConnector::Register([&](int32_t type, const Bytes& body) {
        if (type == PUSH)
            ++pushes;
        else
            ASSERT_EQ(NumberOf(body), ++answered);
    });
    // Without a seed of its own, the generator gives the same bursts in every run.
    std::mt19937 random;
    for (int second = 0; second < 600; ++second) {
        // Zero to nine requests a second, 4.5 on average, so about 2700 in all.
        for (int burst = int(random() % 10); burst > 0; --burst) Ask(Numbered(++asked));
        Step(1);
        // Up to four requests may stay open, so drops hit requests under way, but the backlog
        // can't grow.
        ASSERT_TRUE(Until([&] { return asked - answered < 5; })) << second;
    }
    ASSERT_TRUE(Until([&] { return asked == answered && pushes == server->Count().pushes; }));
    EXPECT_EQ(server->Count().requests, asked + 1);  // and one for the server's time
    EXPECT_EQ(server->Count().lost, 0);
    EXPECT_EQ(server->Count().doubled, 0);
    EXPECT_EQ(log.Count("服务器重要消息序列号不连续"), 0);
    // Makes sure that the link really was lost often; otherwise the counts of zero above would
    // prove little.
    EXPECT_GT(log.Count("重连成功"), 50);
    EXPECT_EQ(StateName(), "LoginAnimState");
}

}  // namespace
}  // namespace Client
