#include "net/io/state.h"

namespace Vortel::IO {
namespace {

State::Table& Map() {
    static State::Table map;
    return map;
}

}  // namespace

void State::Import(Table table) {
    Map() = std::move(table);
}

const State* State::Get(std::string_view name) {
    std::string upper(name);
    for (char& c : upper)
        if (c >= 'a' && c <= 'z') c -= 'a' - 'A';
    auto found = Map().find(upper);
    return found == Map().end() ? nullptr : &found->second;
}

}  // namespace Vortel::IO
