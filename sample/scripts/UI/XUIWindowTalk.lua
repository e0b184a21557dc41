-- What the people of the valley say to each other, typed or spoken.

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

local function say(text, url)
    if text == "" then return end
    table.insert(words, { text = "You: " .. XUI.XUIWordsFilterManager.ChangeKeyWord(text), voice = url })
    if #words > KEPT then table.remove(words, 1) end
    show()
end

local function record()
    local function finished(state, text, url)
        window.Caption("ButtonVoice", "Record")
        if state == VoiceMessage.State.RecordSucceed then say(text, url) end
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
end

function window.OnClose()
    window.list:Clear()
    voice:CancelRecord()
    voice:CancelPlay()
    voice:ClearCallback()
end

function window.OnUnload()
    XUI.XUIScroll.Release(window.list)
    XUI.XUIInputField.Release(field)
end

return window
