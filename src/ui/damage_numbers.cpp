/*
 * Gives each number a widget at once and queues it under its unit's id. At each beat of the
 * interval, ShowNext opens the front widget of all queues that hold one and moves it to
 * `running_`. ReleaseSeen hands those that have closed back to their group.
 */
#include "ui/damage_numbers.h"

#include "config/config_data_manager.h"
#include "config/tables/BattleConstConfig.h"
#include "engine/time.h"
#include "ui/manager.h"

namespace XUI {

void XUIDemageNumManager::Create(int64_t unitID, GameConfiguration::Constant::DamageNumType type, int num,
                                 engine::SceneObject* go, int typeID, int, const std::string& typeDesc) {
    // Only a number that ends an idle phase restarts the interval; the others join the rhythm that
    // is already running.
    if (!std::exchange(isRunning_, true)) {
        interval_.Redefine(ConfigDataManager::Instance().BattleConstConfigRef->DamageNumIntervalTime);
        interval_.Exceed();  // shows the first number at once
    }
    auto widget = std::static_pointer_cast<XUIScene>(XUIManager::CreateWidgetFromGroup("XUISceneDamageNum"));
    auto context = widget->Context();
    context->SetIntegerParameter("numType", int(type));
    context->SetIntegerParameter("numValue", num);
    context->SetIntegerParameter("typeID", typeID);
    context->SetStringParameter("typeDesc", typeDesc);
    waiting_[unitID].push_back({go, widget});
}

void XUIDemageNumManager::Tick() {
    if (!isRunning_) return;
    if (interval_.Increase(float(engine::Time::Delta()) * Speed)) {
        interval_.Reset();
        ShowNext();
    }
    ReleaseSeen();
}

void XUIDemageNumManager::ShowNext() {
    std::vector<WidgetInfo> next;
    bool isMoreWaiting = false;
    // With two numbers for one unit and one for another, the first beat takes one from each, and
    // the second beat takes the last.
    for (auto& [unit, queue] : waiting_) {
        if (queue.empty()) continue;
        next.push_back(std::move(queue.front()));
        queue.pop_front();
        isMoreWaiting |= !queue.empty();
    }
    // Set before the widgets open: if opening one leads to Create, its `true` must not be
    // overwritten.
    isRunning_ = isMoreWaiting;
    for (const WidgetInfo& info : next) {
        // The object has gone while the number waited, so there is no place to show it.
        if (!info.go) {
            XUIManager::ReleaseWidgetToGroup(info.widget);
            continue;
        }
        running_.push_back(info.widget);
        info.widget->SetPosition(info.go->GetTransform().Position());
        XUIManager::OpenUI(info.widget);
    }
}

void XUIDemageNumManager::ReleaseSeen() {
    auto isSeen = [](auto& widget) { return widget->CheckState() && !widget->IsOpen(); };
    // Walks over a copy, because the loop erases from `running_`.
    for (auto& widget : std::vector(running_)) {
        if (!isSeen(widget)) continue;
        std::erase(running_, widget);
        XUIManager::ReleaseWidgetToGroup(widget);
    }
}

void XUIDemageNumManager::Clear() {
    for (auto& [unit, queue] : std::exchange(waiting_, {}))
        for (auto& info : queue) XUIManager::ReleaseWidgetToGroup(info.widget);
    for (auto& widget : std::exchange(running_, {})) XUIManager::ReleaseWidgetToGroup(widget);
    isRunning_ = false;
}

}  // namespace XUI
