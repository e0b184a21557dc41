-- What is to be known about a thing in the market.

local tips = {}

function tips.OnOpen() tips.Text("Words", tips.Widget.ContextLuaTable.words) end

return tips
