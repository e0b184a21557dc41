-- What is written over the heroes of a battle: their names, and what flies up from them.

local LINE = 34   -- the height of a text that flies up
local REACH = 1.2 -- of a hero's head while a blow throws him back

local over = {}
local last = {} -- the text that flew up last: its widget, where it began, and its height then

-- On a phone held upright, heroes are seen smaller. What is written over them stays as large.
function over.Scale(widget)
    local scale = math.max(1, math.min(Screen.height / Screen.width, 16 / 9))
    widget.XUIObject.transform.localScale = Vector3(scale, scale, scale)
end

-- A blow throws the hero back. What follows its number begins where that did, and a line below it.
function over.FlyUp(widget, text)
    local start, before = widget.XUIObject.transform, last.start
    if before and before ~= start and last.widget.IsOpen then
        local way = before.position - start.position
        if math.abs(way.x) + math.abs(way.z) < REACH then
            start.position = before.position
            local missing = math.max(0, LINE - last.text.localPosition.y + last.height)
            before.position = before.position + before.up * (missing * before.scale.y)
        end
    end
    last = { widget = widget, start = start, text = text, height = text.localPosition.y }
end

return over
