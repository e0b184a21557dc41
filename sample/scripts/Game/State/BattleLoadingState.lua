-- A battle is being prepared.

local MainCamera = require("Game.MainCamera")

local loading = {}

function loading.OnEnter(state)
    MainCamera.Keep()
    state:NativeOnEnter()
end

return loading
