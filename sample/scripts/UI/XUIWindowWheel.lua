-- One turn a day. The server would choose the prize; here chance does.

local Stock = require("Game.Stock")

local PRIZES = { "100 Gold", "50 Wood", "20 Stone", "300 Gold", "90 Wood", "1 Stone" }

local window = {}
local wheel

local function take()
    local prize = PRIZES[wheel.targetBlockIndex]
    local count, name = prize:match("(%d+) (%a+)")
    Stock[name] = Stock[name] + tonumber(count)
    window.Text("Prize", prize .. "!")
end

function window.OnLoaded()
    window.Text("Title", "The wheel of the day")
    window.Widget:AddDefalutBackListener()
    wheel = window.Widget:GetComponent("Wheel", "RouletteWheelController")
    wheel.OnStop:Add(take)
    for i, prize in ipairs(PRIZES) do window.Text("Prize" .. i, prize) end
    window.Button("ButtonTurn", function()
        window.Text("Prize", "")
        wheel.targetBlockIndex = XUI.XUITool.GetRandomNum(1, #PRIZES + 1)
        wheel:StartRotate()
    end)
end

return window
