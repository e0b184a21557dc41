// The commands that the scripts publish, and those of them that begin like what is typed.
#pragma once

#include "console/script_tables.h"

class CommandConsoleViewModel {
public:
    bool Match(const std::string& input);  // in any letter case
    using Commands = std::vector<DebugConsole::GmCommandInfo>;
    const Commands& FoundCommandList() const { return foundCommandList_; }
    bool IsMatch = false;
    std::string AutoComplete(int index) const;  // empty when there is none

private:
    Commands totalCommandList_ = DebugConsole::ReadCommands();
    Commands foundCommandList_;
};
