-- The player goes on where he was, if the server still knows his session. Otherwise the client starts afresh by itself.
local function tryAgain()
    local network = Client.NetMessageManager.Instance
    if network.State == Client.NetMessageManager.NetworkState.Disconnected then network:ConnectAsync() end
end

return require("UI.Common.Alert")("The connection was lost and the server doesn't answer.", "Try again", tryAgain)
