/*
 * Turns commands into octets and back with the help of one registered prototype for each type.
 * Encode writes the type and then the body; Decode reads them in that order, clones the prototype
 * of the type and lets the clone read the body. The map has no lock, so register the types before
 * several threads use it.
 */
#include "net/io/command.h"

#include "net/logger.h"

namespace Vortel {
namespace {

using Common::Logger;

std::unordered_map<int32_t, std::unique_ptr<Command>>& Map() {
    // Created at first use, so that static initialisers elsewhere can already register commands.
    static std::unordered_map<int32_t, std::unique_ptr<Command>> map;
    return map;
}

}  // namespace

void Command::Register(int32_t type, std::unique_ptr<Command> prototype) {
    if (!Map().emplace(type, std::move(prototype)).second)
        throw std::invalid_argument("the command type " + std::to_string(type) + " is taken");
}

const Command* Command::GetStub(int32_t type) {
    auto found = Map().find(type);
    // The map keeps ownership. The pointer stays valid, as entries are never removed.
    return found == Map().end() ? nullptr : found->second.get();
}

std::unique_ptr<Command> Command::Create(int32_t type) {
    const Command* stub = GetStub(type);
    return stub ? stub->Clone() : nullptr;
}

void Command::Encode(OctetsStream& os) const {
    OctetsStream body;
    marshal(body);
    os.compact_uint32(static_cast<uint32_t>(type_)).push(body);
}

Common::OctetsStream Command::Encode() const {
    OctetsStream os;
    Encode(os);
    return os;
}

std::unique_ptr<Command> Command::Decode(const Common::Octets& octets) {
    OctetsStream os(octets);
    // Declared outside the try block for the log line in the handler, which shows 0 if the type
    // itself couldn't be read.
    int32_t type = 0;
    try {
        type = static_cast<int32_t>(os.uncompact_uint32());
        OctetsStream body;
        os.unmarshal(body);
        auto command = Create(type);
        if (command)
            command->unmarshal(body);
        else
            Logger::Log("Command type {0} not found", type);
        return command;
    } catch (const Common::MarshalException&) {
        Logger::Log("Command decode error, type {0}", type);
        return nullptr;
    }
}

}  // namespace Vortel
