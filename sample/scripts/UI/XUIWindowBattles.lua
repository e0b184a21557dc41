-- The battles whose reports the server has.

local BATTLES = { "Raiders at the border", "The captain's guard", "Thieves" }
local LESSON = 3  -- waits until the player has read how a battle goes

local window = {}

function window.OnLoaded()
    window.Text("Title", "Battles")
    window.Widget:AddDefalutBackListener()
    for i = 1, 4 do
        local name = BATTLES[i]
        window.Widget:GetComponent("Battle" .. i, "Button").object.active = name ~= nil
        if name then
            window.Button("Battle" .. i, function()
                local manager = Client.Battle.ClientBattleManager.Instance
                manager.IsPauseGuideBattle = i == LESSON
                manager:BattleReplay(i)
            end, name)
        end
    end
end

return window
