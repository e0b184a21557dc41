// A console mode for browsing the tables of the scripts.
#include "base/text.h"
#include "console/console_mode.h"
#include "console/script_tables.h"

namespace DebugConsole {

namespace {

constexpr std::array RootList = {
    "Game.World.WorldController",
    "Game.GameLogic.DistributionLogic",
    "Game.DataLogic.DataLogicManager",
    "Game.Config.ConfigDataManager",
    "Network.NetMessageManager",
    "UI.Common.XUIDateTime",
    "UI.Common.XUIMessage",
    "UI.Guide.XUIGuide",
    "UI.Common.XUITexture",
    "Game.NetData.Base.NetDataManager",
};

// Splits the text at the separators, and leaves out empty pieces.
std::vector<std::string> Split(std::string_view text, std::string_view separators) {
    std::vector<std::string> pieces(1);
    for (char each : text)
        if (separators.find(each) != std::string_view::npos)
            pieces.emplace_back();
        else
            pieces.back() += each;
    std::erase(pieces, "");
    return pieces;
}

std::string WithoutQuotes(std::string text) {
    std::erase(text, '"');
    return text;
}

// Lines or buttons with their serial numbers. New content continues after the last number, as ConsoleCustomMode
// requires.
struct NumberedList {
    int start = 0;
    std::vector<std::string> items;

    int End() const { return start + int(items.size()) - 1; }
    void BeginAnew() {
        start += int(items.size());
        items.clear();
    }
};

class LuaConsoleMode final : public WorldCoveringMode {
public:
    std::string GetName() const override { return "Lua监视器"; }
    void OnEnable() override {
        OnDisable();
        FirstRebuild();
    }
    void OnDisable() override {
        stackList_.clear();
        tableList_.clear();
        texts_ = buttons_ = {};
    }

    int GetStartTextSerial() const override { return texts_.start; }
    int GetEndTextSerial() const override { return texts_.End(); }
    std::string GetText(int serial) const override { return texts_.items.at(size_t(serial - texts_.start)); }
    int GetStartButtonSerial() const override { return buttons_.start; }
    int GetEndButtonSerial() const override { return buttons_.End(); }
    std::string GetButtonName(int serial) const override { return buttons_.items.at(size_t(serial - buttons_.start)); }

    void OnButton(int serial) override;
    void OnTextInput(const std::string& input) override;

private:
    void FirstRebuild();
    void RebuildTable();
    void AddStack(const std::string& stackString);
    LuaTable GetCurTable();
    void GetElementList(const LuaTable& table);
    std::string StackText() const;
    static LuaTable GetSubTable(const LuaTable& table, const LuaText& key);
    static std::string Preview(const LuaTable& table);

    std::vector<LuaText> stackList_;  // the path to the current table: a module, then keys
    std::vector<LuaText> tableList_;  // keys of the subtables; their buttons follow "REBUILD" and "..."
    NumberedList texts_, buttons_;
};
const CustomModeAttribute LUA_MODE(3, &std::make_unique<LuaConsoleMode>);

void LuaConsoleMode::OnButton(int serial) {
    const size_t button = size_t(serial - buttons_.start);
    if (stackList_.empty())
        stackList_.push_back({"string", RootList.at(button)});
    else if (button == 1)
        stackList_.pop_back();
    else if (button > 1)
        stackList_.push_back(tableList_.at(button - 2));
    RebuildTable();
}

void LuaConsoleMode::OnTextInput(const std::string& input) {
    if (!stackList_.empty()) {
        AddStack(input);
    } else if (const auto pieces = Split(input, "()[]"); !pieces.empty()) {
        stackList_.push_back({"string", WithoutQuotes(pieces[0])});
        for (size_t i = 1; i < pieces.size(); ++i) AddStack(pieces[i]);
    }
    RebuildTable();
}

void LuaConsoleMode::AddStack(const std::string& stackString) {
    for (const std::string& piece : Split(stackString, ".[]")) {
        const bool isNumber = piece[0] != '"' && std::isfinite(base::Parse<double>(piece).value_or(NAN));
        stackList_.push_back({isNumber ? "number" : "string", piece[0] == '"' ? WithoutQuotes(piece) : piece});
    }
}

void LuaConsoleMode::FirstRebuild() {
    texts_.BeginAnew();
    buttons_.BeginAnew();
    buttons_.items.assign(RootList.begin(), RootList.end());
}

void LuaConsoleMode::RebuildTable() {
    if (stackList_.empty()) return FirstRebuild();
    texts_.BeginAnew();
    buttons_.BeginAnew();
    buttons_.items = {StackText() + "\n\t**REBUILD**", "..."};
    if (const LuaTable table = GetCurTable())
        GetElementList(table);
    else
        texts_.items.emplace_back("nil");
}

std::string LuaConsoleMode::StackText() const {
    std::string text = "require(\"" + stackList_[0].text + "\")";
    for (size_t i = 1; i < stackList_.size(); ++i) {
        const char* quote = stackList_[i].type == "number" ? "" : "\"";
        text += "[" + (quote + stackList_[i].text + quote) + "]";
    }
    return text;
}

LuaTable LuaConsoleMode::GetCurTable() {
    try {
        LuaTable table = Scripts().LoadBufferFenv("return require(\"" + stackList_[0].text + "\")", "monitor");
        for (size_t i = 1; i < stackList_.size(); ++i) {
            if (!table) throw std::runtime_error("There is no table to read " + stackList_[i].text + " from");
            table = GetSubTable(table, stackList_[i]);
        }
        return table;
    } catch (const std::exception& error) {
        texts_.items.emplace_back(error.what());
        return {};
    }
}

// Returns an empty LuaTable if the value isn't a table.
LuaTable LuaConsoleMode::GetSubTable(const LuaTable& table, const LuaText& key) {
    if (key.type == "number") return table.GetTable(std::trunc(base::Parse<double>(key.text).value_or(0)));
    return key.IsText() ? table.GetTable(key.text.c_str()) : LuaTable();
}

void LuaConsoleMode::GetElementList(const LuaTable& table) {
    tableList_.clear();
    table.Walk([this](const LuaText& key, const LuaText& value) {
        if (value.IsTable())
            tableList_.push_back(key);
        else if (value.type != "function")
            texts_.items.push_back(key.text + " = " + value.text);
        return true;
    });
    for (const LuaText& key : tableList_)
        buttons_.items.push_back(key.text + " = {" + Preview(GetSubTable(table, key)) + "\n}");
}

std::string LuaConsoleMode::Preview(const LuaTable& table) {
    constexpr int MOST = 4;
    std::string preview;
    if (!table) return preview;
    int count = 0;
    table.Walk([&](const LuaText& key, const LuaText& value) {
        if (count == MOST) {
            preview += "\n...";
            return false;
        }
        if (value.type == "function") return true;
        preview += "\n" + key.text + "=" + (value.IsTable() ? "[table]" : value.text) + ", ";
        ++count;
        return true;
    });
    return preview;
}

}  // namespace

}  // namespace DebugConsole
