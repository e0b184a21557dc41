-- Points at the button that a new player tries first.

local ABOVE = 60  -- the button's upper edge

local guide = {}

function guide.OnOpen()
    local hint = guide.Widget.ContextLuaTable
    guide.Text("Words", hint.words)
    local button, rect = hint.button.transform, hint.button.transform.rect
    local place = Vector3(rect.x + rect.width / 2, rect.y + rect.height + ABOVE, 0)
    guide.Widget:GetComponent("Arrow", "RectTransform").position = button:TransformPoint(place)
end

local function isSeen(button)
    return not Framework.LuaHelperUtil.IsNullObj(button) and button.object.activeInTree
end

-- Any touch ends the guide, and also reaches what it hits. Without its button in sight, the guide has nothing to say.
function guide.OnUpdate()
    local widget = guide.Widget
    if not widget.IsOpen then return end
    if widget.CheckClick(widget.XUIObject) >= 0 or not isSeen(widget.ContextLuaTable.button) then widget:Close() end
end

return guide
