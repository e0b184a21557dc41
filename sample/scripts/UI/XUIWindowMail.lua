-- What the server has answered so far.

local Talk = require("Game.Talk")

return require("UI.Common.Window")("Mail", function()
    if #Talk.answers == 0 then return "Nobody has written yet." end
    return "The server has written about\n\n" .. table.concat(Talk.answers, "\n")
end)
