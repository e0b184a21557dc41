/*
 * Plays the server's side of the game's protocol over TCP, with one thread for each connection.
 * Accept starts a thread that runs a Client; Serve deciphers and decodes what arrives, and Play
 * answers it as the script says, or else through Answer. A login has a fixed order: ClientAsk gets
 * a challenge, Response is checked and gets the server's key, KeyExchange brings the client's key
 * and gets the announcement. From then on player_ keeps the frames that are sent, so that
 * SerialAsk can fetch what was missed, even on a later connection.
 */
#include "game_server.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "battles.h"
#include "fill.h"
#include "net/logger.h"
#include "net/messages/BattleGetReplay.h"
#include "net/messages/BattleGetReplay_Re.h"
#include "net/messages/Challenge.h"
#include "net/messages/ClientAsk.h"
#include "net/messages/ErrorInfo.h"
#include "net/messages/KeepAlive.h"
#include "net/messages/KeyExchange.h"
#include "net/messages/KickOut.h"
#include "net/messages/OnlineAnnounce.h"
#include "net/messages/PurchaseRequest.h"
#include "net/messages/PurchaseRequest_Re.h"
#include "net/messages/PurchaseResultNofity.h"
#include "net/messages/Response.h"
#include "net/messages/SerialAsk.h"
#include "net/messages/ServerTickSync.h"
#include "net/messages/ServerTickSync_Re.h"
#include "net/registries.h"
#include "net/security/digest.h"

namespace sample {
namespace {

using namespace Vortel::Realm;
using nlohmann::json;
using Vortel::Common::Octets;
using Vortel::Common::Security::MD5Hash;
using Vortel::Common::Security::Security;
using Vortel::IO::LuaProtocol;
using Vortel::IO::Protocol;
namespace PasswordHash = Vortel::Common::Security::PasswordHash;

constexpr int64_t PLAYER = 1001;
constexpr int32_t LOGIN_ON_OTHER_DEVICE = 2;
constexpr int32_t GEMS = 20000010;  // message type that tells the scripts how many gems were paid for

std::string RandomText(int bytes) {
    return Vortel::Common::Security::RandomBytes(bytes).ToString();
}

// The game's time is 10 a.m. when the first client asks for it, so that the sample begins by day. It is 10 a.m. in this
// machine's time zone, which is also that of clients started by `./run`.
time_t GameTime() {
    // The offset is worked out once and then stays, so the clock runs on at its normal speed. If
    // the first call comes at 14:30, AHEAD is -16200 seconds, and five minutes later the game's
    // time is 10:05.
    static const time_t AHEAD = [] {
        const time_t now = time(nullptr);
        tm morning{};
        localtime_r(&now, &morning);
        morning.tm_hour = 10;
        morning.tm_min = morning.tm_sec = 0;
        return mktime(&morning) - now;
    }();
    return time(nullptr) + AHEAD;
}

// Serves one client, from its connection to its end.
class Client : Vortel::IO::FramePolicy {
public:
    Client(int socket, const std::string& commonKey, Players& players, Script& script, const GameServer::Pushes& pushes,
           const GameServer::Hears& hears)
        : socket_(socket), commonKey_(commonKey), players_(players), script_(script), pushes_(pushes), hears_(hears) {}

    void Serve() {
        if (!Play("connect", nullptr)) return;
        std::array<uint8_t, 65536> bytes;
        for (ssize_t count; (count = recv(socket_, bytes.data(), bytes.size(), 0)) > 0;) {
            Octets data(Octets::Bytes(bytes.data(), count));
            input_.insert(input_.size(), incoming_->Update(data));
            // One recv may bring a part of a message or several messages, so the bytes gather in
            // input_, and Decode is called until it returns null.
            while (auto message = Protocol::Decode(input_)) {
                if (hears_) hears_(*message);
                if (!Play(NameOf(*message), message.get())) return;
            }
        }
    }

private:
    bool InputPolicy(int32_t, int32_t, int32_t) const override { return true; }

    // Returns the name of the class for the message's type, or the type number if there is no such class.
    // `message.Name()` won't do, because messages from scripts are decoded as LuaProtocol.
    static std::string NameOf(const Protocol& message) {
        const Protocol* stub = Protocol::GetStub(message.GetProtocolType());
        return stub ? std::string(stub->Name()) : std::to_string(message.GetProtocolType());
    }

