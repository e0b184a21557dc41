-- The player is logged in. The loading screen stays until the server has told what he needs to know.

local Talk = require("Game.Talk")

local state = {}
local isHere

function state.OnEnter()
    isHere = true
    for _, reason in ipairs({ "ConnectFailed", "ReconnectFailed", "ReconnectTimeout" }) do
        XUI.XUIManager.CloseUI("XUIAlert" .. reason)
    end
    local role = Client.NetDataManager.Instance.roleInfo
    print("Logged in as role " .. tostring(role.UserID) .. " in zone " .. role.ZoneId)
    Client.PurchaseManagerAgent.Instance:Init()
    local downloads = Framework.AssetBundleDownloadManager.Instance
    if downloads then downloads:Start() end
    Client.NetMessageLuaConnector.SendGroup(function()
        Talk.Ask("the city")
        Talk.Ask("the heroes")
        Talk.Ask("the mail")
    end, function()
        if not isHere then return end
        print("The server has answered everything; the game can begin")
        Client.GameStateManager.Instance:Change(Client.WorldState())
    end)
end

function state.OnTick() require("Game.World").Tick() end

function state.OnLeave() isHere = false end

return state
