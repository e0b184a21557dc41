// Downloads, and other requests to web servers, that go on while frames are made.
#pragma once

#include "base/common.h"

namespace engine {

struct WebOptions {
    std::string method = "GET";
    std::vector<std::string> headers = {};  // "Name: value"
    std::string body = {};
    double timeout = 0;                        // seconds for the whole request; 0 for none
    double stallTimeout = 0;                   // seconds in which nothing arrives
    int links = 0;                             // waits until fewer of those with such a number run; 0 doesn't wait
    uint64_t mostBytes = 1 << 20;              // of the answer, unpacked: one that is larger fails
    std::function<void()> whenDone = nullptr;  // called in a later frame if somebody still holds the request
};

class WebRequest {
public:
    // Begins at once. An address is http:, https: or file:, or the path of a file, which must be the client's own. Who
    // lets go of the request ends it.
    static std::shared_ptr<WebRequest> Start(const std::string& url, WebOptions options = {});
    ~WebRequest();

    bool IsDone() const;
    // Empty unless it failed; an answer other than success counts as failed. The rest is known once it is done.
    const std::string& Error() const;
    int Status() const;  // as the server gave it: 404
    const std::string& Bytes() const;
    std::string TakeBytes();

    uint64_t DownloadedBytes() const;
    float Progress() const;  // from 0 to 1, as far as the server says how much will come

    using IsObject = void;

private:
    struct Transfer;
    friend class WebThread;
    WebRequest(std::shared_ptr<Transfer> transfer, std::function<void()> whenDone);
    std::shared_ptr<Transfer> transfer_;
    std::function<void()> whenDone_;
};

// An address in which blanks and the like are written as the web wants them. A path becomes a file: address.
std::string EncodeUrl(const std::string& url);

}  // namespace engine