    // Answers as scripted, or as usual. Returns false if the connection is to end.
    bool Play(const std::string& event, Protocol* request) {
        static const json NOTHING = json::object();
        const json* script = script_.Next(event);
        const json& entry = script ? *script : NOTHING;
        std::string drop = entry.value("drop", "");
        std::this_thread::sleep_for(std::chrono::milliseconds(entry.value("wait", 0)));
        // "unheard" leaves before Hears, so the player's record never learns of the request.
        // "unanswered" lets the request be recorded and its answers be kept, but they aren't
        // written. Any other text ends the connection after the answers have gone out.
        if (drop == "unheard") return false;
        int32_t serial = request ? request->GetSerial() : 0;
        if (player_ && request && !player_->Hears(this, serial)) return SayWhy(), false;

        // Raw bytes go out as they are: they skip the framing, the cipher and the player's record,
        // and isMute_ doesn't hold them back.
        if (entry.contains("raw")) Write(FromHex(entry["raw"]));
        isMute_ = drop == "unanswered";
        if (event == "KeyExchange") Encipher(static_cast<const KeyExchange&>(*request));
        // A "send" list replaces Answer along with its side effects: a scripted reply to
        // KeyExchange, for example, logs nobody in. An empty list leaves the request unanswered.
        if (entry.contains("send"))
            for (const json& answer : entry["send"]) Send(*MakeMessage(answer), serial);
        else if (request)
            Answer(*request, serial);
        if (entry.contains("push"))
            for (const json& push : entry["push"]) Push(*MakeMessage(push));
        while (auto push = hasResumed_ && pushes_ ? pushes_() : nullptr) Push(*push);
        return drop.empty();
    }

    void Answer(const Protocol& request, int32_t serial) {
        if (serial & Protocol::FLAG_LUA) return Echo(static_cast<const LuaProtocol&>(request), serial);
        switch (request.GetProtocolType()) {
            case ClientAsk::PROTOCOL_TYPE:
                return SendChallenge(serial);
            case Response::PROTOCOL_TYPE:
                return CheckResponse(static_cast<const Response&>(request), serial);
            case KeyExchange::PROTOCOL_TYPE:
                return Announce(serial);
            case SerialAsk::PROTOCOL_TYPE:
                return Resume(static_cast<const SerialAsk&>(request));
            case KeepAlive::PROTOCOL_TYPE: {
                KeepAlive answer;
                return Send(answer, serial);
            }
            case BattleGetReplay::PROTOCOL_TYPE: {
                BattleGetReplay_Re answer;
                answer.observerId = PLAYER;
                answer.replay = TellBattle(static_cast<const BattleGetReplay&>(request).id, PLAYER);
                return Send(answer, serial);
            }
            case PurchaseRequest::PROTOCOL_TYPE: {
                PurchaseRequest_Re answer;
                Send(answer, serial);
                return Deliver(static_cast<const PurchaseRequest&>(request).purchaseData);
            }
            case ServerTickSync::PROTOCOL_TYPE: {
                ServerTickSync_Re answer;
                answer.servertick = static_cast<int32_t>(GameTime());
                answer.timescale = 1;
                return Send(answer, serial);
            }
        }
    }

    // Grants what was paid for. The receipt ends with the product: "paid for sample.gems.60".
    void Deliver(const std::string& receipt) {
        PurchaseResultNofity result;
        result.status = 1;
        result.roleId = PLAYER;
        // "paid for sample.gems.60" gives the product "sample.gems.60" and the count "60". Without
        // a space or a dot, rfind returns npos, and npos + 1 is 0, so the whole text is taken.
        const std::string product = receipt.substr(receipt.rfind(' ') + 1);
        const std::string count = product.substr(product.rfind('.') + 1);
        result.productId = product;
        Push(result);
        LuaProtocol gems(GEMS);
        gems.data.emplace(count.begin(), count.end());
        Push(gems);
    }

    // Sends the body of a script's request back. The type number of such an answer is that of the request plus 1.
    void Echo(const LuaProtocol& request, int32_t serial) {
        if (!Player::Number(serial)) return;
        // Unsigned addition wraps where that of int would overflow, which is undefined: 2147483647
        // becomes -2147483648.
        LuaProtocol answer(int(uint32_t(request.GetProtocolType()) + 1));
        answer.data = request.data;
        Send(answer, serial);
    }

    void SendChallenge(int32_t serial) {
        Challenge challenge;
        challenge.nonce = nonce_ = RandomText(16);
        Send(challenge, serial);
    }

