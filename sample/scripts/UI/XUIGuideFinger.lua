-- Points at the button that a new player tries first.

local ABOVE = 60  -- the button's upper edge

local guide = {}

local function point()
    local button = guide.Widget.ContextLuaTable.button.transform
    local rect = button.rect
    local place = Vector3(rect.x + rect.width / 2, rect.y + rect.height + ABOVE, 0)
    guide.Widget:GetComponent("Arrow", "RectTransform").position = button:TransformPoint(place)
end

function guide.OnOpen()
    guide.Text("Words", guide.Widget.ContextLuaTable.words)
    point()
end

local function isSeen(button)
    return not Framework.LuaHelperUtil.IsNullObj(button) and button.object.activeInTree
end

-- Any touch ends the guide, and also reaches what it hits. Without its button in sight, the guide has nothing to say.
-- The button moves when the screen changes its size.
function guide.OnUpdate()
    local widget = guide.Widget
    if not widget.IsOpen then return end
    local isOver = widget.CheckClick(widget.XUIObject) >= 0 or not isSeen(widget.ContextLuaTable.button)
    if isOver then widget:Close() else point() end
end

return guide
