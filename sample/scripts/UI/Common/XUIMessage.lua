-- Messages between the parts of the interface. The sample understands those that choose a server.
local XUIMessage = { Type = { SetCurServerIP = 1, CurServerRefresh = 2 } }

local Message = {}
Message.__index = Message
function Message:SetParameter(key, value) self.parameters[key] = value end

function XUIMessage.CreateMessage(type)
    return setmetatable({ type = type, parameters = {} }, Message)
end

function XUIMessage.SendMessage(message)
    local parameters = message.parameters
    if message.type == XUIMessage.Type.CurServerRefresh then return print("Server " .. parameters.currID) end
    local server = Client.NetDataManager.Instance.NetMessageData
    server.HostName = parameters.serverIP
    server.HostPort = tonumber(parameters.serverPort)
end

return XUIMessage
