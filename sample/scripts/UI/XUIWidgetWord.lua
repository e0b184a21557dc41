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
    word.Button("ButtonPlay", function()
        local function finished() word.Caption("ButtonPlay", "Listen") end
        VoiceMessage.Instance:BeginPlay(word.Widget.ContextLuaTable.voice, function()
            word.Caption("ButtonPlay", "...")
        end, finished)
    end)
end

function word.OnUnload() word.words.HrefClickFun = nil end

function word.OnOpen()
    word.Caption("ButtonPlay", "Listen")
    show()
end

word.OnRefresh = show

return word
