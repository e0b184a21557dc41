-- One thing that somebody has said. A spoken one can be heard.

local word = {}

local function show()
    local said = word.Widget.ContextLuaTable
    word.words.RichText = XUI.XUIRichText.TextToAnalyFormat(said.text)
    word.Widget:GetComponent("ButtonPlay", "Button").object.active = said.voice ~= nil
end

function word.OnLoaded()
    word.words = word.Widget:GetComponent("Words", "XUI.XUIRichText")
    word.words.HrefClickFun = require("Game.Links")
    word.Button("ButtonPlay", function() word.Widget.ContextLuaTable:listen() end)
end

function word.OnUnload() word.words.HrefClickFun = nil end

-- The list may give the widget another message while this one plays.
function word.OnTick()
    word.Caption("ButtonPlay", word.Widget.ContextLuaTable.isHeard and "..." or "Listen")
end

word.OnOpen, word.OnRefresh = show, show

return word
