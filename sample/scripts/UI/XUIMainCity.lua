-- The page that the player comes back to: who he is, what his city has in store, and the way to everything else.

local TICKS_PER_WORK = 20

local city = {}
local stock = { Gold = 1200, Wood = 3400, Stone = 900 }
local ticks = 0

local function showStock()
    for name, count in pairs(stock) do city.Text(name .. "Count", name .. "  " .. count) end
end

function city.OnLoaded()
    city.Button("ButtonMail", function() XUI.XUIManager.OpenUI("XUIWindowMail") end)
    city.Button("ButtonBattle", function() Client.Battle.ClientBattleManager.Instance:BattleReplay(1) end)
    city.Button("ButtonHeroes", function() XUI.XUIManager.OpenUI("XUIWindowHeroes") end)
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
