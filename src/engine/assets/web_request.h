// Downloads and other requests to web servers, which run in the background.
#pragma once

#include "base/common.h"

namespace engine {

struct WebOptions {
    std::string method = "GET";
    std::vector<std::string> headers = {};  // "Name: value"
    std::string body = {};
    double timeout = 0;            // seconds for the whole request; 0 for none
    double stallTimeout = 0;       // seconds without new data after which it fails; 0 for none
    int links = 0;                 // limit for requests running at once; 0: doesn't wait and isn't counted
    uint64_t mostBytes = 1 << 20;  // limit for the uncompressed answer; a larger one fails
    // Takes the answer, or the error, on another thread, also while the client is hidden and has no frames. The
    // function that it returns is called on the main thread, unless the request has been released meanwhile.
    std::function<std::function<void()>(std::string bytes, const std::string& error)> takeAnswer = nullptr;
};

class WebRequest {
public:
    // Begins at once, unless `links` makes it wait. The URL is http:, https: or file:, or it is an absolute path. Files
    // have to be the client's own (Files::Own). Releasing the request cancels it.
    static std::shared_ptr<WebRequest> Start(const std::string& url, WebOptions options = {});
    ~WebRequest();

    bool IsDone() const;
    // Empty unless the request failed; an HTTP status of 400 or above counts as a failure. The status and the bytes are
    // known once the request is done.
    const std::string& Error() const;
    int Status() const;  // the HTTP status, such as 404
    const std::string& Bytes() const;
    std::string TakeBytes();

    uint64_t DownloadedBytes() const;
    float Progress() const;  // from 0 to 1; stays 0 while the size is unknown

    using IsObject = void;

private:
    struct Transfer;
    friend class WebThread;
    explicit WebRequest(std::shared_ptr<Transfer> transfer) : transfer_(std::move(transfer)) {}
    std::shared_ptr<Transfer> transfer_;
};

// Encodes characters that a URL can't contain, such as blanks. An absolute path becomes a file: URL.
std::string EncodeUrl(const std::string& url);

}  // namespace engine
