// Writes the last chapter of docs/network.md: what the client and a server send each other, byte by byte.
//   network_docs FILE          records it: the client logs in to the sample server and asks it something
//   network_docs FILE --check  reads the recorded bytes, and fails when the client would read or send others today
#include <arpa/inet.h>
#include <fmt/format.h>
#include <sys/socket.h>

#include <cstdio>
#include <fstream>
#include <sstream>

#include "core/net/net_message_lua_connector.h"
#include "core/net_data_manager.h"
#include "core/recorded_screens.h"
#include "engine/test_host.h"
#include "game_server.h"
#include "net/io/poll_io.h"
#include "net/messages/Challenge.h"
#include "net/messages/KeyExchange.h"
#include "net/messages/Response.h"
#include "net/registries.h"
#include "net/security/digest.h"

namespace {

using namespace Vortel::Realm;
using Vortel::Common::Octets;
using Vortel::Common::Security::MD5Hash;
using Vortel::Common::Security::Security;
using Vortel::IO::Protocol;
using Vortel::IO::Socket;

// The server and the client are both given this key, and Tell needs it to work out the keys of the
// ciphers.
const std::string COMMON_KEY = "the common key";
// Everything in the page after this line is replaced when recording and compared when checking, so
// the chapter has to be the last one.
const std::string HEADING = "## An exchange, byte by byte\n";
const std::string INTRODUCTION =
    R"(
A client logs in, and one of its scripts asks a question. The common key is `)" +
    COMMON_KEY +
    R"(`. Below each message stand its frame and the bytes that crossed the network. Secret texts are shown as empty, but the frames hold them. `ServerTickSync` comes after the end of the recording, because the question was asked before the login. `tools/docs` records this chapter, and the tests fail when the client would read or send other bytes. `tools/network/main.cpp` shows how little is needed to read along.

```
)";

// Consecutive bytes that the client or the server sent.
struct Piece {
    bool isClient;
    Octets bytes;
};

// Port 0 lets the system choose a free one. Port and address are stored in network byte order.
sockaddr_in Local(uint16_t port) {
    return {.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
}

void Check(int result) {
    if (result < 0) throw std::system_error(errno, std::generic_category(), "network_docs");
}

// A relay between the client and the server, which keeps what passes.
class Relay {
public:
    // Listens on a free port, asks the system which one it got, and connects to the server at
    // once, before there is a client.
    explicit Relay(uint16_t server) : listening_(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address = Local(0);
        socklen_t size = sizeof address;
        Check(bind(listening_.Handle(), reinterpret_cast<sockaddr*>(&address), size));
        Check(listen(listening_.Handle(), 1));
        Check(getsockname(listening_.Handle(), reinterpret_cast<sockaddr*>(&address), &size));
        port_ = ntohs(address.sin_port);
        const int toServer = socket(AF_INET, SOCK_STREAM, 0);
        address = Local(server);
        Check(connect(toServer, reinterpret_cast<sockaddr*>(&address), size));
        server_ = Socket(toServer);
    }

    uint16_t Port() const { return port_; }
    const std::vector<Piece>& Pieces() const { return pieces_; }

    // Passes on what has arrived by now.
    void Pump() {
        // Until the client has connected there is nothing to pass on. When accept finds nobody,
        // the next call tries again.
        if (!client_) {
            const int client = accept(listening_.Handle(), nullptr, nullptr);
            if (client >= 0) client_ = Socket(client);
            return;
        }
        Pass(client_, server_, true);
        Pass(server_, client_, false);
    }

private:
    // Bytes from the same sender are joined to the last piece, so the pieces alternate between
    // client and server. A message that arrives in two parts becomes whole again, and one piece
    // may hold several messages.
    void Pass(const Socket& from, const Socket& to, bool isClient) {
        std::array<uint8_t, 65536> bytes;
        const ssize_t size = recv(from.Handle(), bytes.data(), bytes.size(), 0);
        // A closed connection gives 0 and an error or an empty socket gives -1. In each case there
        // is nothing to pass on.
        if (size <= 0) return;
        if (pieces_.empty() || pieces_.back().isClient != isClient) pieces_.push_back({isClient, {}});
        Octets& piece = pieces_.back().bytes;
        piece.insert(piece.size(), Octets::Bytes(bytes.data(), size));
        // MSG_NOSIGNAL turns a closed connection into an error that Check reports. Otherwise a
        // signal would end the process.
        Check(int(send(to.Handle(), bytes.data(), size, MSG_NOSIGNAL)));
    }

    Socket listening_, client_, server_;
    uint16_t port_ = 0;
    std::vector<Piece> pieces_;
};

// Plays a whole login between the real client and the sample server, with the relay between them.
// The server comes first because the relay needs its port, and the relay comes before the client's
// settings for the same reason. The recording ends with the answer to the question.
std::vector<Piece> Record() {
    using namespace Client;
    sample::GameServer server({.commonKey = COMMON_KEY});
    Relay relay(server.Port());
    engine::TestEngine engine;
    XUILogic::Record();
    NetMessageData& data = NetDataManager::Instance().NetMessageData;
    data.CommonKey = COMMON_KEY;
    data.HostName = "127.0.0.1";
    data.HostPort = relay.Port();
    auto& manager = NetMessageManager::Instance();
    manager.Init();

    constexpr int32_t QUESTION = 20000001;
    bool isAnswered = false;
    NetMessageLuaConnector::Register([&](int32_t, const std::vector<uint8_t>&) { isAnswered = true; });
    manager.ConnectAsync();
    NetMessageLuaConnector::Send("Question", QUESTION, {'w', 'h', 'o', '?'}, 0, true);
    // A steady clock isn't moved by changes of the system's time, so the limit really is 20
    // seconds.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!isAnswered) {
        if (std::chrono::steady_clock::now() > end) throw std::runtime_error("the sample server doesn't answer");
        // The relay and the client take turns in this thread: sockets are polled, the relay passes
        // on what came, and the client handles its messages.
        Vortel::IO::PollIO::Poll(std::chrono::milliseconds(1));
        relay.Pump();
        manager.Tick();
    }
    manager.Fini();
    return relay.Pieces();
}

// Decodes what one side sends. Encipher gives it each new key.
class Side {
public:
    void Encipher(const Octets& key) {
        writer_ = Security::Create(Security::Type::CompressArc4);
        reader_ = Security::Create(Security::Type::DecompressArc4);
        writer_->SetParameter(key);
        reader_->SetParameter(key);
    }

    // Takes the first message off the bytes.
    base::Shared<Protocol> Read(Octets& bytes) {
        // The bytes may hold further messages, and deciphering all of them would move the reader
        // too far. A clone does it instead. With 100 bytes left and a message of 40, the clone
        // goes over 100 and the reader, below, over 40.
        Octets plain = bytes;
        auto message = Protocol::Decode(reader_->Clone()->Update(plain));
        if (!message) throw std::runtime_error("there is no message in " + bytes.ToString());
        // Encoding the message anew gives its frame, and enciphering that gives its bytes on the
        // wire. This tells how long the message was, and shows that it would be sent in the same
        // way today.
        frame = message->Encode();
        wire = frame;
        writer_->Update(wire);
        // When fewer bytes are left than the message needs, the shorter piece is compared and
        // found different, instead of being read past its end.
        const Octets known(bytes, 0, std::min(wire.size(), bytes.size()));
        if (!wire.Equals(known))
            throw std::runtime_error(message->ToString() + " is sent as " + wire.ToString() + ", not as " +
                                     known.ToString());
        bytes.erase(0, wire.size());
        // Only moves the reader on to the next message; the deciphered bytes aren't needed.
        Octets read = wire;
        reader_->Update(read);
        return message;
    }

    Octets frame, wire;  // of the last message

private:
    // No key is set at first, because the messages before the key exchange are sent without one.
    std::shared_ptr<Security> writer_ = Security::Create(Security::Type::CompressArc4);
    std::shared_ptr<Security> reader_ = Security::Create(Security::Type::DecompressArc4);
};

// Starts a new line before every 32nd byte, the first one included, so no bytes leave only the
// title. Recorded relies on the indents: two spaces for a title, four for bytes.
std::string Lines(const char* title, const Octets& bytes) {
    constexpr int IN_A_LINE = 32;
    std::string text = std::string("  ") + title;
    for (int i = 0; i < bytes.size(); ++i)
        text += fmt::format("{}{:02x}", i % IN_A_LINE ? " " : "\n    ", bytes.data()[i]);
    return text + "\n";
}

// Writes the chapter for bytes that were just recorded or were read from the page. It takes the
// pieces by value, because reading a message removes its bytes. The keys follow from the messages
// themselves, so nothing but the common key has to be known beforehand.
std::string Tell(std::vector<Piece> pieces) {
    std::string text = INTRODUCTION, nonce, secret;
    Side client, server;
    for (auto& [isClient, bytes] : pieces)
        while (!bytes.empty()) {
            Side& speaker = isClient ? client : server;
            const auto message = speaker.Read(bytes);
            text += (isClient ? "client " : "server ") + message->ToString() + "\n";
            text += Lines("frame", speaker.frame) + Lines("wire", speaker.wire);

            // The nonce has to be kept until the response comes, because the secret is the common
            // key, the response's uuid and this nonce, one after the other.
            if (auto* challenge = dynamic_cast<const Challenge*>(message.get())) nonce = challenge->nonce;
            if (auto* response = dynamic_cast<const Response*>(message.get()))
                secret = COMMON_KEY + response->uuid + nonce;
            // Each side's key enciphers what the other one sends from then on.
            if (auto* exchange = dynamic_cast<const KeyExchange*>(message.get()))
                (isClient ? server : client).Encipher(MD5Hash::Digest(secret + exchange->key));
        }
    return text + "```\n";
}

