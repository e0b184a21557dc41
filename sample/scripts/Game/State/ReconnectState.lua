-- The session is lost for good: starts the client afresh.

local state = {}

function state.OnTick()
    print("Starting again")
    Client.GameStateManager.Instance:Change(Client.ResetState())
end

return state
