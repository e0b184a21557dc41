-- Points at the button that a new player tries first.

local guide = {}

function guide.OnOpen()
    local hint = guide.Widget.ContextLuaTable
    guide.Text("Words", hint.words)
    guide.Widget:GetComponent("Arrow", "RectTransform").position = hint.button.transform.position + Vector3(0, 70, 0)
end

-- Any touch ends it; what was touched gets it, too.
function guide.OnUpdate()
    if guide.Widget.IsOpen and guide.Widget.CheckClick(guide.Widget.XUIObject) >= 0 then guide.Widget:Close() end
end

return guide
