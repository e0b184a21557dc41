-- A battle is shown; its page starts it and ends it.

local MainCamera = require("Game.MainCamera")

local battle = {}

function battle.OnLeave(state)
    state:NativeOnLeave()
    MainCamera.GiveBack()
end

return battle