    void CheckResponse(const Response& response, int32_t serial) {
        device_ = response.uuid;
        secret_ = commonKey_ + device_ + nonce_;
        std::string usual = std::to_string(PasswordHash::PBKDF2_ITERATIONS) + ":";
        // The test stops at the first misfit, so the slow PBKDF2 check runs only if a challenge
        // was sent and the response begins with the iteration count that is used here.
        if (nonce_.empty() || !response.response.starts_with(usual) ||
            !PasswordHash::ValidatePassword(secret_, response.response)) {
            ErrorInfo error;
            error.retcode = 1;
            error.msg = "the response does not fit the challenge";
            return Send(error, serial);
        }
        KeyExchange ours;
        ours.key = RandomText(24);
        Send(ours, serial);
        // The cipher for incoming data changes only after the key was sent, as the client can't
        // use a key before it has it. Follow takes the old cipher, so it must come before the
        // move.
        auto incoming = Security::Create(Security::Type::DecompressArc4);
        incoming->SetParameter(MD5Hash::Digest(secret_ + ours.key));
        incoming->Follow(*incoming_);
        incoming_ = std::move(incoming);
        known_ = true;
    }

    // From here on, the server encrypts with the client's key, even its answer to the message that brought the key.
    void Encipher(const KeyExchange& theirs) {
        if (!known_) throw std::runtime_error("a key came before the response");
        // The key must be 48 lower-case digits, as two make a byte. The throw ends this connection
        // only, because the connection's own thread catches it.
        if (theirs.key.size() != 48 || theirs.key.find_first_not_of("0123456789abcdef") != theirs.key.npos)
            throw std::runtime_error("the client's key isn't 24 bytes in hexadecimal");
        outgoing_ = Security::Create(Security::Type::CompressArc4);
        outgoing_->SetParameter(MD5Hash::Digest(secret_ + theirs.key));
    }

    void Announce(int32_t serial) {
        OnlineAnnounce announce;
        announce.roleid = PLAYER;
        announce.zoneid = announce.serverid = 1;
        Player& player = players_.Get(device_);
        auto [request, pushFrom, pushTo] = player.Enter(this);
        announce.versions = {{"clientSerialFrom", std::to_string(request)},
                             {"clientSerialTo", std::to_string(request)},
                             {"serverSerialFrom", std::to_string(pushFrom)},
                             {"serverSerialTo", std::to_string(pushTo)}};
        // Fill comes after the usual values, so the script's "announce" setting can override any
        // of them.
        Fill(announce, script_.Setting("announce", json::object()));
        Send(announce, serial);
        // Set only after Send, so the announcement isn't kept among the player's answers.
        player_ = &player;
    }

    void Resume(const SerialAsk& ask) {
        if (!player_) return;
        // Frames are kept as they were before the cipher, so that the cipher of the present
        // connection can be applied to them. WriteFrame, unlike Send, leaves their serials alone
        // and doesn't keep them a second time.
        for (const Octets& frame : player_->Missed(ask.clientSerial, ask.serverSerial)) WriteFrame(frame);
        hasResumed_ = true;
    }

    // Tells the client that the player has logged in through another connection.
    void SayWhy() {
        KickOut message;
        message.reason = LOGIN_ON_OTHER_DEVICE;
        Send(message, 0);
    }

    void Push(Protocol& message) {
        if (!player_) return;
        message.SetSerial(player_->NextPush() | Protocol::FLAG_SYNC | LuaFlag(message));
        Octets frame = message.Encode();
        // The frame is kept before it is written. If the write throws or is muted, SerialAsk can
        // still fetch it. Send keeps to the same order.
        player_->KeepPush(frame);
        WriteFrame(frame);
    }

    static int32_t LuaFlag(const Protocol& message) {
        return &message.GetSchema() == &LuaProtocol::SCHEMA ? Protocol::FLAG_LUA : 0;
    }

    void Send(Protocol& message, int32_t serial) {
        message.SetSerial(serial);
        Octets frame = message.Encode();
        if (player_) player_->KeepAnswer(serial, frame);
        WriteFrame(frame);
    }

    void WriteFrame(Octets frame) {
        if (!isMute_) Write(outgoing_->Update(frame));
    }

