-- Points at the button that a new player tries first.

local ABOVE = 60  -- the button's upper edge

local TICKS_TO_READ = 5

local guide = {}
local ticks

-- Says whether the button is in sight. The player may have left its page while the guide was loading.
local function point()
    local button = guide.Widget.ContextLuaTable.button
    if Framework.LuaHelperUtil.IsNullObj(button) or not button.object.activeInTree then return false end
    local rect = button.transform.rect
    local place = Vector3(rect.x + rect.width / 2, rect.y + rect.height + ABOVE, 0)
    guide.Widget:GetComponent("Arrow", "RectTransform").position = button.transform:TransformPoint(place)
    return true
end

function guide.OnOpen()
    ticks = 0
    guide.Text("Words", guide.Widget.ContextLuaTable.words)
    point()
end

function guide.OnTick() ticks = ticks + 1 end

-- Any touch ends the guide, and also reaches what it hits. Without its button in sight, the guide has nothing to say.
-- The button moves when the screen changes its size.
function guide.OnUpdate()
    local widget = guide.Widget
    if not widget.IsOpen then return end
    local isTouched = ticks >= TICKS_TO_READ and widget.CheckClick(widget.XUIObject) >= 0
    if isTouched or not point() then widget:Close() end
end

return guide
