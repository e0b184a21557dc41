-- The player is at home: he sees his city's page and the map around it. Talks with the server now and then.

local Talk = require("Game.Talk")
local World = require("Game.World")

local TICKS_BETWEEN = 600  -- a minute
local THEME = 1            -- of BackgroundMusicTemplate

local state = {}
local ticks = 0

-- The sounds of an installed client come while the player looks around.
local function playTheme()
    local music = AudioSourceManager.Instance.BackgroundMusicController
    if music.BGMusicTemplate and music.BGMusicTemplate.Id == THEME then return end
    if not Client.OptionalResourceManager.Instance:IsValid("sounds/valley") then return end
    music:Play(THEME, false)
end

function state.OnEnter()
    XUI.XUIManager.ChangeStateToMain("XUIMainCity")
    XUI.XUILogic.CloseLoading()
    XUI.XUIManager.GuideCheck()
end

function state.OnTick()
    World.Tick()
    playTheme()
    ticks = ticks + 1
    if ticks % TICKS_BETWEEN ~= 0 then return end
    Talk.Ask("the news")
    local downloads = Framework.AssetBundleDownloadManager.Instance
    if downloads and downloads.Progress < 1 then downloads:Start() end  -- what failed comes again
end

function state.OnUpdate() World.Update() end

return state
