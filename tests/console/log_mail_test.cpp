/*
 * Sends mails with SendMail to a small SMTP server in the same process and checks what travels
 * before and after the connection is encrypted. Each server makes its own self-signed certificate,
 * which a test writes to a file and names in the settings, so that the client can trust it. The
 * server handles one client on a thread of its own and sorts the lines it receives into `open` and
 * `encrypted`. A test has to call Finish, which joins that thread, before it reads them.
 */
#include "console/log_mail.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "engine/files.h"
#include "engine/test_host.h"

namespace DebugConsole {
namespace {

using testing::HasSubstr;
// OpenSSL objects have their own functions for release, so the deleter is a pointer that must be
// given whenever a handle is made.
template <class T>
using Handle = std::unique_ptr<T, void (*)(T*)>;

// A self-signed certificate for "localhost", and its key.
struct Identity {
    Identity() : key(EVP_EC_gen("P-256"), &EVP_PKEY_free), certificate(X509_new(), &X509_free) {
        X509* x = certificate.get();
        // The field counts from zero: 2 stands for X.509 version 3, the one that may have
        // extensions such as the name added below.
        X509_set_version(x, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(x), 1);
        // Valid from an hour ago until an hour from now.
        X509_gmtime_adj(X509_getm_notBefore(x), -3600);
        X509_gmtime_adj(X509_getm_notAfter(x), 3600);
        X509_set_pubkey(x, key.get());
        X509_NAME* name = X509_get_subject_name(x);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("localhost"), -1, -1, 0);
        // Subject and issuer are the same, as the certificate is signed with its own key.
        X509_set_issuer_name(x, name);
        X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
        // Adds a copy, so the original still has to be freed here.
        X509_add_ext(x, names, -1);
        X509_EXTENSION_free(names);
        // The signature covers all the fields set above, so it has to come last; a later change
        // would make it invalid.
        X509_sign(x, key.get(), EVP_sha256());
    }
    std::string Pem() const {
        const Handle<BIO> memory(BIO_new(BIO_s_mem()), &BIO_free_all);
        PEM_write_bio_X509(memory.get(), certificate.get());
        char* text = nullptr;
        // The text belongs to the BIO and has no terminating zero. It is copied by its length
        // before the handle frees the BIO.
        const long length = BIO_get_mem_data(memory.get(), &text);
        return {text, size_t(length)};
    }
    Handle<EVP_PKEY> key;
    Handle<X509> certificate;
};

// A mail server that accepts one mail and records all that the client sends.
class MailServer {
public:
    explicit MailServer(bool offersTls = true)
        : offersTls_(offersTls), context_(SSL_CTX_new(TLS_server_method()), &SSL_CTX_free) {
        SSL_CTX_use_certificate(context_.get(), identity.certificate.get());
        SSL_CTX_use_PrivateKey(context_.get(), identity.key.get());
        listener_ = socket(AF_INET, SOCK_STREAM, 0);
        // The port stays 0, so the system picks a free one. It is read back with getsockname and
        // becomes part of `name`, which the client connects to.
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        (void)bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener_, 1);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        name = "localhost:" + std::to_string(ntohs(address.sin_port));
        // Started last, because Serve uses the context and the listener. The socket is already
        // listening, so a client that comes before the thread runs is queued.
        thread_ = std::thread([this] { Serve(); });
    }
    // Shutting the listener down wakes an accept that still waits, so the join also ends if no
    // client came. The check at the start lets the destructor call this again after a test has
    // done so.
    void Finish() {
        if (!thread_.joinable()) return;
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        close(listener_);
    }
    ~MailServer() { Finish(); }

