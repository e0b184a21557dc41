/*
 * Carries purchases from the store to the game server and keeps their receipts on the device until
 * the server has answered. The store's callbacks lead to OnProcessPurchase, which saves a receipt
 * and then sends it; OnLogin sends the kept ones again. OnAnswer and OnRefusal find a receipt by
 * the serial of its last request. The purchase is confirmed to the store when
 * PurchaseResultMessage arrives. Load has to run before the first Save, which replaces the whole
 * stored list.
 */
#include "core/purchases.h"

#include <charconv>

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "config/config_data_manager.h"
#include "config/json_wrapper.h"
#include "config/local_storage.h"
#include "config/tables/PriceUnit.h"
#include "config/tables/RechargePackageTemplate.h"
#include "core/net/net_message_manager.h"
#include "core/net_data_manager.h"
#include "engine/device.h"
#include "engine/storage.h"
#include "net/messages/PurchaseRequest.h"
#include "net/messages/PurchaseRequest_Re.h"
#include "net/messages/PurchaseResultNofity.h"
#include "net/security/digest.h"

namespace Client {

using GameConfiguration::RechargePackageTemplate;
using namespace Vortel::Realm;
using namespace Vortel::Common::Security;
using Vortel::Common::Octets;

constexpr const char* RECEIPTS = "Receipts";  // storage key of a salt and the encrypted receipts, in hexadecimal
constexpr int SALT_SIZE = 16;

// Encrypts or decrypts. The key depends on the device, so that copied values can't be read on another one.
static Octets Ciphered(Octets bytes, const std::string& salt) {
    // Arc4 combines the bytes with a key stream, so the same call with the same salt turns
    // encrypted bytes back into plain ones.
    auto cipher = Security::Create(Security::Type::Arc4);
    cipher->SetParameter(MD5Hash::Digest(engine::Device::Get().UniqueId() + salt));
    return cipher->Update(bytes);
}

static std::string LastPlayer() {
    // An empty name means that no role is known yet; OnLogin sends such receipts for whoever logs
    // in next.
    const bool isKnown = NetDataManager::Instance().roleInfo.UserID != 0;
    return isKnown ? LocalStorageAgent::Player().localName : "";
}

static const RechargePackageTemplate* FindPackage(const std::string& identifier) {
    for (const RechargePackageTemplate& package : ConfigDataManager::Instance().RechargePackageTemplates)
        if (package.AppPurchaseId == identifier) return &package;
    return nullptr;
}

void PurchaseManagerAgent::Init() {
    std::vector<PurchaserProduct> products;
    for (const RechargePackageTemplate& package : ConfigDataManager::Instance().RechargePackageTemplates)
        products.push_back({.identifier = package.AppPurchaseId});
    PurchaseManager& store = PurchaseManager::Instance();
    // The callbacks are set before the store's Init, so that a purchase it delivers while starting
    // finds its handler.
    store.OnProcessPurchase = [this](auto&&... about) { OnProcessPurchase(about...); };
    store.OnPurchaseFailed = [this](const std::string& reason) { OnPurchaseFailed(reason); };
    store.OnClientInfoCall = [this](const std::string& identifier) { return OnClientInfoCall(identifier); };
    store.OnShowPurchasingUICall = nullptr;
    store.Init(products);
    IsInited = true;
}

void PurchaseManagerAgent::Fini() {
    PurchaseManager::Instance().OnProcessPurchase = nullptr;
    IsInited = false;
}

PurchaserProduct PurchaseManagerAgent::GetProduct(const std::string& identifier) const {
    return PurchaseManager::Instance().GetProduct(identifier);
}

void PurchaseManagerAgent::BuyProduct(const std::string& identifier) const {
    PurchaseManager::Instance().BuyProduct(identifier);
}

void PurchaseManagerAgent::ConfirmPendingPurchase(const std::string& identifier) const {
    PurchaseManager::Instance().ConfirmPendingPurchase(identifier);
}

void PurchaseManagerAgent::OnProcessPurchase(const std::string& identifier, const std::string& transactionID,
                                             const std::string& receipt) {
    base::log::Info("[PurchaseManagerAgent Log] OnProcessPurchase : " + identifier);
    // Some stores deliver an unconfirmed purchase again at each start, whoever is playing.
    const auto kept = std::find_if(receipts_.begin(), receipts_.end(), [&](const Receipt& each) {
        // Without a transaction ID a delivery can't be recognized, so it always counts as new.
        return !transactionID.empty() && each.transaction == transactionID && each.data == receipt;
    });
    if (kept != receipts_.end()) {
        // A receipt refused for player A is taken up again when it arrives while B is playing,
        // since it may belong to B. If A is still playing, or if it wasn't refused, the kept entry
        // is enough and the delivery is ignored.
        const bool mayBeHis = kept->isRefused && kept->player != LastPlayer();
        if (!mayBeHis) return;
        receipts_.erase(kept);
    }
    receipts_.push_back({LastPlayer(), PurchaseManager::Instance().GetChannelId(), transactionID, receipt});
    // Saved before it is sent, so that the receipt survives if the app ends before the answer.
    Save();
    // Without a session the receipt waits for OnLogin. A link that is lost for a moment doesn't
    // matter, as Requests keeps the request in its queue.
    if (NetMessageManager::Instance().GetRequests().HasSession()) Send(receipts_.back());
}

void PurchaseManagerAgent::OnPurchaseFailed(const std::string& reason) {
    base::log::Info("[PurchaseManagerAgent Log] OnPurchaseFailed : " + reason);
}

std::string PurchaseManagerAgent::OnClientInfoCall(const std::string& identifier) {
    JsonWrapper info;
    info.Add("doid", identifier, true);
    const RechargePackageTemplate* package = FindPackage(identifier);
    // For an identifier that isn't in the table, the store gets nothing but the identifier.
    if (!package) return info.ToJson();

    const auto& role = NetDataManager::Instance().roleInfo;
    if (role.UserID == 0) throw std::logic_error("A purchase needs a role that is logged in");
    info.Add("dpt", std::string(package->Name.Get()), true);
    std::string language = std::to_string(PurchaseManager::Instance().GetPurchasingLanguageId());
    for (const auto& price : package->Prices) {
        // ShortCode is compared with the language ID as text, and empty entries are skipped. If no
        // price fits, dcn and dmoney are left out.
        if (!price || price->ShortCode != language) continue;
        info.Add("dcn", std::string(price->CurrencyChar), true);
        info.Add("dmoney", std::string(price->Price), true);
    }
    info.Add("dsid", role.ServerId, true);
    info.Add("dsname", std::to_string(role.ZoneId), true);
    info.Add("dext", identifier, true);
    info.Add("drid", role.UserID, true);
    info.Add("drname", role.Name, true);
    info.Add("drlevel", 0, true);
    info.Add("dradio", 10, true);
    return info.ToJson();
}

// Receipts

void PurchaseManagerAgent::OnLogin() {
    for (Receipt& receipt : receipts_) {
        // The numbers may have started afresh since the last login. An old serial could then equal
        // that of another request, whose answer would remove the wrong receipt.
        receipt.serial = std::nullopt;
        // Receipts of other players stay until their owner logs in. isRefused isn't checked, so a
        // refused receipt gets another try at each login of its player.
        if (receipt.player.empty() || receipt.player == LastPlayer()) Send(receipt);
    }
}

void PurchaseManagerAgent::Send(Receipt& receipt) {
    auto request = NetMessageManager::Instance().GetProcessor<PurchaseRequestMessage>();
    // Links the receipt to its request for OnAnswer and OnRefusal. Save leaves the serial out, as
    // it means nothing after a restart.
    receipt.serial = request->Send(receipt.channel, receipt.data, "");
}

void PurchaseManagerAgent::OnAnswer(int32_t serial) {
    // A receipt that hasn't been sent since the login has no serial and therefore never matches.
    // Storage is written only if something was removed.
    if (std::erase_if(receipts_, [&](const Receipt& receipt) { return receipt.serial == serial; })) Save();
}

void PurchaseManagerAgent::OnRefusal(int32_t serial) {
    // The comparison comes first, then |= adds its result, so an earlier refusal is never cleared.
    // The receipt stays in the list, because OnProcessPurchase needs it to recognize a repeated
    // delivery.
    for (Receipt& receipt : receipts_) receipt.isRefused |= receipt.serial == serial;
    Save();
}

void PurchaseManagerAgent::Save() const {
    // Load reads the fields by position, so their order is part of the stored format; a new field
    // belongs at the end.
    base::Json list = base::Json::array();
    for (const Receipt& receipt : receipts_)
        list.push_back(
            base::Json::array({receipt.player, receipt.channel, receipt.transaction, receipt.data, receipt.isRefused}));
    // Each save takes a new salt and thus a new key, because a stream cipher must not encrypt two
    // different texts with the same one.
    const std::string salt = RandomBytes(SALT_SIZE).ToString();
    engine::Storage::SetText(RECEIPTS, salt + Ciphered(Octets(base::Json::to_cbor(list)), salt).ToString());
    // Asks for the write now instead of leaving it to a later moment, when the app may already be
    // gone.
    engine::Storage::Flush();
}

void PurchaseManagerAgent::Load() {
    const std::string kept = engine::Storage::GetText(RECEIPTS);
    if (kept.empty()) return;
    try {
        Octets bytes;
        // The 16 bytes of the salt take 32 digits, so the first encrypted byte is in characters 32
        // and 33; the digits 4f give 79. The condition skips a single digit left at the end.
        for (size_t at = 2 * SALT_SIZE; at + 1 < kept.size(); at += 2)
            std::from_chars(&kept[at], &kept[at + 2], *bytes.Extend(1), 16);
        // The key was made from the salt's hexadecimal text, not from its bytes, so the text is
        // passed on as it is.
        const Octets list = Ciphered(std::move(bytes), kept.substr(0, 2 * SALT_SIZE));
        // An entry with only four fields is accepted, too, and counts as not refused.
        for (auto& each : base::Json::from_cbor(list.begin(), list.end()))
            receipts_.push_back({each.at(0), each.at(1), each.at(2), each.at(3), each.size() > 4 && each[4] == true});
    } catch (const std::exception& error) {
        // Unreadable receipts don't stop the start. The stored text remains until the next Save
        // replaces it.
        base::log::Error(std::string("Receipts of former purchases can't be read: ") + error.what());
    }
}

// Messages

PurchaseRequestMessage::PurchaseRequestMessage()
    : NetMessageProcessor({PurchaseRequest::PROTOCOL_TYPE, PurchaseRequest_Re::PROTOCOL_TYPE}) {}

int32_t PurchaseRequestMessage::Send(int32_t purchaseChannel, const std::string& purchaseData,
                                     const std::string& purchaseSign) {
    auto request = base::MakeShared<PurchaseRequest>();
    request->purchaseChannel = purchaseChannel;
    request->purchaseData = purchaseData;
    request->purchaseSign = purchaseSign;
    DoSend(request);
    // Read only after DoSend, because the serial is assigned on sending. The local pointer is
    // passed as a copy, so it still refers to the message.
    return request->GetSerial();
}

PurchaseResultMessage::PurchaseResultMessage()
    : NetMessageProcessor({.ReceivedMessageId = PurchaseResultNofity::PROTOCOL_TYPE}) {}

// Also confirms refused purchases, or the store would deliver them again and again.
void PurchaseResultMessage::OnReceive(const Protocol& protocol) {
    const auto& result = static_cast<const PurchaseResultNofity&>(protocol);
    if (result.status != int(GameConfiguration::Constant::RechargeResultType::DELIVERY_SUCCESS))
        base::log::Error(base::Format("The purchase of {0} was refused: order {1}, status {2}", result.productId,
                                      result.orderId, result.status));
    // The store is told by product, not by order, and OnAnswer is what removes the receipt.
    PurchaseManagerAgent::Instance().ConfirmPendingPurchase(result.productId);
}

DESCRIBE(PurchaseManagerAgent, "Client.PurchaseManagerAgent") {
    // Only the store's side is offered to scripts; sending, saving and loading receipts stays in
    // C++.
    MEMBERS(IsInited, Init, GetProduct, BuyProduct, ConfirmPendingPurchase, OnProcessPurchase, OnPurchaseFailed,
            OnClientInfoCall);
    PROPERTIES(Instance);
}

}  // namespace Client
