-- Where links in texts lead: to places on the map, and to windows.

local PLACE = 1

return function(type, value)
    if type ~= PLACE then return XUI.XUIManager.OpenUI(value) end
    XUI.XUIManager.ResetStateToMain()
    require("Game.World").Show(value)
end
