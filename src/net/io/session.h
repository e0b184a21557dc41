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
    CLOSE_ONRESET = 0x20000,  // the connection was reset, or a write sent 0 bytes
    CLOSE_ONSEND = 0x30000,   // a write failed
    CLOSE_ACTIVE = 0x40000,   // this side asked for it
    CLOSE_ONERROR = 0x50000,  // what arrived cannot be decoded, or an exception ended the session
    // Not set by the network itself: for callers that close sessions.
    CLOSE_TIMEOUT = 0x60000,
    CLOSE_EXPIRE = 0x70000,
    CLOSE_EXCEPTION = 0x80000,
    CLOSE_ERR_MASK = 0xF0000,  // mask of the bits that the codes use, not a reason
};
std::string_view Name(CloseCode code);

// The state of one connection: outgoing frames, received bytes that aren't decoded yet, and a transform (compression
// and encryption) for each direction.
//
// The caller's thread sends, replaces transforms and requests the close. What is for the network thread only is marked.
class Session : public std::enable_shared_from_this<Session> {
public:
    static constexpr int32_t INPUT_BUFFER_MAX = 131070;
    static constexpr int32_t OUTPUT_BUFFER_MAX = 131070;

    Session(std::shared_ptr<Manager> manager, int32_t generation);

    const int32_t generation;        // tells a link's connections apart; 0 for accepted ones
    std::atomic<bool> live = false;  // true from OnOpen to OnClose
    bool BelongsTo(const Manager& manager) const { return manager_.get() == &manager; }

    void Send(Protocol& message);
    // Replace the transform of incoming or outgoing data. The new one gets the key, unless that is empty. It also
    // transforms the frames that are already queued.
    void SetISecurity(Security::Type type, const Octets& key);
    void SetOSecurity(Security::Type type, const Octets& key);
    // Requests the close, for the next pass of the network thread. If it is requested again, the first code stays.
    void Close(CloseCode code);
    bool Closing() const { return Code() != CloseCode::None; }
    CloseCode Code() const { return closeCode_; }

    // Sessions have no states that could limit the accepted message types.
    bool StatePolicy(int32_t /*type*/) const { return true; }
    void ChangeState(std::string_view /*name*/) {}

    // For the network thread only.
    void OnOpen();
    void OnClose();
    void OnRecv();  // turns what was received into messages and hands them to the manager
    void OnSend();  // transforms waiting frames, as many as fit into `obuffer`
    // Marks the connection as lost: overrides an earlier code and drops the unsent output.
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

    std::mutex ilock_;  // guards isec_, osec_ and os_; nothing else is locked under it
    std::shared_ptr<Security> isec_;
    std::shared_ptr<Security> osec_;
    Frames os_;

    std::string reason_;  // this and all that follows is for the network thread only
    std::shared_ptr<Security> decoding_;
    Octets isecbuf_;
    Stream ism_;
    Frames leaving_;  // taken from os_, but not transformed yet
    Octets frame_;
};

}  // namespace Vortel::IO
