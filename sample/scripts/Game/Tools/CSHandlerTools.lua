-- What the client tells the scripts by name.

local tools = {}

function tools.SendMessageNoParameter(name) print("The client says " .. name) end

return tools
