// Tests the client's link against the sample server, over TCP.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <malloc.h>

#include <filesystem>
#include <random>

#include "base/log.h"
#include "game_server.h"
#include "net/io/game_linker.h"
#include "net/io/robot_linker.h"
#include "net/io/thread_pool.h"
#include "net/logger.h"
#include "net/messages/Challenge.h"
#include "net/messages/ClientAsk.h"
#include "net/messages/KeepAlive.h"
#include "net/messages/KeyExchange.h"
#include "net/messages/OnlineAnnounce.h"
#include "net/messages/Response.h"
#include "net/messages/ServerTickSync.h"
#include "net/messages/ServerTickSync_Re.h"
#include "net/security/digest.h"

namespace Vortel {
namespace {

using namespace Realm;
using namespace std::chrono_literals;
using Common::Security::MD5Hash;
using IO::Octets;
using IO::Protocol;
using IO::Security;
using nlohmann::json;
using Event = Linker::Event;
using Type = Event::Type;
using Clock = std::chrono::steady_clock;

// Scripted gives this key to the server and Login uses it by default, so both sides build the same
// secret unless a test passes another key.
const std::string COMMON_KEY = "0123456789012345678";

// The next event other than the arrival of bytes.
std::optional<Event> Next(Linker& linker, Clock::duration patience = 20s) {
    // Each pass empties the queue before it sleeps for a millisecond. The deadline is looked at
    // only between passes, and an empty result tells the caller that nothing but RecvData came in
    // time.
    for (auto end = Clock::now() + patience; Clock::now() < end; std::this_thread::sleep_for(1ms))
        while (auto event = linker.FetchEvents())
            if (event->type != Type::RecvData) return event;
    return std::nullopt;
}

// Goes through the handshake, one step for each event.
class Login {
public:
    // Keeps a reference to the linker, which must therefore outlive the Login.
    explicit Login(Linker& linker, std::string commonKey = COMMON_KEY)
        : linker_(linker), commonKey_(std::move(commonKey)) {}

    // Connected is answered with ClientAsk, Challenge with Response and KeyExchange with new
    // ciphers and our own key, until OnlineAnnounce brings the role. Other messages are ignored.
    // The protocol type decides the cast, so each case must name the class it casts to.
    void Take(const Event& event) {
        if (event.type == Type::Connected) {
            ClientAsk ask;
            Send(ask);
        }
        if (!event.protocol) return;
        switch (event.protocol->GetProtocolType()) {
            case Challenge::PROTOCOL_TYPE:
                return Respond(static_cast<Challenge&>(*event.protocol));
            case KeyExchange::PROTOCOL_TYPE:
                return Exchange(static_cast<KeyExchange&>(*event.protocol));
            case OnlineAnnounce::PROTOCOL_TYPE:
                role = static_cast<OnlineAnnounce&>(*event.protocol).roleid;
        }
    }

    int64_t role = 0;  // 0 until the login is complete

private:
    void Respond(const Challenge& challenge) {
        Response response;
        response.uuid = "device";
        // The middle part must equal the uuid sent in this response. Exchange builds both cipher
        // keys from the same string, so Respond has to run before it.
        secret_ = commonKey_ + "device" + challenge.nonce;
        response.response = Common::Security::PasswordHash::CreateHash(secret_);
        Send(response);
    }

    void Exchange(const KeyExchange& theirs) {
        // What we send is enciphered with a key made from the server's half, and what we receive
        // with one made from ours. Swapping the two halves would leave each side deciphering with
        // the wrong key.
        linker_.SetOSecurity(Security::Type::CompressArc4, MD5Hash::Digest(secret_ + theirs.key));
        KeyExchange ours;
        ours.key = "00112233445566778899aabbccddeeff0011223344556677";
        // This comes before the key is sent, because the answer to it may arrive at once.
        linker_.SetISecurity(Security::Type::DecompressArc4, MD5Hash::Digest(secret_ + ours.key));
        Send(ours);
    }

    void Send(Protocol& message) {
        // The messages of the login share serial 1, so the 5 that LogsInAndTalks expects back
        // can't be left over from here.
        message.SetSerial(1);
        linker_.Send(message);
    }

