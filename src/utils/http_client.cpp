#include "utils/http_client.h"

#include "engine/engine.h"

static constexpr int PATIENCE = 5000;  // milliseconds beyond the request's own time-out

static double Now() {
    return engine::Current().GetHost().SteadySeconds();
}

void HttpClient::AsyncGET(const std::string& url, int timeout) {
    if (_req && !IsDone()) return;
    const bool isWeb = url.starts_with("http://") || url.starts_with("https://");
    _req = isWeb ? engine::WebRequest::Start(url, {.timeout = timeout / 1000.0}) : nullptr;
    patienceEnds_ = Now() + (timeout + PATIENCE) / 1000.0;
    _respCode = isWeb ? 200 : 400;
    _content.clear();
    isDone_ = !isWeb;
}

bool HttpClient::IsDone() {
    if (!_req) return isDone_;
    if (_req->IsDone()) {
        const bool brokeOff = _req->Status() == 200 && !_req->Error().empty();
        _respCode = _req->Status() == 0 ? 400 : brokeOff ? 204 : _req->Status();
        if (_respCode == 200) _content = _req->TakeBytes();
    } else if (Now() >= patienceEnds_) {
        _respCode = 408;
    } else {
        return false;
    }
    _req = nullptr;
    return isDone_ = true;
}
