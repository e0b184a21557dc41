#include "net/protocol.h"

#include <fmt/format.h>

#include "net/logger.h"

namespace Vortel::IO {
namespace {

using Common::Logger;
using Common::MarshalException;

// Atomic, because several threads update and read the counters.
struct Count {
    std::atomic<int32_t> frames = 0, bytes = 0;
    void Add(int32_t size) {
        frames.fetch_add(1, std::memory_order_relaxed);
        bytes.fetch_add(size, std::memory_order_relaxed);
    }
};

struct Entry {
    explicit Entry(base::Shared<Protocol> prototype) : prototype(std::move(prototype)) {}
    base::Shared<Protocol> prototype;
    Count sent, received;
    Protocol::Statistics OfType() const { return {sent.frames, sent.bytes, received.frames, received.bytes}; }
};

// Needs no lock: it is filled before the network starts, and only read afterwards. Never destroyed: the network thread
// may outlast main().
base::OrderedMap<int32_t, std::unique_ptr<Entry>>& Types() {
    static auto& types = *new base::OrderedMap<int32_t, std::unique_ptr<Entry>>;
    return types;
}

Entry* FindType(int32_t type) {
    auto* entry = Types().Find(type);
    return entry ? entry->get() : nullptr;
}

Count resumed;
std::atomic<int64_t> resumedAfterMs = 0;

void CountResumed(int32_t size, std::chrono::steady_clock::time_point since) {
    auto waited = std::chrono::steady_clock::now() - since;
    resumed.Add(size);
    resumedAfterMs += std::chrono::duration_cast<std::chrono::milliseconds>(waited).count();
}

}  // namespace

const base::Schema Protocol::SCHEMA{.name = "Protocol", .parent = &MarshalData::SCHEMA};

void Protocol::CopyFrom(const base::Record& other) {
    auto& message = static_cast<const Protocol&>(other);
    MarshalData::CopyFrom(other);
    type_ = message.type_;
    serial_ = message.serial_;
    maxsize_ = message.maxsize_;
    size = message.size;
}

void Protocol::Register(int32_t type, base::Shared<Protocol> prototype) {
    if (!Types().Add(type, std::make_unique<Entry>(std::move(prototype))))
        throw std::invalid_argument("the message type " + std::to_string(type) + " is taken");
}

const Protocol* Protocol::GetStub(int32_t type) {
    Entry* entry = FindType(type);
    return entry ? entry->prototype.get() : nullptr;
}

base::Shared<Protocol> Protocol::Create(int32_t type, int32_t serial) {
    auto stub = GetStub(type);
    if (!stub) return nullptr;
    base::Shared<Protocol> message(static_cast<Protocol*>(stub->GetSchema().create()));
    message->SetSerial(serial);
    return message;
}

base::Shared<Protocol> Protocol::Init(int32_t type, int32_t serial, bool forceLuaProtocol) {
    constexpr int32_t NEVER_OPAQUE = 5;
    if (type == NEVER_OPAQUE || !((serial & FLAG_LUA) || forceLuaProtocol)) return Create(type, serial);
    auto message = base::MakeShared<LuaProtocol>(type);
    message->SetSerial(serial);
    return message;
}

void Protocol::Encode(OctetsStream& os) {
    int32_t start = os.size();
    os.compact_uint32(static_cast<uint32_t>(type_)).compact_sint32(serial_);
    OctetsStream body;
    marshal(body);
    os.push(body);
    size = os.size() - start;
    if (Entry* entry = FindType(type_)) entry->sent.Add(size);
}

OctetsStream Protocol::Encode() {
    OctetsStream os;
    Encode(os);
    return os;
}

namespace {

// Throws MarshalException while the header is incomplete, and ProtocolException if the frame isn't accepted.
void CheckHeader(Stream& ism) {
    ism.Begin();
    auto type = static_cast<int32_t>(ism.uncompact_uint32());
    int32_t serial = ism.uncompact_sint32();
    uint32_t size = ism.uncompact_uint32();
    ism.Rollback();
    if (size > Protocol::MAX_FRAME || !ism.policy.InputPolicy(type, serial, static_cast<int32_t>(size))) {
        Logger::Log("Protocol Decode CheckPolicy Error:type={0}, size={1}", type, size);
        throw ProtocolException(fmt::format("a frame of type {} with {} bytes isn't let in", type, size));
    }
    ism.check_policy = false;
    ism.checked_size = static_cast<int32_t>(size);
    Logger::Log("ism: type={0} size={1}", type, size);
}

ProtocolException Malformed(const Protocol& message, int32_t size, const std::exception& failure) {
    return ProtocolException(
        fmt::format("a frame of type {} with {} bytes: {}", message.GetProtocolType(), size, failure.what()));
}

}  // namespace

base::Shared<Protocol> Protocol::Decode(Stream& ism) {
    base::Shared<Protocol> message;
    while (!message && DecodeNext(ism, message)) continue;
    return message;
}

// Returns false if there is no complete frame. A frame that the policy accepts although its type is unknown is skipped
// and leaves `message` null.
bool Protocol::DecodeNext(Stream& ism, base::Shared<Protocol>& message) {
    if (ism.eos()) return false;
    try {
        bool isResumed = !ism.check_policy;
        if (!isResumed) CheckHeader(ism);

        ism.Begin();
        auto type = static_cast<int32_t>(ism.uncompact_uint32());
        int32_t serial = ism.uncompact_sint32();
        OctetsStream body;
        ism.unmarshal(body);

        message = Init(type, serial, false);
        if (message) {
            message->size = ism.checked_size;
            message->unmarshal(body);
            Logger::Log("Protocol: type={0} {1}", type, message->Name());
            if (Entry* entry = FindType(type)) entry->received.Add(ism.checked_size);
            if (isResumed) CountResumed(ism.checked_size, ism.incomplete_since);
        } else {
            Logger::Error("type = {0} Not Found", type);
        }
        ism.Commit();
        ism.check_policy = true;
        return true;
    } catch (const MarshalException& failure) {
        ism.Rollback();
        if (!message) {
            ism.incomplete_since = std::chrono::steady_clock::now();
            return false;
        }
        Logger::Error("@程序员，客户端与服务器协议格式不匹配。[{0}]{1}, size={2}", message->GetProtocolType(),
                      message->Name(), ism.checked_size);
        throw Malformed(*message, ism.checked_size, failure);
    } catch (const std::exception& failure) {
        ism.Rollback();
        Logger::Log("客户端格式解析过程出现异常。{0}", failure.what());
        if (message) throw Malformed(*message, ism.checked_size, failure);
        throw ProtocolException(failure.what());
    }
}

base::Shared<Protocol> Protocol::Decode(const Octets& content) {
    OctetsStream os(content);
    int32_t type = 0;
    try {
        type = static_cast<int32_t>(os.uncompact_uint32());
        int32_t serial = os.uncompact_sint32();
        OctetsStream body;
        os.unmarshal(body);
        auto message = Init(type, serial, false);
        if (message)
            message->unmarshal(body);
        else
            Logger::Log("Protocol type {0} not found", type);
        return message;
    } catch (const MarshalException&) {
        Logger::Log("Protocol decode error, type {0}", type);
        return nullptr;
    }
}

Protocol::Statistics Protocol::OfType() const {
    Entry* entry = FindType(type_);
    return entry ? entry->OfType() : Statistics();
}

Protocol::Statistics Protocol::Totals() {
    Statistics totals;
    for (auto& [type, entry] : Types()) {
        Statistics ofType = entry->OfType();
        totals.send += ofType.send;
        totals.send_size += ofType.send_size;
        totals.recv += ofType.recv;
        totals.recv_size += ofType.recv_size;
    }
    return totals;
}

Protocol::Incomplete Protocol::Resumed() {
    return {resumed.frames, resumed.bytes, resumedAfterMs};
}

const base::Schema LuaProtocol::SCHEMA{
    .name = "LuaProtocol", .parent = &Protocol::SCHEMA, .create = []() -> base::Record* { return new LuaProtocol; }};

OctetsStream& LuaProtocol::marshal(OctetsStream& os) const {
    if (data) os.insert(os.size(), *data);
    return os;
}

OctetsStream& LuaProtocol::unmarshal(OctetsStream& os) {
    data = os.getBytes();
    return os;
}

void LuaProtocol::CopyFrom(const base::Record& other) {
    Protocol::CopyFrom(other);
    data = static_cast<const LuaProtocol&>(other).data;
}

std::string LuaProtocol::ToString() const {
    return fmt::format("{}[Lua]{{type={}:serial={}}}", Name(), GetProtocolType(), GetSerial());
}

}  // namespace Vortel::IO