    Linker& linker_;
    std::string commonKey_;
    std::string secret_;
};

// Returns the event that ended the attempt to log in, or none on success.
std::optional<Event> LogIn(Linker& linker, uint16_t port, const std::string& commonKey = COMMON_KEY) {
    linker.Open("127.0.0.1", port);
    Login login(linker, commonKey);
    // Ends only with a role other than 0, so a server has to announce one. No result means
    // success, which is why tests write EXPECT_FALSE(LogIn(...)) for a login that works.
    while (!login.role) {
        auto event = Next(linker);
        // Throws instead of returning the empty event, because the caller would take that for a
        // successful login.
        if (!event) throw std::runtime_error("the link is silent");
        if (event->type == Type::Close || event->type == Type::ConnectFailed) return event;
        // A refusal arrives as an ordinary message. Login::Take would ignore it, and the loop
        // would then wait out the full patience of Next.
        if (event->protocol && event->protocol->Name() == "ErrorInfo") return event;
        login.Take(*event);
    }
    return std::nullopt;
}

sample::GameServer::Settings Scripted(json script = json::object()) {
    return {.commonKey = COMMON_KEY, .script = std::move(script)};
}

// Passes the network library's errors on to base::log, where a LogCapture can find them, and drops
// its ordinary messages.
class Errors : public Common::ILoggerSpi {
    void Log(std::string_view, fmt::format_args) override {}
    void Error(std::string_view msg, fmt::format_args args) override { base::log::Error(fmt::vformat(msg, args)); }
};

// The linker is a single instance shared by the tests, so each test has to hand it on closed and
// with an empty queue. The destructor sees to that even when an assertion ends a test early.
class Link : public testing::Test {
protected:
    Link() { Common::Logger::Init(std::make_shared<Errors>()); }
    ~Link() override { Leave(); }

    void Leave() {
        // Closing comes first, because Close itself puts an event into the queue that the loop
        // then has to remove.
        linker.Close();
        while (linker.FetchEvents()) {
        }
    }

