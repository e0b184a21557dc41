-- What the people of the valley say to each other, typed or spoken.

local note = require("UI.Common.Note")

local KEPT = 50

local window = {}
local words = {
    { text = "The scouts: Smoke at 12,9!" },
    { text = "Old Tam: Again? face2" },
}
local voice = VoiceMessage.Instance
local field
local model  -- the words of a row that is never seen, by which the others are measured
local width
local wanted -- the message that plays next

local function fill(row, widget) widget.ContextLuaTable = words[row] end

local function height(row)
    local text = XUI.XUIRichText.TextToAnalyFormat(words[row].text)
    local shown = text:gsub("<a [^>]*>(.-)</a>", "%1") -- of a link, only its words are seen
    return math.max(64, model:GetTextHight(width, shown) + 20)
end

local function show()
    width = model.transform.rect.width
    window.list:SetData("XUIWidgetWord", #words, fill)
    window.list:ScrollToEnd()
end

-- What plays ends first, and nothing plays while something is recorded. A touch on what plays only ends it.
local function listen(said)
    local mayPlay = voice:CancelPlay() or voice:GetStage() == VoiceMessage.Stage.Ready
    wanted = mayPlay and not said.isHeard and said or nil
end

local function play(said)
    local function started() said.isHeard = true end
    local function finished() said.isHeard = false end
    if voice:BeginPlay(said.voice, started, finished) then wanted = nil end
end

local function say(text, url)
    if text == "" then return end
    local said = "You: " .. XUI.XUIWordsFilterManager.ChangeKeyWord(text)
    table.insert(words, { text = said, voice = url, listen = listen })
    if #words > KEPT then table.remove(words, 1) end
    show()
end

local function record()
    local function finished(state, text, url)
        window.Caption("ButtonVoice", "Record")
        if state == VoiceMessage.State.RecordSucceed then return say(text, url) end
        if state ~= VoiceMessage.State.RecordCanceled then note("That couldn't be sent") end
    end
    if voice:GetStage() == VoiceMessage.Stage.Recording then return voice:EndRecord() end
    voice:BeginRecord(function() window.Caption("ButtonVoice", "Send") end, finished)
end

function window.OnLoaded()
    window.Text("Title", "Talk")
    window.Widget:AddDefalutBackListener()
    window.list = XUI.XUIScroll.Create(window.Widget:GetComponent("List", "ScrollRect"))
    window.list:SetCellSizeCallBack(height)
    model = window.Widget:GetComponent("Words", "XUI.XUIRichText")
    field = XUI.XUIInputField.Create(window.Widget:GetComponent("Field", "InputField"))
    window.Button("ButtonSay", function()
        say(field.text)
        field.text = ""
    end)
    window.Button("ButtonVoice", record)
end

function window.OnOpen()
    window.Caption("ButtonVoice", "Record")
    show()
end

function window.OnTick()
    if model.transform.rect.width ~= width then show() end -- the phone was turned
    if wanted then play(wanted) end
end

function window.OnClose()
    window.list:Clear()
    voice:CancelRecord()
    voice:CancelPlay()
    voice:ClearCallback()
    wanted = nil
    for _, said in ipairs(words) do said.isHeard = false end
end

function window.OnUnload()
    XUI.XUIScroll.Release(window.list)
    XUI.XUIInputField.Release(field)
end

return window
