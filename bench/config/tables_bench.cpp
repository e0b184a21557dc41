// Reading and writing table files, against the code that Protocol Buffers generates for the same data.
#include "bench/config/reference.pb.h"
#include "bench/ratio.h"
#include "bench/reference.h"
#include "config/coded_stream.h"
#include "config/tables/CardTemplate.h"
#include "config/tables/HeroTemplate.h"
#include "config/tables/ModelActionData.h"
#include "config/tables/ModelActionIntervalTime.h"
#include "config/tables/ModelWeaponData.h"

namespace GameConfiguration {
namespace {

using base::MakeShared;
using base::Shared;

constexpr int RECORDS = 20'000;

// Depends on i alone, so repeated calls give equal records. The remainders make some values recur:
// card 1234 has the icon card_icon_334, profession 4 and rarity 4.
Shared<CardTemplate> MakeCard(int i) {
    auto card = MakeShared<CardTemplate>();
    card->Id = 300'000 + i;
    card->ItemType = Constant::ItemType::CARD;
    card->ItemName = "Card/Name/" + std::to_string(card->Id);
    card->Icon = "card_icon_" + std::to_string(i % 900);
    card->Desc = "Card/Description/" + std::to_string(card->Id);
    card->ShowType = Constant::ItemBagShowType::Other;
    card->Provenances = {3, 5, 6};
    card->HeroId = 20'000 + i;
    card->Profession = i % 6;
    card->Cost = 2.5f;
    card->Rarity = i % 5;
    card->CampId = 1 + i % 4;
    card->RaceId = 1 + i % 4;
    card->SkillGroupIds = {4'000 + i, 4'100 + i, 4'200 + i};
    card->AttributeId = 70'000 + i;
    card->SoulSlotCondition = {1, 10, 20};
    card->SoldierIds = {11, 12, 13};
    card->WinString = "Card/Win/" + std::to_string(i % 40);
    card->CanBattle = true;
    return card;
}

// Holds nine smaller records: six actions, two interval times and one weapon. A table of 20,000
// heroes therefore has 180,000 of them to allocate, while a card has no nested records.
Shared<HeroTemplate> MakeHero(int i) {
    auto hero = MakeShared<HeroTemplate>();
    hero->Id = 20'000 + i;
    hero->ModelId = 900 + i % 300;
    hero->Scale = 1.2f;
    for (int action = 1; action <= 6; ++action) {
        auto data = MakeShared<ModelActionData>();
        data->ActionType = Constant::ModelActionType(action);
        data->ActionName = "Action" + std::to_string(action);
        hero->Actions.push_back(data);
    }
    for (int action = 5; action <= 6; ++action) {
        auto time = MakeShared<ModelActionIntervalTime>();
        time->ActionType = Constant::ModelActionType(action);
        time->IntervalTime = 0.4f;
        hero->IntervalTimes.push_back(time);
    }
    auto weapon = MakeShared<ModelWeaponData>();
    weapon->WeaponGOName = "Sword|Shield";
    hero->Weapons.push_back(weapon);
    return hero;
}

// Compares one kind of record with its Protocol Buffers counterpart in reading, writing and
// memory. The three measurements hold lambdas that capture this, so an object mustn't be copied or
// moved.
template <class Record, class Reference>
struct Measurements {
    using Table = std::vector<Shared<Record>>;

    Measurements(const std::string& name, Shared<Record> (*make)(int))
        : make(make),
          reading("reading " + name, 1,
                  [this] {
                      return bench::Measurement{[this] { ReadOurs(); }, [this] { ReadReference(); }};
                  }),
          writing("writing " + name, 1,
                  [this] {
                      // WriteOurs and WriteReference don't call Prepare themselves, as the two
                      // readers do. Without this call they would write empty tables if no reading
                      // came first.
                      Prepare();
                      return bench::Measurement{[this] { WriteOurs(); }, [this] { WriteReference(); }};
                  }),
          memory("memory of " + name, 1.5, [this] {
              return bench::MemoryOf([this] { return ReadOurs(); }) /
                     bench::MemoryOf([this] { return ReadReference(); });
          }) {}

    void Prepare() {
        // Lets the work happen once. The test also ends a recursion: ReadOurs and ReadReference
        // call Prepare, and Prepare calls them below, when the table is already full.
        if (!table.empty()) return;
        for (int i = 0; i < RECORDS; ++i) {
            table.push_back(make(i));
            bench::CopyTo(*reference.add_records(), *table.back());
        }
        // Both files must be written before the records can be read back from them.
        WriteOurs();
        WriteReference();
        // Replaces the records made above with the same ones as read from the files. The new records are read
        // before the old ones are freed: otherwise they would be scattered over the gaps that the old ones leave.
        Table read = ReadOurs();
        // The temporary message takes over the old records and frees them at the end of this
        // statement.
        reference.Swap(ReadReference().get());
        table.swap(read);
    }

    Table ReadOurs() {
        Prepare();
        Table read;
        // The limit is tested before each record, so an empty file gives an empty table.
        for (CodedInputStream input(file.Bytes()); !input.ReachedLimit();) {
            read.push_back(MakeShared<Record>());
            input.ReadConfiguration(*read.back());
        }
        return read;
    }
    std::unique_ptr<Reference> ReadReference() {
        Prepare();
        auto read = std::make_unique<Reference>();
        read->ParseFromString(referenceFile);
        return read;
    }
    void WriteOurs() {
        // Without this, each run would add 20,000 records to those of the run before.
        file.Clear();
        for (auto& record : table) file.WriteConfiguration(*record);
    }
    // SerializeToString replaces what the string held, so nothing has to be cleared first.
    void WriteReference() { reference.SerializeToString(&referenceFile); }

    Shared<Record> (*make)(int);
    Table table;
    Reference reference;
    CodedOutputStream file;
    std::string referenceFile;
    // These come after the data that their lambdas use, since members are constructed in the order
    // of declaration and destroyed in reverse.
    bench::Ratio reading, writing;
    bench::Figure memory;
};

Measurements<CardTemplate, reference::CardTable> cards("a table of 20,000 cards", MakeCard);
Measurements<HeroTemplate, reference::HeroTable> heroes("a table of 20,000 heroes", MakeHero);

}  // namespace
}  // namespace GameConfiguration
