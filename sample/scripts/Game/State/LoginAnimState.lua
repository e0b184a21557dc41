-- The player is logged in. Talks with the server for as long as the link lives.

local Talk = require("Game.Talk")

local TICKS_BETWEEN = 600  -- a minute
local THEME = 1            -- of BackgroundMusicTemplate

local state = {}
local ticks = 0
local isHere = false

-- The sounds of an installed client come while the player looks around.
local function playTheme()
    local music = AudioSourceManager.Instance.BackgroundMusicController
    if music.BGMusicTemplate and music.BGMusicTemplate.Id == THEME then return end
    if not Client.OptionalResourceManager.Instance:IsValid("sounds/valley") then return end
    music:Play(THEME, false)
end

function state.OnLeave() isHere = false end

function state.OnEnter()
    isHere = true
    for _, reason in ipairs({ "ConnectFailed", "ReconnectFailed" }) do XUI.XUIManager.CloseUI("XUIAlert" .. reason) end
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
        XUI.XUIManager.ChangeStateToMain("XUIMainCity")
        XUI.XUILogic.CloseLoading()
        XUI.XUIManager.GuideCheck()
    end)
end

function state.OnTick()
    require("Game.World").Tick()
    playTheme()
    ticks = ticks + 1
    if ticks % TICKS_BETWEEN == 0 then Talk.Ask("the news") end
end

function state.OnUpdate() require("Game.World").Update() end

return state
