-- Stands in the interface's place while a cinema plays, and shows what is said in it.

local subtitle = {}

local function showMainPage(isShown)
    XUI.XUIManager.XUIRoot.transform:Find("XUIRootSafe/LayerMain").object.active = isShown
end

function subtitle.OnOpen() showMainPage(false) end
function subtitle.OnClose() showMainPage(true) end

function subtitle.OnUpdate()
    local said = Cinema.CinemaUIDataCache.instance.subTitle
    subtitle.Text("Text", said.text)
    subtitle.Widget:GetComponent("Line", "CanvasGroup").alpha = said.alpha
end

return subtitle
