#include <gtest/gtest.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "net/io/active_io.h"
#include "net/io/manager.h"
#include "net/io/poll_io.h"

namespace Vortel::IO {
namespace {

class Hearer final : public Manager {
public:
    std::string_view Identification() const override { return "hearer"; }
    void OnAddSession(const SessionPtr& added) override { session = added; }
    void OnDelSession(const SessionPtr&) override { session = nullptr; }
    void OnConnectOpenFail(int32_t, const std::string&) override { ++failures; }
    void OnRecvProtocol(Session&, base::Shared<Protocol> message) override { heard.push_back(std::move(message)); }

    void Say(const std::vector<uint8_t>& bytes) {
        LuaProtocol message(99999);
        message.SetSerial(Protocol::FLAG_LUA);
        message.data = bytes;
        ASSERT_TRUE(Send(session, message));
    }

    SessionPtr session;
    int failures = 0;
    std::vector<base::Shared<Protocol>> heard;
};

// A socket takes what it has room for, and the rest follows.
TEST(Stream, WhatASocketTakesInPartsArrivesWhole) {
    int ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    const int small = 5000;
    setsockopt(ends[0], SOL_SOCKET, SO_SNDBUF, &small, sizeof small);
    auto speaker = std::make_shared<Hearer>(), hearer = std::make_shared<Hearer>();
    PollIO::Register(std::make_shared<StreamIO>(Socket(ends[0]), std::make_shared<Session>(speaker, 0)));
    PollIO::Register(std::make_shared<StreamIO>(Socket(ends[1]), std::make_shared<Session>(hearer, 0)));
    PollIO::Poll(std::chrono::microseconds(0));
    EXPECT_FALSE(hearer->IsValidSession(speaker->session));

    std::vector<std::vector<uint8_t>> sent;
    for (size_t size : {10, 100'000, 300'000, 10}) {
        auto& bytes = sent.emplace_back(size);
        for (size_t i = 0; i < size; ++i) bytes[i] = uint8_t(i * 7 + i / 251);
        speaker->Say(bytes);
    }
    for (int i = 0; i < 10'000 && hearer->heard.size() < sent.size(); ++i) PollIO::Poll(std::chrono::microseconds(100));
    ASSERT_EQ(hearer->heard.size(), sent.size());
    for (size_t i = 0; i < sent.size(); ++i)
        EXPECT_TRUE(*static_cast<LuaProtocol&>(*hearer->heard[i]).data == sent[i]) << i;
    PollIO::ShutDown();
    speaker->session = hearer->session = nullptr;  // breaks the reference cycles: sessions hold their managers
}

// When a read fails, the rest of a half-sent frame is dropped. The peer may still be reading, so no other frame may
// follow.
TEST(Stream, AFailedReadEndsWhatIsSent) {
    int ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    auto speaker = std::make_shared<Hearer>();
    PollIO::Register(std::make_shared<StreamIO>(Socket(ends[0]), std::make_shared<Session>(speaker, 0)));
    PollIO::Poll(std::chrono::microseconds(0));
    for (uint8_t fill : {1, 2, 3}) speaker->Say(std::vector<uint8_t>(100'000, fill));
    shutdown(ends[1], SHUT_WR);
    while (speaker->session) PollIO::Poll(std::chrono::microseconds(100));

    std::vector<uint8_t> arrived(300'000);
    arrived.resize(recv(ends[1], arrived.data(), arrived.size(), 0));
    EXPECT_EQ(std::ranges::count(arrived, 2), 0);
    close(ends[1]);
}

// The name "localhost" often stands for two addresses, and most servers listen at the second one only.
TEST(Stream, AHostIsReachedAtWhicheverAddressAnswers) {
    for (bool isThere : {true, false}) {
        Socket sockets[2];
        sockaddr_in places[2];
        addrinfo addresses[2]{};
        for (int i : {0, 1}) {
            sockets[i] = Socket(socket(AF_INET, SOCK_STREAM, 0));
            places[i] = {.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
            auto* place = reinterpret_cast<sockaddr*>(&places[i]);
            socklen_t size = sizeof places[i];
            ASSERT_EQ(bind(sockets[i].Handle(), place, size), 0);
            ASSERT_EQ(getsockname(sockets[i].Handle(), place, &size), 0);
            addresses[i] = {.ai_family = AF_INET, .ai_addrlen = size, .ai_addr = place};
        }
        addresses[0].ai_next = &addresses[1];
        if (isThere) ASSERT_EQ(listen(sockets[1].Handle(), 1), 0);

        auto caller = std::make_shared<Hearer>();
        const std::shared_ptr<const addrinfo> host(addresses, [](auto*) {});
        auto attempt = std::make_shared<ActiveIO>(host, caller, 0, false);
        attempt->Connect();
        PollIO::Register(attempt);
        for (int i = 0; i < 1000 && !caller->session && !caller->failures; ++i)
            PollIO::Poll(std::chrono::microseconds(1000));
        EXPECT_EQ(bool(caller->session), isThere);
        EXPECT_EQ(caller->failures, isThere ? 0 : 1);
        PollIO::ShutDown();
        caller->session = nullptr;
    }
}

TEST(Stream, AnObjectOfOnesOwnHearsOfErrors) {
    struct Watcher : PollIO {
        using PollIO::PollIO;
        EventType UpdateEvent() override { return {.err = true}; }
        void PollErr() override { hasHeard = true; }
        bool hasHeard = false;
    };
    int ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    auto watcher = std::make_shared<Watcher>(Socket(ends[0]));
    PollIO::Register(watcher);
    PollIO::Poll(std::chrono::microseconds(0));
    EXPECT_FALSE(watcher->hasHeard);
    close(ends[1]);
    PollIO::Poll(std::chrono::microseconds(0));
    EXPECT_TRUE(watcher->hasHeard);
    PollIO::ShutDown();
}

}  // namespace
}  // namespace Vortel::IO
