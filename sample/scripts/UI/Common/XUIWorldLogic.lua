-- The part of the interface that belongs to the world: OnInit, OnTick, OnUpdate, OnLateUpdate and OnFini.
-- Here it keeps pages and windows clear of notches and rounded corners, wherever those are as the phone is held.

local logic = {}
local orientation

function logic.OnTick()
    if Screen.orientation == orientation then return end
    orientation = Screen.orientation
    local width, height = Screen.width, Screen.height
    local safe = SafeArea.GetSafeArea() -- its y counts from the upper edge
    for _, name in ipairs({ "LayerMain", "LayerWindow" }) do
        local layer = XUI.XUIManager.XUIRoot.transform:Find("XUIRootSafe/" .. name)
        layer.anchorMin = Vector2(safe.x / width, 1 - (safe.y + safe.height) / height)
        layer.anchorMax = Vector2((safe.x + safe.width) / width, 1 - safe.y / height)
    end
end

return logic
