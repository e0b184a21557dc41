#include "bridges/purchase_manager.h"

#include "base/describe.h"
#include "base/log.h"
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

void PurchaseManager::Init(const std::vector<PurchaserProduct>&) const {
    if (IsStoreEnabled()) store_.Call("CallPurchaseInit");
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
    if (inPurchasing_) {
        base::log::Error("Last buyproduct does not done yet.");
        return false;
    }
    const bool isEnabled = IsStoreEnabled();
    // First of all: when this fails there is no purchase to wait for.
    const std::string clientInfo = isEnabled ? GetClientInfo(identifier) : "";
    if (GetProcessMode() == POLLED) Framework::CoroutineMono::Instance().StartRoutine(AwaitResult(identifier));
    if (isEnabled)
        store_.Call("CallPay", clientInfo);
    else
        base::log::Info("[_BuyProduct] Purchaser NotImplemented");
    return true;
}

engine::Routine PurchaseManager::AwaitResult(std::string identifier) {
    inPurchasing_ = true;
    if (OnShowPurchasingUICall) OnShowPurchasingUICall(true);
    while (!TakeResults(identifier)) co_await engine::NextFrame();
    inPurchasing_ = false;
    if (OnShowPurchasingUICall) OnShowPurchasingUICall(false);
}

// Hands on what the store has, and says whether the awaited one was among it. A fault in one result must not leave the
// player waiting: no other purchase could begin.
bool PurchaseManager::TakeResults(const std::string& awaited) {
    for (;;) {
        PurchaserResult result;
        try {
            if (!TryGetPurchaserResult(result)) return false;
            if (result.success && OnProcessPurchase)
                OnProcessPurchase(result.identifier, result.transactionID, result.receipt);
            if (!result.success && OnPurchaseFailed) OnPurchaseFailed(result.reason);
        } catch (const std::exception& error) {
            base::log::Error(std::string("The result of a purchase can't be dealt with: ") + error.what());
            return result.identifier == awaited;
        }
        if (result.identifier == awaited) return true;
    }
}
