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
    void Init();  // starts taking purchases from the store
    void Fini();  // stops taking purchases from the store, which keeps them until the next Init

    PurchaserProduct GetProduct(const std::string& identifier) const;
    void BuyProduct(const std::string& identifier) const;
    void ConfirmPendingPurchase(const std::string& identifier) const;

    // Callbacks for the store.
    void OnProcessPurchase(const std::string& identifier, const std::string& transactionID, const std::string& receipt);
    void OnPurchaseFailed(const std::string& reason);
    std::string OnClientInfoCall(const std::string& identifier);  // purchase details in JSON; throws before the login

    // Callbacks for the game server's answers.
    void OnLogin();  // sends the receipts that may be the player's, as a new session doesn't know earlier requests
    void OnAnswer(int32_t serial);
    void OnRefusal(int32_t serial);

private:
    // A proof of payment. As a store may deliver it only once, it is kept until the server has taken it, even if the
    // connection, the session or the client ends before.
    struct Receipt {
        std::string player;  // who had logged in last when the store delivered it; empty if nobody had
        int32_t channel;
        std::string transaction, data;
        bool isRefused = false;              // the server refused it for `player`
        std::optional<int32_t> serial = {};  // of the request that sent it in this session
    };
    void Send(Receipt& receipt);
    void Load();
    void Save() const;
    std::list<Receipt> receipts_;
};

class PurchaseRequestMessage final : public NetMessageProcessor {
public:
    PurchaseRequestMessage();
    // Returns the request's serial, which the answer repeats.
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
