-- The servers that a player may choose. Those in the state 5 show in the developers' console only.
local ServerListManager = {}

function ServerListManager.GetServerList()
    return {
        { ID = 1, ServerName = "Valley", ServerState = 1 },
        { ID = 2, ServerName = "Workshop", ServerState = 5 },
    }
end

return ServerListManager
