-- A letter in the list of all. The list says which one in its context.

local mail = {}

local function show()
    local letter = mail.Widget.ContextLuaTable
    mail.Text("Sender", letter.sender)
    mail.words.RichText = XUI.XUIRichText.TextToAnalyFormat(letter.words)
end

function mail.OnLoaded()
    mail.words = mail.Widget:GetComponent("Letter", "XUI.XUIRichText")
    mail.words.HrefClickFun = require("Game.Links")
end

function mail.OnUnload() mail.words.HrefClickFun = nil end

mail.OnOpen, mail.OnRefresh = show, show

return mail
