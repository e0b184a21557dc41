/*
 * Sends requests through curl on one web thread, while other threads start them, follow their
 * progress and read the answers. Start sets up a transfer and queues it under a lock; the web
 * thread takes it from there, runs it beside the others and finishes it. The request and the web
 * thread share the transfer, so either may let go of it first. Releasing the request sets
 * isDropped, which cancels the transfer.
 */
#include "engine/assets/web_request.h"

#include <curl/curl.h>

#include <deque>
#include <thread>

#include "base/describe.h"
#include "base/format.h"
#include "engine/assets/background.h"
#include "engine/files.h"

namespace engine {

struct CurlFree {
    void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};

// The web thread fills in the answer; other threads read it once `isDone` is set.
struct WebRequest::Transfer {
    // Curl doesn't copy the data that it sends, so it has to stay here as long as the transfer
    // runs.
    std::string body;
    decltype(WebOptions::takeAnswer) takeAnswer;
    std::unique_ptr<CURL, CurlFree> easy;
    std::unique_ptr<curl_slist, CurlFree> headers;

    int links = 0;

    std::atomic<uint64_t> received = 0, expected = 0;
    std::atomic<bool> isDropped = false;
    std::atomic<bool> isDone = false;
    uint64_t mostBytes = 0;
    std::string bytes;
    std::string error;
    long status = 0;

    // Curl takes a result other than the number of bytes passed in as a failure, so returning 0
    // stops the transfer.
    static size_t Receive(char* data, size_t size, size_t count, void* context) {
        auto& self = *static_cast<Transfer*>(context);
        if (self.bytes.size() + size * count > self.mostBytes) {
            self.error = base::Format("the answer is larger than {0} bytes", self.mostBytes);
            return 0;
        }
        self.bytes.append(data, size * count);
        return size * count;
    }
};

// A thread that runs all transfers at the same time.
class WebThread {
public:
    using Transfer = std::shared_ptr<WebRequest::Transfer>;

    explicit WebThread(Engine& engine)
        : background_(engine.Service<Background>()), curl_(curl_multi_init()), thread_([this] { Work(); }) {}
    // The thread has to end before curl_ is cleaned up. Transfers that are still running or
    // waiting by then are abandoned and never become done.
    ~WebThread() {
        {
            std::lock_guard guard(lock_);
            isEnding_ = true;
        }
        curl_multi_wakeup(curl_);
        thread_.join();
        curl_multi_cleanup(curl_);
    }

    void Start(Transfer transfer) {
        {
            std::lock_guard guard(lock_);
            started_.push_back(std::move(transfer));
        }
        curl_multi_wakeup(curl_);
    }

private:
    void Work() {
        while (StartNew()) {
            int count = 0;
            curl_multi_perform(curl_, &count);
            bool hasFinished = false;
            while (CURLMsg* message = curl_multi_info_read(curl_, &count))
                if (message->msg == CURLMSG_DONE) {
                    // Finish removes the handle from curl_, after which the message is no longer
                    // valid, so both values are passed as copies.
                    Finish(message->easy_handle, message->data.result);
                    hasFinished = true;
                }
            // Skipped after a transfer has finished, as a waiting one may now have its turn. A
            // wakeup sent before this call makes it return at once, so no start is missed.
            if (!hasFinished) curl_multi_poll(curl_, nullptr, 0, 1000, nullptr);
        }
        for (auto& [easy, transfer] : running_) curl_multi_remove_handle(curl_, easy);
        running_.clear();
    }

    // Starts new transfers. Those that limit how many may run at once (WebOptions::links) wait for their turn. This
    // happens on the web thread, so that long frames don't delay them. Returns false when the thread has to end.
    bool StartNew() {
        std::lock_guard guard(lock_);
        for (Transfer& transfer : std::exchange(started_, {}))
            transfer->links ? waiting_.push_back(std::move(transfer)) : Begin(std::move(transfer));
        // Goes in order of arrival: with 3 counted transfers running, one with a limit of 4
        // begins, and a second with that limit waits. The one in front also holds back those
        // behind it, whatever their limits.
        while (!waiting_.empty() && links_ < waiting_.front()->links) {
            if (!waiting_.front()->isDropped) Begin(waiting_.front());
            waiting_.pop_front();
        }
        return !isEnding_;
    }

