// Console modes that use the scripts: commands for game masters, and servers that are hidden from players.
#include "base/log.h"
#include "base/text.h"
#include "console/console_mode.h"
#include "console/script_tables.h"

namespace DebugConsole {

namespace {

// Offers the commands from the scripts as buttons. A button only fills the input line; the command
// runs when the input is sent and reaches OnTextInput.
class ConsoleGmMode final : public ButtonMode {
public:
    std::string GetName() const override { return "展现神迹"; }
    void OnEnable() override { Init(); }
    void OnDisable() override { Clear(); }

    // Serials are indices into the list: three commands give 2, and an empty list gives -1, which
    // is below the first serial.
    int GetEndButtonSerial() const override { return int(totalCommandList_.size()) - 1; }
    std::string GetButtonName(int serial) const override { return totalCommandList_.at(size_t(serial)).Tips; }
    // The user can complete the command in the input line before sending it.
    void OnButton(int serial) override { SetInput(totalCommandList_.at(size_t(serial)).Command); }
    void OnTextInput(const std::string& input) override {
        base::log::Info("Input : " + input);
        ExecuteLua(input);
    }

private:
    void Init() { totalCommandList_ = ReadCommands(); }
    void Clear() { totalCommandList_.clear(); }
    static void ExecuteLua(const std::string& luaCode) {
        // The input is appended to the module expression, so it has to start with the name of one
        // of the module's members. "Foo(1)" runs as require("Game.Command.GmCommand").Foo(1).
        Scripts().LoadBufferFenv("require(\"Game.Command.GmCommand\")." + luaCode, "GM command");
    }

    std::vector<GmCommandInfo> totalCommandList_;
};
const CustomModeAttribute GM_MODE(1, &std::make_unique<ConsoleGmMode>);

// Shows a button for each server that the scripts list with the state HIDDEN. A button selects its
// server by ID, while the input line takes an address and a port directly. Both only send a
// message to the interface scripts.
class ConsoleServerListMode final : public ButtonMode {
public:
    std::string GetName() const override { return "隐藏服务器列表"; }
    std::string InputPlaceholderText() const override { return "255.255.0.0:25"; }
    std::string InputButtonText() const override { return "连接"; }
    void OnEnable() override { Init(); }
    void OnDisable() override { totalInfo_.clear(); }

    int GetEndButtonSerial() const override { return int(totalInfo_.size()) - 1; }
    std::string GetButtonName(int serial) const override { return totalInfo_.at(size_t(serial)).serverName; }
    void OnButton(int serial) override {
        SendMessage("CurServerRefresh", {{"currID", totalInfo_.at(size_t(serial)).ID}});
    }
    void OnTextInput(const std::string& input) override {
        // Splits at the first colon: "host:25" becomes "host" and "25". Both parts are passed on
        // as text, and without a colon nothing is sent.
        const size_t colon = input.find(':');
        if (colon == std::string::npos) return base::log::Error("input serverIP or serverPort error!");
        SendMessage("SetCurServerIP", {{"serverIP", input.substr(0, colon)}, {"serverPort", input.substr(colon + 1)}});
    }

private:
    struct serverInfo {
        std::string ID;
        std::string serverName;
    };
    static constexpr int HIDDEN = 5;

    void Init() {
        // Starting from an empty list keeps a repeated Init from showing servers twice.
        totalInfo_.clear();
        const auto getList = Require("Game.Link.ServerListManager").Get<LuaFunction>("GetServerList");
        for (const LuaTable& server : getList.Call<std::vector<LuaTable>>()) {
            // Each server's fields are gathered as text first, because the state decides whether
            // the others are needed. Looking up a missing field with [] gives an empty text, so a
            // hidden server without a name still gets a button.
            std::map<std::string, std::string> fields;
            server.Walk([&](const LuaText& key, const LuaText& value) {
                fields[key.text] = value.text;
                return true;
            });
            const auto state = base::Parse<int>(fields["ServerState"]);
            // One unreadable state ends the whole reading; hidden servers found before it stay in
            // the list.
            if (!state) throw std::runtime_error("The state of a server is no number: " + fields["ServerState"]);
            if (*state == HIDDEN) totalInfo_.push_back({fields["ID"], fields["ServerName"]});
        }
    }

    std::vector<serverInfo> totalInfo_;
};
const CustomModeAttribute SERVER_LIST_MODE(4, &std::make_unique<ConsoleServerListMode>);

}  // namespace

}  // namespace DebugConsole
