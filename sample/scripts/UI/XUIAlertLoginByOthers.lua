local function startAgain() Client.GameStateManager.Instance:Change(Client.ResetState()) end

return require("UI.Common.Alert")("Your account was logged in on another device.", "Start again", startAgain)
