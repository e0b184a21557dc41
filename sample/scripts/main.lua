-- The entry of the game. The client calls what this script returns: OnInit once, OnTick ten times a second, OnUpdate and
-- OnLateUpdate in every frame, OnFini at the end.

local samples = { "Samples.Values", "Samples.Lists", "Samples.Objects", "Samples.Services" }

local game = { ticks = 0, frames = 0 }

local function onTimeSync(serverSeconds)
    game.syncedAt = serverSeconds
end

function game.OnInit()
    DateTimeUtil.AddSyncCallBack(onTimeSync)
    if not GameSettings.runSamples then return end
    for _, name in ipairs(samples) do
        local ok, fault = pcall(require(name).Run)
        if not ok then print("Sample " .. name .. " failed: " .. fault) end
        game[name] = ok
    end
end

function game.OnTick() game.ticks = game.ticks + 1 end
function game.OnUpdate() game.frames = game.frames + 1 end

function game.OnFini()
    if Worldmap then require("Game.World").Close() end
    DateTimeUtil.RemoveSyncCallBack(onTimeSync)
end

return game
