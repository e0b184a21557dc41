// A server that sends random messages with random content, while the player looks at his city or fights.
#include <atomic>
#include <thread>

#include "net/messages/catalogue.h"
#include "net/registries.h"
#include "tests/fuzz/seeds.h"
#include "tests/net/filler.h"

namespace {

using fuzz::Dice;
using Vortel::Common::MarshalData;
using Vortel::IO::Protocol;

constexpr int FRAMES = 300;
// The request that brings the counter to 0 gets no message, so at most 19 messages follow each
// other without a pause.
constexpr int MESSAGES_AT_ONCE = 20;

// Messages are the classes directly derived from Protocol; all other schemas count as records.
std::vector<const base::Schema*> Classes(bool areMessages) {
    std::vector<const base::Schema*> found;
    for (auto* schema : Vortel::Realm::Schemas())
        if ((schema->parent == &Protocol::SCHEMA) == areMessages) found.push_back(schema);
    return found;
}

// Each message gets a new object, and so a new budget in `left_`, while the dice are shared and
// their sequence goes on.
class AnyContent final : public Vortel::Filler {
public:
    explicit AnyContent(Dice& dice) : dice_(dice) {}
    base::Shared<MarshalData> AnyMessage() override { return Make(MESSAGES); }

private:
    static base::Shared<MarshalData> Make(const base::Schema& schema) {
        return base::Shared(static_cast<MarshalData*>(schema.create()));
    }
    base::Shared<MarshalData> Make(const std::vector<const base::Schema*>& classes) {
        return Make(*dice_.Any(classes));
    }

    // Mostly small numbers, because these are valid ids.
    int64_t Number(base::Kind) override {
        // The kind is ignored, so a number may be too large for its field.
        static constexpr int64_t ODD[] = {-1, 127, 255, 32767, 65536, INT32_MAX, INT32_MIN, INT64_MAX, INT64_MIN, 1001};
        return dice_.OneIn(4) ? dice_.Any(ODD) : int64_t(dice_.Below(25));
    }
    std::string Text() override {
        static constexpr const char* TEXTS[] = {"", "a", "%s{0}{7}", "\xff\xfe", "<color=red>", "XUIMainCity", "1001"};
        return dice_.OneIn(20) ? std::string(5000, 'x') : dice_.Any(TEXTS);
    }
    size_t Elements() override { return left_ > 0 ? dice_.Below(4) : 0; }
    base::Shared<MarshalData> AnyRecord() override { return Make(RECORDS); }
    // Each question uses up the budget, even if the dice then say no. From the 301st on everything
    // is missing and lists are empty, which ends records that contain each other.
    bool IsMissing() override { return --left_ < 0 || dice_.OneIn(10); }

    static inline const auto MESSAGES = Classes(true), RECORDS = Classes(false);
    Dice& dice_;
    int left_ = 300;  // how many records may still be created
};

// `sent` and `begins` must stay above `player`, whose function refers to them: they are then
// destroyed after it. That function has its own dice, so its draws don't shift the choices made
// here.
size_t Play(Dice& dice) {
    std::atomic<size_t> sent = 0;
    std::atomic<bool> begins = false;
    const uint64_t seed = dice.Below(SIZE_MAX);
    Client::Player player("worldmap", [&, itsDice = Dice(seed), left = 0]() mutable -> base::Shared<Protocol> {
        // Keeps random messages out of the start, which has to reach the city first.
        if (!begins) return nullptr;
        if (left == 0) left = MESSAGES_AT_ONCE;
        if (--left == 0) return nullptr;
        ++sent;
        AnyContent content(itsDice);
        auto message = base::SharedCast<Protocol>(content.AnyMessage());
        content.Fill(*message);
        return message;
    });
    player.Await("XUIMainCity");
    if (dice.OneIn(2)) player.RunScript("Client.Battle.ClientBattleManager.Instance:BattleReplay(1)");
    player.Wait(double(dice.Below(50)) / 10);
    begins = true;
    // Begin gives each frame a new time limit. The pauses alone take 300 times 5 ms, or 1.5
    // seconds.
    for (int i = 0; i < FRAMES; ++i) {
        fuzz::Begin("any messages");
        player.RunScript("require('Game.Talk').Ask('anything')");
        player.Frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));  // gives the messages time to arrive
    }
    begins = false;
    player.Wait(1);
    return sent;
}

}  // namespace

int main(int count, char** arguments) {
    // Both registrations come before Run, which creates the players that exchange messages.
    Vortel::DataList::RegisterDatas();
    Vortel::ProtocolList::RegisterProtocols();
    return fuzz::Run(count, arguments, 4, Play);
}
