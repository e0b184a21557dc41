#include "battle/playback/playback.h"

#include "base/class_name.h"
#include "base/format.h"
#include "battle/battle_manager.h"
#include "battle/config.h"
#include "battle/debug_battle.h"
#include "battle/presentation/cut_ins.h"
#include "battle/presentation/unit_indicators.h"
#include "battle/units/battle_unit_manager.h"
#include "core/net_data_manager.h"
#include "engine/frame_loop.h"

namespace Client::Battle {

using namespace Report;
using engine::Routine;
using Unit::BattleUnitManager;

static ClientBattleManager& Manager() {
    return ClientBattleManager::Instance();
}
Playback& Battle() {
    return Manager().GetPlayback();
}
static DebugBattle& Watchdog() {
    return DebugBattle::Instance();
}

// Logs an exception that escapes the part, so that the battle goes on.
static Routine Guarded(Routine part, std::string name) {
    try {
        co_await std::move(part);
    } catch (...) {
        engine::LogEscaped(name);
    }
}

// Time.

void Playback::Update(float deltaTime, float speed) {
    now_ += deltaTime;
    reportTime_ += deltaTime * speed;
    for (auto part = playing_.begin(); part != playing_.end() && !isStopped_;)
        part = part->Resume(false) ? std::next(part) : playing_.erase(part);
}

void Playback::PlayBeside(Routine part) {
    if (isStopped_) return;
    Routine guarded = Guarded(std::move(part), "the playback of a battle");
    if (guarded.Start()) playing_.push_back(std::move(guarded));
}

// Runs all parts at the same time, and ends when the last one has ended.
Routine Playback::Together(std::vector<Routine> parts) {
    std::erase_if(parts, [this](auto& part) { return !isStopped_ && !part.Start(); });
    while (!parts.empty()) {
        co_await engine::NextFrame();
        std::erase_if(parts, [this](auto& part) { return !isStopped_ && !part.Resume(false); });
    }
}

Routine Playback::Until(std::function<bool()> condition) {
    while (isStopped_ || !condition()) co_await engine::NextFrame();
}
Routine Playback::UntilShown(std::function<bool()> condition) {
    return Until([this, condition = std::move(condition)] { return isHurried_ || condition(); });
}

static bool HasCome(double due, double now) {
    constexpr double ROUNDING = 1e-5;
    return now >= due - ROUNDING;
}
Routine Playback::Seconds(float seconds) {
    return UntilShown([this, due = now_ + seconds] { return HasCome(due, now_); });
}
Routine Playback::Pause(float seconds) {
    Watchdog().Rest();
    return Until([this, due = reportTime_ + seconds] { return HasCome(due, reportTime_); });
}

// Rounds and turns.

static void ShowActionBar(const RoundReport& round) {
    auto& screens = NetDataManager::Instance().BattleInfo;
    screens.ClearActionBattleHeroList();
    Manager().ActionBattleHeroIndex = 0;
    if (!round.movingSequence.empty()) {
        for (auto& entry : round.movingSequence)
            if (auto* unit = BattleUnitManager::Instance().GetBattleUnit(entry->unitId); unit && entry->isShow)
                screens.AddActionBattleHero(unit->ActionBarEntry());
        auto& dead = Manager().DeadBattleUnitList;
        for (auto unit = dead.rbegin(); unit != dead.rend(); ++unit)
            if (auto there = unit->lock()) screens.AddActionBattleHero(there->ActionBarEntry());
    }
    screens.RefreshBattleActionBar();
}

static void MoveActionBarOn() {
    auto& screens = NetDataManager::Instance().BattleInfo;
    int& index = Manager().ActionBattleHeroIndex;
    screens.ActionBattleHeroIndex = index;
    screens.RefreshBattleActionBar();
    if (index < INT32_MAX) ++index;  // scripts may have set it to any number
}

Playback::~Playback() {
    for (auto& unit : units_) unit->GetSkillPorcessor().Forget();
}

void Playback::Start() {
    units_ = BattleUnitManager::Instance().GetAllBattleUnits();
    PlayBeside(PlayBattle());
}

// Begins with the second round, because the report's first one is the set-up.
Routine Playback::PlayBattle() {
    const auto& rounds = report_->roundReports;
    for (size_t i = 1; i < rounds.size(); ++i) {
        if (i > 1) co_await Pause(WAIT_BETWEEN_ROUNDS);
        BattleUnitIndicatorManager::Instance().HideRootGFX();
        Watchdog().RoundNum = ++roundNum_;
        NetDataManager::Instance().BattleInfo.CurRound = roundNum_ + 1;
        ShowActionBar(*rounds[i]);
        if (i == 1 && std::exchange(Manager().IsPauseGuideBattle, false))
            Manager().PauseByGuide = !Manager().IsResumeGuideBattle;
        co_await engine::NextFrame();
        co_await Until([] { return !Manager().PauseByGuide && !Manager().IsRoundWaiting(); });
        Watchdog().SmallRoundNum = -1;
        for (auto& turn : rounds[i]->unitReports) {
            co_await PlayTurn(*turn);
            if (isStopped_) co_return;  // a script that heard of the turn has ended the battle
        }
    }
    Manager().FinishBattle();
}

// Only a turn with isRoundOver moves the action bar on and marks its unit as the acting one. If it has no events, no
// unit is marked.
Routine Playback::PlayTurn(const UnitReport& turn) {
    auto unit = [&] { return BattleUnitManager::Instance().GetBattleUnit(turn.unitId); };
    turn_ = &turn;
    ++Watchdog().SmallRoundNum;
    if (turn.isRoundOver) {
        MoveActionBarOn();
        if (isStopped_) co_return;
        auto& indicators = BattleUnitIndicatorManager::Instance();
        turn.events.empty() ? indicators.HideRootGFX() : indicators.ShowRootGFX(turn.unitId);
    }
    for (event_ = 0; unit() && event_ < turn.events.size(); ++event_) {
        const IBattleEvent& event = *turn.events[event_];
        Watchdog().ActionNum = int(event_);
        auto* release = dynamic_cast<const SkillReleaseEvent*>(&event);
        ComboSkillCastCount = release ? std::max(0, release->comboSkillNum) : 0;
        if (release)
            co_await BattleVertDrawCinemaManager::Instance().Play({release->skillGroupId, release->skillGroupIndex});
        isHurried_ = false;
        co_await PlayEvent(event);
        // A BuffRoundEvent only updates how many rounds buffs still last, so no pause follows it.
        if (!dynamic_cast<const BuffRoundEvent*>(&event)) co_await Pause(Config().CastSkillMinTime);
    }
    if (turn.isRoundOver && unit()) unit()->AddBattleUnitCurCD();
}

Unit::BattleUnit* Playback::CasterOf(const SkillReleaseEvent& release) const {
    auto& units = BattleUnitManager::Instance();
    auto* caster = units.GetBattleUnit(release.unitId);
    return caster ? caster : units.GetBattleUnit(turn_->unitId);
}

bool Playback::CheckMeleeSkillFinishIsNeedMoveBack(const Unit::BattleUnit& caster, bool isTriggerSkill) const {
    if (!isTriggerSkill && ComboSkillCastCount > 0) return false;
    if (!turn_ || event_ + 1 >= turn_->events.size()) return true;
    auto* next = dynamic_cast<const SkillReleaseEvent*>(turn_->events[event_ + 1].get());
    if (!next || CasterOf(*next) != &caster) return true;
    if (!BattleUnitManager::Instance().GetBattleUnit(next->skillTargetId)) return true;
    auto* skill = FindSkill({next->skillGroupId, next->skillGroupIndex});
    return !skill || skill->RangeType != Constant::SkillRangeType::Melee;
}

// Events.

Routine Playback::PlayEvent(const IBattleEvent& event) {
    return Guarded(PlayUnguarded(event), base::ClassName(typeid(event)));
}

Routine Playback::PlayUnguarded(const IBattleEvent& event) {
    Watchdog().Run(DebugBattle::RunEvent);
    if (auto* release = dynamic_cast<const SkillReleaseEvent*>(&event)) co_await PlayRelease(*release, nullptr, false);
    if (auto* buffs = dynamic_cast<const BuffEvent*>(&event)) co_await PlayBuffs(*buffs);
    auto* unit = BattleUnitManager::Instance().GetBattleUnit(turn_->unitId);
    if (auto* rounds = dynamic_cast<const BuffRoundEvent*>(&event); rounds && unit)
        for (auto& buff : rounds->list) unit->GetBuffProcessor().SyncBuffRemainRound(buff->buffUid, buff->round);
    // A SkillFailEvent shows nothing.
    Watchdog().Run(DebugBattle::FinishEvent);
}

// `answered` is the skill that triggered this one and waits until this one has been cast, or null.
Routine Playback::PlayRelease(const SkillReleaseEvent& release, Skill* answered, bool isTriggerSkill) {
    for (auto& before : release.selfBeforeSkill) co_await PlayEvent(*before);
    auto* caster = CasterOf(release);
    auto* skill = caster ? &caster->GetSkillPorcessor().CreateSkill(release) : nullptr;
    if (skill)
        co_await Guarded(skill->Play(isTriggerSkill), base::Format("a skill of the group {0}", release.skillGroupId));
    if (answered) --answered->TriggerSkillCount;
    if (skill) co_await skill->PlayRest();
    for (auto& after : release.selfAfterSkill) co_await PlayEvent(*after);
}

// Effects. Each may have others around it, which are played in this order: selfBeforeEffect (place 0),
// targetBeforeEffect (1), the effect itself, targetAfterEffect (2), selfAfterEffect (3).

static constexpr std::array BEFORE{0, 1}, AFTER{2, 3};

static const List<BaseEffect>& Around(const BaseEffect& effect, int place) {
    static const List<BaseEffect> NONE;
    if (place == 3) return effect.selfAfterEffect;
    if (auto* damage = dynamic_cast<const DamageEffect*>(&effect))
        return place == 0   ? damage->selfBeforeEffect
               : place == 1 ? damage->targetBeforeEffect
                            : damage->targetAfterEffect;
    auto* heal = dynamic_cast<const HealEffect*>(&effect);
    return !heal || place == 0 ? NONE : place == 1 ? heal->targetBeforeEffect : heal->targetAfterEffect;
}

static const List<BaseEffect>& SpreadOf(const BaseEffect& effect) {
    static const List<BaseEffect> NONE;
    auto* damage = dynamic_cast<const DamageEffect*>(&effect);
    return damage ? damage->scopeEffect.effects : NONE;
}

// First plays what comes before any of the event's effects, then all effects, and then what comes after them.
Routine Playback::PlayBuffs(const BuffEvent& event) {
    Effects effects;
    for (auto& effect : event.effects) effects.push_back(effect.get());
    co_await PlayAround(effects, BEFORE, nullptr);
    for (auto* effect : effects) {
        co_await PlayWithArea(*effect);
        co_await PlayTriggeredSkills(*effect, nullptr);
    }
    co_await PlayAfter(effects, nullptr);
}

Routine Playback::PlayEffect(const BaseEffect& effect, Skill* skill) {
    co_await PlayUpTo(effect, skill);
    co_await PlayAfter(Effects{&effect}, skill);
}

Routine Playback::PlayUpTo(const BaseEffect& effect, Skill* skill) {
    co_await PlayAround(Effects{&effect}, BEFORE, skill);
    co_await PlayWithArea(effect);
    co_await PlayTriggeredSkills(effect, skill);
}

Routine Playback::PlayAround(Effects effects, Places places, Skill* skill) {
    for (int place : places)
        for (auto* effect : effects)
            for (auto& nested : Around(*effect, place)) co_await PlayEffect(*nested, skill);
}

// Plays the nested effects that come after `effects` and, at the same time, those that come after the effects of their
// area damage. The next hit of `skill` doesn't wait for skills that the latter trigger.
Routine Playback::PlayAfter(Effects effects, Skill* skill) {
    std::vector<Routine> parts;
    parts.push_back(PlayAround(effects, AFTER, skill));
    for (auto* effect : effects)
        for (auto& spread : SpreadOf(*effect)) parts.push_back(PlayAfter(Effects{spread.get()}, nullptr));
    co_await Together(std::move(parts));
}

// Shows the effect itself, and then plays the effects of its area damage. The nested effects that come after any of
// these are left to PlayAfter.
Routine Playback::PlayWithArea(const BaseEffect& effect) {
    Watchdog().Run(DebugBattle::RunEffect);
    if (!isStopped_) co_await Guarded(ShowEffect(effect), base::ClassName(typeid(effect)));
    Watchdog().Run(DebugBattle::FinishEffect);
    for (auto& spread : SpreadOf(effect)) co_await PlayUpTo(*spread, nullptr);
}

static std::vector<const SkillReleaseEvent*> AnswersTo(const BaseEffect& effect) {
    auto* trigger = dynamic_cast<const TriggerSkillEffect*>(&effect);
    auto* seal = dynamic_cast<const SealPassiveSkillEffect*>(&effect);
    std::vector<const SkillReleaseEvent*> answers;
    if (trigger || seal)
        for (auto& event : trigger ? trigger->events : seal->events)
            if (auto* release = dynamic_cast<const SkillReleaseEvent*>(event.get())) answers.push_back(release);
    return answers;
}

// Skills that an effect triggers are cast at the same time, a moment after it. The skill `answered`, if there is one,
// waits for them before its next hit.
Routine Playback::PlayTriggeredSkills(const BaseEffect& effect, Skill* answered) {
    constexpr float AT_LEAST = 0.01f;
    const auto answers = AnswersTo(effect);
    if (answers.empty()) co_return;
    if (answered) answered->TriggerSkillCount += int(answers.size());
    co_await Pause(std::max(Config().BeatBackWaitTime, AT_LEAST));
    std::vector<Routine> releases;
    for (auto* answer : answers)
        releases.push_back(Guarded(PlayRelease(*answer, answered, true), "an answering skill"));
    co_await Together(std::move(releases));
}

}  // namespace Client::Battle
