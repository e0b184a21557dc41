-- Shows one of the game's tips after the other.

local TICKS_PER_TIP = 40

local loading = {}
local ticks = 0

function loading.OnTick()
    if LoadingTips and #LoadingTips > 0 and ticks % TICKS_PER_TIP == 0 then
        loading.Text("Tip", LoadingTips[ticks / TICKS_PER_TIP % #LoadingTips + 1])
    end
    ticks = ticks + 1
end

return loading
