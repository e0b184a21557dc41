// The phone's app store.
#pragma once

#include "base/callback.h"
#include "bridges/java_bridge.h"
#include "engine/engine.h"
#include "engine/routine.h"

enum class PurchaserProductType { Consumable, NonConsumable, Subscription };

struct PurchaserProduct {
    base::Text identifier = nullptr;
    PurchaserProductType productType = PurchaserProductType::Consumable;
    base::Text isoCurrencyCode = nullptr;
    base::Text localizedDescription = nullptr;
    double localizedPrice = 0;
    base::Text localizedPriceString = nullptr;
    base::Text localizedTitle = nullptr;
};

struct PurchaserResult {
    bool success = false;
    std::string identifier;
    std::string transactionID;
    std::string receipt;
    std::string reason;

    static void Copy(const PurchaserResult& from, PurchaserResult& to) { to = from; }
};

// Awaits one purchase at a time. The store reports the result when the player has finished, which may be much later.
class PurchaseManager {
public:
    using IsObject = void;
    static PurchaseManager& Instance() { return engine::Current().Service<PurchaseManager>(); }

    base::Callback<void(std::string identifier, std::string transactionID, std::string receipt)> OnProcessPurchase;
    base::Callback<void(std::string reason)> OnPurchaseFailed;
    base::Callback<std::string(std::string identifier)> OnClientInfoCall;  // returns purchase details for the store
    base::Callback<void(bool isShown)> OnShowPurchasingUICall;

    void Init(const std::vector<PurchaserProduct>& products);  // from now on, results of earlier purchases arrive, too
    bool IsInited() const;
    bool BuyProduct(const std::string& identifier);  // false while the result of another one is awaited
    PurchaserProduct GetProduct(const std::string& identifier) const;
    void ConfirmPendingPurchase(const std::string& identifier) const;  // tells the store that it is settled
    void RestorePurchases() const;
    int GetChannelId() const;
    int GetPurchasingLanguageId() const;
    std::string GetClientInfo(const std::string& identifier) const;
    int GetProcessMode() const;                                 // POLLED: the client has to ask for results
    bool TryGetPurchaserResult(PurchaserResult& result) const;  // takes the oldest result from the store, if any
    static constexpr int POLLED = 0;

private:
    bool IsStoreEnabled() const { return store_.Get("CallGetModelEnable", false); }
    void Watch();
    engine::Routine WatchStore();
    void TakeResults();
    bool EndWait(const PurchaserResult& result);

    JavaClass store_{"com.tessarine.slg.sdkbag.SDKTools"};
    std::optional<std::string> awaited_;  // the product of the purchase that is under way
    bool isWatched_ = false;
};
