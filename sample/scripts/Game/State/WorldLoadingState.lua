-- The way home from a battle that can't be shown.

local state = {}

function state.OnTick() Client.GameStateManager.Instance:Change(Client.WorldState()) end

return state
