// Feeds any bytes to a session, through decompression, frames and messages. It must take them or ask to be closed.
#include "net/io/manager.h"
#include "net/registries.h"

using namespace Vortel;

namespace {

class Listener : public IO::Manager {
    std::string_view Identification() const override { return "Listener"; }
    void OnAddSession(const SessionPtr&) override {}
    void OnDelSession(const SessionPtr&) override {}
    void OnConnectOpenFail(int32_t, const std::string&) override {}
    void OnRecvProtocol(IO::Session&, base::Shared<IO::Protocol> message) override { message->ToString(); }
};

}  // namespace

// The first byte sets the size of the pieces in which the rest arrives, and whether the session decompresses them.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const auto listener = [] {
        DataList::RegisterDatas();
        ProtocolList::RegisterProtocols();
        return std::make_shared<Listener>();
    }();
    if (size == 0) return 0;
    auto session = std::make_shared<IO::Session>(listener, 0);
    if (*data & 1) session->SetISecurity(IO::Security::Type::DecompressArc4, IO::Octets());
    size_t step = 1 + *data * 4;
    for (size_t at = 1; at < size && !session->Closing(); at += step) {
        session->ibuffer.insert(0, IO::Octets::Bytes(data + at, std::min(step, size - at)));
        session->OnRecv();
    }
    return 0;
}
