/*
 * Checks the binary form of configuration records, which is a length of four bytes followed by
 * fields behind their tags. Written and Read take a record to bytes and back, and Filler goes
 * through a record's schema to fill it without knowing its type. The tests lead from round trips
 * of all registered records and exact bytes to input that is unknown, out of order or damaged.
 * Such input is either skipped or refused with a CodedStreamError.
 */
#include "config/configuration.h"

#include <gmock/gmock.h>

#include <random>

#include "base/log.h"
#include "base/type.h"
#include "config/coded_stream.h"
#include "config/tables/CardTemplate.h"
#include "config/tables/ChangeCondition.h"
#include "config/tables/GFXEffectData.h"
#include "config/tables/HeroTemplate.h"
#include "config/tables/ModelActionData.h"
#include "config/tables/SkillTargetData.h"
#include "config/tables/catalogue.h"

namespace GameConfiguration {
namespace {

using base::As;
using base::Kind;
using Bytes = std::vector<uint8_t>;

// Copies the bytes, because the stream that owns them ends with this function.
template <class Record>
Bytes Written(const Record& record) {
    CodedOutputStream output;
    output.WriteConfiguration(record);
    return {output.Bytes().begin(), output.Bytes().end()};
}

// Also demands that the record uses up its input, so a wrong length shows even if all fields are
// right.
void Read(IGameConfigurationBase& record, const Bytes& bytes) {
    CodedInputStream input(bytes);
    input.ReadConfiguration(record);
    EXPECT_TRUE(input.ReachedLimit());
}

// Gives each field a value of its own, and each list two elements.
struct Filler {
    // Runs on through nested records and lists, so that two numeric fields mixed up by reading or
    // writing would be noticed.
    int count = 0;

