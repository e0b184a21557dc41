local function startAgain() Client.GameStateManager.Instance:Change(Client.ResetState()) end

return require("UI.Common.Alert")("The connection was lost and can't be resumed.", "Start again", startAgain)