    Identity identity;
    std::string name;
    std::string open, encrypted;  // received before and after the connection was encrypted

private:
    // Keeps no track of where in the dialogue the client is. The lines of the mail itself match no
    // branch, so they are recorded without an answer until the single dot. Logging in is offered
    // only once ssl_ is set, so the client has to say EHLO again after STARTTLS.
    void Serve() {
        client_ = accept(listener_, nullptr, nullptr);
        if (client_ < 0) return;
        Say("220 ready");
        for (std::string line; Read(line);) {
            if (line.starts_with("EHLO"))
                Say(ssl_         ? "250-localhost\r\n250 AUTH PLAIN LOGIN"
                    : offersTls_ ? "250-localhost\r\n250 STARTTLS"
                                 : "250 localhost");
            else if (line.starts_with("STARTTLS"))
                Encrypt();
            else if (line.starts_with("AUTH LOGIN"))
                Say("334 VXNlcm5hbWU6");
            else if (line == "bG9nQGV4YW1wbGUub3Jn")  // log@example.org
                Say("334 UGFzc3dvcmQ6");
            else if (line == "c2VjcmV0")  // secret
                Say("235 welcome");
            else if (line == "DATA")
                Say("354 go on");
            else if (line == "." || line.starts_with("MAIL FROM") || line.starts_with("RCPT TO"))
                Say("250 fine");
            else if (line == "QUIT")
                break;
        }
        if (ssl_) SSL_free(ssl_);
        close(client_);
    }
    void Encrypt() {
        // Must go out before ssl_ is set, since Say would otherwise encrypt it. From the next line
        // on, Say and Read use TLS.
        Say("220 go on");
        ssl_ = SSL_new(context_.get());
        SSL_set_fd(ssl_, client_);
        SSL_accept(ssl_);
    }
    // MSG_NOSIGNAL keeps a client that has already closed the connection from ending the whole
    // test process with SIGPIPE.
    void Say(const std::string& line) {
        const std::string bytes = line + "\r\n";
        if (ssl_)
            SSL_write(ssl_, bytes.data(), int(bytes.size()));
        else
            send(client_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    }
    // Reads byte by byte, so that nothing behind the STARTTLS line is taken out of the socket
    // before TLS gets it. The line is recorded with its line break and returned without it. If the
    // connection ends in the middle of a line, that part isn't recorded.
    bool Read(std::string& line) {
        line.clear();
        for (char c; !line.ends_with("\r\n"); line += c)
            if ((ssl_ ? SSL_read(ssl_, &c, 1) : int(recv(client_, &c, 1, 0))) != 1) return false;
        (ssl_ ? encrypted : open) += line;
        line.resize(line.size() - 2);
        return true;
    }

    bool offersTls_;
    Handle<SSL_CTX> context_;
    int listener_ = -1, client_ = -1;
    SSL* ssl_ = nullptr;
    std::thread thread_;
};

class LogMailTest : public testing::Test {
protected:
    LogMailSettings SettingsFor(const MailServer& server) {
        const std::string file = engine.GetHost().WritableFolder() + "/server.pem";
        engine::Files::Write(file, server.identity.Pem());
        return {server.name, "log@example.org", "secret", "", file};
    }
    engine::TestEngine engine;
};

TEST_F(LogMailTest, GoesOutEncryptedAndByName) {
    MailServer server;
    SendMail(SettingsFor(server), "Log : 2020-01-01 10:00", "玩家反馈");
    // The strings have no lock; joining the thread first is what makes them readable here.
    server.Finish();
    EXPECT_EQ(server.open.find("AUTH"), std::string::npos);
    EXPECT_THAT(server.encrypted, HasSubstr("MAIL FROM:<log@example.org>"));
    EXPECT_THAT(server.encrypted, HasSubstr("RCPT TO:<log@example.org>"));
    EXPECT_THAT(server.encrypted, HasSubstr("\r\nSubject: Log : 2020-01-01 10:00\r\n"));
    EXPECT_THAT(server.encrypted, HasSubstr("546p5a625Y+N6aaI"));
}

TEST_F(LogMailTest, TellsNothingToServersThatAreNotSafe) {
    // This server doesn't offer STARTTLS. SendMail must give up instead of logging in over the
    // open connection.
    MailServer plain(false);
    EXPECT_THROW(SendMail(SettingsFor(plain), "Log", "text"), std::runtime_error);
    plain.Finish();
    EXPECT_EQ(plain.open.find("AUTH"), std::string::npos);

    MailServer stranger;
    LogMailSettings settings = SettingsFor(stranger);
    settings.certificates.clear();  // so the server's certificate isn't trusted
    EXPECT_THROW(SendMail(settings, "Log", "text"), std::runtime_error);
    stranger.Finish();
    // The client breaks off during the TLS handshake, so not a single command may have come
    // through the encrypted connection.
    EXPECT_EQ(stranger.encrypted, "");
}

}  // namespace
}  // namespace DebugConsole
