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

function box.OnOpen() box.Text("Message", box.Widget.ContextLuaTable.words) end

return box
