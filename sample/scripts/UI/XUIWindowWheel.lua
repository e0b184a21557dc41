-- A wheel that turns when it is pulled or its button is pressed. The server would choose the prize; here chance does.

local Stock = require("Game.Stock")

local PRIZES = { "100 Gold", "50 Wood", "20 Stone", "300 Gold", "90 Wood", "1 Stone" }

local window = {}
local wheel, pull
local hand  -- the angle at which it holds the wheel, in degrees

local function take()
    local prize = PRIZES[wheel.targetBlockIndex]
    local count, name = prize:match("(%d+) (%a+)")
    Stock[name] = Stock[name] + tonumber(count)
    window.Text("Prize", prize .. "!")
end

local function turn()
    window.Text("Prize", "")
    wheel.targetBlockIndex = XUI.XUITool.GetRandomNum(1, #PRIZES + 1)
    wheel:StartRotate()
end

local function angleOf(place)
    local arm = place - wheel.transform.position
    return math.deg(math.atan2(arm.x, arm.y))
end

local function follow(place)
    local angle = angleOf(place)
    wheel.CurAngle = wheel.CurAngle + angle - hand
    wheel:RotateWheel()
    hand = angle
end

-- Comes in every frame without a drag.
local function letGo()
    if hand then turn() end
    hand = nil
end

function window.OnLoaded()
    window.Text("Title", "The wheel of the day")
    window.Widget:AddDefalutBackListener()
    wheel = window.Widget:GetComponent("Wheel", "RouletteWheelController")
    wheel.OnStop:Add(take)
    for i, prize in ipairs(PRIZES) do window.Text("Prize" .. i, prize) end
    window.Button("ButtonTurn", turn)
    pull = window.Widget:GetComponent("Pull", "XUI.XUIPointerDownDrag")
    pull.OnBeginDragCallBack = function(place) hand = angleOf(place) end
    pull.OnDragCallBack = follow
    pull.OnEndDragCallBack = letGo
end

function window.OnUnload() pull:Release() end

return window
