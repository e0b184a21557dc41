#include <gtest/gtest.h>
#include <sys/socket.h>

#include "net/io/manager.h"
#include "net/io/poll_io.h"
#include "net/messages/KeepAlive.h"

namespace Vortel::IO {
namespace {

struct Quiet : Manager {
    std::string_view Identification() const override { return "Quiet"; }
    void OnAddSession(const SessionPtr&) override {}
    void OnDelSession(const SessionPtr&) override {}
    void OnConnectOpenFail(int32_t) override {}
};

class StreamIOTest : public testing::Test {
protected:
    StreamIOTest() {
        int ends[2];
        EXPECT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
        io = std::make_unique<StreamIO>(Socket(ends[0]), session);
        peer = Socket(ends[1]);
    }
    ssize_t Arrived() {
        char bytes[100];
        return recv(peer.Handle(), bytes, sizeof bytes, 0);
    }

    std::shared_ptr<Session> session = std::make_shared<Session>(std::make_shared<Quiet>(), 0);
    std::unique_ptr<StreamIO> io;
    Socket peer;
    Realm::KeepAlive message;
};

TEST_F(StreamIOTest, NothingLeavesOnceTheCloseIsAskedFor) {
    session->Send(message);
    io->PollOut();
    EXPECT_EQ(Arrived(), 3);
    session->Send(message);
    session->Close(CloseCode::CLOSE_ACTIVE);
    io->PollOut();
    EXPECT_EQ(Arrived(), -1);
}

// The message that was on its way when the peer went can't be written: that isn't why the connection closed.
TEST_F(StreamIOTest, ThePeersCloseStaysTheReason) {
    peer.Close();
    io->PollIn();
    session->Send(message);
    io->PollOut();
    EXPECT_EQ(Name(session->Code()), Name(CloseCode::CLOSE_ONRECV));
}

}  // namespace
}  // namespace Vortel::IO