// The bytes that stand below "wire" in the chapter.
std::vector<Piece> Recorded(const std::string& chapter) {
    std::vector<Piece> pieces;
    bool isWire = false;
    std::istringstream lines(chapter);
    for (std::string line; std::getline(lines, line);) {
        const bool isClient = line.starts_with("client ");
        if (isClient || line.starts_with("server ")) pieces.push_back({isClient, {}});
        // Lines of bytes keep the current state, and any other line sets it anew. So the bytes
        // below "frame" are skipped.
        if (!line.starts_with("    ")) isWire = line == "  wire";
        if (!isWire) continue;
        std::istringstream bytes(line);
        // The title "wire" passes here too, but adds nothing, because 'w' is no hexadecimal digit.
        for (int byte; bytes >> std::hex >> byte;) pieces.back().bytes.push_back(uint8_t(byte));
    }
    return pieces;
}

}  // namespace

int main(int count, char** arguments) try {
    if (count < 2) return std::puts("usage: network_docs FILE [--check]"), 2;
    const char* file = arguments[1];
    std::stringstream page;
    // A file that can't be opened gives an empty page, which then fails for want of the heading.
    page << std::ifstream(file).rdbuf();
    const std::string text = page.str();
    const size_t begin = text.find(HEADING);
    if (begin == text.npos) throw std::runtime_error("the page has no chapter for it");
    const size_t after = begin + HEADING.size();

    Vortel::ProtocolList::RegisterProtocols();
    // One argument records the chapter, and a further one checks it. The check decodes the
    // recorded bytes and tells them again, so a change in the decoding, the encoding or the layout
    // of the chapter makes the texts differ.
    if (count == 2) {
        const std::string chapter = Tell(Record());  // before the file is opened, which empties it
        std::ofstream(file) << text.substr(0, after) << chapter;
    } else if (const std::string known = text.substr(after); Tell(Recorded(known)) != known) {
        throw std::runtime_error("its bytes would be read otherwise");
    }
} catch (const std::exception& error) {
    std::printf("%s is out of date: %s. Write it anew with tools/docs and commit it.\n", arguments[1], error.what());
    return 1;
}
