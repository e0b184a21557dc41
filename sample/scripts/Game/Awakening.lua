-- A soul sleeps in a stone until the player touches it.

local Awakening = {}

-- Says at the end whether the soul woke.
function Awakening.Play(onEnd)
    local isAwake = false
    local cinema = Cinema.LuaCinemaUnit()
    cinema:RegEvtCb("MouseDown", function()
        if isAwake then return end
        isAwake = true
        cinema:ExeCmd("GotoTag", {"songshou"})
    end)
    cinema:RegEvtCb("AftPlay", function()
        if onEnd then onEnd(isAwake) end
    end)
    cinema:PlayCinema("awakening")
    cinema:AutoDestroy()
end

return Awakening
