// The cost of reading and writing messages, compared with the code that Protocol Buffers generates for the same data.
#include "bench/net/reference.pb.h"
#include "bench/ratio.h"
#include "bench/reference.h"
#include "net/messages/GAddBuffEffect.h"
#include "net/messages/GBattleReport.h"
#include "net/messages/GDamageEffect.h"
#include "net/messages/GSkillReleaseEvent.h"
#include "net/messages/SyncOwnAllLand_Re.h"
#include "net/registries.h"

namespace Vortel::Realm {
namespace {

using base::MakeShared;
using base::Shared;
using Common::OctetsStream;

// Derives all values from i, so that each run of the benchmark gets the same data. For i = 12 the
// target is 7,000,000,000, the owner 7,000,000,001 and hpChange 31,400 + 204 = 31,604. As 12 is a
// multiple of 4, a buff with buffId 512 is added.
Shared<GDamageEffect> MakeDamage(int i) {
    auto effect = MakeShared<GDamageEffect>();
    effect->targetId = 7'000'000'000 + i % 12;
    effect->ownerId = 7'000'000'000 + i % 11;
    effect->effectIdType = 2;
    effect->effectId = 10'000 + i % 300;
    auto damage = MakeShared<GDamageData>();
    damage->damageType = 1 + i % 3;
    damage->hpChange = 31'400 + i * 17 % 9'000;
    damage->soldiersChange = 300 + i % 90;
    damage->soldiersWoundChange = 120;
    damage->soldiersSeriousChange = 80;
    damage->damageFromSkillGroupId = 2'000 + i % 50;
    damage->gethitEffectId = 3;
    effect->damage.push_back(damage);
    if (i % 4 == 0) {
        auto buff = MakeShared<GAddBuffEffect>();
        buff->targetId = effect->targetId;
        buff->buffId = 500 + i % 20;
        buff->buffUid = 90'000 + i;
        buff->remainRound = 2;
        effect->targetAfterEffect.push_back(buff);
    }
    return effect;
}

// The unit ids of camp 0 end in 0 to 5 and those of camp 1 in 6 to 11. These are the twelve ids
// that MakeReport uses for its turns and MakeDamage for its targets, so change them together.
Shared<GPlayerSnapshot> MakePlayer(int camp) {
    auto player = MakeShared<GPlayerSnapshot>();
    player->roleId = 900'000'000'000 + camp;
    player->camp = camp;
    player->name = "Commander of the West";
    player->factionName = "Riders";
    for (int i = 0; i < 6; ++i) {
        auto unit = MakeShared<GUnitSnapshot>();
        unit->unitId = 7'000'000'000 + camp * 6 + i;
        unit->name = "Hero " + std::to_string(i);
        unit->cardId = 3'000 + i;
        unit->level = 40;
        // Gives 40 fractional and whole values from 0 to 487.5.
        for (int attribute = 0; attribute < 40; ++attribute) unit->datas.push_back(attribute * 12.5);
        unit->heroScore[1] = 5'000;
        unit->heroScore[2] = 6'000;
        player->units.push_back(unit);
    }
    return player;
}

// Makes a report of about 100 KB, like that of a long battle.
Shared<GBattleReport> MakeReport() {
    auto report = MakeShared<GBattleReport>();
    report->playerSnapshots = {MakePlayer(0), MakePlayer(1)};
    report->battleVersion = "1.0.12";
    int effects = 0;
    for (int i = 0; i < 9; ++i) {
        auto round = MakeShared<GRoundReport>();
        round->round = i;
        for (int turn = 0; turn < 12; ++turn) {
            auto unit = MakeShared<GUnitReport>();
            unit->unitId = 7'000'000'000 + turn;
            auto skill = MakeShared<GSkillReleaseEvent>();
            skill->unitId = unit->unitId;
            skill->skillGroupId = 2'000 + turn;
            skill->coolDownMax = 3;
            auto group = MakeShared<GBaseEffectGroup>();
            // The number goes on through all rounds, which makes 9 * 12 * 6 = 648 effects with
            // different mixes of values. Every fourth has a buff, 162 in all.
            for (int target = 0; target < 6; ++target) group->effects.push_back(MakeDamage(effects++));
            skill->effectGroups.push_back(group);
            unit->events.push_back(skill);
            round->unitReports.push_back(unit);
        }
        report->roundReports.push_back(round);
    }
    return report;
}

Shared<SyncOwnAllLand_Re> MakeLands() {
    auto push = MakeShared<SyncOwnAllLand_Re>();
    for (int i = 0; i < 500; ++i) {
        auto land = MakeShared<OwnLandData>();
        land->pointIndex = 1'200'000 + i * 31;
        land->hp = 10'000;
        land->sceneUnitTemplateId = 400 + i % 60;
        land->landState = i % 5;
        land->isOccupy = true;
        // nameGroup isn't made here, so a new OwnLandData has to come with one.
        land->nameGroup->templateID = 400 + i % 60;
        land->nameGroup->roleName = "Commander " + std::to_string(i % 40);
        land->nameGroup->cityId = i % 90;
        push->lands.push_back(land);
    }
    return push;
}

// Holds one record in both formats: as bytes of our own format in wire, and as a Protocol Buffers
// message with its bytes in referenceWire. Both readers thus start from the same data.
template <class Ours, class Reference>
struct Comparison {
    explicit Comparison(const Ours& record) {
        record.marshal(wire);
        bench::CopyTo(reference, record);
        reference.SerializeToString(&referenceWire);
        // Writes the record that was read back, so written has held a whole message before any
        // timing starts, as referenceWire has.
        ReadOurs()->marshal(written);
    }

