-- The player is at home: he sees his city's page and the map around it. Talks with the server now and then.

local Talk = require("Game.Talk")
local World = require("Game.World")

local TICKS_BETWEEN = 600  -- a minute
local THEME = 1            -- of BackgroundMusicTemplate

local state = {}
local ticks = 0
local isThemeChosen = false
local most, minutes, wait = 0, 0, 1  -- bytes that had come at the last try, minutes since, and until the next one

-- The sounds of an installed client come while the player looks around.
local function playTheme()
    if isThemeChosen or not Client.OptionalResourceManager.Instance:IsValid("sounds/valley") then return end
    isThemeChosen = true
    local music = AudioSourceManager.Instance.BackgroundMusicController
    if music.BGMusicTemplate and music.BGMusicTemplate.Id == THEME then return end
    music:Play(THEME, false)
end

-- Downloads that failed begin again, after twice as long if nothing new has come since: the storage may be full.
local function retryDownloads()
    local downloads = Framework.AssetBundleDownloadManager.Instance
    if not downloads or downloads.Progress >= 1 then return end
    minutes = minutes + 1
    if minutes < wait then return end
    local bytes = downloads.Downloadedbyte
    wait = bytes > most and 1 or wait * 2
    most, minutes = math.max(most, bytes), 0
    downloads:Start()
end

function state.OnEnter()
    isThemeChosen = false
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
    retryDownloads()
end

function state.OnUpdate() World.Update() end

return state
