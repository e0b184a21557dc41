#include "worldmap/editor/map_network_test.h"

#include "lua/lua_manager.h"

static std::vector<std::string> NamesIn(const LuaTable& table, LuaState& lua) {
    static constexpr const char* FIND = R"(return {names = function(script)
        local names = {}
        for name in pairs(script) do if type(name) == 'string' then names[#names + 1] = name end end
        table.sort(names)
        return names
    end})";
    return lua.LoadBufferFenv(FIND, "names").GetFunction("names").Call<std::vector<std::string>>(table);
}

void MapNetworkTest::OnEnable() {
    script_ = std::make_unique<LuaScript>(luaScript);
    script_->Load();
    if (!script_->IsDone()) return base::log::Error("脚本加载失败:" + luaScript);
    if (!script_->IsValid()) return base::log::Error("未就绪!");
    nodes.clear();
    for (std::string& name : NamesIn(script_->Env(), *script_->Lua())) nodes.push_back({std::move(name)});
}

void MapNetworkTest::OnUpdate() {
    for (size_t i = 0; i < nodes.size(); ++i) {
        if (!std::exchange(nodes[i].call, false)) continue;
        if (auto function = script_->GetFunction(nodes[i].eventName.c_str())) function.Call();
    }
}

DESCRIBE(MapNetworkTest::Node, "MapNetworkTest.Node") {
    type.constructor<>();
    MEMBERS(eventName, call);
}
DESCRIBE(MapNetworkTest, "MapNetworkTest") {
    type.base<engine::Component>();
    MEMBERS(luaScript, nodes);
}
