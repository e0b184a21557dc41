/*
 * Starts a GET request and settles its status code and content when IsDone is polled.
 */
#include "utils/http_client.h"

#include "engine/engine.h"

static constexpr int PATIENCE = 5000;  // milliseconds that are added to the caller's time-out

static double Now() {
    return engine::Current().GetHost().SteadySeconds();
}

void HttpClient::AsyncGET(const std::string& url, int timeout) {
    if (req_ && !IsDone()) return;
    const bool isWeb = url.starts_with("http://") || url.starts_with("https://");
    req_ = isWeb ? engine::WebRequest::Start(url) : nullptr;
    // With the default time-out this is 10 seconds from now.
    patienceEnds_ = Now() + (timeout + PATIENCE) / 1000.0;
    respCode_ = isWeb ? 200 : 400;
    content_.clear();
    isDone_ = !isWeb;
}

bool HttpClient::IsDone() {
    if (!req_) return isDone_;
    if (req_->IsDone()) {
        // An error despite status 200 means the body broke off; 204 then makes HasError true and
        // leaves the content empty, while status 0 becomes 400.
        const bool brokeOff = req_->Status() == 200 && !req_->Error().empty();
        respCode_ = req_->Status() == 0 ? 400 : brokeOff ? 204 : req_->Status();
        if (respCode_ == 200) content_ = req_->TakeBytes();
    } else if (Now() >= patienceEnds_) {
        respCode_ = 408;
    } else {
        return false;
    }
    req_ = nullptr;
    return isDone_ = true;
}
