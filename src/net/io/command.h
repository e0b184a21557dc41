#pragma once

#include "net/octets_stream.h"

namespace Vortel {

// A message without a serial. The types of commands are numbered independently of those of Protocol.
class Command {
public:
    using OctetsStream = Common::OctetsStream;

    virtual ~Command() = default;
    int32_t getCommandType() const { return type_; }
    virtual std::unique_ptr<Command> Clone() const = 0;
    virtual OctetsStream& marshal(OctetsStream& os) const = 0;
    virtual OctetsStream& unmarshal(OctetsStream& os) = 0;

    // Registers the class that has this type. Throws std::invalid_argument if the type is taken.
    static void Register(int32_t type, std::unique_ptr<Command> prototype);
    static const Command* GetStub(int32_t type);
    static std::unique_ptr<Command> Create(int32_t type);

    void Encode(OctetsStream& os) const;
    OctetsStream Encode() const;
    // The command at the start of the octets; null if its frame is incomplete or malformed, or its type unknown.
    static std::unique_ptr<Command> Decode(const Common::Octets& octets);

protected:
    explicit Command(int32_t type) : type_(type) {}

private:
    int32_t type_;
};

}  // namespace Vortel
