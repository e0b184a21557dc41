/*
 * Encodes messages to frames and decodes frames back, from the byte layout up to the log lines. A
 * frame is a type, a serial, a body length and the body, and the first three are numbers whose
 * width depends on their value. Received bytes are appended to a stream, and Decode takes one
 * whole message from it, returns nothing while one is incomplete, or throws. A frame policy
 * decides from the header whether a frame is let in, and the fixture's logger records what was
 * said on the way.
 */
#include "net/protocol.h"

#include <gmock/gmock.h>

#include "net/logger.h"
#include "net/messages/Challenge.h"
#include "net/messages/KeepAlive.h"
#include "net/registries.h"

namespace Vortel::IO {
namespace {

// Lets a frame in if its serial has the script flag or its type is registered. The size is
// ignored, so a refusal because of the length comes from elsewhere.
struct RegisteredOrLua : FramePolicy {
    bool InputPolicy(int32_t type, int32_t serial, int32_t) const override {
        return (serial & Protocol::FLAG_LUA) || Protocol::GetStub(type);
    }
};

struct Lines : Common::ILoggerSpi {
    void Log(std::string_view msg, fmt::format_args args) override { lines.push_back(fmt::vformat(msg, args)); }
    void Error(std::string_view msg, fmt::format_args args) override {
        lines.push_back("ERROR " + fmt::vformat(msg, args));
    }
    std::vector<std::string> lines;
};

class Frames : public testing::Test {
protected:
    static void SetUpTestSuite() {
        DataList::RegisterDatas();
        ProtocolList::RegisterProtocols();
    }
    Frames() { Common::Logger::Init(log); }
    ~Frames() override { Common::Logger::Init(nullptr); }

    void Receive(std::initializer_list<uint8_t> bytes) { input.insert(input.size(), Octets::Bytes(bytes)); }

    // Members are built in this order, before the constructor's body: the log exists when
    // Logger::Init gets it, and the policy exists before the stream that refers to it.
    std::shared_ptr<Lines> log = std::make_shared<Lines>();
    RegisteredOrLua policy;
    Stream input{policy};
};

TEST_F(Frames, HoldTypeSerialLengthAndBody) {
    EXPECT_EQ(Realm::KeepAlive().Encode().ToString(), "010000");

    LuaProtocol script(52050);
    script.SetSerial(0x40000005);
    script.data = {0xAB, 0xCD};
    // 52050 is 0xCB52 and takes four bytes that begin with the bits 110. The serial is too large
    // for that form, so the marker e0 precedes its four bytes. With one byte of length and two of
    // body that makes 4 + 5 + 1 + 2 = 12, the size expected below.
    EXPECT_EQ(script.Encode().ToString(),
              "c000cb52"
              "e040000005"
              "02"
              "abcd");
    EXPECT_EQ(script.size, 12);
    EXPECT_EQ(script.ToString(), "LuaProtocol[Lua]{type=52050:serial=1073741829}");
    EXPECT_EQ(base::SharedCast<LuaProtocol>(script.Clone())->data, script.data);
}

TEST_F(Frames, ArriveByteByByte) {
    Realm::Challenge challenge;
    challenge.version = 1;
    challenge.nonce = "abc";
    challenge.SetSerial(3);
    auto frame = challenge.Encode();
    for (int i = 0; i + 1 < frame.size(); ++i) {
        input.push_back(frame.getByte(i));
        // An incomplete frame must stay in the stream untouched, or the bytes that follow would be
        // read from the wrong place.
        EXPECT_FALSE(Protocol::Decode(input));
    }
    input.push_back(frame.getByte(frame.size() - 1));
    // A second whole frame behind the last byte shows that one Decode takes one message and leaves
    // the rest for the next call.
    input.insert(input.size(), frame);

    for (int i = 0; i < 2; ++i) {
        auto message = base::SharedCast<Realm::Challenge>(Protocol::Decode(input));
        ASSERT_TRUE(message);
        EXPECT_EQ(message->nonce, "abc");
        EXPECT_EQ(message->GetSerial(), 3);
        EXPECT_EQ(message->size, 9);
    }
    EXPECT_FALSE(Protocol::Decode(input));
    // Exactly two lines a message: the many attempts on the incomplete frame logged nothing.
    EXPECT_THAT(log->lines, testing::ElementsAre("ism: type=11 size=9", "Protocol: type=11 Challenge",
                                                 "ism: type=11 size=9", "Protocol: type=11 Challenge"));
}

TEST_F(Frames, OfScriptsStayOpaque) {
    // Type 11 is registered as Challenge, but the flag in the serial 0x40000005 makes it a
    // script's message, whose body is kept as raw bytes.
    Receive({11, 0xE0, 0x40, 0, 0, 5, 2, 0xAB, 0xCD});
    auto message = Protocol::Decode(input);
    ASSERT_TRUE(message);
    EXPECT_EQ(message->Name(), "LuaProtocol");
    EXPECT_THAT(*base::SharedCast<LuaProtocol>(message)->data, testing::ElementsAre(0xAB, 0xCD));

    Receive({5, 0xE0, 0x40, 0, 0, 5, 0, 1, 0, 1, 0});  // type 5 is dropped; a keep-alive with a spare byte follows
    // One call skips the dropped frame and goes on to the next. The keep-alive announces a body of
    // 1 byte that it doesn't read, and that byte has to be consumed as well.
    auto next = Protocol::Decode(input);
    ASSERT_TRUE(next);
    EXPECT_EQ(next->Name(), "KeepAlive");
    EXPECT_THAT(log->lines, testing::Contains("ERROR type = 5 Not Found"));
    EXPECT_FALSE(Protocol::Decode(input));
    EXPECT_TRUE(input.eos());
}

TEST_F(Frames, ThatAreMalformedAreRefused) {
    struct Case {
        std::initializer_list<uint8_t> bytes;
        const char* line;
    };
    for (auto& [bytes, line] : {
             Case{{5, 0, 0}, "Protocol Decode CheckPolicy Error:type=5, size=0"},
             Case{{11, 0, 0xE0, 0x7F, 0, 0, 0}, "Protocol Decode CheckPolicy Error:type=11, size=2130706432"},
             Case{{11, 0, 2, 0, 0}, "ERROR @程序员，客户端与服务器协议格式不匹配。[11]Challenge, size=2"},
             Case{{0xC0, 0, 0xA0, 0x46, 0, 15, 0, 0, 0, 0, 2, 7, 0, 0, 0, 1, 7, 0, 0, 0, 2},
                  "ERROR A map of 2 entries holds a key twice"},
         }) {
        Stream hostile(policy);
        hostile.replace(Octets::Bytes(bytes));
        EXPECT_THROW(Protocol::Decode(hostile), ProtocolException);
        // A refused frame leaves the read position where it was.
        EXPECT_EQ(hostile.position(), 0);
        EXPECT_THAT(log->lines, testing::Contains(line));
    }
}

}  // namespace
}  // namespace Vortel::IO
