#pragma once

#include "net/protocol.h"
#include "net/security/security.h"

namespace Vortel::IO {

using Common::Security::Security;

class Manager;

// Why a session closed.
enum class CloseCode : int32_t {
    None = 0,
    CLOSE_ONRECV = 0x10000,   // a read failed, or the peer closed the connection
    CLOSE_ONRESET = 0x20000,  // the connection was reset, or took no more bytes
    CLOSE_ONSEND = 0x30000,   // a write failed
    CLOSE_ACTIVE = 0x40000,   // this side asked for it
    CLOSE_ONERROR = 0x50000,  // what arrived cannot be decoded
    // For those who close sessions themselves.
    CLOSE_TIMEOUT = 0x60000,
    CLOSE_EXPIRE = 0x70000,
    CLOSE_EXCEPTION = 0x80000,
    CLOSE_ERR_MASK = 0xF0000,  // the bits that all of these use, no reason itself
};
std::string_view Name(CloseCode code);

// What one connection holds: frames on their way out, received bytes on their way to messages, and the transforms of
// both directions.
//
// The caller's thread sends, switches transforms and asks for the close. All else is the network thread's.
class Session : public std::enable_shared_from_this<Session> {
public:
    static constexpr int32_t INPUT_BUFFER_MAX = 131070;
    static constexpr int32_t OUTPUT_BUFFER_MAX = 131070;

    Session(std::shared_ptr<Manager> manager, int32_t generation);

    const int32_t generation;        // of the link that it belongs to
    std::atomic<bool> live = false;  // known to its manager
    bool BelongsTo(const Manager& manager) const { return manager_.get() == &manager; }

    void Send(Protocol& message);
    // A fresh transform, keyed unless the key is empty. Frames that still wait go out through the new one.
    void SetISecurity(Security::Type type, const Octets& key);
    void SetOSecurity(Security::Type type, const Octets& key);
    // Asks for the close; the first reason stays. Takes effect at the next pass of the network thread.
    void Close(CloseCode code);
    bool Closing() const { return Code() != CloseCode::None; }
    CloseCode Code() const { return closeCode_; }

    // Sessions go through no stages: each lets in all types at any time.
    bool StatePolicy(int32_t /*type*/) const { return true; }
    void ChangeState(std::string_view /*name*/) {}

    // The network thread's part.
    void OnOpen();
    void OnClose();
    void OnRecv();  // turns what was received into messages and hands them to the manager
    void OnSend();  // moves the frames that fit into the output
    // The connection is lost: overrides an earlier code, drops the output.
    void Fail(CloseCode code, std::string reason);
    const std::string& Reason() const { return reason_; }  // in words, for the log

    Octets ibuffer;  // received, not yet transformed
    Octets obuffer;  // transformed, not yet written

private:
    // Encoded messages, the oldest first.
    struct Frames {
        OctetsStream bytes;
        std::vector<int32_t> sizes;
        size_t next = 0;

        bool Empty() const { return next == sizes.size(); }
        void Clear();
    };
    void Decode();

    const std::shared_ptr<Manager> manager_;
    std::atomic<CloseCode> closeCode_ = CloseCode::None;

    std::mutex ilock_;  // guards what follows; nothing else is called or locked under it
    std::shared_ptr<Security> isec_;
    std::shared_ptr<Security> osec_;
    Frames os_;

    std::string reason_;  // the network thread's, as what follows
    std::shared_ptr<Security> decoding_;
    Octets isecbuf_;
    Stream ism_;
    Frames leaving_;  // those that the thread has taken, and not yet transformed
    Octets frame_;
};

}  // namespace Vortel::IO
