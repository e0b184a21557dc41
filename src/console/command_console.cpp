/*
 * Rebuilds the found list from the full one on each input, so an index for AutoComplete holds only
 * until the next Match. Empty input finds every command.
 */
#include "console/command_console.h"

#include "base/text.h"

bool CommandConsoleViewModel::Match(const std::string& input) {
    const std::string start = base::ToLower(input);
    foundCommandList_ = totalCommandList_;
    std::erase_if(foundCommandList_, [&](auto& command) { return !base::ToLower(command.Tips).starts_with(start); });
    IsMatch = !foundCommandList_.empty();
    return true;
}

std::string CommandConsoleViewModel::AutoComplete(int index) const {
    return index >= 0 && index < int(foundCommandList_.size()) ? foundCommandList_[size_t(index)].Command : "";
}
