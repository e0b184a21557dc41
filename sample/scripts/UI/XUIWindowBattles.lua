-- The battles whose reports the server has.

local BATTLES = { "Raiders at the border" }

local window = {}

function window.OnLoaded()
    window.Text("Title", "Battles")
    window.Widget:AddDefalutBackListener()
    for i = 1, 4 do
        local name = BATTLES[i]
        window.Widget:GetComponent("Battle" .. i, "Button").object.active = name ~= nil
        if name then
            window.Button("Battle" .. i, function()
                Client.Battle.ClientBattleManager.Instance:BattleReplay(i)
            end, name)
        end
    end
end

return window