    void Begin(Transfer transfer) {
        CURL* easy = transfer->easy.get();
        if (transfer->links) ++links_;
        curl_multi_add_handle(curl_, easy);
        running_[easy] = std::move(transfer);
    }

    void Finish(CURL* easy, CURLcode result) {
        Transfer transfer = std::move(running_.at(easy));
        running_.erase(easy);
        if (transfer->links) --links_;
        curl_multi_remove_handle(curl_, easy);
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &transfer->status);
        // An error that is already there, from Receive or Start, says more than curl's own and is
        // kept.
        if (result != CURLE_OK && transfer->error.empty())
            transfer->error = curl_easy_strerror(result);
        else if (result == CURLE_OK && transfer->status >= 400)
            transfer->error = base::Format("the server answered {0}", transfer->status);
        // The last progress report may be older than the last bytes. This has to come before the
        // bytes are moved away below.
        transfer->received = std::max<uint64_t>(transfer->received, transfer->bytes.size());
        // The bytes are handed over, so Bytes() is empty for requests with takeAnswer. IsDone can
        // be true before takeAnswer has run.
        if (transfer->takeAnswer && !transfer->isDropped)
            background_.Run([transfer, bytes = std::move(transfer->bytes)]() mutable {
                return [transfer, result = transfer->takeAnswer(std::move(bytes), transfer->error)] {
                    if (!transfer->isDropped) result();
                };
            });
        // Comes last and pairs with the acquire in IsDone: a thread that reads true also sees the
        // status, error and bytes written before.
        transfer->isDone.store(true, std::memory_order_release);
    }

    Background& background_;
    CURLM* curl_;
    std::unordered_map<CURL*, Transfer> running_;  // used only by the web thread, like the next two
    std::deque<Transfer> waiting_;
    int links_ = 0;    // number of running transfers whose WebOptions::links isn't 0
    std::mutex lock_;  // guards started_ and isEnding_
    std::vector<Transfer> started_;
    bool isEnding_ = false;
    // Declared last, so that the other members are ready when Work begins.
    std::thread thread_;
};

std::string EncodeUrl(const std::string& url) {
    const bool isPath = url.starts_with('/');
    std::string encoded = isPath ? "file://" : "";
    for (unsigned char c : url) {
        const bool isPlain = c > ' ' && c < 0x7F && !std::strchr("\"<>\\^`{|}", c);
        if (isPlain && !(isPath && std::strchr("%?#", c)))
            encoded += char(c);
        else
            encoded += base::Format("%{0:X2}", int(c));
    }
    return encoded;
}

// The path in a file: URL, or an absolute path itself; "" for other URLs.
static std::string PathOf(const std::string& url) {
    if (!url.starts_with("file:")) return url.starts_with('/') ? url : "";
    const size_t path = url.find('/', url.starts_with("file://") ? 7 : 5);
    if (path == url.npos) return "";
    const size_t end = std::min(url.find_first_of("?#", path), url.size());
    int length = 0;
    char* decoded = curl_easy_unescape(nullptr, url.c_str() + path, int(end - path), &length);
    const std::string result(decoded, size_t(length));
    curl_free(decoded);
    return result;
}

