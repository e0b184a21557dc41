-- The board over a hero's head.

local overHeroes = require("UI.Common.OverHeroes")

local board = {}

function board.OnRefresh()
    local id = tonumber(board.Widget.Context:GetStringParameter("heroID"))
    local unit = Client.NetDataManager.Instance.BattleInfo:GetBattleUnit(id)
    if not unit then return end
    board.Text("Name", unit.Name)
    local fill = board.Widget:GetComponent("Fill", "Image")
    fill.transform.anchorMax = Vector2(unit.CurHP / math.max(unit.MaxHP, 1), 1)
end

function board.OnOpen()
    overHeroes.Scale(board.Widget)
    board.OnRefresh()
end

-- The phone may be turned during a battle.
function board.OnTick() overHeroes.Scale(board.Widget) end

return board
