#include "utils/http_client.h"

#include <curl/curl.h>

#include <thread>

#include "engine/engine.h"

namespace {

constexpr int PATIENCE = 5000;  // milliseconds beyond the request's own time-out

double Now() {
    return engine::Current().GetHost().SteadySeconds();
}

size_t Append(const char* data, size_t size, size_t count, void* text) {
    static_cast<std::string*>(text)->append(data, size * count);
    return size * count;
}

int StopWhenAbandoned(void* isAbandoned, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return *static_cast<std::atomic<bool>*>(isAbandoned);
}

}  // namespace

void HttpClient::AsyncGET(const std::string& url, int timeout) {
    if (_req && !IsDone()) return;
    static const CURLcode PREPARED = curl_global_init(CURL_GLOBAL_DEFAULT);  // before there are threads
    (void)PREPARED;
    _respCode = 200;
    _content.clear();
    isDone_ = false;
    _reqTime = Now();
    _req = std::make_shared<Request>();
    _req->url = url;
    _req->timeout = timeout;
    std::thread([request = _req] { Fetch(*request); }).detach();
}

void HttpClient::Fetch(Request& request) {
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), curl_easy_cleanup);
    std::string body;
    curl_easy_setopt(curl.get(), CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(curl.get(), CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl.get(), CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl.get(), CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_TIMEOUT_MS, long(request.timeout));
    curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_WRITEFUNCTION, Append);
    curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &body);
    curl_easy_setopt(curl.get(), CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl.get(), CURLOPT_XFERINFOFUNCTION, StopWhenAbandoned);
    curl_easy_setopt(curl.get(), CURLOPT_XFERINFODATA, &request.isAbandoned);
    bool isRead = curl_easy_perform(curl.get()) == CURLE_OK;
    long status = 0;
    curl_easy_getinfo(curl.get(), CURLINFO_RESPONSE_CODE, &status);

    if (status != 0) request.respCode = int(status);
    if (status == 200 && !isRead) request.respCode = 204;  // the answer began and broke off
    if (request.respCode == 200) request.content = std::move(body);
    request.readComplete.store(true, std::memory_order_release);
}

bool HttpClient::IsDone() {
    if (!_req) return isDone_;
    if (_req->readComplete.load(std::memory_order_acquire)) {
        _respCode = _req->respCode;
        _content = std::move(_req->content);
    } else if ((Now() - _reqTime) * 1000 >= _req->timeout + PATIENCE) {
        _respCode = 408;
    } else {
        return false;
    }
    Abandon();
    return isDone_ = true;
}

void HttpClient::Abandon() {
    if (_req) _req->isAbandoned = true;
    _req = nullptr;
}
