-- A question with a yes and a no. Who asks hands over the words and what yes means.

local box = {}

function box.OnLoaded()
    box.Button("ButtonYes", function()
        local yes = box.Widget.ContextLuaTable.yes
        box.Widget:Close()
        yes()
    end)
    box.Button("ButtonNo", function() box.Widget:Close() end)
end

local function show() box.Text("Message", box.Widget.ContextLuaTable.words) end

box.OnOpen, box.OnRefresh = show, show

return box
