return require("UI.Common.Window")("Heroes", function()
    return "Aldric, who held the bridge\n\nMira, whose arrows cross the valley\n\nOld Tam, who has seen it all before"
end)
