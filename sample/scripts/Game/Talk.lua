-- Messages of the scripts' own: a request's body is a text, and its answer carries the next type number.

local Talk = { asked = 0, answered = 0, answers = {} }

local QUESTION = 20000001
local GEMS = 20000010
local KEPT = 8  -- answers

function Talk.Ask(about)
    Talk.asked = Talk.asked + 1
    print("Asking for " .. about)
    Client.NetMessageLuaConnector.Send("Question", QUESTION, about, 1024, true)
end

local function onMessage(type, body)
    if type == GEMS then return Talk.OnGems(tonumber(body)) end
    if type ~= QUESTION + 1 then return print("A message of type " .. type) end
    Talk.answered = Talk.answered + 1
    print("Answer about " .. body)
    for _, known in ipairs(Talk.answers) do if known == body then return end end
    table.insert(Talk.answers, body)
    if #Talk.answers > KEPT then table.remove(Talk.answers, 1) end
end

-- The store has been paid.
function Talk.OnGems(count)
    local Stock = require("Game.Stock")
    Stock.Gold = Stock.Gold + 10 * count
    require("UI.Common.Note")(count .. " gems, changed into gold")
end

function Talk.Listen()
    Client.NetMessageLuaConnector.Register(onMessage)
end

return Talk
