#include <gmock/gmock.h>

#include "net/messages/ClientAsk.h"
#include "net/messages/CommonCacheSync.h"
#include "net/messages/Example.h"
#include "net/messages/GRoleStatus.h"
#include "net/messages/GSkillReleaseEvent.h"
#include "net/messages/OnlineAnnounce.h"
#include "net/messages/Response.h"
#include "net/messages/SyncOwnAllLand_Re.h"
#include "net/registries.h"

namespace Vortel::Realm {
namespace {

using Common::MarshalData;
using Common::MarshalException;
using Common::Octets;
using Common::OctetsStream;

std::string Bytes(const MarshalData& record) {
    OctetsStream os;
    return record.marshal(os).ToString();
}

OctetsStream Stream(std::initializer_list<uint8_t> bytes) {
    return OctetsStream(Octets(Octets::Bytes(bytes)));
}

class Messages : public testing::Test {
protected:
    static void SetUpTestSuite() {
        for (int i = 0; i < 2; ++i) {
            DataList::RegisterDatas();
            ProtocolList::RegisterProtocols();
        }
    }
};

TEST_F(Messages, AFieldIsWrittenAndReadByItself) {
    OnlineAnnounce announce, copy;
    announce.roleid = 77;
    announce.versions["a"] = "b";
    OctetsStream os;
    EXPECT_TRUE(announce.MarshalField("versions", os) && announce.MarshalField("roleid", os));
    EXPECT_FALSE(announce.MarshalField("none", os));
    EXPECT_TRUE(copy.UnmarshalField("versions", os) && copy.UnmarshalField("roleid", os));
    EXPECT_TRUE(os.eos());
    EXPECT_EQ(copy.ToString(), announce.ToString());
}

TEST_F(Messages, FieldsStandInOrderWithoutTags) {
    GRoleStatus status;
    status.escapeCountMap[1] = 2;
    EXPECT_EQ(Bytes(status),
              "00000000"
              "01"
              "00000001"
              "00000002");
    EXPECT_EQ(status.ToString(),
              R"({"GRoleStatus":{"escapeCooldownEndTime":0,"escapeCountMap":[{"Key":1,"Value":2}]}})");

    OctetsStream os;
    ClientAsk().marshal(os);
    EXPECT_EQ(os.size(), 43);
    EXPECT_THAT(os.ToString(), testing::StartsWith("01000100"
                                                   "0180f0"));

    OnlineAnnounce announce;
    announce.versions["clientSerialTo"] = "7";
    EXPECT_THAT(Bytes(announce), testing::EndsWith("01"
                                                   "010e"
                                                   "636c69656e7453657269616c546f"
                                                   "010137"));

    SyncOwnAllLand_Re lands;
    lands.lands.push_back(base::MakeShared<OwnLandData>());
    EXPECT_THAT(Bytes(lands), testing::StartsWith("01"
                                                  "01aba3"
                                                  "00"));  // the element is a message: its type and serial come first
}

TEST_F(Messages, MissingIsNotEmpty) {
    Example example;
    example.test6 = nullptr;
    example.test7 = nullptr;
    example.test9 = nullptr;
    example.test10 = nullptr;
    example.test13 = {nullptr};
    const char* text =
        R"({"Example":{"type":80000,"serial":0,"test1":false,"test2":0,"test3":0,"test4":0,"test5":0,"test6":"",)"
        R"("test7":null,"test8":null,"test9":null,"test10":null,"test11":[],"test12":null,"test13":[null]}})";
    EXPECT_EQ(example.ToString(), text);
    EXPECT_EQ(example.Clone()->ToString(), text);

    OctetsStream os;
    example.marshal(os);
    Example read;
    read.unmarshal(os);
    EXPECT_TRUE(read.test6.IsNull());
    EXPECT_TRUE(read.test7.IsNull());
    EXPECT_FALSE(read.test9);
    EXPECT_FALSE(read.test10.IsNull());  // a list has no presence byte
    EXPECT_EQ(read.test13.size(), 1u);
}

TEST_F(Messages, KeysThatAreRecordsOrListsCompareByIdentity) {
    Example example;
    auto report = base::MakeShared<GBattleReport>();
    auto& map = example.test10.emplace_back();
    EXPECT_TRUE(map.Add(report, {}));
    EXPECT_TRUE(map.Add(base::MakeShared<GBattleReport>(), {base::MakeShared<GRoleStatus>()}));
    EXPECT_FALSE(map.Add(report, {}));
    for (int i = 0; i < 2; ++i) {
        auto key = base::MakeShared<base::Box<base::List<base::Shared<GBattleReport>>>>();
        key->value.push_back(report);
        EXPECT_TRUE(example.test11.Add(key, "same"));
    }

    OctetsStream os;
    example.marshal(os);
    Example read;
    read.unmarshal(os);
    EXPECT_EQ(read.ToString(), example.ToString());

    auto clone = example.Clone();
    (*clone->test10[0].begin()).first->maxRound = 9;
    clone->test10[0].begin()[1].second.clear();
    EXPECT_EQ(report->maxRound, 0);
    EXPECT_EQ(read.ToString(), example.ToString());
}

TEST_F(Messages, LogsShowNoSecrets) {
    Response response;
    response.response = response.token = "secret";
    response.uuid = "id \"1\"";
    EXPECT_THAT(response.ToString(), testing::HasSubstr(R"("uuid":"id "1"","response":"","force":0)"));
    EXPECT_THAT(response.ToString(), testing::Not(testing::HasSubstr("secret")));
}

TEST_F(Messages, AFieldOfACertainClassIgnoresTheNumberOnTheWire) {
    Example example;
    OctetsStream os;
    os.marshal(int64_t{0}).marshal(int64_t{0});  // 16 bytes for the fields test1 to test5
    os.marshal(std::nullopt).marshal(std::nullopt).marshal(std::nullopt);
    os.marshal(uint8_t{2}).compact_uint32(99999);  // any byte but 0 says that a value follows
    GBattleReport report;
    report.maxRound = 30;
    report.marshal(os);
    for (int i = 0; i < 4; ++i) os.marshal(uint8_t{0});
    example.unmarshal(os);
    ASSERT_TRUE(example.test9);
    EXPECT_EQ(example.test9->maxRound, 30);
}

TEST_F(Messages, HostileBodiesEndInAnException) {
    GRoleStatus status;
    auto twice = Stream({0, 0, 0, 0, 2, 0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 1, 0, 0, 0, 2});
    EXPECT_THROW(status.unmarshal(twice), MarshalException);
    auto count = Stream({0, 0, 0, 0, 0xE0, 0xFF, 0xFF, 0xFF, 0xFF, 0, 0, 0, 0, 0, 0, 0, 0});
    EXPECT_THROW(status.unmarshal(count), MarshalException);

    GBaseEffectGroup group;
    auto unknown = Stream({1, 1, 0x80, 0x96});
    EXPECT_THROW(group.unmarshal(unknown), std::exception);

    OctetsStream deep;
    for (int i = 0; i < 100'000; ++i) deep.marshal(uint8_t{1}).marshal(uint8_t{1}).compact_uint32(110);
    EXPECT_THROW(group.unmarshal(deep), MarshalException);
}

}  // namespace
}  // namespace Vortel::Realm
