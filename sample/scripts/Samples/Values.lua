-- Values: vectors, colours, dates and whole numbers.

local Values = {}

function Values.Run()
    -- They are made by calling their class, have operators, and are copies of their own.
    local a = Vector3(1, 2, 3)
    local b = a
    local c = a + Vector3(1, 0, 0) * 2
    assert(c == Vector3(3, 2, 3) and c ~= a)
    c.x = 10
    assert(c.x == 10 and a.x == 1 and b == a)
    assert(tostring(a) == "Vector3(1, 2, 3)")

    -- Dates
    local start = DateTime(2020, 1, 31)
    assert(start.Year == 2020 and start + TimeSpan(0) == start)
    assert(DateTimeUtil.CalculateEndTime(start, 3600).Hour == 1)

    -- Whole numbers beyond 2^53 keep all their digits.
    local ticks = DateTimeUtil.ConvertServerTicksToClientTicks(1)
    assert(tostring(ticks) == "621355968010000000")

    -- nil and "" are different texts for those who care.
    local table = VariableTable()
    table:SetStringParameter("none", nil)
    table:SetStringParameter("empty", "")
    assert(table:GetStringParameter("none") == nil and table:GetStringParameter("empty") == "")
end

return Values
