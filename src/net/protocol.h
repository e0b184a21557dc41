// A message: a record with a type and a serial, and the frame around it.
#pragma once

#include "net/marshal_data.h"

namespace Vortel::IO {

using Common::MarshalData;
using Common::Octets;
using Common::OctetsStream;

class Stream;

// Thrown for messages that are malformed or not accepted. The session then closes.
class ProtocolException : public std::runtime_error {
public:
    ProtocolException() : std::runtime_error("malformed message") {}
    using std::runtime_error::runtime_error;
};

// Message classes are generated from the tables in schema/messages/.
class Protocol : public MarshalData {
public:
    static const base::Schema SCHEMA;
    static constexpr int32_t FLAG_LUA = 0x40000000;   // in the serial: a script reads the body
    static constexpr int32_t FLAG_SYNC = 0x20000000;  // in the serial: the server sent it without being asked
    static constexpr int32_t MAX_FRAME = 16 << 20;    // a frame that announces a larger body is refused

    int32_t size = 0;  // in bytes: of the whole frame once encoded, of the body once received

    int32_t GetProtocolType() const { return type_; }
    int32_t GetDataType() const override { return type_; }
    int32_t GetSerial() const { return serial_; }
    void SetSerial(int32_t serial) { serial_ = serial; }
    int32_t MaxSize() const { return maxsize_; }  // as declared in the schema; not enforced, and some bodies exceed it
    uint16_t SerialCode() const { return static_cast<uint16_t>(serial_); }
    static bool SizePolicy(int32_t x) { return x > 0; }
    std::string_view Name() const { return GetSchema().name; }
    base::Shared<Protocol> Clone() const { return base::SharedCast<Protocol>(MarshalData::Clone()); }
    void CopyFrom(const base::Record& other) override;

    // Registers the class that has this type. Throws std::invalid_argument if the type is taken.
    static void Register(int32_t type, base::Shared<Protocol> prototype);
    static const Protocol* GetStub(int32_t type);                        // the prototype; null if not registered
    static base::Shared<Protocol> Create(int32_t type, int32_t serial);  // null if not registered
    // Creates the object for a received header: a LuaProtocol if the serial or the caller says that scripts read it,
    // otherwise an object of the class registered for the type. Returns null if there is none, and always for type 5,
    // which no message has.
    static base::Shared<Protocol> Init(int32_t type, int32_t serial, bool forceLuaProtocol);

    void Encode(OctetsStream& os);
    OctetsStream Encode();
    // The next message of a session's input; null while its frame is incomplete.
    static base::Shared<Protocol> Decode(Stream& ism);
    // The message at the start of the content; null if its frame is incomplete or malformed, or its type unknown.
    // Throws UnknownNumber if there is a record of an unknown class in it.
    static base::Shared<Protocol> Decode(const Octets& content);

    // Numbers of frames and bytes, for this message's type and for all registered types.
    struct Statistics {
        int32_t send = 0, send_size = 0, recv = 0, recv_size = 0;
    };
    int32_t TotalSend() const { return OfType().send; }
    int32_t TotalSendSize() const { return OfType().send_size; }
    int32_t TotalRecv() const { return OfType().recv; }
    int32_t TotalRecvSize() const { return OfType().recv_size; }
    static Statistics Totals();
    // Frames whose body wasn't complete at the first attempt to decode them. `pending_ms` adds up the time from the
    // last failed attempt to the successful one.
    struct Incomplete {
        int32_t count = 0;
        int64_t size = 0, pending_ms = 0;
    };
    static Incomplete Resumed();

protected:
    Protocol(int32_t type, int32_t maxsize) : type_(type), maxsize_(maxsize) {}

private:
    static bool DecodeNext(Stream& ism, base::Shared<Protocol>& message);
    Statistics OfType() const;

    int32_t type_;
    int32_t serial_ = 0;
    int32_t maxsize_;
};

// A message whose body only the scripts understand.
class LuaProtocol : public Protocol {
public:
    static const base::Schema SCHEMA;
    const base::Schema& GetSchema() const override { return SCHEMA; }

    std::optional<std::vector<uint8_t>> data;

    explicit LuaProtocol(int32_t type = 0) : Protocol(type, 0) {}
    OctetsStream& marshal(OctetsStream& os) const override;
    OctetsStream& unmarshal(OctetsStream& os) override;
    void CopyFrom(const base::Record& other) override;
    std::string ToString() const override;
};

// Decides which frames a session accepts.
class FramePolicy {
public:
    virtual ~FramePolicy() = default;
    virtual bool InputPolicy(int32_t type, int32_t serial, int32_t size) const = 0;
};

// A session's input. The policy checks the header of a frame only once, however many attempts its body needs.
class Stream : public OctetsStream {
public:
    explicit Stream(const FramePolicy& policy) : policy(policy) {}

    const FramePolicy& policy;
    bool check_policy = true;                                     // the next frame's header hasn't been checked yet
    int32_t checked_size = 0;                                     // the body's length, from the checked header
    std::chrono::steady_clock::time_point incomplete_since = {};  // when a frame was last found incomplete
};

}  // namespace Vortel::IO