    void Fill(base::Record& record) {
        // A schema lists only the fields of its own class, so those of the base classes come from
        // its parents.
        for (auto* schema = &record.GetSchema(); schema; schema = schema->parent)
            for (auto& field : schema->fields) Fill(*field.type, field.In(record));
    }
    void Fill(const base::ValueType& type, void* value) {
        const int number = ++count;
        if (type.kind == Kind::Bool) As<bool>(value) = true;
        if (type.kind == Kind::Int) As<int32_t>(value) = number;
        if (type.kind == Kind::Long) As<int64_t>(value) = number;
        if (type.kind == Kind::Float) As<float>(value) = float(number);
        if (type.kind == Kind::String) As<base::Text>(value) = std::to_string(number);
        // Must follow the plain kinds, whose running number it overwrites: a number without a name
        // would read back as zero. With three members, number 7 picks the one at index 7 % 3 = 1.
        if (auto* names = type.enumeration) As<int32_t>(value) = names->members[number % names->members.size()].value;
        if (type.record) {
            auto* record = type.record->create();
            // The field takes ownership first, and the record is then filled in place through the
            // raw pointer.
            As<base::SharedAny>(value) = base::SharedAny(record);
            Fill(*record);
        }
        if (!type.container) return;
        // Makes room for two elements. Their type isn't known here, so the pointer moves on by the
        // container's stride in bytes.
        auto* element = static_cast<char*>(type.container->renew(value, 2));
        for (int i = 0; i < 2; ++i, element += type.container->stride) Fill(*type.element, element);
    }
};

TEST(Configuration, EveryRecordRoundTrips) {
    for (auto* schema : Schemas()) {
        SCOPED_TRACE(schema->name);
        auto create = [&] { return base::SharedCast<IGameConfigurationBase>(base::SharedAny(schema->create())); };
        auto empty = create(), full = create(), filled = create(), read = create();
        full->MergeFrom(empty.get());  // copying also creates the nested records that are null
        Filler().Fill(*filled);
        for (auto& record : {empty, full, filled}) {
            Bytes bytes = Written(*record);
            // CalculateSize() leaves out the four bytes of the length in front.
            EXPECT_EQ(record->CalculateSize() + 4, int32_t(bytes.size()));
            // All three records are read into the same object, so anything wrongly left over from
            // the one before can show up in the bytes compared next.
            Read(*read, bytes);
            EXPECT_EQ(Written(*read), bytes);
        }
    }
    for (auto* values : Enums()) {
        const auto* type = base::Type::Find("GameConfiguration." + std::string(values->name));
        EXPECT_TRUE(type && type->IsEnum()) << values->name << " is known to scripts";
    }
}

TEST(Configuration, FieldsStandBehindTheirTags) {
    ChangeEvent event;
    event.EventId = 7;
    // A tag takes two bytes, a bool one and an int four: 2 + 1 + 2 + 4 = 9.
    EXPECT_EQ(event.CalculateSize(), 9);
    EXPECT_EQ(Written(event), Bytes({9, 0, 0, 0, 0x83, 0x5D, 0, 0xA0, 0x8C, 7, 0, 0, 0}));

    ChangeCondition condition;
    // An empty list, unlike a null one.
    condition.TimePoints = {};
    condition.EventIds.push_back(base::MakeShared<ChangeEvent>());
    // The list of events takes 19 bytes: start tag 2, tag of the element 2, its length 4, its
    // content 9 and end tag 2. The empty list adds only its start and end tags, 4 bytes, which
    // makes 23. Those two tags are what lets it read back as empty instead of null.
    EXPECT_EQ(Written(condition), Bytes({23, 0,    0,    0, 0x54, 0x1A, 0x46, 0xE4, 9,    0,    0,    0,    0x83, 0x5D,
                                         0,  0xA0, 0x8C, 0, 0,    0,    0,    0x55, 0x1A, 0x94, 0x09, 0x95, 0x09}));
    ChangeCondition read;
    Read(read, Written(condition));
    EXPECT_EQ(read.EventIds.size(), 1u);
    EXPECT_FALSE(read.TimePoints.IsNull());

    // A list can't hold null elements in the binary form. Computing the size fails just as writing
    // does.
    condition.EventIds = {nullptr};
    EXPECT_THROW(condition.CalculateSize(), std::logic_error);
    EXPECT_THROW(Written(condition), std::logic_error);
}

TEST(Configuration, DerivedRecordsBeginWithTheirBase) {
    CardTemplate card;
    card.Id = 12;
    card.ItemName = "key";
    card.SkillGroupIds = {1, 2, 3};
    CardTemplate read;
    Read(read, Written(card));
    EXPECT_EQ(read.GetId(), 12);
    EXPECT_EQ(read.ItemName.Key, "key");
    EXPECT_THAT(read.SkillGroupIds, testing::ElementsAre(1, 2, 3));
    // A list that was never set stays null after reading.
    EXPECT_TRUE(read.Provenances.IsNull());

    ItemTemplate item;
    // A card is also an item, so the item takes over the fields it shares with it.
    item.MergeFrom(&card);
    EXPECT_EQ(item.Id, 12);
    card.MergeFrom(&item);  // an item isn't a card, so nothing is copied
    EXPECT_EQ(card.SkillGroupIds.size(), 3u);
    // Merging a record into itself must neither clear its lists nor double them.
    card.MergeFrom(&card);
    EXPECT_THAT(card.SkillGroupIds, testing::ElementsAre(1, 2, 3));
}

TEST(Configuration, WhatARecordDoesNotKnowIsSkipped) {
    base::LogCapture log;
    // Of the 27 bytes below, 12 belong to the unknown array, 6 to the first EventId, 3 to the bool
    // and 6 to the second EventId.
    ChangeEvent event;
    // An unknown array that holds another one, the fields in the wrong order, one of them twice.
    Read(event, {27,   0,    0, 0, 0x14, 0x11, 0x24, 0x22, 0x25, 0x22, 0x32, 0x33, 1, 'a', 0x15, 0x11,
                 0xA0, 0x8C, 1, 0, 0,    0,    0x83, 0x5D, 2,    0xA0, 0x8C, 9,    0, 0,   0});
    // The byte read here is 2, and it counts as true.
    EXPECT_TRUE(event.MustConfrom);
    // The later of the two values, 1 and 9, wins.
    EXPECT_EQ(event.EventId, 9);
    // Several mismatches in one record give a single message.
    EXPECT_EQ(log.Count("ChangeEvent 与代码存在不匹配现象"), 1);
}

TEST(Configuration, NumbersWithoutANameReadAsZero) {
    SkillTargetData target;
    target.TargetType = Constant::SkillTargetType(12345);
    SkillTargetData read;
    // Starts with a named value, so that the zero must come from reading and not from a field left
    // alone.
    read.TargetType = Constant::SkillTargetType::E_Enemy;
    Read(read, Written(target));
    EXPECT_EQ(int(read.TargetType), 0);
}

TEST(Configuration, MalformedRecordsFailWithATextThatSaysWhy) {
    struct Case {
        Bytes bytes;
        const char* text;
    };
    // The first four bytes are the length: -1 in the first row, and 9 with a single byte behind it
    // in the second. In the fourth row the length inside the list would need four bytes where two
    // are left. In the fifth the limit falls right after the start tag of the list, so its end tag
    // lies outside. The next two have an end tag without a start and one that belongs to another
    // start, and the last gives an unknown field the length -1.
    for (auto& [bytes, text] : std::vector<Case>{
             {{0xFF, 0xFF, 0xFF, 0xFF}, "Buffer Size Negative"},
             {{9, 0, 0, 0, 1}, "TruncatedMessage"},
             {{4, 0, 0, 0, 0, 0, 0, 0}, "InvalidTag"},
             {{4, 0, 0, 0, 0x54, 0x1A, 0x46, 0xE4, 0x55, 0x1A}, "Unable to read beyond the end of the stream."},
             {{2, 0, 0, 0, 0x54, 0x1A, 0x55, 0x1A}, "Truncated Message"},
             {{2, 0, 0, 0, 0x15, 0x11}, "SkipLastField called on an end-group tag"},
             {{4, 0, 0, 0, 0x14, 0x11, 0x25, 0x22}, "Mismatched end-group tag."},
             {{6, 0, 0, 0, 0x16, 0x11, 0xFF, 0xFF, 0xFF, 0xFF}, "NegativeSize"},
         }) {
        ChangeCondition condition;
        CodedInputStream input(bytes);
        try {
            input.ReadConfiguration(condition);
            ADD_FAILURE() << text;
        } catch (const CodedStreamError& error) {
            EXPECT_STREQ(error.what(), text);
        }
    }
}

TEST(Configuration, DamagedRecordsAreReadOrRefused) {
    HeroTemplate hero;
    // Nested records with texts give the damage below many lengths and tags to hit.
    for (int i = 0; i < 3; ++i) {
        hero.Actions.push_back(base::MakeShared<ModelActionData>());
        hero.Actions.back()->ActionName = "Attack";
    }
    const Bytes whole = Written(hero);
    base::LogCapture log;
    // The fixed seed makes every run damage the same bytes.
    std::minstd_rand random(1);
    int refused = 0;
    for (int i = 0; i < 20'000; ++i) {
        Bytes damaged = whole;
        // Changes one to three bytes. 0x00, 0x04, 0x7F and 0xFF are each drawn about one time in
        // five, the remaining fifth being a random byte, so lengths often become zero, negative or
        // very large.
        for (int changes = 1 + random() % 3; changes > 0; --changes)
            damaged[random() % damaged.size()] = std::array{0x00, 0x04, 0x7F, 0xFF, int(random() % 256)}[random() % 5];
        // Every fourth round also cuts the end off, at times leaving no bytes at all.
        if (i % 4 == 0) damaged.resize(random() % damaged.size());
        HeroTemplate read;
        CodedInputStream input(damaged);
        try {
            input.ReadConfiguration(read);
            // Whatever is accepted must be a whole record that can be written again at the size it
            // computes. An exception other than CodedStreamError fails the test.
            EXPECT_EQ(Written(read).size(), size_t(read.CalculateSize()) + 4);
        } catch (const CodedStreamError&) {
            ++refused;
        }
    }
    // Both outcomes have to occur, or the damage would test only one of them.
    EXPECT_GT(refused, 1000);
    EXPECT_LT(refused, 20'000);
}

TEST(Configuration, EngineVectorsAreKeptFromTheFirstCall) {
    GFXEffectData effect;
    // With Position still null this gives zero and keeps it. The position set afterwards is no
    // longer seen, so Position must be complete before the first call.
    EXPECT_EQ(effect.EPosition(), base::Vector3(0));
    effect.Position = base::MakeShared<CVector3>();
    effect.Position->X = 5;
    EXPECT_EQ(effect.EPosition(), base::Vector3(0));
}

TEST(Configuration, TextsHaveTheirLengthInGroupsOfSevenBits) {
    // A length up to 127 fits in one byte, so 127 letters take 128. A length of 128 needs two
    // bytes, and 16384, which is 2 to the power of 14, needs three: 16384 + 3 = 16387.
    for (auto [length, size] : {std::pair{0, 1}, {127, 128}, {128, 130}, {16384, 16387}}) {
        CodedOutputStream output;
        output.WriteString(std::string(length, 'x'));
        EXPECT_EQ(int(output.Bytes().size()), size);
        EXPECT_EQ(CodedOutputStream::ComputeStringSize(std::string(length, 'x')), size);
        EXPECT_EQ(CodedInputStream(output.Bytes()).ReadString().size(), size_t(length));
    }
}

}  // namespace
}  // namespace GameConfiguration
