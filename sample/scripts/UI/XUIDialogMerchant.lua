-- The merchant talks. A touch beside him ends it.

local WORDS = {
    "Banners are in fashion. The raiders have them in blue.",
    "A tower sees farther than a tent, but try to sleep in one.",
    "Gems? Ask your phone, not me.",
}

local dialog = {}
local said = 0

function dialog.OnLoaded() dialog.Widget:AddDefalutBackListener() end

function dialog.OnOpen()
    said = said % #WORDS + 1
    dialog.Text("Message", WORDS[said])
end

return dialog
