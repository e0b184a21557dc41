#include "console/log_mail.h"

#include <curl/curl.h>

#include "engine/engine.h"

namespace DebugConsole {

namespace {

constexpr long SECONDS = 15;

template <class T>
using Handle = std::unique_ptr<T, void (*)(T*)>;

}  // namespace

LogMailSettings& LogMailSettings::Get() {
    return engine::Current().Service<LogMailSettings>();
}

void SendMail(const LogMailSettings& settings, const std::string& subject, const std::string& content) {
    if (settings.server.empty() || settings.account.empty())
        throw std::runtime_error("The settings name no mail server or no account for the log");
    const std::string address = "<" + settings.account + ">";
    const bool hasPort = settings.server.find(':') != std::string::npos;
    const std::string url = "smtp://" + settings.server + (hasPort ? "" : ":25");

    const Handle<CURL> request(curl_easy_init(), &curl_easy_cleanup);
    CURL* curl = request.get();
    curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl, CURLOPT_USE_SSL, long(CURLUSESSL_ALL));  // nothing goes out in the clear
    if (!settings.certificates.empty()) curl_easy_setopt(curl, CURLOPT_CAINFO, settings.certificates.c_str());
    curl_easy_setopt(curl, CURLOPT_LOGIN_OPTIONS, "AUTH=LOGIN");
    curl_easy_setopt(curl, CURLOPT_USERNAME, settings.account.c_str());
    curl_easy_setopt(curl, CURLOPT_PASSWORD, settings.password.c_str());

    const Handle<curl_slist> recipients(curl_slist_append(nullptr, address.c_str()), &curl_slist_free_all);
    curl_easy_setopt(curl, CURLOPT_MAIL_FROM, address.c_str());
    curl_easy_setopt(curl, CURLOPT_MAIL_RCPT, recipients.get());
    curl_slist* lines = nullptr;
    for (const std::string& line : {"From: " + address, "To: " + address, "Subject: " + subject})
        lines = curl_slist_append(lines, line.c_str());
    const Handle<curl_slist> headers(lines, &curl_slist_free_all);
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers.get());
    const Handle<curl_mime> body(curl_mime_init(curl), &curl_mime_free);
    curl_mimepart* part = curl_mime_addpart(body.get());
    curl_mime_data(part, content.data(), content.size());
    curl_mime_type(part, "text/plain; charset=UTF-8");
    curl_mime_encoder(part, "base64");
    curl_easy_setopt(curl, CURLOPT_MIMEPOST, body.get());

    curl_easy_setopt(curl, CURLOPT_TIMEOUT, SECONDS);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    const CURLcode result = curl_easy_perform(curl);
    if (result != CURLE_OK) throw std::runtime_error(curl_easy_strerror(result));
}

std::string PercentEncode(const std::string& text) {
    const std::unique_ptr<char, void (*)(void*)> encoded(curl_easy_escape(nullptr, text.data(), int(text.size())),
                                                         &curl_free);
    if (!encoded) throw std::runtime_error("A text is too long for an address");
    return encoded.get();
}

}  // namespace DebugConsole
