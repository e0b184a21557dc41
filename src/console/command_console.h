// Autocompletion for game masters' commands: finds those whose description (Tips) begins with the typed text.
#pragma once

#include "console/script_tables.h"

class CommandConsoleViewModel {
public:
    bool Match(const std::string& input);  // ignores case
    using Commands = std::vector<DebugConsole::GmCommandInfo>;
    const Commands& FoundCommandList() const { return foundCommandList_; }
    bool IsMatch = false;
    std::string AutoComplete(int index) const;  // empty if there is no command at the index

private:
    Commands totalCommandList_ = DebugConsole::ReadCommands();
    Commands foundCommandList_;
};
