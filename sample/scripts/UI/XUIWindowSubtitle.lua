-- Stands in the interface's place while a cinema plays, and shows what is said in it.

local subtitle = {}

function subtitle.OnUpdate()
    local said = Cinema.CinemaUIDataCache.instance.subTitle
    subtitle.Text("Text", said.text)
    subtitle.Widget:GetComponent("Line", "CanvasGroup").alpha = said.alpha
end

return subtitle
