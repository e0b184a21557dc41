-- The modules are up. Fetches the data of the game's version, then logs in to the server that the client was given.

local VERSION = 101001
local TICKS_BETWEEN_TRIES = 50  -- five seconds

local state = {}
local data = VersionedDataModule.Instance
local network = Client.NetMessageManager.Instance
local ticksToWait = 0

function state.OnEnter()
    XUI.XUILogic.OpenLoading()
    require("Game.Talk").Listen()
    print("Loading the game's data, version " .. VERSION)
    data:LoadVersionedData(VERSION)
end

-- The update screen stays until the loading screen covers the world.
local function changeScreens()
    local updateScreen = XUIUpdate.Instance
    if updateScreen and XUI.XUIManager.GetUI("XUILoading").IsOpen then updateScreen:Close() end
end

-- Tries to connect every few seconds, even while the alert of a failure is open.
function state.OnTick()
    changeScreens()
    if not data:IsInited() then return end
    require("Game.World").Tick()
    if network.State ~= Client.NetMessageManager.NetworkState.Disconnected then return end
    ticksToWait = ticksToWait - 1
    if ticksToWait > 0 then return end
    ticksToWait = TICKS_BETWEEN_TRIES
    local server = Client.NetDataManager.Instance.NetMessageData
    print("Connecting to " .. server.HostName .. ":" .. server.HostPort)
    network:ConnectAsync()
end

return state
