// Sends one HTTP GET request at a time. Its owner polls IsDone.
#pragma once

#include "engine/assets/web_request.h"

class HttpClient {
public:
    // Does nothing while another request is on its way. `timeout` is in milliseconds. Certificates of HTTPS servers are
    // verified.
    void AsyncGET(const std::string& url, int timeout = 5000);

    // Gives up, with status 408, if there is no answer five seconds after the time-out. An answer that arrives later is
    // dropped.
    bool IsDone();
    bool HasError() const { return respCode_ != 200; }
    int StatusCode() const { return respCode_; }
    const std::string& Content() const { return content_; }  // the body as received; empty unless the status is 200

private:
    std::shared_ptr<engine::WebRequest> req_;  // the request, until IsDone has seen its end
    double patienceEnds_ = 0;                  // on the host's steady clock
    bool isDone_ = false;
    int respCode_ = 200;
    std::string content_;
};
