-- Tells the player something in passing. It takes the place of what was told before.

return function(words)
    local pop = XUI.XUIManager.GetUI("XUIPopNote")
    if pop.IsOpen then pop:Close() end
    pop.ContextLuaTable = { words = words }
    XUI.XUIManager.OpenUI(pop)
end