    GameLinker& linker = GameLinker::Instance();
    base::LogCapture log;
};

TEST_F(Link, LogsInAndTalks) {
    sample::GameServer server(Scripted({{"announce", {{"roleid", 77}}}}));
    ASSERT_FALSE(LogIn(linker, server.Port()));
    EXPECT_EQ(linker.Status(), Linker::LinkState::Connected);

    ServerTickSync ask;
    ask.SetSerial(5);
    linker.Send(ask);
    auto answer = Next(linker);
    ASSERT_TRUE(answer && answer->protocol);
    EXPECT_EQ(answer->protocol->Name(), "ServerTickSync_Re");
    EXPECT_EQ(answer->protocol->GetSerial(), 5);

    linker.Close();
    // Fetched directly and not through Next, because the event must already be queued when Close
    // returns. The last line of the test checks that there is just one.
    auto closed = linker.FetchEvents();
    ASSERT_TRUE(closed);
    EXPECT_EQ(closed->type, Type::Close);
    EXPECT_EQ(closed->closeCode, CloseCode::CLOSE_ACTIVE);
    EXPECT_FALSE(linker.FetchEvents());
}

TEST_F(Link, AHookHearsHowTheLinkEndsAndMayAskForItsState) {
    sample::GameServer server(Scripted());
    CloseCode code{};
    Linker::LinkState state{};
    // Runs for each event as it is queued, so the variables hold what the latest one showed:
    // Connected after the login, CLOSE_ACTIVE after Close. If the linker held a lock that Status
    // also needs, the call inside the hook would hang.
    linker.OnLinkerEventEnqueuing = [&](const Event& event) {
        code = event.closeCode;
        state = linker.Status();
    };
    EXPECT_FALSE(LogIn(linker, server.Port()));
    EXPECT_EQ(state, Linker::LinkState::Connected);
    linker.Close();
    // The hook refers to local variables but belongs to the shared linker. Left in place, it could
    // be called by a later event, after those variables are gone.
    linker.OnLinkerEventEnqueuing = nullptr;
    EXPECT_EQ(code, CloseCode::CLOSE_ACTIVE);
}

TEST_F(Link, AWrongKeyIsRefused) {
    sample::GameServer server(Scripted());
    auto refused = LogIn(linker, server.Port(), "another key");
    ASSERT_TRUE(refused && refused->protocol);
    EXPECT_EQ(refused->protocol->Name(), "ErrorInfo");
}

TEST_F(Link, TakesSingleBytes) {
    sample::GameServer server(Scripted({{"bytewise", true}}));
    EXPECT_FALSE(LogIn(linker, server.Port()));
}

// Packs bytes without setting a key, so that bad content gets past the unpacking and reaches the
// decoder. This fits only the stages before the key exchange.
std::string Packed(std::vector<uint8_t> bytes) {
    Octets data(bytes);
    return Security::Create(Security::Type::CompressArc4)->Update(data).ToString();
}

// Whatever a server does wrong at whatever stage ends the connection with a reason, and the next connection works.
TEST_F(Link, SurvivesBadServers) {
    // The fixed seed gives the same 3000 bytes, written as 6000 hex digits, in each run.
    std::mt19937 random(1);
    std::string noise;
    for (int i = 0; i < 3000; ++i) noise += fmt::format("{:02x}", random() & 0xFF);
    struct Case {
        json misdeed;
        CloseCode code;
    };
    // These two need no valid packing, so they also work once the ciphers have their keys. The
    // list of plain cases takes them in as well and grows to six.
    const std::vector<Case> enciphered{
        {{{"drop", "unanswered"}}, CloseCode::CLOSE_ONRECV},
        {{{"raw", noise}}, CloseCode::CLOSE_ONERROR},
    };
    std::vector<Case> plain{
        {{{"raw", "f1000000000000"}}, CloseCode::CLOSE_ONERROR},                                  // can't be unpacked
        {{{"raw", Packed({48, 0, 0})}}, CloseCode::CLOSE_ONERROR},                                // an unknown type
        {{{"raw", Packed({11, 1, 1, 1})}}, CloseCode::CLOSE_ONERROR},                             // ends too soon
        {{{"raw", Packed({11, 1, 0xE0, 0xFF, 0xFF, 0xFF, 0xFF, 0})}}, CloseCode::CLOSE_ONERROR},  // announces 4 GB
    };
    plain.insert(plain.end(), enciphered.begin(), enciphered.end());
    // Three stages with six cases and one stage with two make 20 servers. After KeyExchange the
    // keyless packed cases would no longer test what their comments say.
    for (std::string stage : {"connect", "ClientAsk", "Response", "KeyExchange"})
        for (const Case& given : stage == "KeyExchange" ? enciphered : plain) {
            // Hides the fixture's log, so that the check for "cannot be decoded" sees only the
            // messages of this case.
            base::LogCapture log;
            json answer = given.misdeed;
            answer["on"] = stage;
            // The server misbehaves once only, so the second login to the same server can succeed.
            answer["times"] = 1;
            sample::GameServer server(Scripted({{"answers", json::array({answer})}}));
            auto end = LogIn(linker, server.Port());
            ASSERT_TRUE(end) << answer;
            EXPECT_EQ(end->type, Type::Close) << answer;
            EXPECT_EQ(IO::Name(end->closeCode), IO::Name(given.code)) << answer;
            EXPECT_NE(end->reason, "") << answer;
            // Works in both directions: undecodable bytes must be logged as such, and a dropped
            // connection must not be.
            EXPECT_EQ(log.Has(base::LogLevel::Error, "cannot be decoded"), given.code == CloseCode::CLOSE_ONERROR);
            EXPECT_FALSE(LogIn(linker, server.Port())) << answer;
            Leave();
        }
}

TEST_F(Link, AFailedConnectStaysOpeningUntilClosed) {
    // The server is a temporary object and is gone at the end of this statement. Only its port
    // number remains.
    uint16_t port = sample::GameServer(Scripted()).Port();  // nobody listens there any more
    auto failed = LogIn(linker, port);
    ASSERT_TRUE(failed);
    EXPECT_EQ(failed->type, Type::ConnectFailed);
    // The failure doesn't reset the link by itself. Until Close is called, another Open is refused
    // with the error checked below.
    EXPECT_EQ(linker.Status(), Linker::LinkState::Opening);
    linker.Open("127.0.0.1", port);
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "Try to open when GameLinker is Opening"));
    linker.Close();
    // A link that never connected reports None here, where an established one reports
    // CLOSE_ACTIVE.
    EXPECT_EQ(linker.FetchEvents()->closeCode, CloseCode::None);
}

TEST_F(Link, AnAbandonedAttemptIsNotHeardOf) {
    uint16_t nobody = sample::GameServer(Scripted()).Port();
    sample::GameServer server(Scripted());
    // The first attempt would succeed if left alone and the second would fail. Neither result may
    // turn up among the events of the login that follows, nor in the 100 ms after it.
    for (uint16_t port : {server.Port(), nobody}) {
        linker.Open("127.0.0.1", port);
        linker.Close();
        linker.FetchEvents();
        EXPECT_FALSE(LogIn(linker, server.Port()));
        EXPECT_FALSE(Next(linker, 100ms));
        Leave();
    }
    // Abandoned attempts must not leave extra threads in the pool.
    EXPECT_EQ(Common::ThreadPool::ThreadCount(), 1);
}