    Shared<Ours> ReadOurs() {
        // Reading moves the position of the stream forward. Without this, a second read would
        // start where the first one ended. The position is shared state, so two reads mustn't
        // overlap.
        wire.position(0);
        auto read = MakeShared<Ours>();
        read->unmarshal(wire);
        return read;
    }
    std::unique_ptr<Reference> ReadReference() {
        auto read = std::make_unique<Reference>();
        read->ParseFromString(referenceWire);
        return read;
    }

    OctetsStream wire, written;
    Reference reference;
    std::string referenceWire;
};

// Registers three measurements for one kind of message. Their functions capture this, so an object
// of this type must not move and must live until main has finished, as the globals below do.
template <class Ours, class Reference>
struct Measurements {
    explicit Measurements(const std::string& name, Shared<Ours> (*make)())
        : make(make),
          reading("reading " + name, 1,
                  [this] {
                      return bench::Measurement{[this] { Data().ReadOurs(); }, [this] { Data().ReadReference(); }};
                  }),
          writing("writing " + name, 1,
                  [this] {
                      // The record is read while the measurement is prepared, so just the writing
                      // is timed.
                      auto ours = [this, record = Data().ReadOurs()] {
                          // marshal appends to the stream, so without this each repetition would
                          // make it longer.
                          Data().written.clear();
                          record->marshal(Data().written);
                      };
                      return bench::Measurement{ours,
                                                [this] { Data().reference.SerializeToString(&Data().referenceWire); }};
                  }),
          memory("memory of " + name, 1.5, [this] {
              // Each function returns the record that it has read, so the whole object with its
              // parts is compared, not its bytes on the wire.
              return bench::MemoryOf([this] { return Data().ReadOurs(); }) /
                     bench::MemoryOf([this] { return Data().ReadReference(); });
          }) {}

    // Builds the data at the first use. The constructor runs during static initialization, when
    // globals of other source files may not exist yet, and a measurement that the filter leaves
    // out needs no data. The registrations come first, because the constructor of Comparison
    // already reads a record.
    Comparison<Ours, Reference>& Data() {
        if (!data) {
            DataList::RegisterDatas();
            ProtocolList::RegisterProtocols();
            data = std::make_unique<Comparison<Ours, Reference>>(*make());
        }
        return *data;
    }

    std::unique_ptr<Comparison<Ours, Reference>> data;
    // Kept until Data() needs it, which calls it once.
    Shared<Ours> (*make)();
    bench::Ratio reading, writing;
    bench::Figure memory;
};

Measurements<GBattleReport, reference::GBattleReport> report("a battle report", MakeReport);
Measurements<SyncOwnAllLand_Re, reference::SyncOwnAllLand_Re> lands("a push of 500 lands", MakeLands);

}  // namespace
}  // namespace Vortel::Realm
