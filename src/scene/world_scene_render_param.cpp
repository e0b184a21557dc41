/*
 * Loads the lighting sets of the configuration and blends between the two whose times enclose the
 * present time of day. Prepare starts the loading, and OnLoaded turns the results into a closed
 * ring of segments. From then on, Update finds the current segment, works out the progress within
 * it and shows the blend, unless a quick change is running. Until OnLoaded has run, Update does
 * nothing.
 */
#include "scene/world_scene_render_param.h"

#include "base/format.h"
#include "base/text.h"
#include "config/config_data_manager.h"
#include "config/tables/SceneLightParamData.h"

using namespace base;
using Framework::ResourceGroupManager, Framework::ResourceGroupRef;

static constexpr TimeSpan ONE_DAY{TICKS_PER_DAY};

// Reads "6:30", "18:00:00.0" or "6:30 PM", also after a date. Returns nullopt if there is no such time.
static std::optional<TimeSpan> ParseTimeOfDay(const std::string& text) {
    int hours = 0, minutes = 0, seconds = 0, end = 0;
    // Looks for the last blank or T before the first colon, which ends a date. In "6:30 PM" there
    // is none, and npos + 1 gives 0, the start of the text.
    const char* time = text.c_str() + (text.find_last_of(" T", text.find(':')) + 1);
    // Each %n stores how far the text has been read, so `end` stops after the last part that
    // matched. For "6:30 PM" it is 4, which leaves "PM" to be checked.
    if (std::sscanf(time, "%2d:%2d%n:%2d%n.%*[0-9]%n", &hours, &minutes, &end, &seconds, &end, &end) < 2)
        return std::nullopt;
    const std::string half = ToUpper(Trim(time + end));
    if (!half.empty() && half != "AM" && half != "PM") return std::nullopt;
    if (hours < 0 || hours > (half.empty() ? 23 : 12) || minutes < 0 || minutes > 59 || seconds < 0 || seconds > 59)
        return std::nullopt;
    // The remainder handles twelve o'clock: 12 AM becomes 0, 12 PM becomes 12, and 6 PM becomes
    // 18.
    if (!half.empty()) hours = hours % 12 + (half == "PM" ? 12 : 0);
    return TimeSpan{hours * TICKS_PER_HOUR + minutes * TICKS_PER_MINUTE + seconds * TICKS_PER_SECOND};
}

TimeSpan WorldSceneRenderParam::CurrentTimeOfDay() {
    return DateTimeUtil::GameTimeToLocalTime(DateTimeUtil::GameTimeNow()).TimeOfDay();
}

void WorldSceneRenderParam::Prepare() {
    ReleaseAssets();
    const auto& config = ConfigDataManager::Instance().SceneLightParamDataRef;
    if (config && !config->WorldmapRenderParams.IsNull()) {
        // The callback may come after this object is gone, so it must not keep a plain pointer to
        // it.
        std::weak_ptr<BaseSceneRenderParam> weak = weak_from_this();
        group_ = ResourceGroupManager::Instance().Create([weak](ResourceGroupRef group) {
            if (auto self = weak.lock()) static_cast<WorldSceneRenderParam&>(*self).OnLoaded(*group);
        });
        // The sets are requested in the configuration's order, as OnLoaded matches resources and
        // entries by index.
        for (auto& entry : config->WorldmapRenderParams) group_->LoadAsync(entry->Path);
    }
    index_ = 0;
    BaseSceneRenderParam::Prepare();
}

void WorldSceneRenderParam::OnLoaded(const Framework::ResourceGroup& group) {
    if (!group.IsValid()) return;
    const auto& config = ConfigDataManager::Instance().SceneLightParamDataRef->WorldmapRenderParams;
    const auto& resources = group.ResourceList();
    for (size_t i = 0; i < std::min(resources.size(), config.size()); ++i) {
        auto* param = resources[i] ? dynamic_cast<LightParam*>(resources[i]->Asset()) : nullptr;
        auto time = ParseTimeOfDay(config[i]->TimeOfDay);
        if (!time) log::Error(Format("{0}: \"{1}\" is no time of day", config[i]->Path, config[i]->TimeOfDay));
        if (param && time) paramList_.push_back({*time, param});
    }
    // Closes the ring: sets for 6:00 and 18:00 give the segments 6:00 to 18:00 and 18:00 to 6:00.
    if (!paramList_.empty()) paramList_.push_back(paramList_.front());
    isLoaded_ = true;
    if (OnRenderParamloaded) OnRenderParamloaded();
    PickRenderParam();
}

