/*
 * Fills the game's tables from files held in memory and checks what can be looked up afterwards. A
 * test gives the loader records in coded form or as XML and then asks the manager whether it is
 * valid; that question is also what makes it load. The manager is one object shared by the tests,
 * while each test brings its own loader. Other tests cover releasing, broken files, and records
 * that refer to other records or to texts.
 */
#include "config/config_data_manager.h"

#include <gmock/gmock.h>

#include "base/log.h"
#include "config/coded_stream.h"
#include "config/config_loader.h"
#include "config/localization.h"
#include "config/tables/BattleConstConfig.h"
#include "config/tables/CardTemplate.h"
#include "config/tables/Cost.h"
#include "config/tables/CostTemplate.h"
#include "config/tables/FilterHeroTemplate.h"
#include "config/tables/MarchModelTemplate.h"
#include "config/tables/ModelAnimCrossFadeTimeData.h"
#include "config/tables/ModelTemplate.h"
#include "config/tables/PvpReward.h"
#include "config/tables/SoulTemplate.h"
#include "config/tables/SpeedUpTemplate.h"
#include "config/xml_records.h"
#include "engine/test_host.h"

using namespace GameConfiguration;
using testing::ElementsAre;

namespace {

class TestLoader : public ConfigLoader {
public:
    bool IsValid() const override { return isValid; }
    // Copies the text, so the caller's buffer may go away afterwards. A second call with the same
    // name replaces the file.
    void Add(const std::string& name, std::string_view text) { datas_[name] = std::make_shared<std::string>(text); }
    template <class... Records>
    void AddRecords(const std::string& name, const Records&... records) {
        // Writes the records one after another in the order given, which is the order the tables
        // must keep.
        CodedOutputStream output;
        (output.WriteConfiguration(*records), ...);
        datas_[name] = std::make_shared<std::string>(output.Bytes().begin(), output.Bytes().end());
    }
    // Drops bytes from the end of a file that was added before. `bytes` must not exceed its size,
    // or the unsigned difference wraps round and nothing is cut.
    void Cut(const std::string& name, size_t bytes) {
        datas_[name] = std::make_shared<std::string>(*datas_[name], 0, datas_[name]->size() - bytes);
    }

    // Starts as true, so tests that don't call Init can load at once. OnInit and OnFini clear it,
    // and a test sets it again to say that the files are there.
    bool isValid = true;

protected:
    void OnInit() override { isValid = false; }
    void OnFini() override { isValid = false; }
};

template <class Record>
base::Shared<Record> WithId(int32_t id) {
    auto record = base::MakeShared<Record>();
    record->Id = id;
    return record;
}

class Registry : public testing::Test {
protected:
    // `loader` is set by its initializer before this body runs, although it is declared further
    // down.
    Registry() { ConfigLoader::SetInstance(loader); }
    std::vector<int32_t> Ids(const auto& table) {
        std::vector<int32_t> ids;
        for (auto& record : table) ids.push_back(record.GetId());
        return ids;
    }

