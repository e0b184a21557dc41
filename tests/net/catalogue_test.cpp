// Tests that every generated class is registered and keeps its values when it is sent, and that the bytes and the text
// form of some of them are those that the server uses.
#include <gtest/gtest.h>

#include "net/messages/GPosition.h"
#include "net/messages/KeepAlive.h"
#include "net/messages/catalogue.h"
#include "net/registries.h"
#include "tests/net/filler.h"

namespace Vortel {
namespace {

using base::Kind;
using Common::MarshalData;
using Common::Octets;
using Common::OctetsStream;
using IO::Protocol;

// Makes an object straight from the schema's create function, without going through a number as
// the Create functions do, and leaves it to the returned Shared. The static_cast checks nothing at
// run time, so the schema must belong to a class derived from MarshalData. Each call gives another
// object with initial values, used as a receiver for bytes or as the state to compare a filled
// object with.
base::Shared<MarshalData> New(const base::Schema& schema) {
    return base::Shared(static_cast<MarshalData*>(schema.create()));
}

// Compares addresses and looks only at the direct parent. A class with another parent counts as a
// record, even if Protocol is further up its chain.
bool IsMessage(const base::Schema& schema) {
    return schema.parent == &Protocol::SCHEMA;
}

// Gives the bytes of an object's body as lower-case hex, two characters for each byte: a GPosition
// with x 3 and y -4 becomes 00000003fffffffc. The type and serial of the message itself aren't
// included, so a KeepAlive gives an empty text.
std::string Wire(const MarshalData& data) {
    OctetsStream stream;
    data.marshal(stream);
    return stream.ToString();
}

class Catalogue : public testing::Test {
protected:
    // GoogleTest calls this once before the first test of the suite, not before each one, so the
    // tests share the registries filled here.
    static void SetUpTestSuite() {
        DataList::RegisterDatas();
        ProtocolList::RegisterProtocols();
    }
};

// Makes one object of each class by its number and checks that it leads back to the very schema
// the number came from. Two messages, or two records, with the same number can't both pass, since
// one number gives one class.
TEST_F(Catalogue, HoldsEveryClassUnderItsNumber) {
    size_t messages = 0, records = 0;
    for (auto* schema : Realm::Schemas()) {
        SCOPED_TRACE(schema->name);
        base::Shared<MarshalData> made;
        if (IsMessage(*schema)) {
            ++messages;
            // Messages made without a serial show 0 in their text, so 77 proves that Create passes
            // its argument on.
            auto message = Protocol::Create(schema->number, 77);
            // Stops here because the next lines go through the pointer. A class that isn't
            // registered ends the whole test, and the schemas after it stay unchecked.
            ASSERT_TRUE(message);
            EXPECT_EQ(message->GetProtocolType(), schema->number);
            EXPECT_EQ(message->GetSerial(), 77);
            made = message;
        } else {
            ++records;
            made = MarshalData::Create(schema->number);
            ASSERT_TRUE(made);
        }
        // Compares the addresses of the schemas, so another class with an equal name or number
        // doesn't pass.
        EXPECT_EQ(&made->GetSchema(), schema);
        EXPECT_EQ(made->GetDataType(), schema->number);
    }
    // Without these two checks, an empty list of schemas would pass, and so would one where
    // IsMessage gives the same answer for every class.
    EXPECT_GT(messages, 0u);
    EXPECT_GT(records, 0u);
    EXPECT_FALSE(Protocol::Create(5, 0));  // no message has type 5
    // A number without a class must give an empty pointer, not some default object.
    EXPECT_FALSE(MarshalData::Create(0));
}

// Writes each class to bytes, reads them into a new object and compares the two. This shows that
// writing and reading agree with each other. A mistake made in the same way on both sides stays
// hidden here; the fixed bytes in SAMPLES can reveal it.
TEST_F(Catalogue, FilledObjectsComeBackWhole) {
    for (auto* schema : Realm::Schemas()) {
        SCOPED_TRACE(schema->name);
        auto sent = New(*schema);
        Filler().Fill(*sent);
        // Asks whether filling left the bytes as in a new object, which must be so exactly for
        // classes without fields, such as KeepAlive with its empty body. For the others a
        // difference is required: if Fill skipped a class, the checks below would compare initial
        // values and prove little.
        EXPECT_EQ(Wire(*sent) == Wire(*New(*schema)), schema->fields.empty());

        OctetsStream stream;
        sent->marshal(stream);
        auto received = New(*schema);
        received->unmarshal(stream);
        // A field that is written but not read would leave bytes over, even where the values read
        // so far agree.
        EXPECT_TRUE(stream.eos());
        EXPECT_EQ(Wire(*received), Wire(*sent));
        // The text of a message also shows its type and serial, which its body doesn't carry. They
        // agree because both objects come from New, and would differ if Fill changed the serial of
        // `sent`.
        EXPECT_EQ(received->ToString(), sent->ToString());

        // Must be taken while `received` still holds the filled values, before the second
        // unmarshal puts the initial ones in their place.
        auto copy = received->Clone();
        OctetsStream other;
        New(*schema)->marshal(other);
        received->unmarshal(other);  // overwrites the records of `received`, which `copy` mustn't share
        EXPECT_EQ(Wire(*copy), Wire(*sent));
    }
}

// Every text gets a content here, so only those that are kept secret show as empty.
TEST_F(Catalogue, SecretsStayOutOfTexts) {
    // Holds names in the form Class.field. The set sorts them, so the order of schemas and fields
    // doesn't matter.
    std::set<std::string> secrets;
    for (auto* schema : Realm::Schemas()) {
        auto filled = New(*schema);
        Filler().Fill(*filled);
        const std::string text = filled->ToString();
        // Looks for the quoted name, a colon and two quotes in a row. The text includes nested
        // objects, so a field also counts if a nested one has an empty text under the same name.
        for (auto& field : schema->fields)
            if (text.find("\"" + std::string(field.name) + "\":\"\"") != text.npos)
                secrets.insert(std::string(schema->name) + "." + std::string(field.name));
    }
    // Compares whole sets, so it fails both ways: when a listed field begins to show its content,
    // and when another is hidden or left empty by Fill. Only the text form hides them. The bytes
    // of the Response sample below hold 72 and 74, the letters r and t, for response and token,
    // while its text shows both as empty.
    EXPECT_EQ(secrets,
              (std::set<std::string>{"BindAccount.token", "GDeviceInfo.device_token", "GTokenInfo.token",
                                     "KeyExchange.key", "OnlineAnnounce.secret", "PurchaseRequest.purchaseData",
                                     "PurchaseRequest.purchaseSign", "Response.response", "Response.token"}));
}

// Returns the first schema whose name matches exactly, including case, or nullptr if there is
// none. Callers must check the result before they use it, so that a misspelt name in one of the
// tables fails as a test instead of being read through a null pointer.
const base::Schema* Find(std::string_view name) {
    for (auto* schema : Realm::Schemas())
        if (schema->name == name) return schema;
    return nullptr;
}

// The size of a new object's body shows which fields it has, and which records are created for them.
TEST_F(Catalogue, NewObjectsHaveTheirSizes) {
    // Only the sum is compared, so two changes to a class that cancel each other out don't show. A
    // field added on purpose needs a new size here.
    struct Case {
        std::string_view name;
        size_t size;
    };
    // GHero shows how a size comes about: uuid 8 bytes, cardid to stamina 5 * 4, nextFreeResetTick
    // 8, protectionLock 1, troop 14, the counts of five empty lists 1 each and two restore times 4
    // each, together 64. The troop takes a byte that says an object is there, one for its class
    // number and 3 * 4 for its values. As null it would take one byte, and the size would be 51.
    for (auto& [name, size] : std::vector<Case>{
             {"GHero", 64},
             {"GTeam", 51},
             {"ClientAsk", 43},
             {"GDamageEffect", 41},
             {"GSkillReleaseEvent", 39},
             {"GPlayerSummary", 48},
             {"GFactionBase", 123},
             {"FactionRoleDataSync", 42},
             {"GFactionOtherInfo", 84},
             {"FactionInfoGet_Re", 217},
             {"FactionScheduleDetails_Re", 58},
             {"SyncFactionMemberGroupInfo", 39},
             {"ChatMessageRequest", 63},
             {"GChatMessageShow", 113},
             {"StateMapCityOnwerShipInfo_Re", 42},
             {"GetSystemCityById_Re", 36},
             {"GetMainlineInstanceRankInfo_Re", 48},
             {"NotifyTaxState", 29},
         }) {
        SCOPED_TRACE(name);
        const base::Schema* schema = Find(name);
        ASSERT_TRUE(schema);
        // Two hex characters make one byte. GetSystemCityById_Re has 36: 5 for the flag and class
        // number of its data object, 24 for point, cityId and the two faction ids, 2 for each of
        // two empty names and 3 for the counts of three lists. With null as its data, the body
        // would be a single byte.
        EXPECT_EQ(Wire(*New(*schema)).size() / 2, size);
    }
}

// One object in both forms, the bytes of its body and the text that ToString gives for it. Both
// are compared as whole strings, so the order of fields, the case of hex digits and the absence of
// spaces all matter in a new sample.
struct Sample {
    // Numbers have their highest byte first: 00000003 and fffffffc are 3 and -4. Fractions are
    // sent as 8-byte whole numbers of millionths, so 1.5 becomes 1500000, or 000000000016e360. A
    // list or map begins with its count: in GRoleStatus, after the four bytes of the end time, 01
    // announces one entry, followed by key 00000001 and value 00000002.
    std::string_view wire;
    // A nested object shows its class name here, while its bytes begin with 01 and the class
    // number; null is a single 00. Small numbers take one byte, such as 08 for GPosition. Larger
    // ones take two or four with the top bits set, such as aba3 for 11171 (OwnLandData) and
    // c000985b for 39003 (GetFactionNameById_Re). A nested message has its serial next, the 05 in
    // the sample of GetFactionNameList_Re.
    std::string_view text;  // names the class
};
// clang-format off
const Sample SAMPLES[] = {
    {"00000000010000000100000002",
     R"({"GRoleStatus":{"escapeCooldownEndTime":0,"escapeCountMap":[{"Key":1,"Value":2}]}})"},
    {"00000003fffffffc", R"({"GPosition":{"x":3,"y":-4}})"},
    {"fffffffd00000007", R"({"GPosition":{"x":-3,"y":7}})"},
    {"0100000005000000000016e360", R"({"GRoleAttributeData":{"attrs":[{"Key":5,"Value":1.5}]}})"},
    {"0100000005ffffffffffd9da60", R"({"GRoleAttributeData":{"attrs":[{"Key":5,"Value":-2.5}]}})"},
    {"000003e900000005", R"({"GCost":{"id":1001,"count":5}})"},
    {"", R"({"KeepAlive":{"type":1,"serial":0}})"},
    {"000000010103616263", R"({"Challenge":{"type":11,"serial":0,"version":1,"nonce":"abc"}})"},
    {"0101750101720001000100010001016301017401",
     R"({"Response":{"type":12,"serial":0,"uuid":"u","response":"","force":0,"username":"","os":"","channel":"","channelUserId":"c","token":"","isGuest":true}})"},
    {"010000000100000064",
     R"({"SyncResourceSettleData":{"type":11203,"serial":0,"resSettleTick":[{"Key":1,"Value":100}]}})"},
    {"00000007020101610100", R"({"BroadcastMessage":{"type":50305,"serial":0,"id":7,"params":["a",""]}})"},
    {"0000000002", R"({"HeadImageSync":{"type":50900,"serial":0,"templateId":[],"sync_type":2}})"},
    {"00", R"({"PhoneNumberBind":{"type":52050,"serial":0,"phoneNumber":""}})"},
    {"010000000302000000000000000a000000000000001400000001",
     R"({"CommonCacheSync":{"type":52054,"serial":0,"data":[{"Key":3,"Value":[10,20]}],"type":1}})"},
    {"0000000004", R"({"CommonCacheSync":{"type":52054,"serial":0,"data":[],"type":4}})"},
    {"0000000200", R"({"CommonCacheAdd":{"type":52055,"serial":0,"key":2,"value":[]}})"},
    {"0101806b000000000000000500000002010141",
     R"({"GBuffRoundEvent":{"list":[{"GBuffRoundData":{"buffUid":5,"round":2,"buffName":"A"}}]}})"},
    {"0000000000000007000000000000000901018097000003e90000000000000003000000010001",
     R"({"GUnitReport":{"unitId":7,"playerId":9,"events":[{"GSkillFailEvent":{"skillGroupId":1001,"skillGroupIndex":0,"skillType":3,"failType":1}}],"isDying":false,"isRoundOver":true}})"},
    {"000000000000000000000000000000",
     R"({"GBattleReport":{"playerSnapshots":[],"roundReports":[],"unitResult":[],"battleSceneId":0,"maxRound":0,"gfxList":[],"skillList":[],"beginBuff":[],"battleVersion":""}})"},
    {"00000000000000000000", R"({"GBattleResult":{"report":null,"briefReport":null,"damage":0,"result":0}})"},
    {"0000000000000003010180af000000000000000b000000320000000400000001",
     R"({"GPlayerFightResult":{"roleId":3,"unitFightResults":[{"GUnitFightResult":{"unitId":11,"soldierCount":50,"woundSoldierCount":4,"seriousInjureSoldierCount":1}}]}})"},
    {"0000000000000009010000012c00000078",
     R"({"GUnitResult":{"unitId":9,"isAlive":true,"hp":300,"soldierCount":120}})"},
    {"00000000000000070100", R"({"GBattleSummary":{"sequence":7,"read":true,"briefs":[]}})"},
    {"0000000000000005", R"({"BattleGetReplay":{"type":10152,"serial":0,"id":5}})"},
    {"0005000300000002", R"({"BattleGetLandSummaryCount_Re":{"type":10168,"serial":0,"point":327683,"totalNum":2}})"},
    {"0000000000000000000000000000000000000000000000000000000000000000000000000001030000000000000000000000"
         "0000000000000000000000000000",
     R"({"GHero":{"uuid":0,"cardid":0,"level":0,"exp":0,"star":0,"stamina":0,"nextFreeResetTick":0,"protectionLock":false,"troop":{"GTroop":{"type":0,"count":0,"teamid":0}},"attributeValue":[],"skills":[],"fairySlots":[],"soulSlots":[],"injuryRestoreTime":0,"staminaRestoreTime":0,"heroScore":[]}})"},
    {"010000000000000005010300000001000001f400000002",
     R"({"GTroopDataUpdate":{"updatelist":[{"Key":5,"Value":{"GTroop":{"type":1,"count":500,"teamid":2}}}]}})"},
    {"0000000000000001000000020000000000000003", R"({"GFairy":{"uuid":1,"id":2,"heroId":3}})"},
    {"0000000000000009000000650100000000000000050000000300000028010000000a",
     R"({"GSoul":{"uuid":9,"id":101,"equipHeroUuids":[5],"level":3,"exp":40,"awaken":true,"maxLevel":10}})"},
    {"000000000000002a01", R"({"HeroProtectionLock":{"type":10053,"serial":0,"herouuid":42,"isLock":true}})"},
    {"00000001000000000000000500000002", R"({"TeamJoin":{"type":10121,"serial":0,"teamid":1,"herouuid":5,"pos":2}})"},
    {"0000000300", R"({"TeamRename":{"type":10131,"serial":0,"teamid":3,"team_name":""}})"},
    {"00000001010100000000000000070000012c",
     R"({"Conscription":{"type":10141,"serial":0,"teamid":1,"useRedif":true,"conscriptions":[{"Key":7,"Value":300}]}})"},
    {"0100000000000000090187da0000000000000009000000040000000000000000",
     R"({"FairySync":{"type":47700,"serial":0,"fairies":[{"Key":9,"Value":{"GFairy":{"uuid":9,"id":4,"heroId":0}}}]}})"},
    {"010000000000000007", R"({"FairyCompose_Re":{"type":47703,"serial":0,"isCrit":true,"fairyuuid":7}})"},
    {"0000000000000001000000000000000000000002",
     R"({"SoulReplace":{"type":47762,"serial":0,"herouuid":1,"slotIndex":0,"soulUuids":2}})"},
    {"010000000500000002", R"({"SoulReset_Re":{"type":47767,"serial":0,"dropInfo":[{"Key":5,"Value":2}]}})"},
    {"0101846200000007020000000100000002",
     R"({"HeroHandBookSync":{"type":49000,"serial":0,"handbooks":[{"GHandBookHero":{"cardId":7,"biographyIdList":[1,2]}}]}})"},
    {"0101c000c6710000000000000000000000",
     R"({"MarchModelSync":{"type":50802,"serial":0,"models":[{"GMarchModel":{"templateId":0,"endTick":0,"isEquipped":false,"mountTeams":[]}}],"newAddModels":[]}})"},
    {"0101846a0000000200000003",
     R"({"MarchModelActivate":{"type":50804,"serial":0,"list":[{"GKeyValueInt":{"key":2,"value":3}}]}})"},
    {"000000020100000002010900000002010800000064000000c8",
     R"({"GCityData":{"mainCityId":2,"cities":[{"Key":2,"Value":{"GCity":{"id":2,"position":{"GPosition":{"x":100,"y":200}}}}}]}})"},
    {"01000003e90187d7000003e901036162630000000200000000",
     R"({"GLandMarkData":{"landmarks":[{"Key":1001,"Value":{"GLandMark":{"point":1001,"name":"abc","type":2,"timestamp":0}}}]}})"},
    {"00000001000000020000000a0000000101",
     R"({"GStateInfo":{"stateId":1,"usedSpawnPointCount":2,"totalSpawnPointCount":10,"status":1,"enable":true}})"},
    {"01c0009cae000000000000000700000002000000000000000900000000012d0300000078000000790000007a000002580000"
         "005f010200000000000000000000000000000000000000000000",
     R"({"WorldTeamTask":{"teamInfo":{"WorldTeamInfo":{"roleId":7,"teamIndex":2,"teamId":9,"siege":0,"captainTemplateId":301}},"pathPoints":[120,121,122],"startTime":600,"timeLength":95,"mode":1,"state":2,"stationPointIndex":0,"marchModelId":0,"dispatchCorpsIndex":0,"dispatchCityId":0,"isCastleReady":false,"fightSerialNumber":0,"modelAnimState":0}})"},
    {"000000030000000000000005000000000016e360000000c8",
     R"({"ShireInfo":{"shireId":3,"ownerFactionId":5,"landHpScale":1.5,"landHpAbs":200}})"},
    {"0000000000000001000000000000000200000000000000030103616263000000040000000000000005",
     R"({"CastleTeamInfo":{"teamId":1,"teamIndex":2,"teamOwnerId":3,"teamOwnerName":"abc","teamCaptainCardId":4,"teamCaptainHeroId":5}})"},
    {"0000000000000005020102020000000a0000001401030100000001a13b8600",
     R"({"GWorldTeam":{"teamId":5,"intKeys":[1,2],"intValues":[10,20],"longKeys":[3],"longValues":[7000000000]}})"},
    {"000000070100000003020100000000000100000005",
     R"({"ExploreQuestion":{"point":7,"history":[3],"result":[true,false],"showList":[],"commitCount":1,"totalCount":5}})"},
    {"00000005010000000c01a725000000010000012c",
     R"({"SyncGuardMapInfo":{"type":10022,"serial":0,"pitchPoint":5,"data":[{"Key":12,"Value":{"GGuardInfo":{"guardState":1,"guardCount":300}}}]}})"},
    {"00000001000000020103616263", R"({"AddLandMark":{"type":11165,"serial":0,"point":1,"type":2,"name":"abc"}})"},
    {"", R"({"SyncOwnAllLand":{"type":11169,"serial":0}})"},
    {"0101aba300000003e8000000320000000301c0009cba0000000301036162630100000000000000000101",
     R"({"SyncOwnAllLand_Re":{"type":11170,"serial":0,"lands":[{"OwnLandData":{"type":11171,"serial":0,"pointIndex":1000,"hp":50,"sceneUnitTemplateId":3,"nameGroup":{"LandNameGroup":{"templateID":3,"roleName":"abc","aliasName":"","cityId":0}},"landState":1,"isOccupy":true}}]}})"},
    {"0000000300000007", R"({"FactionViewMap":{"type":39101,"serial":0,"bigVersion":3,"smallVersion":7}})"},
    {"00000000000000030000000700100004000800020101c00098bc000100010002ff01",
     R"({"FactionViewMap_Re":{"type":39102,"serial":0,"ret":0,"bigVersion":3,"smallVersion":7,"mapW":16,"mapH":4,"blockW":8,"blockH":2,"blocklist":[{"GViewBitMapBlock":{"x":1,"y":1,"defaultvalue":false,"data":[255,1]}}]}})"},
    {"0187db0000000c0000006401000003e9",
     R"({"SyncExploreItemAdd":{"type":39208,"serial":0,"data":{"GExploreItem":{"exploreItemId":12,"timeStamp":100,"hasAccept":true,"pointIndex":1001}}}})"},
    {"000004b500000003010000000100",
     R"({"WorldRoleCity":{"type":40119,"serial":0,"pointIndex":1205,"order":3,"buildingDataMap":[{"Key":1,"Value":null}]}})"},
    {"0000001101", R"({"WorldAbandonLand_Re":{"type":41016,"serial":0,"point":17,"result":true}})"},
    {"0000000502010000006402000000c8",
     R"({"WorldSyncEffect":{"type":41030,"serial":0,"point":5,"effect":[{"Key":1,"Value":100},{"Key":2,"Value":200}]}})"},
    {"00000011", R"({"WorldAbandonLand":{"type":42002,"serial":0,"point":17}})"},
    {"0000001100000003", R"({"WorldUpgradeLandSpeedUp":{"type":42011,"serial":0,"pointIndex":17,"speedUpId":3}})"},
    {"01000000010000000501000000000000000702000000640000006501000000000000000701846a0000000300000004010000"
         "000c0000",
     R"({"WorldGetMinimapInfo_Re":{"type":42019,"serial":0,"types":[{"Key":1,"Value":5}],"factionCities":[{"Key":7,"Value":[100,101]}],"countryFlag":[{"Key":7,"Value":{"GKeyValueInt":{"key":3,"value":4}}}],"factionMembers":[12],"factionBigCastle":[],"roleBuildings":[]}})"},
    {"0101c0009cb8000000010000000000000002000000000000000300000004000000050000000600000007",
     R"({"WorldAlarm":{"type":42030,"serial":0,"teams":[{"WorldAlarmTeam":{"type":1,"roleid":2,"factionid":3,"startpoint":4,"endpoint":5,"starttime":6,"timelength":7}}]}})"},
    {"01", R"({"WorldHomeCityTranslate_Re":{"type":42041,"serial":0,"result":true}})"},
    {"0101c0009cbc000000030000000000000005000000000016e360000000c8",
     R"({"WorldSyncShire":{"type":42044,"serial":0,"shireList":[{"ShireInfo":{"shireId":3,"ownerFactionId":5,"landHpScale":1.5,"landHpAbs":200}}]}})"},
    {"000000090101a71f00000001000000020000000a000000010100",
     R"({"WorldGetStateInfo_Re":{"type":42046,"serial":0,"token":9,"stateinfolist":[{"GStateInfo":{"stateId":1,"usedSpawnPointCount":2,"totalSpawnPointCount":10,"status":1,"enable":true}}],"shireinfolist":[]}})"},
    {"000000000000000100000002", R"({"WorldCorpsGuard":{"type":42109,"serial":0,"corpsTeamId":1,"guardPoint":2}})"},
    {"000000000000000501000000000000000700000064",
     R"({"WorldCorpsConscription":{"type":42125,"serial":0,"teamId":5,"troopCount":[{"Key":7,"Value":100}]}})"},
    {"0100000000000000050000007801000000000000000500000050",
     R"({"WorldGetTeamMovePreview_Re":{"type":42136,"serial":0,"teams":[{"Key":5,"Value":120}],"stamina":[{"Key":5,"Value":80}]}})"},
    {"0000000500000000000000000000001cbe991a14",
     R"({"WorldCityLordChanged":{"type":42137,"serial":0,"cityId":5,"oriLordRoleId":0,"newLordRoleId":123456789012}})"},
    {"0200000001020000000a0000000b0000000200",
     R"({"WorldGetMiniMapBuildingList_Re":{"type":42139,"serial":0,"locationMap":[{"Key":1,"Value":[10,11]},{"Key":2,"Value":[]}]}})"},
    {"000000040101c000a49c000000000000000800000002020000001e0000001f",
     R"({"WorldGetAreaOccupy_Re":{"type":42142,"serial":0,"version":4,"factionIdList":[{"GWorldAreaInfo":{"factionId":8,"colorId":2,"areaId":[30,31]}}]}})"},
    {"010000000500000002", R"({"WorldUpdateViewport_Re":{"type":42149,"serial":0,"pitch":[{"Key":5,"Value":2}]}})"},
    {"0000000300000011", R"({"WorldAttack":{"type":43000,"serial":0,"teamId":3,"point":17}})"},
    {"000000000000000301", R"({"WorldFarm_Re":{"type":46007,"serial":0,"teamId":3,"result":true}})"},
    {"010000000101c000b98d0000000300000007",
     R"({"WorldMapCityOnwerShipInfo":{"type":47504,"serial":0,"version":[{"Key":1,"Value":{"GVersion":{"bigVersion":3,"smallVersion":7}}}]}})"},
    {"010000000101c000b98f01c000b98d00000003000000080101c000b98e000004b5000000000000002a",
     R"({"WorldMapCityOnwerShipInfo_Re":{"type":47505,"serial":0,"data":[{"Key":1,"Value":{"GCityInfoData":{"version":{"GVersion":{"bigVersion":3,"smallVersion":8}},"citylist":[{"GCityInfo":{"point":1205,"factionId":42}}]}}}]}})"},
    {"0000000301c000b98d000000010000000200",
     R"({"StateMapCityOnwerShipInfo":{"type":47506,"serial":0,"stateId":3,"passVersion":{"GVersion":{"bigVersion":1,"smallVersion":2}},"cityVersion":null}})"},
    {"000004b5", R"({"GetSystemCityById":{"type":47509,"serial":0,"point":1205}})"},
    {"01c000b997000004b5000000000000002a01024162000000070000000000000029000101c000b99400000000000dbba10000"
         "015e00010000000200000000000dbba1",
     R"({"GetSystemCityById_Re":{"type":47510,"serial":0,"data":{"GCityDetailInfo":{"point":1205,"factionId":42,"factionLeaderName":"Ab","cityId":7,"firstOccupyFactionId":41,"firstOccupyFactionName":"","killRank":[{"GBattleDamage":{"roleId":900001,"damage":350}}],"damageRank":[],"titles":[{"Key":2,"Value":900001}]}}}})"},
    {"0200000001000000020001",
     R"({"WorldSetViewPort":{"type":10000041,"serial":0,"inViewports":[1,2],"outViewports":[],"incremental":true}})"},
    {"00000007000000020000000000000000",
     R"({"GPurchasedFactionShopGood":{"goodsId":7,"purchaseNum":2,"refreshTime":0}})"},
    {"03010001000000040000000201",
     R"({"GMemberOfficialQuestionData":{"result":[true,false,true],"currentQuestId":4,"totalRewardNum":2,"hasGetReward":true}})"},
    {"000000000000000701036162630000000100000000000000012c",
     R"({"FactionBossRankInfo":{"roleId":7,"roleName":"abc","rank":1,"teamInfos":[],"value":300}})"},
    {"00000000000000000000000000000000010361626300000000000000000000000000",
     R"({"GCountryBase":{"type":30036,"serial":0,"factionId":0,"countryId":0,"name":"abc","flagColor":0,"flagLogo":0,"cityId":0,"isActive":false}})"},
    {"0000000500000002010141010142",
     R"({"FactionMarkAdd":{"type":39004,"serial":0,"point":5,"type":2,"name":"A","desc":"B"}})"},
    {"00000000000000000180c90001000000070180cb00000007000000020000000000000000",
     R"({"FactionShopSync":{"type":39016,"serial":0,"factionId":0,"factionShop":{"GFactionShop":{"shopGoodsMap":[]}},"PurchasedShopGoodsMap":[{"Key":7,"Value":{"GPurchasedFactionShopGood":{"goodsId":7,"purchaseNum":2,"refreshTime":0}}}]}})"},
    {"010000000000000005010361626300000002010000000000000007",
     R"({"FactionCustomChannelUpdate":{"type":39020,"serial":0,"isCreate":true,"channel_no":5,"name":"abc","icon":2,"members":[7]}})"},
    {"000000000000000500000003", R"({"FactionScheduleVote":{"type":39041,"serial":0,"ScheduleId":5,"ItemId":3}})"},
    {"0101c000985b050000000000000007010141010142",
     R"({"GetFactionNameList_Re":{"type":39053,"serial":0,"list":[{"GetFactionNameById_Re":{"type":39003,"serial":5,"id":7,"name":"A","countryName":"B"}}]}})"},
    {"0201016100", R"({"AddFactionMemberToGroup_Re":{"type":39064,"serial":0,"failedRoles":["a",""]}})"},
    {"000000000000000201000000030000000a",
     R"({"FactionSupplyDraw_Re":{"type":47009,"serial":0,"ret":0,"supplyType":2,"drops":[{"Key":3,"Value":10}]}})"},
    {"0000000101000000000000000900",
     R"({"SupplyRewardSync":{"type":47010,"serial":0,"updateType":1,"growupdata":[{"Key":9,"Value":null}]}})"},
    {"00000001000000000000000200000003",
     R"({"FactionBossTeamJoin":{"type":52002,"serial":0,"teamIndex":1,"herouuid":2,"pos":3}})"},
    {"0000000202010161000000000000000001", R"({"GMessageInfo":{"messageType":2,"values":["a",""],"time":1}})"},
    {"00000000000000090102416c00", R"({"GFriendInfo":{"id":9,"rolename":"Al","role_head_info":null}})"},
    {"010000000000000001010000", R"({"MailWrite":{"type":19200,"serial":0,"receiver":[1],"title":"","content":""}})"},
    {"000000010000000000000014", R"({"MailGet":{"type":19210,"serial":0,"type":1,"index":0,"count":20}})"},
    {"000000010200000005000000010000000200000003",
     R"({"MailReadAll_Re":{"type":19213,"serial":0,"type":1,"drops":[{"Key":5,"Value":1},{"Key":2,"Value":3}]}})"},
    {"01c0004e250000000300000001",
     R"({"MailSyncUnreadCount":{"type":19215,"serial":0,"unreadMailsCount":{"GUnreadMailsCount":{"unreadNormalMailsCount":3,"unreadSystemMailsCount":1}}}})"},
    {"00", R"({"ChatChannelSync":{"type":47360,"serial":0,"chatChannelData":[]}})"},
    {"000000000000000100000002", R"({"MessageRead":{"type":50001,"serial":0,"timeStamp":1,"messageType":2}})"},
    {"000000", R"({"FriendDataSync":{"type":50509,"serial":0,"friendList":[],"strangerList":[],"blackList":[]}})"},
    {"01000000010000000000000005010361626300000002010000000000000007",
     R"({"CustomChannelUpdate":{"type":50550,"serial":0,"isCreate":true,"channelType":1,"channel_no":5,"name":"abc","icon":2,"members":[7]}})"},
    {"00000007010100", R"({"EpicCommentCreate":{"type":51206,"serial":0,"epicId":7,"anonymous":true,"content":""}})"},
    {"0000000100000000000000020000000101",
     R"({"EpicThumbUp":{"type":51212,"serial":0,"epicId":1,"thumbId":2,"type":1,"thumbUp":true}})"},
    {"0000000100000001000000000000000201",
     R"({"EpicThumbUp_Re":{"type":51213,"serial":0,"epicId":1,"type":1,"thumbId":2,"thumbUp":true}})"},
    {"00", R"({"GetOneEpicEvent_Re":{"type":51215,"serial":0,"eventData":null}})"},
    {"000000010103e4b8ad0102656e00000002",
     R"({"Translate":{"type":10000051,"serial":0,"sid":1,"q":"中","target":"en","targetLanguageId":2}})"},
    {"000000010000000001027a6800",
     R"({"Translate_Re":{"type":10000052,"serial":0,"sid":1,"code":0,"detectedSourceLanguage":"zh","translatedText":""}})"},
    {"0100000000002625a0", R"({"GTaxValue":{"data":[2.5]}})"},
    {"00000001010000000000000000000000000000000000000000000000000500000000000001000000000000000900",
     R"({"GPvpData":{"hideStateWinTimes":1,"receiveHideReward":true,"normalStateChallengeTimes":0,"receiveNormalReward":false,"resetChallengeTimes":0,"challengeTimes":0,"nextRefreshTimeMses":0,"nextChangeEnemyTimeMses":0,"rank":5,"rankLevel":0,"defenderTeam":null,"attackerTeam":null,"enemies":[{"Key":9,"Value":null}]}})"},
    {"000000030000000701026162",
     R"({"BuildingStart":{"type":11501,"serial":0,"point":3,"unitType":7,"aliasName":"ab"}})"},
    {"01c000b92800000001000000020100000000000000000000000000000009",
     R"({"NotifyBuildingState":{"type":47403,"serial":0,"data":{"GBuildingData":{"buildingId":1,"level":2,"isUpgrading":true,"queue":0,"startTime":0,"totalTime":0}},"totalProsperity":9}})"},
    {"0101c000b9f00000000701000000000003",
     R"({"TaskSync":{"type":47601,"serial":0,"taskList":[{"GTaskData":{"taskId":7,"finish":true,"reward":false,"isEnd":false,"data":3}}]}})"},
    {"0101c000b9fa00000005000003e8",
     R"({"TaskGroupSync":{"type":47612,"serial":0,"taskGroupList":[{"GTaskGroupData":{"id":5,"endTick":1000}}]}})"},
    {"020000000300000009", R"({"LotteryRemove":{"type":47806,"serial":0,"lotteryBoxId":[3,9]}})"},
    {"0101c000bb8100000001000003e8000101c000bb8000000002000000050100",
     R"({"SandBoxTaskSync":{"type":48002,"serial":0,"taskGroupList":[{"GSandBoxTaskGroup":{"id":1,"endTick":1000,"isEnd":false}}],"taskList":[{"GSandBoxTask":{"id":2,"data":5,"isFinish":true,"isEnd":false}}]}})"},
    {"00000007010000000500000002",
     R"({"SingleInstanceActiveSweep_Re":{"type":48426,"serial":0,"instanceId":7,"drops":[{"Key":5,"Value":2}]}})"},
    {"020000000a0000001400000001", R"({"ShellInstanceSetRead":{"type":48447,"serial":0,"Id":[10,20],"type":1}})"},
    {"02000000650000006600",
     R"({"PlayerGuideSync":{"type":50012,"serial":0,"activateGuides":[101,102],"finishedGuides":[]}})"},
    {"00000001000000000000000200000003",
     R"({"PvpTeamJoin":{"type":51028,"serial":0,"teamType":1,"herouuid":2,"pos":3}})"},
    {"0000000700000003", R"({"WorkShedStart":{"type":51312,"serial":0,"workerId":7,"workPoint":3}})"},
    {"020000000100000002", R"({"WorkShedGetResource":{"type":51316,"serial":0,"workPoints":[1,2]}})"},
    {"0101c000c99100000001000000020000000000000000",
     R"({"ActivitySyncBriefInfo":{"type":51700,"serial":0,"briefs":[{"ActivityBriefInfo":{"id":1,"state":2,"changeTime":0,"startTime":0}}]}})"},
    {"0101016100000002", R"({"SyncActivityLuckyDogShow":{"type":51704,"serial":0,"resultShow":["a"],"syncType":2}})"},
};
// clang-format on

TEST_F(Catalogue, SamplesReadAndWrite) {
    // Each sample is read from its bytes, compared as text and written again. Because the expected
    // bytes are fixed, reading and writing can't drift together unnoticed.
    for (auto& [wire, text] : SAMPLES) {
        SCOPED_TRACE(text);
        // The text starts with a brace and a quote, so the class name begins at index 2 and ends
        // before the next quote. For GPosition that quote is at index 11, which gives substr(2,
        // 9).
        const base::Schema* schema = Find(text.substr(2, text.find('"', 2) - 2));
        ASSERT_TRUE(schema);
        OctetsStream stream;
        // Turns each pair of digits into one byte: fffffffd00000007 becomes ff, ff, ff, fd and so
        // on, eight bytes in all. stoi needs a std::string, hence the copy of the view, and
        // returns an int, hence the cast. An empty wire leaves the stream empty, as KeepAlive
        // needs. With an odd number of digits the last one would become a byte of its own, and the
        // final comparison would fail.
        for (size_t i = 0; i < wire.size(); i += 2)
            stream.push_back(static_cast<uint8_t>(std::stoi(std::string(wire.substr(i, 2)), nullptr, 16)));

        // The class has to come from the text, since the bytes of the outer object name neither
        // its class nor its serial. For the same reason the outer messages in the table all show
        // serial 0.
        auto data = New(*schema);
        data->unmarshal(stream);
        // Bytes left over mean that the class reads fewer or shorter fields than the sample has.
        EXPECT_TRUE(stream.eos());
        // A match here isn't enough. ToString shows the same empty text for a missing string, sent
        // as 00, and for one of length 0, sent as 0100. MailWrite has both: its title is 0100 and
        // its content 00.
        EXPECT_EQ(data->ToString(), text);
        // Checks what the text can't show. The object must remember whether a string was missing
        // or empty, must write the hidden response and token of Response as they were read, and
        // must keep a null object as 00, as in WorldRoleCity, rather than put a new one in its
        // place.
        EXPECT_EQ(Wire(*data), wire);
    }
}

}  // namespace
}  // namespace Vortel
