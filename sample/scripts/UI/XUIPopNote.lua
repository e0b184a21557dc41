-- A few words that rise and fade.

local TICKS = 30 -- three seconds; the server may correct the clock meanwhile

local note = {}
local ticksLeft

function note.OnOpen()
    note.Text("Words", note.Widget.ContextLuaTable.words)
    ticksLeft = TICKS
end

function note.OnTick()
    if not note.Widget.IsOpen then return end
    ticksLeft = ticksLeft - 1
    if ticksLeft == 0 then note.Widget:Close() end
end

return note
