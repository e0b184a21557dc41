-- The battle takes the camera to its own place; it is brought back afterwards.

local MainCamera = {}
local position, rotation

function MainCamera.Keep()
    local eye = Camera.main.transform
    position, rotation = eye.position, eye.rotation
end

function MainCamera.GiveBack()
    local eye = Camera.main.transform
    eye.position, eye.rotation = position, rotation
end

return MainCamera
