// Buying goods for real money: the store takes the payment, the game server checks the receipt and grants the goods.
#pragma once

#include <list>

#include "bridges/purchase_manager.h"
#include "core/net/net_message_processor.h"

namespace Client {

class PurchaseManagerAgent {
public:
    using IsObject = void;
    PurchaseManagerAgent() { Load(); }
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

    // The game server's.
    void OnLogin();  // a new session knows nothing of what was asked in others
    void OnAnswer(int32_t serial);
    void OnRefusal(int32_t serial);

private:
    // A store tells each only once. Until the server has answered, they outlast links, sessions and the client's run.
    struct Receipt {
        std::string player;  // whose it is; empty when nobody had logged in
        int32_t channel;
        std::string transaction, data;
        bool isRefused = false;              // for that player
        std::optional<int32_t> serial = {};  // of the request that has told the server in this session
    };
    void Send(Receipt& receipt);
    void Load();
    void Save() const;
    std::list<Receipt> receipts_;
};

class PurchaseRequestMessage final : public NetMessageProcessor {
public:
    PurchaseRequestMessage();
    // Returns its serial, which the answer will have, too.
    int32_t Send(int32_t purchaseChannel, const std::string& purchaseData, const std::string& purchaseSign);

private:
    void OnReceive(const Protocol& answer) override { PurchaseManagerAgent::Instance().OnAnswer(answer.GetSerial()); }
    void OnError(const Protocol& error) override { PurchaseManagerAgent::Instance().OnRefusal(error.GetSerial()); }
};

class PurchaseResultMessage final : public NetMessageProcessor {
public:
    PurchaseResultMessage();

private:
    void OnReceive(const Protocol& result) override;
};

}  // namespace Client
