-- A few words that rise and fade.

local SECONDS = 3

local note = {}
local closeAt

function note.OnOpen()
    note.Text("Words", note.Widget.ContextLuaTable.words)
    closeAt = DateTimeUtil.TotalSecond + SECONDS
end

function note.OnTick()
    if note.Widget.IsOpen and DateTimeUtil.TotalSecond > closeAt then note.Widget:Close() end
end

return note