std::shared_ptr<WebRequest> WebRequest::Start(const std::string& url, WebOptions options) {
    auto transfer = std::make_shared<Transfer>();
    std::shared_ptr<WebRequest> request(new WebRequest(transfer));
    transfer->takeAnswer = std::move(options.takeAnswer);
    transfer->links = options.links;
    transfer->easy.reset(curl_easy_init());
    CURL* easy = transfer->easy.get();

    // URLs also come from servers, data and scripts, so only the client's own files can be read.
    std::string target = url;
    const std::string path = PathOf(url);
    try {
        // Curl opens the path that Own returns, not the URL as it was given. If Own throws, the
        // empty target makes the transfer fail, so the error arrives like that of other requests.
        if (!path.empty()) target = Files::Own(path);
    } catch (const std::exception& error) {
        transfer->error = error.what();
        target.clear();
    }
    curl_easy_setopt(easy, CURLOPT_URL, EncodeUrl(target).c_str());
    // Files are allowed only if PathOf found a path. "FILE:/a" has none by its rules, so curl
    // refuses it.
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, path.empty() ? "http,https" : "file");
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "");
    // Curl must not use signals for its timeouts, since they would concern the whole process and
    // not just the web thread.
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // a name server that doesn't answer holds nothing up
    curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, long(options.timeout * 1000));
    if (options.stallTimeout > 0) {
        // Curl wants whole seconds here, and 0 would not mean a short time: 0.3 rounds to 0 and is
        // raised to 1, while 2.5 becomes 3.
        const long seconds = std::max(std::lround(options.stallTimeout), 1L);
        curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, seconds);
        curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, seconds);
    }
    if (!options.body.empty()) {
        transfer->body = std::move(options.body);
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(transfer->body.size()));
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS, transfer->body.data());
    }
    // Changing the method's name alone would leave curl waiting for a body, which answers to HEAD
    // don't have.
    if (options.method == "HEAD") curl_easy_setopt(easy, CURLOPT_NOBODY, 1L);
    if (options.method != "GET") curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, options.method.c_str());
    for (const std::string& header : options.headers)
        transfer->headers.reset(curl_slist_append(transfer->headers.release(), header.c_str()));
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, transfer->headers.get());

    transfer->mostBytes = options.mostBytes;
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &Transfer::Receive);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, transfer.get());
    curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(easy, CURLOPT_XFERINFODATA, transfer.get());
    auto follow = [](void* context, curl_off_t expected, curl_off_t received, curl_off_t, curl_off_t) {
        auto* transfer = static_cast<Transfer*>(context);
        transfer->expected = uint64_t(expected);
        transfer->received = uint64_t(received);
        // Any result but 0 makes curl abort the transfer. Curl also calls this while no data
        // comes, so stalled requests can be cancelled too.
        return transfer->isDropped ? 1 : 0;
    };
    curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION,
                     static_cast<int (*)(void*, curl_off_t, curl_off_t, curl_off_t, curl_off_t)>(follow));

    // From here on the handle belongs to the web thread, so all options have to be set before.
    Current().Service<WebThread>().Start(std::move(transfer));
    return request;
}

WebRequest::~WebRequest() {
    transfer_->isDropped = true;
}

bool WebRequest::IsDone() const {
    return transfer_->isDone.load(std::memory_order_acquire);
}

const std::string& WebRequest::Error() const {
    static const std::string NONE;
    return IsDone() ? transfer_->error : NONE;
}

int WebRequest::Status() const {
    return IsDone() ? int(transfer_->status) : 0;
}

const std::string& WebRequest::Bytes() const {
    static const std::string NONE;
    return IsDone() ? transfer_->bytes : NONE;
}

std::string WebRequest::TakeBytes() {
    return IsDone() ? std::move(transfer_->bytes) : "";
}

uint64_t WebRequest::DownloadedBytes() const {
    return transfer_->received;
}

float WebRequest::Progress() const {
    if (IsDone()) return 1;
    const uint64_t expected = transfer_->expected;
    // 50 of 200 bytes give 0.25. The limit of 1 matters because Finish may raise the received
    // bytes to the unpacked size, which can exceed the expected one.
    return expected ? float(std::min(1.0, double(transfer_->received) / double(expected))) : 0;
}

DESCRIBE(WebRequest, "WWW") {
    type.property("isDone", &WebRequest::IsDone).property("progress", &WebRequest::Progress);
    type.property("error", &WebRequest::Error).property("text", &WebRequest::Bytes);
    type.property("bytes", [](const WebRequest& request) {
        return std::vector<uint8_t>(request.Bytes().begin(), request.Bytes().end());
    });
}

}  // namespace engine