bool WorldSceneRenderParam::Holds(size_t segment, TimeSpan time) const {
    const TimeSpan start = paramList_[segment].TimeOfDay;
    TimeSpan end = paramList_[segment + 1].TimeOfDay;
    // A segment across midnight gets an end beyond 24 hours. For 18:00 to 6:00 that is 30:00, and
    // 2:00 lies within it as 26:00.
    if (start > end) end = end + ONE_DAY;
    return (start <= time && time <= end) || (start <= time + ONE_DAY && time + ONE_DAY <= end);
}

void WorldSceneRenderParam::PickRenderParam() {
    if (paramList_.empty()) return;
    const TimeSpan now = CurrentTimeOfDay();
    auto show = [&](size_t segment) {
        index_ = segment;
        current_ = paramList_[segment].Param;
        expect_ = paramList_[segment + 1].Param;
    };
    if (Holds(index_, now)) {
        // After loading, the first segment may already be the right one, though its sets aren't
        // shown yet.
        if (!current_) show(index_);
        return;
    }
    // At the exact time of a lighting set, the segments before and after it both match. Both show that set then, so
    // it doesn't matter which one is taken.
    for (size_t i = 0; i + 1 < paramList_.size(); ++i) {
        if (!Holds(i, now)) continue;
        show(i);
        // The rate of the segment before must not hold back the new one, as UpdateRate hardly ever
        // lowers it.
        rate_ = 0;
    }
}

// Within a segment, the rate never falls, so that the lighting doesn't go back when the clock is corrected. But a phone
// that has slept may wake up in the same segment of another day.
void WorldSceneRenderParam::UpdateRate() {
    if (paramList_.empty()) return;
    const TimeSpan now = CurrentTimeOfDay();
    const TimeSpan start = paramList_[index_].TimeOfDay, end = paramList_[index_ + 1].TimeOfDay;
    const TimeSpan length = start > end ? end - start + ONE_DAY : end - start;
    // In a segment from 18:00 to 6:00, 21:00 gives 3 of 12 hours, a rate of 0.25. At 2:00, the
    // added day makes it 8 hours, about 0.67.
    const TimeSpan elapsed = start > now ? now - start + ONE_DAY : now - start;
    const float rate = float(elapsed.TotalSeconds() / length.TotalSeconds());
    const DateTime gameTime = DateTimeUtil::GameTimeNow();
    // Leaving a segment and reaching it again a day later takes at least the rest of the day, 12
    // hours for a segment of 12. A shorter gap with a lower rate means that the clock was
    // corrected.
    const bool isAnotherDay = gameTime - std::exchange(rated_, gameTime) >= ONE_DAY - length;
    // The rate rises in steps of more than 0.005, which is 3.6 minutes in a segment of 12 hours.
    if (rate - rate_ > 0.005f || (rate < rate_ && isAnotherDay)) rate_ = rate;
}

void WorldSceneRenderParam::Apply() {
    PickRenderParam();
    UpdateRate();
    if (current_ && expect_) Show(rate_);
}

void WorldSceneRenderParam::Update() {
    if (!active_ || !isLoaded_) return;
    if (quickchange_.InMachine())
        quickchange_.Update(*this);
    else
        Apply();
}

void WorldSceneRenderParam::ReleaseAssets() {
    quickchange_.Stop();
    // The exchange clears `group_`, so calling this again, as Prepare and Dispose may do, releases
    // nothing twice.
    if (group_) ResourceGroupManager::Instance().Release(std::exchange(group_, nullptr));
    paramList_.clear();
    isLoaded_ = false;
}

void WorldSceneRenderParam::Dispose() {
    ReleaseAssets();
    BaseSceneRenderParam::Dispose();
}
