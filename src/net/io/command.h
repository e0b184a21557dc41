#pragma once

#include "net/octets_stream.h"

namespace Vortel {

// Frames without a serial, with numbers of their own beside those of the messages.
class Command {
public:
    using OctetsStream = Common::OctetsStream;

    virtual ~Command() = default;
    int32_t getCommandType() const { return type_; }
    virtual std::unique_ptr<Command> Clone() const = 0;
    virtual OctetsStream& marshal(OctetsStream& os) const = 0;
    virtual OctetsStream& unmarshal(OctetsStream& os) = 0;

    // One prototype for each type; a type that is taken throws std::invalid_argument.
    static void Register(int32_t type, std::unique_ptr<Command> prototype);
    static const Command* GetStub(int32_t type);
    static std::unique_ptr<Command> Create(int32_t type);

    void Encode(OctetsStream& os) const;
    OctetsStream Encode() const;
    // The command at the start of the octets; none when there is no whole and known one.
    static std::unique_ptr<Command> Decode(const Common::Octets& octets);

protected:
    explicit Command(int32_t type) : type_(type) {}

private:
    int32_t type_;
};

}  // namespace Vortel
