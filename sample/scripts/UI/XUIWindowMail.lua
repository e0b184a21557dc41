-- What the server has answered so far, and what the people of the valley write.

local Talk = require("Game.Talk")

local PEOPLE = {
    { sender = "The scouts", words = "Smoke beyond the ridge at 12,9. We ride on. face2" },
    { sender = "Old Tam", words = "In my days the soup was hotter. Ask the <a type=2 value=XUIWindowHeroes>others</a>!" },
    { sender = "The miller", words = "The new wheel turns, and there is flour for everybody. face1" },
}
local LETTERS = 60

local window = {}
local letters

local function collect()
    letters = {}
    if #Talk.answers > 0 then
        table.insert(letters, { sender = "The server", words = "I know about " .. table.concat(Talk.answers, ", ") })
    end
    for i = 0, LETTERS - 1 do table.insert(letters, PEOPLE[i % #PEOPLE + 1]) end
end

local function fill(row, widget) widget.ContextLuaTable = letters[row] end

function window.OnLoaded()
    window.Widget:AddDefalutBackListener()
    window.list = XUI.XUIScroll.Create(window.Widget:GetComponent("List", "ScrollRect"))
end

function window.OnOpen()
    collect()
    window.list:SetData("XUIWidgetMail", #letters, fill)
end

function window.OnClose() window.list:Clear() end

function window.OnUnload() XUI.XUIScroll.Release(window.list) end

return window
