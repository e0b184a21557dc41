-- A number or a name that flies up from a hero and is gone.

local overHeroes = require("UI.Common.OverHeroes")

local Kind = GameConfiguration.Constant.DamageNumType
local TICKS = 8
local COLOURS = { heal = Color(0.4, 1, 0.5, 1), name = Color(1, 0.85, 0.4, 1), damage = Color(1, 0.35, 0.25, 1) }
local HEALS = { [4] = true, [5] = true, [9] = true, [12] = true }
local SKILLS = { "Fireball", "Sword", "Counter", "Earthbreaker", "Out of the shadow", "Blessing" }
local WORDS = { [Kind.Miss] = "Missed", [Kind.ShieldAbsorb] = "Absorbed" }
local BUFF_NAMES = { [Kind.BuffName] = true, [Kind.TextDeBuffName] = true, [Kind.TextOtherBuffName] = true }

local number = {}
local ticks

function number.OnOpen()
    local context = number.Widget.Context
    local kind, value = context:GetIntegerParameter("numType"), context:GetIntegerParameter("numValue")
    local text = number.Widget:GetComponent("Number", "Text")
    if kind == Kind.SkillName then
        text.text, text.color = SKILLS[context:GetIntegerParameter("typeID")] or "", COLOURS.name
    elseif BUFF_NAMES[kind] then
        text.text, text.color = context:GetStringParameter("typeDesc"), COLOURS.name
    elseif WORDS[kind] then
        text.text, text.color = WORDS[kind], COLOURS.name
    elseif HEALS[kind] then
        text.text, text.color = "+" .. value, COLOURS.heal
    else
        text.text, text.color = "-" .. value, COLOURS.damage
    end
    overHeroes.Scale(number.Widget)
    overHeroes.FlyUp(number.Widget, text.transform)
    ticks = 0
end

function number.OnTick()
    ticks = ticks + 1
    if ticks >= TICKS then number.Widget:Close() end
end

return number
