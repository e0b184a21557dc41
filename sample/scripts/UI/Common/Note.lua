-- Tells the player something in passing.

return function(words)
    XUI.XUIManager.GetUI("XUIPopNote").ContextLuaTable = { words = words }
    XUI.XUIManager.OpenUI("XUIPopNote")
end