TEST_F(Link, OpensAgainWhileTheOldConnectionStillTalks) {
    // The round brackets matter: they make an array of 1000 equal messages, while braces would
    // make a list of two elements.
    const json flood(1000, {{"KeepAlive", json::object()}});
    sample::GameServer talker(Scripted({{"answers", {{{"on", "ServerTickSync"}, {"send", flood}}}}}));
    sample::GameServer quiet(Scripted());
    for (int i = 0; i < 20; ++i) {
        ASSERT_FALSE(LogIn(linker, talker.Port()));
        ServerTickSync ask;
        linker.Send(ask);
        // Waits until the flood has begun, so that Close falls in the middle of it. The 20 rounds
        // give an unlucky timing more chances to show.
        ASSERT_TRUE(Next(linker)) << "it talks";
        linker.Close();
        linker.Open("127.0.0.1", quiet.Port());
        // Nothing is fetched between Close and Open, so neither the Close event nor the rest of
        // the flood may come before Connected.
        auto first = Next(linker);
        ASSERT_TRUE(first);
        EXPECT_EQ(first->type, Type::Connected);
        EXPECT_FALSE(Next(linker, 2ms)) << "nobody has asked for anything";
        Leave();
    }
}

TEST_F(Link, AFrameLargerThanTheBuffersPasses) {
    sample::GameServer server(Scripted(json::parse(R"({"answers": [{"on": "99999", "send": [{"KeepAlive": {}}]}]})")));
    ASSERT_FALSE(LogIn(linker, server.Port()));
    KeepAlive small;
    IO::LuaProtocol large(99999);
    Octets noise(1'000'000);
    // Random bytes hardly compress, so the frame stays about a million bytes long on the wire as
    // well.
    Security::Create(Security::Type::Random)->Update(noise);
    large.data = noise.resize(1'000'000).getBytes();
    linker.Send(small);
    linker.Send(large);
    // The small message after the large one shows that both ends still agree where a frame begins.
    // Three answers are expected, one for each message sent.
    linker.Send(small);
    for (int i = 0; i < 3; ++i) {
        auto event = Next(linker);
        ASSERT_TRUE(event && event->protocol);
        EXPECT_EQ(event->protocol->GetProtocolType(), KeepAlive::PROTOCOL_TYPE);
    }
}

struct Usage {
    size_t threads, files, bytes;
};

Usage Measure() {
    // Listing /proc/self/fd opens a descriptor of its own. It is counted in both measurements and
    // so cancels out.
    auto entries = [](const char* folder) {
        return static_cast<size_t>(std::distance(std::filesystem::directory_iterator(folder), {}));
    };
    return {entries("/proc/self/task"), entries("/proc/self/fd"), mallinfo2().uordblks};
}

// Many robots connect, log in and leave again, over and over.
TEST_F(Link, LeavesNothingBehind) {
    auto cycles = [&](int robots, int rounds) {
        sample::GameServer server(Scripted());
        struct Robot {
            std::shared_ptr<robot::RobotLinker> linker = std::make_shared<robot::RobotLinker>();
            std::optional<Login> login;
            int rounds = 0;
        };
        std::vector<Robot> crew(robots);
        int busy = robots;
        auto end = Clock::now() + 500s;
        while (busy && Clock::now() < end) {
            for (Robot& robot : crew) {
                // The member is compared with the parameter of the same name: rounds done against
                // rounds wanted.
                if (robot.rounds == rounds) continue;
                if (!robot.login) {
                    robot.login.emplace(*robot.linker);
                    // Opening comes before the first fetch of a round, so the Close event of the
                    // round before must be gone by then, or the assertion below fails.
                    robot.linker->Open("127.0.0.1", server.Port());
                }
                while (auto event = robot.linker->FetchEvents()) {
                    ASSERT_NE(event->type, Type::Close) << IO::Name(event->closeCode);
                    robot.login->Take(*event);
                }
                if (!robot.login->role) continue;
                robot.linker->Close();
                robot.login.reset();
                // The comparison counts as 1 only in a robot's last round. With two rounds, the
                // first leaves busy as it is and the second lowers it by one.
                busy -= ++robot.rounds == rounds;
            }
            std::this_thread::sleep_for(1ms);
        }
        EXPECT_EQ(busy, 0);
        std::this_thread::sleep_for(100ms);  // the network thread closes the last sockets
    };
    for (int i = 0; i < 7; ++i) Common::ThreadPool::AddThread();  // a single thread is slow: it sleeps after each task
    // These 80 logins let caches and tables fill up first, so that the growth measured afterwards
    // isn't that of a first use.
    cycles(40, 2);
    Usage before = Measure();
    // Another 1000 logins. The limit of 150'000 bytes below thus allows 150 bytes for each.
    cycles(40, 25);
    Usage after = Measure();
    // Comes after both measurements, so that they count the same pool. Other tests expect to find
    // it with a single thread again.
    for (int i = 0; i < 7; ++i) Common::ThreadPool::RemoveThread();
    EXPECT_EQ(after.threads, before.threads);
    EXPECT_EQ(after.files, before.files);
    // Free lists and tables may still grow a little. One leaked message for each cycle would be more.
    EXPECT_LE(after.bytes, before.bytes + 150'000);
}

}  // namespace
}  // namespace Vortel
