-- The board over a hero's head.

local board = {}

function board.OnRefresh()
    local id = tonumber(board.Widget.Context:GetStringParameter("heroID"))
    local unit = Client.NetDataManager.Instance.BattleInfo:GetBattleUnit(id)
    if not unit then return end
    board.Text("Name", unit.Name)
    local fill = board.Widget:GetComponent("Fill", "Image")
    fill.transform.anchorMax = Vector2(unit.CurHP / math.max(unit.MaxHP, 1), 1)
end

function board.OnOpen() board.OnRefresh() end

return board
