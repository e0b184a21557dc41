#include "bridges/purchase_manager.h"

#include "base/describe.h"
#include "base/log.h"
#include "engine/time.h"
#include "framework/single.h"

DESCRIBE(PurchaserProductType, "PurchaserProductType") {
    VALUES(Consumable, NonConsumable, Subscription);
}

DESCRIBE(PurchaserProduct, "PurchaserProduct") {
    type.constructor<>();
    MEMBERS(identifier, productType, isoCurrencyCode, localizedDescription, localizedPrice, localizedPriceString,
            localizedTitle);
}

DESCRIBE(PurchaserResult, "PurchaserResult") {
    MEMBERS(success, identifier, transactionID, receipt, reason);
}

void PurchaseManager::Init(const std::vector<PurchaserProduct>&) {
    if (IsStoreEnabled()) store_.Call("CallPurchaseInit");
    Watch();
}

bool PurchaseManager::IsInited() const {
    return IsStoreEnabled() && store_.Get("CallIsInited", false);
}

void PurchaseManager::RestorePurchases() const {
    if (IsStoreEnabled()) store_.Call("CallRestorePurchases");
}

void PurchaseManager::ConfirmPendingPurchase(const std::string&) const {
    if (IsStoreEnabled()) store_.Call("CallConfirmPendingPurchase");
}

int PurchaseManager::GetChannelId() const {
    return IsStoreEnabled() ? store_.Get("CallGetChannelId", 0) : 0;
}

int PurchaseManager::GetPurchasingLanguageId() const {
    constexpr int CHINESE = 40;
    return IsStoreEnabled() ? store_.Get("CallGetPurchasingLanguageId", CHINESE) : CHINESE;
}

std::string PurchaseManager::GetClientInfo(const std::string& identifier) const {
    return OnClientInfoCall ? OnClientInfoCall(identifier) : "";
}

int PurchaseManager::GetProcessMode() const {
    return IsStoreEnabled() ? store_.Get("CallGetProcessMode", POLLED) : POLLED;
}

bool PurchaseManager::TryGetPurchaserResult(PurchaserResult& result) const {
    result = {.reason = "Purchaser NotImplemented"};
    const auto text = IsStoreEnabled() ? store_.Get<std::string>("CallGetPurchaserResult") : "";
    if (text.empty()) return false;
    result = {};
    base::FromJson(base::ParseJson(text, "CallGetPurchaserResult"), result);
    return true;
}

PurchaserProduct PurchaseManager::GetProduct(const std::string& identifier) const {
    PurchaserProduct product{.identifier = identifier};
    auto text = IsStoreEnabled() ? store_.Get<std::string>("CallGetProduct") : "";
    if (!text.empty()) base::FromJson(base::ParseJson(text, "CallGetProduct"), product);
    return product;
}

bool PurchaseManager::BuyProduct(const std::string& identifier) {
    if (awaited_) {
        base::log::Error("Last buyproduct does not done yet.");
        return false;
    }
    const bool isEnabled = IsStoreEnabled();
    // This comes first: if it throws, no purchase has begun.
    const std::string clientInfo = isEnabled ? GetClientInfo(identifier) : "";
    if (GetProcessMode() == POLLED) {
        TakeResults();  // an old result for the same product must not end this purchase
        awaited_ = identifier;
        if (OnShowPurchasingUICall) OnShowPurchasingUICall(true);
        Watch();
    }
    if (!isEnabled) base::log::Info("[_BuyProduct] Purchaser NotImplemented");
    try {
        if (isEnabled) store_.Call("CallPay", clientInfo);
    } catch (...) {
        EndWait({.identifier = identifier});  // there will be no result
        throw;
    }
    return true;
}

void PurchaseManager::Watch() {
    if (!std::exchange(isWatched_, true)) Framework::CoroutineMono::Instance().StartRoutine(WatchStore());
}

// Results may arrive while no purchase is under way: from an earlier run that ended before it received them, or from a
// payment that took long.
engine::Routine PurchaseManager::WatchStore() {
    constexpr double SECONDS_BETWEEN = 3;
    for (;;) {
        const double next = engine::Time::UnscaledNow() + SECONDS_BETWEEN;
        co_await engine::Until([this, next] { return awaited_ || engine::Time::UnscaledNow() >= next; });
        TakeResults();
    }
}

// Passes the store's results to the callbacks, and stops after the result of the current purchase. Without
// OnProcessPurchase, all results stay in the store. The current purchase ends even if a callback throws: otherwise no
// other purchase could begin.
void PurchaseManager::TakeResults() {
    PurchaserResult result;
    try {
        while (OnProcessPurchase && GetProcessMode() == POLLED && TryGetPurchaserResult(result)) {
            // Not all stores name the product when the player cancels.
            if (result.identifier.empty()) result.identifier = awaited_.value_or("");
            if (result.success) OnProcessPurchase(result.identifier, result.transactionID, result.receipt);
            if (!result.success && OnPurchaseFailed) OnPurchaseFailed(result.reason);
            if (EndWait(result)) return;
        }
    } catch (const std::exception& error) {
        base::log::Error(std::string("The result of a purchase can't be dealt with: ") + error.what());
        EndWait(result);
    }
}

bool PurchaseManager::EndWait(const PurchaserResult& result) {
    if (awaited_ != result.identifier) return false;
    awaited_ = std::nullopt;
    if (OnShowPurchasingUICall) OnShowPurchasingUICall(false);
    return true;
}
