local GmCommand = {}

function GmCommand.Ask(about) require("Game.Talk").Ask(about) end
function GmCommand.Say(text) print(text) end
function GmCommand.Reload()
    LuaScriptReloader.ReloadAllScripts()  -- for pages that have never been open
    XUI.XUIManager.ReloadScript()
end
function GmCommand.Music(set) AudioSourceManager.Instance.BackgroundMusicController:Play(set, true) end

return GmCommand
