-- The page that the player comes back to: who he is, what his city has in store, and the way to everything else.

local TICKS_PER_WORK = 20

local World = require("Game.World")
local note = require("UI.Common.Note")

local city = {}
local stock = require("Game.Stock")
local ticks = 0

local function showStock()
    for name, count in pairs(stock) do city.Text(name .. "Count", name .. "  " .. count) end
end

function city.OnLoaded()
    for _, window in ipairs({ "Battles", "Heroes", "Market", "Talk", "Mail", "Wheel" }) do
        city.Button("Button" .. window, function() XUI.XUIManager.OpenUI("XUIWindow" .. window) end)
    end
    city.Button("ButtonSky", World.ChangeSky)
    city.Button("ButtonWeather", function() note(World.ChangeWeather()) end)
    city.Button("ButtonShrine", function()
        require("Game.Awakening").Play(function(isAwake) if isAwake then note("The soul is with you") end end)
    end)
end

function city.OnOpen()
    local role = Client.NetDataManager.Instance.roleInfo
    city.Text("Player", "Lord " .. tostring(role.UserID) .. " of zone " .. role.ZoneId)
    showStock()
end

function city.OnTick()
    ticks = ticks + 1
    if ticks % TICKS_PER_WORK ~= 0 then return end
    stock.Gold, stock.Wood, stock.Stone = stock.Gold + 1, stock.Wood + 3, stock.Stone + 2
    showStock()
end

return city