    void Write(Octets::Bytes bytes) {
        bool bytewise = script_.Setting("bytewise", false);
        while (!bytes.empty()) {
            // send may take fewer bytes than it is offered, hence the loop. MSG_NOSIGNAL turns a
            // closed connection into an error instead of a signal that would end the process. With
            // "bytewise", 1000 bytes take at least a second.
            ssize_t count = send(socket_, bytes.data(), bytewise ? 1 : bytes.size(), MSG_NOSIGNAL);
            if (count <= 0) throw std::runtime_error("the client is gone");
            bytes = bytes.subspan(count);
            if (bytewise) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    const int socket_;
    const std::string& commonKey_;
    Players& players_;
    Script& script_;
    const GameServer::Pushes& pushes_;
    const GameServer::Hears& hears_;
    std::shared_ptr<Security> incoming_ = Security::Create(Security::Type::DecompressArc4);
    std::shared_ptr<Security> outgoing_ = Security::Create(Security::Type::CompressArc4);
    Vortel::IO::Stream input_{*this};
    std::string nonce_;
    std::string device_;
    std::string secret_;
    bool known_ = false;        // the client proved that it has the common key
    Player* player_ = nullptr;  // null until the login
    bool hasResumed_ = false;   // the client has been sent what it missed
    bool isMute_ = false;       // answers get lost instead of being sent
};

void Check(int result, const char* what) {
    if (result < 0) throw std::system_error(errno, std::generic_category(), what);
}

}  // namespace

const json* Script::Next(const std::string& event) {
    auto answers = script_.find("answers");
    if (answers == script_.end()) return nullptr;
    // script_ never changes, so the addresses of its entries can serve as keys of used_, and
    // reading it needs no lock.
    std::lock_guard guard(lock_);
    for (const json& answer : *answers) {
        if (answer.at("on") != event && answer.at("on") != "any") continue;
        // The draw lies between 0 and 1, without 1 itself, so a chance of 1 always passes and 0
        // never does. It comes before the count, so a failed draw doesn't use up one of the
        // `times`.
        if (std::uniform_real_distribution(0.0, 1.0)(random_) >= answer.value("chance", 1.0)) continue;
        // With "times" at 2, the old counts 0 and 1 pass; from 2 on, the search goes on to later
        // entries.
        if (used_[&answer]++ < answer.value("times", INT32_MAX)) return &answer;
    }
    return nullptr;
}

GameServer::GameServer(Settings settings)
    : commonKey_(std::move(settings.commonKey)),
      players_(std::move(settings.players)),
      pushes_(std::move(settings.pushes)),
      hears_(std::move(settings.hears)),
      script_(std::move(settings.script)) {
    Vortel::DataList::RegisterDatas();
    Vortel::ProtocolList::RegisterProtocols();

    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(settings.port);
    if (inet_pton(AF_INET, settings.host.c_str(), &address.sin_addr) != 1)
        throw std::invalid_argument("'" + settings.host + "' is no IPv4 address");
    Check(listening_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), "socket");
    int on = 1;
    setsockopt(listening_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    auto* generic = reinterpret_cast<sockaddr*>(&address);
    socklen_t size = sizeof address;
    Check(bind(listening_, generic, size), "bind");
    Check(listen(listening_, 128), "listen");
    // If the port is 0, the system picks one during bind, so the real number has to be read back.
    Check(getsockname(listening_, generic, &size), "getsockname");
    port_ = ntohs(address.sin_port);
    accepting_ = std::thread(&GameServer::Accept, this);
}

GameServer::~GameServer() {
    // The flag is set before shutdown makes accept4 fail, so that Accept leaves its loop instead
    // of trying again. The thread isn't joinable if Wait has already joined it.
    stopping_ = true;
    shutdown(listening_, SHUT_RDWR);
    if (accepting_.joinable()) accepting_.join();
    close(listening_);
}

GameServer::Connection::~Connection() {
    // The shutdown wakes the thread if it is blocked in recv. The descriptor is closed only after
    // the join; otherwise its number could go to a new socket while the thread still uses it.
    shutdown(socket, SHUT_RDWR);
    thread.join();
    close(socket);
}

void GameServer::Accept() {
    while (!stopping_) {
        int socket = accept4(listening_, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0) continue;
        int on = 1;
        setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        // Finished connections are removed only when a new one comes. A list leaves the others in
        // place, so the references that their threads hold stay valid.
        connections_.remove_if([](const Connection& connection) { return connection.done.load(); });
        Connection& connection = connections_.emplace_back();
        connection.socket = socket;
        connection.thread = std::thread([this, &connection] {
            try {
                Client(connection.socket, commonKey_, *players_, script_, pushes_, hears_).Serve();
            } catch (const std::exception& error) {
                Vortel::Common::Logger::Error("a connection ends: {0}", error.what());
            }
            if (Player::Counts counts = Count(); counts.lost + counts.doubled > 0)
                Vortel::Common::Logger::Error("of {0} requests so far, {1} were lost and {2} came twice",
                                              counts.requests, counts.lost, counts.doubled);
            // The client sees the end here, since close may have to wait until the next connection
            // comes. done is set last, so that the join after it is short.
            shutdown(connection.socket, SHUT_RDWR);
            connection.done = true;
        });
    }
    // Ends the connections that still run. The destructor waits for this thread, so the members
    // that they use still exist.
    connections_.clear();
}

}  // namespace sample
