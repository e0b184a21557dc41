-- Scene objects, their components, and what becomes of them.

local Objects = {}

function Objects.Run()
    local isNull = Framework.LuaHelperUtil.IsNullObj
    local parent, child = SceneObject("Parent"), SceneObject("Child")
    child.transform.parent = parent.transform
    assert(parent.transform:GetChild(0) == child.transform)  -- the same object is the same value
    child.transform.localPosition = Vector3(1, 2, 3)
    assert(child.transform.position == Vector3(1, 2, 3))

    -- A component has the members of the class that it derives from. Enumerations are tables of numbers.
    local camera = child:AddComponent("Camera")
    camera.enabled = false
    camera.clearFlags = ClearFlags.Depth
    assert(camera.name == "Child" and camera.clearFlags == 3 and child:GetComponent("Camera") == camera)

    -- Events take and give back functions.
    local shake = child:AddComponent("MBCameraShake")
    local started = 0
    local function onStarted() started = started + 1 end
    shake.cameraShakeStarted:Add(onStarted)
    shake:DoShake()
    shake.cameraShakeStarted:Remove(onStarted)
    shake:DoShake()
    assert(started == 1)

    -- Several results
    local found, value = JsonWrapper('{"key": [1, 2]}'):TryGet("key")
    assert(found and value[2] == 2)

    -- A destroyed object is missing everywhere at once, and using it is an error.
    parent:Destroy()
    assert(isNull(parent) and isNull(child) and isNull(camera))
    assert(not pcall(function() return camera.depth end))
end

return Objects
