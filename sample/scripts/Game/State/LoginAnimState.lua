-- The player is logged in. Talks with the server for as long as the link lives.

local Talk = require("Game.Talk")

local TICKS_BETWEEN = 600  -- a minute
local THEME = 1            -- of BackgroundMusicTemplate

local state = {}
local network = Client.NetMessageManager.Instance
local ticks = 0

function state.OnEnter()
    XUI.XUIManager.CloseUI("XUIAlertConnectFailed")
    local role = Client.NetDataManager.Instance.roleInfo
    print("Logged in as role " .. tostring(role.UserID) .. " in zone " .. role.ZoneId)
    AudioSourceManager.Instance.BackgroundMusicController:Play(THEME, false)
    Client.NetMessageLuaConnector.SendGroup(function()
        Talk.Ask("the city")
        Talk.Ask("the heroes")
        Talk.Ask("the mail")
    end, function()
        print("The server has answered everything; the game can begin")
        XUI.XUIManager.ChangeStateToMain("XUIMainCity")
        XUI.XUILogic.CloseLoading()
    end)
end

function state.OnTick()
    if network.State == Client.NetMessageManager.NetworkState.Disconnected then
        return Client.GameStateManager.Instance:Change(Client.GameState("ReconnectState"))
    end
    ticks = ticks + 1
    if ticks % TICKS_BETWEEN == 0 then Talk.Ask("the news") end
end

return state
