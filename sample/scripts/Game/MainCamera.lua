-- The battle takes the camera to its own place, and leaves no room for the valley's emblem. Both are brought back
-- afterwards.

local MainCamera = {}
local position, rotation
local emblem = SceneObject.Find("Emblem")

function MainCamera.Keep()
    local eye = Camera.main.transform
    position, rotation = eye.position, eye.rotation
    emblem.active = false
end

function MainCamera.GiveBack()
    local eye = Camera.main.transform
    eye.position, eye.rotation = position, rotation
    emblem.active = true
end

return MainCamera
