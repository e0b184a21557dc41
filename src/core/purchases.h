// Buying goods for real money: the store takes the payment, the game server checks the receipt and grants the goods.
#pragma once

#include <deque>

#include "bridges/purchase_manager.h"
#include "core/net/net_message_processor.h"

namespace Client {

class PurchaseManagerAgent {
public:
    using IsObject = void;
    static PurchaseManagerAgent& Instance() { return engine::Current().Service<PurchaseManagerAgent>(); }

    bool IsInited = false;
    void Init();  // offers the recharge packages of the configuration
    void Fini();  // until the next Init the store keeps what is paid for

    PurchaserProduct GetProduct(const std::string& identifier) const;
    void BuyProduct(const std::string& identifier) const;
    void ConfirmPendingPurchase(const std::string& identifier) const;

    // The store's questions and answers.
    void OnProcessPurchase(const std::string& identifier, const std::string& transactionID, const std::string& receipt);
    void OnPurchaseFailed(const std::string& reason);
    std::string OnClientInfoCall(const std::string& identifier);  // JSON; fails before the login
    void OnAnswered() {
        if (!receipts_.empty()) receipts_.pop_front();
    }

private:
    void SendReceipt(const std::string& receipt);
    std::deque<std::string> receipts_;  // that the server hasn't answered; the store tells them once
};

class PurchaseRequestMessage final : public NetMessageProcessor {
public:
    PurchaseRequestMessage();
    void Send(int32_t purchaseChannel, const std::string& purchaseData, const std::string& purchaseSign);

private:
    void OnReceive(const Protocol&) override { PurchaseManagerAgent::Instance().OnAnswered(); }
};

class PurchaseResultMessage final : public NetMessageProcessor {
public:
    PurchaseResultMessage();

private:
    void OnReceive(const Protocol& result) override;
};

}  // namespace Client
