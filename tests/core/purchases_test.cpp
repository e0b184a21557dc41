/*
 * Drives the purchase code from BuyProduct to its callbacks, with a scripted Java bridge standing
 * in for the phone's store. A test puts results under CallGetPurchaserResult, steps the engine so
 * that they are fetched, and then reads what the handlers or the log received. Whether a purchase
 * is still pending shows in the return value of the next BuyProduct, so that call often serves as
 * the check. The manager and its agent are singletons, which the fixture prepares with a bridge, a
 * price table and agent.Init(). The sample phone test does without the fixture and also covers
 * voice messages.
 */
#include "core/purchases.h"

#include "base/log.h"
#include "bridges/voice_message.h"
#include "config/config_data_manager.h"
#include "config/tables/PriceUnit.h"
#include "config/tables/RechargePackageTemplate.h"
#include "core/net_data_manager.h"
#include "engine/test_host.h"
#include "net/messages/PurchaseResultNofity.h"

namespace Client {
namespace {

// Only "gold" gets a recharge package. "silver" has none, so tests can buy it without filling in a
// role first.
class Purchases : public testing::Test {
protected:
    Purchases() {
        JavaBridge::SetInstance(java);
        java->answers = {{"CallGetModelEnable", true}, {"CallGetPurchasingLanguageId", 10u}, {"CallGetProcessMode", 0}};
        auto package = base::MakeShared<GameConfiguration::RechargePackageTemplate>();
        package->Id = 1;
        package->Name = "Chest of gold";
        package->AppPurchaseId = "gold";
        // The language id answered above is 10, and its price comes second on purpose: code that
        // simply took the first entry would report 6 instead of 0.99.
        for (auto [language, price] : {std::pair("40", "6"), std::pair("10", "0.99")}) {
            auto unit = base::MakeShared<GameConfiguration::PriceUnit>();
            unit->ShortCode = language;
            unit->CurrencyChar = "$";
            unit->Price = price;
            package->Prices.push_back(unit);
        }
        ConfigDataManager::Instance().RechargePackageTemplates.Add(package);
        agent.Init();
    }

    // Each result is a JSON object dumped to a string, so the bridge's answer is an array of
    // strings that are parsed one by one. That lets a test put a malformed entry among good ones.
    static base::Json Result(const std::string& identifier, bool success) {
        return base::Json{{"success", success},
                          {"identifier", identifier},
                          {"transactionID", "t"},
                          {"receipt", "the receipt"},
                          {"reason", "cancelled"}}
            .dump();
    }

    // Members are built in this order and destroyed in reverse, so the engine exists before the
    // singletons are fetched and outlives the other members.
    engine::TestEngine engine;
    base::LogCapture log;
    std::shared_ptr<ScriptedJava> java = std::make_shared<ScriptedJava>();
    PurchaseManagerAgent& agent = PurchaseManagerAgent::Instance();
    PurchaseManager& store = PurchaseManager::Instance();
};

TEST_F(Purchases, TellTheStoreWhoBuysWhat) {
    // A product without a package yields just its id. A product with one also needs the role, so
    // "gold" throws until roleInfo is filled in, and BuyProduct passes that exception on.
    EXPECT_EQ(agent.OnClientInfoCall("silver"), R"({"doid":"silver"})");
    EXPECT_THROW(agent.OnClientInfoCall("gold"), std::logic_error);
    EXPECT_THROW(store.BuyProduct("gold"), std::logic_error);

    NetDataManager::Instance().roleInfo = {.UserID = 7, .ZoneId = 2, .ServerId = 3, .Name = "Ann"};
    // The server fields are easy to mix up: dsid is ServerId as the number 3, while dsname is
    // ZoneId as the text "2".
    EXPECT_EQ(agent.OnClientInfoCall("gold"),
              R"({"doid":"gold","dpt":"Chest of gold","dcn":"$","dmoney":"0.99","dsid":3,"dsname":"2","dext":"gold",)"
              R"("drid":7,"drname":"Ann","drlevel":0,"dradio":10})");
    EXPECT_TRUE(store.BuyProduct("gold"));
    // Copied before OnClientInfoCall runs again, because that call may put more questions to the
    // bridge and so change what the last one is.
    const auto last = java->asked.back();
    EXPECT_EQ(last, (ScriptedJava::Question{"CallPay", agent.OnClientInfoCall("gold")}));
}

TEST_F(Purchases, OneAtATimeUntilTheStoreAnswers) {
    std::string story;
    store.OnProcessPurchase = [&](std::string identifier, std::string, std::string) { story += identifier + "+ "; };
    store.OnPurchaseFailed = [&](std::string reason) { story += reason + " "; };
    EXPECT_TRUE(store.BuyProduct("silver"));
    EXPECT_FALSE(store.BuyProduct("silver"));
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "Last buyproduct does not done yet."));
    // The success for "other" reaches the handler although "silver" is the pending purchase. The
    // failure for "silver" then reports its reason and frees the store for the next purchase.
    java->answers["CallGetPurchaserResult"] = base::Json::array({Result("other", true), Result("silver", false)});
    engine.Step(0.1);
    EXPECT_EQ(story, "other+ cancelled ");

    EXPECT_TRUE(store.BuyProduct("silver"));
    store.OnProcessPurchase = [](auto&&...) { throw std::runtime_error("no connection"); };
    // Neither the unparsable "{" nor the throwing handler may leave the purchase pending. The
    // exception ends up in the log and the next BuyProduct succeeds.
    java->answers["CallGetPurchaserResult"] = base::Json::array({"{", Result("silver", true)});
    engine.StepFrames(2);
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "no connection"));
    EXPECT_TRUE(store.BuyProduct("silver"));
}

