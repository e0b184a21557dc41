-- What the player sees during a battle. It starts the battle when everybody is in place, and leaves it afterwards.

local SECONDS_OF_RESULT = 3

local fight = {}
local manager = Client.Battle.ClientBattleManager.Instance
local info = Client.NetDataManager.Instance.BattleInfo
local begun, leaveAt

local function describe(position)
    local side = info:GetBattlePlayerData(position)
    if not side then return "" end
    return side.Name .. "   " .. side.CurHP .. " / " .. side.MaxHP .. "   soldiers " .. side.AliveSoldierCount
end

function fight.OnLoaded()
    fight.Button("ButtonSkip", function() manager:SkipBattle() end)
    fight.Button("ButtonGuide", function() manager:ResumeGuideBattle() end)
    fight.Button("ButtonSpeed", function() manager:ChangeSpeedLevel() end)
end

function fight.OnOpen()
    begun, leaveAt = false, nil
end

function fight.OnTick()
    -- The pages are hidden while the heroes walk to their places.
    local canStart = info.CurRound >= 0 and not manager.Running and not manager.BattleFinish
    if canStart and fight.Widget.XUIObject.activeInTree then
        manager:StartBattle()
    end
    fight.Widget:GetComponent("ButtonGuide", "Button").object.active = manager.PauseByGuide
    fight.Text("Ours", describe(0))
    fight.Text("Theirs", describe(1))
    fight.Text("Speed", "Speed " .. manager.CurSpeedLevel + 1)
    fight.Text("Round", "Round " .. math.max(info.CurRound, 0) .. " of " .. info.TotalRound)
    if not manager.BattleFinish then return end
    local role = Client.NetDataManager.Instance.roleInfo
    fight.Text("Round", info.WinPlayerID == role.UserID and "Victory" or "Defeat")
    local now = DateTimeUtil.TotalSecond
    leaveAt = leaveAt or now + SECONDS_OF_RESULT
    if now < leaveAt then return end
    leaveAt = math.huge
    Client.GameStateManager.Instance:Change(Client.GameState("LoginAnimState"))
end

return fight
