/*
 * Converts a small network report, built by hand, into the form that playback reads, once straight
 * from memory and once by way of a file. Sample makes the input and ExpectSample checks the result
 * of both paths, so a value changed in one has to change in the other. The input mixes nested
 * effects with null entries, which the conversion must survive without passing them on.
 */
#include "battle/report/battle_report.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/files.h"
#include "net/messages/GBuffEvent.h"
#include "net/messages/GDamageEffect.h"
#include "net/messages/GDieEffect.h"
#include "net/messages/GHealFailEffect.h"
#include "net/messages/GSkillReleaseEvent.h"
#include "net/messages/GTriggerSkillEffect.h"

namespace Server::Battle::Report {

using namespace Vortel::Realm;

// Two nestings matter here: a death inside a damage effect's list, and a skill release inside a
// trigger inside a buff event. They show that the conversion descends through effects and events
// alike.
base::Shared<GBattleReport> Sample() {
    auto side = base::MakeShared<GPlayerSnapshot>();
    side->roleId = 7;
    side->name = "Ann";
    side->factionName = "Wolves";
    side->units.push_back(base::MakeShared<GUnitSnapshot>());

    auto die = base::MakeShared<GDieEffect>();
    die->targetId = 3;
    auto damage = base::MakeShared<GDamageEffect>();
    damage->targetId = 3;
    damage->effectIdType = 2;
    damage->damage.push_back(base::MakeShared<GDamageData>());
    damage->targetAfterEffect.push_back(die);
    // A null group is expected to come out as an empty one, since scopeEffect is no pointer in the
    // converted effect.
    damage->scopeEffect = nullptr;
    auto group = base::MakeShared<GBaseEffectGroup>();
    group->effects.push_back(damage);

    auto triggered = base::MakeShared<GSkillReleaseEvent>();
    triggered->skillGroupId = 12;
    auto trigger = base::MakeShared<GTriggerSkillEffect>();
    trigger->events.push_back(triggered);
    auto buff = base::MakeShared<GBuffEvent>();
    buff->effects.push_back(trigger);
    buff->effects.push_back(nullptr);

    auto skill = base::MakeShared<GSkillReleaseEvent>();
    skill->skillGroupId = 11;
    skill->skillType = int(Constant::SkillType(1));
    skill->effectGroups.push_back(group);
    auto unit = base::MakeShared<GUnitReport>();
    unit->events.push_back(skill);
    unit->events.push_back(buff);
    auto round = base::MakeShared<GRoundReport>();
    round->unitReports.push_back(unit);

    auto report = base::MakeShared<GBattleReport>();
    report->playerSnapshots.push_back(side);
    report->roundReports.push_back(round);
    report->skillList = {4, 5, 4};
    return report;
}

// A failed ASSERT leaves only this function, so the calling test carries on after it.
void ExpectSample(const BattleReport& report) {
    auto& side = *report.playerSnapshots.at(0);
    EXPECT_EQ(side.name, "Ann");
    // Sample sets factionName but no guildName, so the empty name shows that the one isn't taken
    // for the other.
    EXPECT_EQ(side.guildName, "");
    EXPECT_EQ(side.units.size(), 1u);
    EXPECT_EQ(report.skillList, (std::vector{4, 5, 4}));

    auto& events = report.roundReports.at(0)->unitReports.at(0)->events;
    ASSERT_EQ(events.size(), 2u);
    auto skill = std::dynamic_pointer_cast<SkillReleaseEvent>(events[0]);
    ASSERT_TRUE(skill);
    EXPECT_EQ(skill->skillGroupId, 11);
    EXPECT_EQ(skill->skillType, Constant::SkillType(1));
    auto damage = std::dynamic_pointer_cast<DamageEffect>(skill->effectGroups.at(0)->effects.at(0));
    ASSERT_TRUE(damage);
    EXPECT_EQ(damage->effectIdType, BaseEffect::EffectIdType::E_SkillEffect);
    EXPECT_EQ(damage->damage.size(), 1u);
    EXPECT_TRUE(damage->scopeEffect.effects.empty());
    EXPECT_TRUE(std::dynamic_pointer_cast<DieEffect>(damage->targetAfterEffect.at(0)));

    auto buff = std::dynamic_pointer_cast<BuffEvent>(events[1]);
    // Sample put two effects in; the null one is dropped rather than kept as a gap.
    ASSERT_EQ(buff->effects.size(), 1u);
    auto trigger = std::dynamic_pointer_cast<TriggerSkillEffect>(buff->effects[0]);
    EXPECT_EQ(std::dynamic_pointer_cast<SkillReleaseEvent>(trigger->events.at(0))->skillGroupId, 12);
}

TEST(Report, KeepsWhatPlaybackReads) {
    ExpectSample(*BattleReportDataConverter::BattleReportConvert(*Sample()));
    EXPECT_TRUE(BattleReportDataConverter::BattleReportConvert(GBattleReport())->roundReports.empty());
}

TEST(Report, IsReadFromAFile) {
    const std::string file = std::filesystem::temp_directory_path() / "battle_report_test.bin";
    Vortel::Common::OctetsStream stream;
    Sample()->marshal(stream);
    const std::string bytes(stream.begin(), stream.end());

    // Bytes after the end of the report are ignored, while a report cut in half throws.
    engine::Files::Write(file, bytes + "more");
    ExpectSample(*BattleReportDataConverter::BattleReportConvert(*BattleReportDataConverter::LoadBinaryReport(file)));
    engine::Files::Write(file, bytes.substr(0, bytes.size() / 2));
    EXPECT_THROW(BattleReportDataConverter::LoadBinaryReport(file), Vortel::Common::MarshalException);
    std::filesystem::remove(file);
    // With the file gone, just some exception is asked for, not a particular type.
    EXPECT_ANY_THROW(BattleReportDataConverter::LoadBinaryReport(file));
}

}  // namespace Server::Battle::Report
