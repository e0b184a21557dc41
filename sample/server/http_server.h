// A small web server, which can also misbehave.
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

namespace sample {

// Listens on the loopback address, at a port that the system picks. One thread accepts, and each
// client gets a thread of its own, which answers a single request and then closes the connection.
class HttpServer {
public:
    // Returns the pages that were not given to Serve. Called by several threads at once.
    using Finder = std::function<std::optional<std::string>(const std::string& path)>;

    explicit HttpServer(Finder findOther = nullptr) : findOther_(std::move(findOther)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t length = sizeof address;
        listener_ = socket(AF_INET, SOCK_STREAM, 0);
        if (bind(listener_, reinterpret_cast<sockaddr*>(&address), length) || listen(listener_, 64))
            throw std::runtime_error("The web server can't listen");
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &length);
        port_ = ntohs(address.sin_port);
        thread_ = std::thread([this] { Accept(); });
    }
    ~HttpServer() {
        // isEnding_ is set first, as it cuts short the slow and the stalled answers. Then shutdown
        // makes accept fail, which ends the accepting thread. That thread has to be joined before
        // the loop over talks_, because it appends to the vector.
        isEnding_ = true;
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        for (auto& talk : talks_) talk.join();
        close(listener_);
    }

    std::string Url(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port_) + path; }

    std::atomic<int> delay = 0;  // milliseconds before each answer

    // The manners differ in how the body is sent. The header gives the full length in all of them,
    // so a client can tell that half a page is missing.
    enum Manner { Whole, ClosesHalfWay, StallsHalfWay, Slowly };
    void Serve(const std::string& path, std::string bytes, Manner manner = Whole) {
        std::lock_guard guard(lock_);
        pages_[path] = {std::move(bytes), manner};
    }
    // Requests for pages that don't exist count too. A path that nobody asked for gives 0.
    int Requests(const std::string& path) {
        std::lock_guard guard(lock_);
        return requests_[path];
    }

private:
    struct Page {
        std::string bytes;
        Manner manner = Whole;
    };

    void Accept() {
        for (int client; (client = accept(listener_, nullptr, nullptr)) >= 0;)
            talks_.emplace_back([this, client] {
                Answer(client);
                close(client);
            });
    }

    void Answer(int client) {
        std::string request;
        // The header may arrive in pieces, so reading goes on to the blank line that ends it. A
        // client that leaves earlier isn't counted.
        for (char piece[1024]; request.find("\r\n\r\n") == request.npos;) {
            const ssize_t length = recv(client, piece, sizeof piece, 0);
            if (length <= 0) return;
            request.append(piece, size_t(length));
        }
        Wait(delay);
        // In "GET /a.txt HTTP/1.1" start is 4 and the next space is at 10, so the path is the 6
        // characters "/a.txt".
        const size_t start = request.find(' ') + 1;
        const std::string path = request.substr(start, request.find(' ', start) - start);
        std::optional<Page> page;
        {
            std::lock_guard guard(lock_);
            ++requests_[path];
            // The page is copied, so the lock is free again before the sending starts, and Serve
            // can replace the page meanwhile.
            if (auto found = pages_.find(path); found != pages_.end()) page = found->second;
        }
        // The finder runs without the lock, so a slow one doesn't hold up other requests.
        if (auto other = !page && findOther_ ? findOther_(path) : std::nullopt) page = Page{std::move(*other), Whole};
        if (!page) return Send(client, "HTTP/1.1 404 Not Found\r\nConnection: close\r\nContent-Length: 4\r\n\r\nnone");
        const std::string& bytes = page->bytes;
        Send(client,
             "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(bytes.size()) + "\r\n\r\n");
        if (page->manner == Whole) return Send(client, bytes);
        if (page->manner == Slowly) {
            // A page of 100 bytes goes out in steps of 100 / 20 + 1 = 6, which makes 17 pieces.
            // The + 1 matters for pages under 20 bytes: with a step of 0 the loop would not
            // advance.
            for (size_t i = 0; i < bytes.size() && !isEnding_; i += bytes.size() / 20 + 1, Wait(1))
                Send(client, bytes.substr(i, bytes.size() / 20 + 1));
            return;
        }
        Send(client, bytes.substr(0, bytes.size() / 2));
        while (page->manner == StallsHalfWay && !isEnding_) Wait(10);
    }

    static void Send(int client, std::string_view bytes) {
        while (!bytes.empty()) {
            const ssize_t sent = send(client, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            if (sent <= 0) return;
            bytes.remove_prefix(size_t(sent));
        }
    }
    static void Wait(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

    const Finder findOther_;
    int listener_;
    uint16_t port_;
    std::atomic<bool> isEnding_ = false;
    std::mutex lock_;  // guards pages_ and requests_
    std::map<std::string, Page> pages_;
    std::map<std::string, int> requests_;
    std::vector<std::thread> talks_;
    std::thread thread_;
};

}  // namespace sample
