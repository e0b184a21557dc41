// The commands that the scripts publish, and those of them that begin like what is typed.
#pragma once

#include "base/common.h"

struct CommandShowPair {
    std::string KeyCommand;  // what is inserted
    std::string ShowTips;    // what is shown and compared
};

class CommandConsoleViewModel {
public:
    CommandConsoleViewModel();  // asks the scripts

    bool Match(const std::string& input);  // in any letter case
    const std::vector<CommandShowPair>& FoundCommandList() const { return foundCommandList_; }
    bool IsMatch = false;
    std::string AutoComplete(int index) const;  // empty when there is none

private:
    std::vector<CommandShowPair> totalCommandList_;
    std::vector<CommandShowPair> foundCommandList_;
};
