#include "core/purchases.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "config/config_data_manager.h"
#include "config/json_wrapper.h"
#include "config/tables/PriceUnit.h"
#include "config/tables/RechargePackageTemplate.h"
#include "core/net/net_message_manager.h"
#include "core/net_data_manager.h"
#include "net/messages/PurchaseRequest.h"
#include "net/messages/PurchaseRequest_Re.h"
#include "net/messages/PurchaseResultNofity.h"

namespace Client {

using GameConfiguration::RechargePackageTemplate;
using namespace Vortel::Realm;

// The first one counts.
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
    store.OnProcessPurchase = [this](auto&&... about) { OnProcessPurchase(about...); };
    store.OnPurchaseFailed = [this](const std::string& reason) { OnPurchaseFailed(reason); };
    store.OnClientInfoCall = [this](const std::string& identifier) { return OnClientInfoCall(identifier); };
    store.OnShowPurchasingUICall = nullptr;
    for (const std::string& receipt : receipts_) SendReceipt(receipt);  // those that a reset cut off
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

void PurchaseManagerAgent::OnProcessPurchase(const std::string& identifier, const std::string&,
                                             const std::string& receipt) {
    base::log::Info("[PurchaseManagerAgent Log] OnProcessPurchase : " + identifier);
    receipts_.push_back(receipt);
    SendReceipt(receipt);
}

void PurchaseManagerAgent::SendReceipt(const std::string& receipt) {
    int channel = PurchaseManager::Instance().GetChannelId();
    NetMessageManager::Instance().GetProcessor<PurchaseRequestMessage>()->Send(channel, receipt, "");
}

void PurchaseManagerAgent::OnPurchaseFailed(const std::string& reason) {
    base::log::Info("[PurchaseManagerAgent Log] OnPurchaseFailed : " + reason);
}

std::string PurchaseManagerAgent::OnClientInfoCall(const std::string& identifier) {
    JsonWrapper info;
    info.Add("doid", identifier, true);
    const RechargePackageTemplate* package = FindPackage(identifier);
    if (!package) return info.ToJson();

    const auto& role = NetDataManager::Instance().roleInfo;
    if (role.UserID == 0) throw std::logic_error("A purchase needs a role that is logged in");
    info.Add("dpt", std::string(package->Name.Get()), true);
    std::string language = std::to_string(PurchaseManager::Instance().GetPurchasingLanguageId());
    for (const auto& price : package->Prices) {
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

PurchaseRequestMessage::PurchaseRequestMessage()
    : NetMessageProcessor({PurchaseRequest::PROTOCOL_TYPE, PurchaseRequest_Re::PROTOCOL_TYPE}) {}

void PurchaseRequestMessage::Send(int32_t purchaseChannel, const std::string& purchaseData,
                                  const std::string& purchaseSign) {
    auto request = base::MakeShared<PurchaseRequest>();
    request->purchaseChannel = purchaseChannel;
    request->purchaseData = purchaseData;
    request->purchaseSign = purchaseSign;
    DoSend(request);
}

PurchaseResultMessage::PurchaseResultMessage()
    : NetMessageProcessor({.ReceivedMessageId = PurchaseResultNofity::PROTOCOL_TYPE}) {}

// A refused one is confirmed as well, or the store would offer it again for ever. Support finds it by its order.
void PurchaseResultMessage::OnReceive(const Protocol& protocol) {
    const auto& result = static_cast<const PurchaseResultNofity&>(protocol);
    if (result.status != int(GameConfiguration::Constant::RechargeResultType::DELIVERY_SUCCESS))
        base::log::Error(base::Format("The purchase of {0} was refused: order {1}, status {2}", result.productId,
                                      result.orderId, result.status));
    PurchaseManagerAgent::Instance().ConfirmPendingPurchase(result.productId);
}

DESCRIBE(PurchaseManagerAgent, "Client.PurchaseManagerAgent") {
    MEMBERS(IsInited, Init, GetProduct, BuyProduct, ConfirmPendingPurchase, OnProcessPurchase, OnPurchaseFailed,
            OnClientInfoCall);
    PROPERTIES(Instance);
}

}  // namespace Client
