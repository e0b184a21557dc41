#include "console/console_mode.h"

#include "base/class_name.h"
#include "core/net_data_manager.h"

namespace DebugConsole {

std::string ConsoleCustomMode::GetName() const {
    return std::string(base::ClassName(typeid(*this)));
}

void ConsoleCustomMode::SetInput(std::string input) {
    input_ = std::move(input);
    IsDirtyInput = true;
}

const std::string& ConsoleCustomMode::GetInput(bool resetDirty) {
    if (resetDirty) IsDirtyInput = false;
    return input_;
}

static std::vector<CustomModeAttribute>& AllModes() {
    static std::vector<CustomModeAttribute> all;
    return all;
}

CustomModeAttribute::CustomModeAttribute(int priority, Make make) : priority(priority), make(std::move(make)) {
    AllModes().push_back(*this);
}

std::vector<CustomModeAttribute> CustomModeAttribute::InOrder() {
    std::vector<CustomModeAttribute> modes = AllModes();
    std::ranges::stable_sort(modes, {}, &CustomModeAttribute::priority);
    return modes;
}

void WorldCoveringMode::OnShow() {
    Client::NetDataManager::Instance().RuntimeCameraDt.WorldCameraInputEnable = false;
}

void WorldCoveringMode::OnHide() {
    Client::NetDataManager::Instance().RuntimeCameraDt.WorldCameraInputEnable = true;
}

}  // namespace DebugConsole
