/*
 * Runs an asynchronous HTTP client against a small server on a loopback socket. The server thread
 * hands out canned answers in order, one connection each, so the order of a test's requests must
 * match its list of answers. A test starts a request, polls until the client is done, then checks
 * status, body and error flag. Timeouts are driven by moving the test host's clock by hand.
 */
#include "utils/http_client.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "engine/test_host.h"

namespace {

// Answers one request after another with the given bytes and closes the connection; an empty answer keeps the client
// waiting.
class Server {
public:
    explicit Server(std::vector<std::string> answers) : listener_(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        // The port is still zero here, so the system picks a free one; getsockname reads it back
        // for the url.
        bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener_, 5);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
        thread_ = std::thread([this, answers = std::move(answers)] {
            for (auto& answer : answers) {
                int client = accept(listener_, nullptr, nullptr);
                char request[4096];
                // A failed accept ends the thread, which is how the destructor gets it to stop.
                if (client < 0 || recv(client, request, sizeof request, 0) <= 0) return;
                clients_.push_back(client);
                ++requests;
                if (answer.empty()) continue;
                send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
                // Ending the stream lets the client notice a body shorter than its Content-Length
                // instead of waiting for the rest.
                shutdown(client, SHUT_WR);
            }
        });
    }
    ~Server() {
        // Shutting the listener down wakes a blocked accept. The join must come before the loop
        // over clients_, which the thread fills without a lock.
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        for (int client : clients_) close(client);
        close(listener_);
    }
    std::string url;
    // Atomic because the test thread polls it while the server thread counts.
    std::atomic<int> requests = 0;

private:
    int listener_;
    std::vector<int> clients_;
    std::thread thread_;
};

void Wait(HttpClient& client) {
    // Gives up after 5000 sleeps of 1 ms, at least five real seconds, so a stuck request fails the
    // test instead of hanging it.
    for (int i = 0; i < 5000 && !client.IsDone(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    ASSERT_TRUE(client.IsDone());
}

TEST(HttpClient, GetsTheBodyOrTheReason) {
    engine::TestEngine engine;
    Server server({"HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello", "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n",
                   "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\nnope",
                   "HTTP/1.1 200 OK\r\nContent-Length: 500\r\n\r\ntoo little"});
    HttpClient client;
    EXPECT_FALSE(client.IsDone() || client.HasError());
    struct Case {
        int status;
        std::string content;
    };
    // The status is the client's own verdict: the last answer says 200 but brings 10 of 500
    // promised bytes, which gives 204 and no content. The 404 body is withheld too.
    for (auto& [status, content] : std::vector<Case>{{200, "hello"}, {200, ""}, {404, ""}, {204, ""}}) {
        client.AsyncGET(server.url);
        Wait(client);
        EXPECT_EQ(client.StatusCode(), status);
        EXPECT_EQ(client.Content(), content);
        EXPECT_EQ(client.HasError(), status != 200);
    }
    client.AsyncGET("http://127.0.0.1:1/");
    Wait(client);
    EXPECT_EQ(client.StatusCode(), 400);
    client.AsyncGET("file:///etc/hostname");
    Wait(client);
    EXPECT_EQ(client.StatusCode(), 400);
}

TEST(HttpClient, GivesUpAndDropsTheLateAnswer) {
    engine::TestEngine engine;
    Server server({"", "HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\nnew"});
    HttpClient client;
    client.AsyncGET(server.url, 50);
    client.AsyncGET("http://127.0.0.1:1/");  // ignored while the first request is on its way
    while (server.requests == 0) std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    // With only the host clock moved, the request is still pending at 5 seconds and has timed out
    // at 5.1.
    engine.GetHost().steadySeconds += 5;
    EXPECT_FALSE(client.IsDone());
    engine.GetHost().steadySeconds += 0.1;
    EXPECT_TRUE(client.IsDone());
    EXPECT_EQ(client.StatusCode(), 408);
    client.AsyncGET(server.url);
    Wait(client);
    EXPECT_EQ(client.Content(), "new");
}

}  // namespace
