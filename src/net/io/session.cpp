#include "net/io/session.h"

#include "net/io/manager.h"
#include "net/logger.h"

namespace Vortel::IO {
namespace {

using Common::Logger;

std::shared_ptr<Security> Made(Security::Type type, const Octets& key) {
    auto transform = Security::Create(type);
    if (!key.empty()) transform->SetParameter(key);
    return transform;
}

}  // namespace

std::string_view Name(CloseCode code) {
    static constexpr std::string_view NAMES[] = {"None",          "CLOSE_ONRECV", "CLOSE_ONRESET",
                                                 "CLOSE_ONSEND",  "CLOSE_ACTIVE", "CLOSE_ONERROR",
                                                 "CLOSE_TIMEOUT", "CLOSE_EXPIRE", "CLOSE_EXCEPTION"};
    const size_t index = size_t(code) >> 16;
    return index < std::size(NAMES) ? NAMES[index] : "CLOSE_ERR_MASK";
}

Session::Session(std::shared_ptr<Manager> manager, int32_t generation)
    : generation(generation),
      manager_(std::move(manager)),
      isec_(Security::Create(Security::Type::Null)),
      osec_(Security::Create(Security::Type::Null)),
      ism_(*manager_) {
    ibuffer.reserve(INPUT_BUFFER_MAX);
    obuffer.reserve(OUTPUT_BUFFER_MAX);
}

void Session::Frames::Clear() {
    bytes.clear();
    bytes.position(0);
    sizes.clear();
    next = 0;
}

void Session::Send(Protocol& message) {
    std::lock_guard guard(ilock_);
    int32_t before = os_.bytes.size();
    try {
        message.Encode(os_.bytes);
        os_.sizes.push_back(message.size);
    } catch (...) {
        os_.bytes.resize(before);
        throw;
    }
}

void Session::SetISecurity(Security::Type type, const Octets& key) {
    auto transform = Made(type, key);
    std::lock_guard guard(ilock_);
    isec_ = std::move(transform);
}

void Session::SetOSecurity(Security::Type type, const Octets& key) {
    auto transform = Made(type, key);
    std::lock_guard guard(ilock_);
    osec_ = std::move(transform);
}

void Session::Close(CloseCode code) {
    CloseCode open = CloseCode::None;
    closeCode_.compare_exchange_strong(open, code);
}

void Session::OnOpen() {
    manager_->AddSession(shared_from_this());
}
void Session::OnClose() {
    manager_->DelSession(shared_from_this());
}

void Session::OnRecv() {
    manager_->OnRecvData(*this);
    try {
        Decode();
    } catch (const std::exception& error) {
        Logger::Error("connection #{0} sent what cannot be decoded: {1}", generation, error.what());
        reason_ = std::string("the server sent what cannot be decoded: ") + error.what();
        Close(CloseCode::CLOSE_ONERROR);
    }
}

void Session::Decode() {
    std::shared_ptr<Security> isec;
    {
        std::lock_guard guard(ilock_);
        isec = isec_;
    }
    if (isec != decoding_) {
        if (decoding_) isec->Follow(*decoding_);
        decoding_ = std::move(isec);
    }
    isecbuf_.replace(ibuffer);
    ibuffer.clear();
    decoding_->Update(isecbuf_);
    ism_.insert(ism_.size(), isecbuf_);
    isecbuf_.clear();

    while (auto message = Protocol::Decode(ism_)) {
        try {
            manager_->OnRecvProtocol(*this, std::move(message));
        } catch (const ProtocolException& error) {
            Logger::Log("ProtocolException: {0}", error.what());
            Close(CloseCode::CLOSE_ACTIVE);
        }
    }
}

void Session::OnSend() {
    if (Closing()) return;
    while (true) {
        std::shared_ptr<Security> osec;
        {
            std::lock_guard guard(ilock_);
            osec = osec_;
            if (leaving_.Empty()) {
                leaving_.Clear();
                std::swap(leaving_, os_);
            }
        }
        if (leaving_.Empty()) return;
        while (!leaving_.Empty()) {
            // A frame that is larger than the whole buffer is added only when the buffer is empty.
            int32_t size = leaving_.sizes[leaving_.next];
            if (size > obuffer.capacity() - obuffer.size() && !obuffer.empty()) return;
            frame_.replace(Octets::Bytes(leaving_.bytes), leaving_.bytes.position(), size);
            leaving_.bytes.position(leaving_.bytes.position() + size);
            ++leaving_.next;
            obuffer.insert(obuffer.size(), osec->Update(frame_));
        }
    }
}

void Session::Fail(CloseCode code, std::string reason) {
    closeCode_ = code;
    if (reason_.empty()) reason_ = std::move(reason);
    obuffer.clear();
}

}  // namespace Vortel::IO