TEST_F(Purchases, EndWhenTheyAreCancelledWithoutAName) {
    EXPECT_TRUE(store.BuyProduct("silver"));
    // An empty identifier matches no product, yet a failure carrying it has to end the pending
    // purchase, or later ones would be turned away.
    java->answers["CallGetPurchaserResult"] = base::Json::array({Result("", false)});
    engine.Step(0.1);
    EXPECT_TRUE(store.BuyProduct("silver"));
}

TEST_F(Purchases, MayBeTriedAgainWhenTheStoreFails) {
    struct FailingStore final : JavaBridge {
        base::Json CallStatic(const std::string&, const std::string& method, const base::Json&) override {
            // Purchasing counts as enabled, so BuyProduct gets as far as CallPay before it fails.
            // The exception must reach the caller without leaving "silver" marked as pending.
            if (method == "CallPay") throw std::runtime_error("out of order");
            return method == "CallGetModelEnable" ? base::Json(true) : nullptr;
        }
    };
    JavaBridge::SetInstance(std::make_shared<FailingStore>());
    EXPECT_THROW(store.BuyProduct("silver"), std::runtime_error);
    JavaBridge::SetInstance(java);
    EXPECT_TRUE(store.BuyProduct("silver"));
}

TEST_F(Purchases, WhatWasPaidForBeforeArrivesByItself) {
    std::vector<std::string> came;
    auto listen = [&] {
        store.OnProcessPurchase = [&](std::string identifier, std::string, std::string) { came.push_back(identifier); };
    };
    listen();
    // Nothing has been bought yet, so this result arrives only if the store is also asked while no
    // purchase is pending.
    java->answers["CallGetPurchaserResult"] = base::Json::array({Result("gold", true)});
    engine.StepFrames(5, 1);
    EXPECT_THAT(came, testing::ElementsAre("gold"));

    java->answers["CallGetPurchaserResult"] = base::Json::array({Result("silver", true)});
    EXPECT_TRUE(store.BuyProduct("silver"));
    // The count rises before any engine step: BuyProduct itself collects waiting results before it
    // starts the new purchase. Otherwise the old "silver" result would be taken for the answer to
    // this one.
    EXPECT_EQ(came.size(), 2u);
    engine.Step(0.1);
    EXPECT_FALSE(store.BuyProduct("silver")) << "the old result isn't the new one's";
    java->answers["CallGetPurchaserResult"] = base::Json::array({Result("silver", true)});
    engine.Step(0.1);
    EXPECT_TRUE(store.BuyProduct("silver"));

    agent.Fini();
    java->answers["CallGetPurchaserResult"] = base::Json::array({Result("silver", true)});
    engine.StepFrames(5, 1);
    agent.Init();
    // Set again so that the test doesn't rely on the handler surviving Fini and Init. The four
    // arrivals are gold, the old silver, the newly bought silver and the one held back until Init.
    listen();
    engine.StepFrames(5, 1);
    EXPECT_EQ(came.size(), 4u) << "while nobody was logged in, the store kept it";
}

// The sample's Phone/answers.json simulates a phone with a store and a voice recorder.
TEST(SamplePhone, SellsAndRecords) {
    engine::TestEngine engine;
    engine.GetHost().dataFolder = "sample/app";
    PurchaseManager& store = PurchaseManager::Instance();
    std::string story;
    // No agent is initialised in this test, so the client info comes from this small handler.
    store.OnClientInfoCall = [](const std::string& identifier) { return base::Json{{"doid", identifier}}.dump(); };
    store.OnProcessPurchase = [&](auto identifier, auto, auto receipt) { story += identifier + " " + receipt + ". "; };
    for (const char* goods : {"gold", "silver"}) {
        EXPECT_TRUE(store.BuyProduct(goods));
        // Five frames must be enough to finish a purchase, since BuyProduct would return false for
        // "silver" while "gold" was pending.
        engine.StepFrames(5);
    }
    EXPECT_EQ(story, "gold paid for gold. silver paid for silver. ");

    VoiceMessage& voice = VoiceMessage::Instance();
    voice.Init({});
    // Voice messages are advanced by hand here, with exactly the given number of Update calls.
    auto update = [&](int times) {
        while (times-- > 0) voice.Update();
    };
    update(1);
    std::string heard;
    voice.BeginRecord(nullptr, [&](auto, const base::Text& text, const base::Text& url, float) {
        heard = std::string(text) + " at " + std::string(url);
    });
    update(3);
    EXPECT_EQ(voice.GetStage(), VoiceMessage::Stage::Recording);
    voice.EndRecord();
    update(3);
    EXPECT_EQ(heard, "Meet me at the gate at voice://sample");
    bool isPlayed = false;
    voice.BeginPlay("voice://sample", nullptr,
                    [&](auto state) { isPlayed = state == VoiceMessage::State::PlaySucceed; });
    update(20);
    EXPECT_TRUE(isPlayed);
}

TEST_F(Purchases, AreConfirmedAtTheStoreAlsoWhenTheServerRefusesThem) {
    PurchaseResultMessage message;
    Vortel::Realm::PurchaseResultNofity result;
    result.productId = "gold";
    result.orderId = "order 66";
    result.status = 1;
    message.Receive(result);
    // Both statuses confirm the purchase, taking the count from 1 to 2, but only status 2 logs an
    // error naming the order.
    EXPECT_EQ(java->Count("CallConfirmPendingPurchase"), 1);
    EXPECT_FALSE(log.Has(base::LogLevel::Error, "order 66"));
    result.status = 2;
    message.Receive(result);
    EXPECT_EQ(java->Count("CallConfirmPendingPurchase"), 2);
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "order 66"));
}

}  // namespace
}  // namespace Client
