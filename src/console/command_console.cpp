#include "console/command_console.h"

#include "base/text.h"
#include "console/script_tables.h"

CommandConsoleViewModel::CommandConsoleViewModel() {
    for (auto& [command, tips] : DebugConsole::EntriesOf(DebugConsole::Require("Game.Command.Command")))
        totalCommandList_.push_back({command.IsText() ? command.text : "", tips.IsText() ? tips.text : ""});
}

bool CommandConsoleViewModel::Match(const std::string& input) {
    const std::string start = base::ToLower(input);
    foundCommandList_ = totalCommandList_;
    std::erase_if(foundCommandList_,
                  [&](auto& command) { return !base::ToLower(command.ShowTips).starts_with(start); });
    IsMatch = !foundCommandList_.empty();
    return true;
}

std::string CommandConsoleViewModel::AutoComplete(int index) const {
    return index >= 0 && index < int(foundCommandList_.size()) ? foundCommandList_[size_t(index)].KeyCommand : "";
}
