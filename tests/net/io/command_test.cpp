#include "net/io/command.h"

#include <gtest/gtest.h>

#include "net/io/state.h"

namespace Vortel {
namespace {

struct Move : Command {
    Move() : Command(5) {}
    std::unique_ptr<Command> Clone() const override { return std::make_unique<Move>(*this); }
    OctetsStream& marshal(OctetsStream& os) const override { return os.marshal(steps); }
    OctetsStream& unmarshal(OctetsStream& os) override {
        steps = os.unmarshal_int();
        return os;
    }
    int32_t steps = 0;
};

TEST(Command, FramesGoThereAndBack) {
    Command::Register(5, std::make_unique<Move>());
    EXPECT_THROW(Command::Register(5, std::make_unique<Move>()), std::invalid_argument);
    Move move;
    move.steps = 7;
    Common::OctetsStream frame = move.Encode();
    EXPECT_EQ(frame.ToString(), "050400000007");
    auto back = Command::Decode(frame);
    ASSERT_TRUE(back);
    EXPECT_EQ(dynamic_cast<Move&>(*back).steps, 7);

    for (std::vector<uint8_t> broken : {{0x05, 4, 0, 0}, {0x05, 2, 0, 0}, {0x06, 0}, std::vector<uint8_t>{}})
        EXPECT_FALSE(Command::Decode(Common::Octets(broken)));
}

TEST(State, AcceptsItsTypesForItsTime) {
    IO::State state(100);
    state.AddProtocolType(7);
    IO::State::Import({{"LOGIN", state}});
    const IO::State* login = IO::State::Get("login");
    ASSERT_TRUE(login);
    EXPECT_TRUE(login->TypePolicy(7));
    EXPECT_FALSE(login->TypePolicy(8));
    EXPECT_TRUE(login->TimePolicy(99));
    EXPECT_FALSE(login->TimePolicy(100));
    EXPECT_TRUE(IO::State(-1).TimePolicy(1'000'000));
    EXPECT_FALSE(IO::State::Get("play"));
}

}  // namespace
}  // namespace Vortel
