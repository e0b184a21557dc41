-- What the player sees during a battle. It starts the battle when everybody is in place, and leaves it afterwards.

local TICKS_OF_RESULT = 30 -- three seconds; not by the clock, which the server may correct

local fight = {}
local manager = Client.Battle.ClientBattleManager.Instance
local states = Client.GameStateManager.Instance
local info = Client.NetDataManager.Instance.BattleInfo
local ticksLeft = TICKS_OF_RESULT

-- Hidden once the battle is over: after a skip, the numbers would be those of that moment, not of the result.
local function showSide(name, position)
    local words, side = fight.Widget:GetComponent(name, "Text"), info:GetBattlePlayerData(position)
    words.transform.parent.object.active = side ~= nil and not manager.BattleFinish
    if not side then return end
    words.text = side.Name .. "   " .. side.CurHP .. " / " .. side.MaxHP .. "   soldiers " .. side.AliveSoldierCount
end

-- The pages are hidden while the heroes walk to their places. One battle may follow another on the same page.
local function isBattleWaiting()
    local isInBattle = states.CurrentState.Name == "BattleState" and fight.Widget.XUIObject.activeInTree
    return isInBattle and not manager.Running and not manager.BattleFinish
end

-- Nothing is left to press once the battle is over.
local function show(button, isNeeded)
    fight.Widget:GetComponent(button, "Button").object.active = isNeeded and not manager.BattleFinish
end

-- SkipBattle also pauses all that moves. Going on lets what is in the air come down.
local function skip()
    manager:SkipBattle()
    manager.IsPause = false
end

function fight.OnLoaded()
    fight.Button("ButtonSkip", skip)
    fight.Button("ButtonGuide", function() manager:ResumeGuideBattle() end)
    fight.Button("ButtonSpeed", function() manager:ChangeSpeedLevel() end)
end

function fight.OnTick()
    if isBattleWaiting() then
        ticksLeft = TICKS_OF_RESULT
        manager:StartBattle()
    end
    show("ButtonGuide", manager.PauseByGuide)
    show("ButtonSpeed", true)
    show("ButtonSkip", true)
    showSide("Ours", 0)
    showSide("Theirs", 1)
    fight.Text("Speed", "Speed " .. manager.CurSpeedLevel + 1)
    fight.Text("Round", "Round " .. math.max(info.CurRound, 0) .. " of " .. math.max(info.TotalRound, 0))
    if not manager.BattleFinish then return end
    local role = Client.NetDataManager.Instance.roleInfo
    local winner = info.WinPlayerID
    fight.Text("Round", winner == 0 and "Draw" or winner == role.UserID and "Victory" or "Defeat")
    ticksLeft = ticksLeft - 1
    if ticksLeft <= 0 then states:Change(Client.WorldState()) end
end

return fight
