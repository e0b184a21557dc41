-- What the client asks the scripts by name: messages, and the guide that leads new players.

local SEEN = "SampleGuide"
local GUIDE = "XUIGuideFinger"

local tools = {}

-- What has just changed, such as "BattleActionBar". The sample's pages look by themselves.
function tools.SendMessageNoParameter() end

-- Whether a guide begins at the open widget.
function tools.GuideCheck(widget)
    if widget.ResName ~= "XUIMainCity" or LocalStorageAgent.Player:GetInt(SEEN) == 1 then return false end
    LocalStorageAgent.Player:SetInt(SEEN, 1)
    local guide = XUI.XUIManager.GetUI(GUIDE)
    guide.ContextLuaTable = { words = "Begin here", button = widget:GetComponent("ButtonBattles", "Button") }
    XUI.XUIManager.OpenUI(guide)
    return true
end

-- The phone was turned, and pages have other views now. A guide that was open begins again at the new one.
function tools.GuideRecheck()
    local guide = XUI.XUIManager.GetUI(GUIDE)
    if not guide.IsOpen then return end
    guide:Close()
    LocalStorageAgent.Player:SetInt(SEEN, 0)
    XUI.XUIManager.GuideCheck()
end

function tools.IsTriggerGuide() return XUI.XUIManager.GetUI(GUIDE).IsOpen end

return tools