    engine::TestEngine engine;
    std::shared_ptr<TestLoader> loader = std::make_shared<TestLoader>();
    ConfigDataManager& tables = ConfigDataManager::Instance();
    base::LogCapture log;
};

TEST_F(Registry, LoadsOnceTheLoaderHasAllFiles) {
    loader->AddRecords("costtemplate", WithId<CostTemplate>(7));
    // Init clears the loader's `isValid`, so the record added above can't be seen yet.
    tables.Init();
    EXPECT_FALSE(tables.IsValid());
    EXPECT_FALSE(tables.GetCostTemplate(7));

    loader->isValid = true;
    // Asking is enough to load, without another call to Init. Asking again below must not load
    // again, which the unchanged pointer shows.
    EXPECT_TRUE(tables.IsValid());
    auto* cost = tables.GetCostTemplate(7);
    ASSERT_TRUE(cost);
    EXPECT_TRUE(tables.IsValid());
    EXPECT_EQ(tables.GetCostTemplate(7), cost);
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(Registry, ReleaseEmptiesTheTablesAndRenewsTheSingleRecords) {
    auto config = base::MakeShared<BattleConstConfig>();
    config->BattleSpeedLevel = {1, 1.5f};
    loader->AddRecords("battleconstconfig", config);
    loader->AddRecords("costtemplate", WithId<CostTemplate>(7));
    ASSERT_TRUE(tables.IsValid());
    // Holds the old record beyond Release. Release puts a new, empty record in its place and
    // doesn't clear the old one, so whoever still holds that can go on reading it.
    auto old = tables.BattleConstConfigRef;
    tables.Release();
    EXPECT_FALSE(tables.IsValid());
    EXPECT_FALSE(tables.GetCostTemplate(7));
    EXPECT_TRUE(tables.BattleConstConfigRef->BattleSpeedLevel.IsNull());
    EXPECT_THAT(old->BattleSpeedLevel, ElementsAre(1, 1.5f));
}

TEST_F(Registry, ReleaseEndsALoadThatIsUnderWay) {
    CodedOutputStream many;
    // Enough records that the load can't finish within the first call to IsValid, so that Release
    // comes in the middle of it.
    for (int id = 1; id <= 300000; ++id) many.WriteConfiguration(*WithId<CostTemplate>(id));
    loader->Add("costtemplate", {reinterpret_cast<const char*>(many.Bytes().data()), many.Bytes().size()});
    EXPECT_FALSE(tables.IsValid()) << "they take several frames";
    tables.Release();
    loader->AddRecords("costtemplate", WithId<CostTemplate>(7));
    loader->isValid = true;
    EXPECT_TRUE(tables.IsValid());
    // Only the new file's record is there: nothing of the 300000 may arrive after Release.
    EXPECT_THAT(Ids(tables.CostTemplates), ElementsAre(7));
}

TEST_F(Registry, TheFirstRecordWithAnIdKeepsIt) {
    auto withCosts = WithId<CostTemplate>(9);
    // An empty list isn't null, so `Costs` tells the first record 9 from the second, which never
    // set it.
    withCosts->Costs = {};
    loader->AddRecords("costtemplate", withCosts, WithId<CostTemplate>(3), WithId<CostTemplate>(9));
    ASSERT_TRUE(tables.IsValid());
    // The table keeps the order of the file, not that of the ids.
    EXPECT_THAT(Ids(tables.CostTemplates), ElementsAre(9, 3));
    EXPECT_FALSE(tables.GetCostTemplate(9)->Costs.IsNull());
}

TEST_F(Registry, FilesRecordsUnderTheirBaseClassesToo) {
    // Id 1 is in three files and id 2 in two. The item table takes the card for 1, the march model
    // for 2 and the soul for 3: the files are read in the order of their names, not as they were
    // added, and the first record with an id stays.
    loader->AddRecords("soultemplate", WithId<SoulTemplate>(1), WithId<SoulTemplate>(2), WithId<SoulTemplate>(3));
    loader->AddRecords("marchmodeltemplate", WithId<MarchModelTemplate>(1), WithId<MarchModelTemplate>(2));
    loader->AddRecords("cardtemplate", WithId<CardTemplate>(1));
    loader->AddRecords("filterherotemplate", WithId<FilterHeroTemplate>(4));
    ASSERT_TRUE(tables.IsValid());
    EXPECT_THAT(Ids(tables.SoulTemplates), ElementsAre(1, 2, 3));
    EXPECT_EQ(tables.GetItemTemplate(1), tables.GetCardTemplate(1));
    EXPECT_EQ(tables.GetItemTemplate(2), tables.GetMarchModelTemplate(2));
    EXPECT_EQ(tables.GetItemTemplate(3), tables.GetSoulTemplate(3));
    EXPECT_EQ(tables.GetFilterTemplate(4), tables.GetFilterHeroTemplate(4));
    EXPECT_EQ(tables.ItemTemplates.size(), 3u);
}

TEST_F(Registry, RecordsLookUpOthersAtEveryCall) {
    // This record belongs to no table. Its first lookup finds nothing, and the same call succeeds
    // after loading, so a failed lookup must not be remembered.
    SpeedUpTemplate speedUp;
    speedUp.CostId = 7;
    EXPECT_FALSE(speedUp.CostRef());
    loader->AddRecords("costtemplate", WithId<CostTemplate>(7));
    ASSERT_TRUE(tables.IsValid());
    EXPECT_EQ(speedUp.CostRef(), tables.GetCostTemplate(7));
}

TEST(XmlRecordsTest, AMisspeltFieldIsSkippedUnlessItsAuthorWantsToKnow) {
    const std::string text =
        "<ArrayOfCostTemplate><CostTemplate><Id>1</Id></CostTemplate>"
        "<CostTemplate><Idd>2</Idd></CostTemplate></ArrayOfCostTemplate>";
    const std::span file(reinterpret_cast<const uint8_t*>(text.data()), text.size());
    // By default the record with the unknown field is still read, only without that field. With
    // Refuse the message counts records from 1, so the second is "record 2".
    EXPECT_EQ(ReadXmlTable(file, CostTemplate::SCHEMA).size(), 2u);
    EXPECT_THAT([&] { ReadXmlTable(file, CostTemplate::SCHEMA, UnknownFields::Refuse); },
                testing::ThrowsMessage<std::runtime_error>("record 2: CostTemplate has no field \"Idd\""));
}

TEST_F(Registry, ReadsFilesThatHoldXml) {
    // Covers the declaration, a namespace on the root, an escaped "&" and a list whose elements
    // have the same name as the list itself. Model 6 has no path, so its path must stay null.
    loader->Add("modeltemplate", R"(<?xml version="1.0" encoding="utf-8"?>
        <ArrayOfModelTemplate xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">
          <ModelTemplate>
            <Id>5</Id>
            <ModelPath>a &amp; b</ModelPath>
            <ModelAnimCrossFadeTimeData>
              <ModelAnimCrossFadeTimeData>
                <ActionType>Run</ActionType>
                <CrossFadeTime>0.25</CrossFadeTime>
              </ModelAnimCrossFadeTimeData>
            </ModelAnimCrossFadeTimeData>
          </ModelTemplate>
          <ModelTemplate><Id>6</Id></ModelTemplate>
        </ArrayOfModelTemplate>)");
    // A single record is the root itself, with no ArrayOf around it. `<BattleVersion />` is
    // present but empty, and so must not read as null.
    loader->Add("battleconstconfig", R"(<BattleConstConfig>
          <IsOpenBattleDebug>true</IsOpenBattleDebug>
          <BattleSpeedLevel><float>1</float><float>2.5</float></BattleSpeedLevel>
          <BattleVersion />
        </BattleConstConfig>)");
    loader->Add("pvpreward", "<PvpReward><Desc>key</Desc></PvpReward>");
    ASSERT_TRUE(tables.IsValid());

    EXPECT_THAT(Ids(tables.ModelTemplates), ElementsAre(5, 6));
    auto* model = tables.GetModelTemplate(5);
    EXPECT_EQ(model->ModelPath, "a & b");
    ASSERT_EQ(model->ModelAnimCrossFadeTimeData.size(), 1u);
    EXPECT_EQ(model->ModelAnimCrossFadeTimeData[0]->ActionType, Constant::ModelActionType::Run);
    EXPECT_EQ(model->ModelAnimCrossFadeTimeData[0]->CrossFadeTime, 0.25f);
    EXPECT_TRUE(tables.GetModelTemplate(6)->ModelPath.IsNull());

    EXPECT_TRUE(tables.BattleConstConfigRef->IsOpenBattleDebug);
    EXPECT_THAT(tables.BattleConstConfigRef->BattleSpeedLevel, ElementsAre(1, 2.5f));
    EXPECT_FALSE(tables.BattleConstConfigRef->BattleVersion.IsNull());
    // The text of a localised field is stored as its key, not as the text to show.
    EXPECT_EQ(tables.PvpRewardRef->Desc.Key, "key");
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(Registry, KeepsWhatWasReadBeforeAFileFailedAndGoesOn) {
    loader->AddRecords("costtemplate", WithId<CostTemplate>(1), WithId<CostTemplate>(2), WithId<CostTemplate>(3));
    // One byte less breaks only the third record, so 1 and 2 are kept.
    loader->Cut("costtemplate", 1);
    loader->AddRecords("speeduptemplate", WithId<SpeedUpTemplate>(4));
    // An empty file is a valid table without records and logs nothing. For a single record, as in
    // the next line, it is a failure.
    loader->Add("droptemplate", "");
    loader->Add("battleconstconfig", "");
    loader->Add("modeltemplate",
                "<ArrayOfModelTemplate><ModelTemplate><Id>five</Id></ModelTemplate></ArrayOfModelTemplate>");
    // The root belongs to another table, so the file is refused even though it holds no records.
    loader->Add("cardtemplate", "<ArrayOfModelTemplate/>");
    ASSERT_TRUE(tables.IsValid());
    EXPECT_THAT(Ids(tables.CostTemplates), ElementsAre(1, 2));
    // Its file comes after the broken ones in the order of names, so this shows that loading went
    // on.
    EXPECT_TRUE(tables.GetSpeedUpTemplate(4));

    std::vector<std::string> lines;
    for (auto& line : log.Lines()) lines.push_back(line.text);
    EXPECT_THAT(lines, ElementsAre("Load Failed: battleconstconfig", "Load Failed: cardtemplate",
                                   "Load Failed: costtemplate", "Load Failed: modeltemplate"));
}

TEST_F(Registry, LocalisedFieldsReadAsTheTextOfTheirKey) {
    auto soul = WithId<SoulTemplate>(1);
    soul->ItemName = "soul.name";
    loader->AddRecords("soultemplate", soul);
    ASSERT_TRUE(tables.IsValid());
    // A key without a text reads as the key itself. After Parse the same record gives "Owl", since
    // the text is looked up when it is read and not when the table is loaded. A field that was
    // never set stays null.
    EXPECT_EQ(tables.GetSoulTemplate(1)->ItemName.Get(), "soul.name");
    LocalizationManager::Instance().Parse("key:soul.name\nOwl");
    EXPECT_EQ(tables.GetSoulTemplate(1)->ItemName.Get(), "Owl");
    EXPECT_TRUE(tables.GetSoulTemplate(1)->Desc.Get().IsNull());
}

}  // namespace
