-- Services: static members, single instances, functions handed to the client, and errors.

local Services = {}

function Services.Run()
    -- Static members belong to the class.
    assert(Framework.Md5UtilsForLua.str_tolower_Md532("text") == "1cb251ec0d568de6a929b520c4aed8d1")
    DateTimeUtil.LocalDebugOffset = TimeSpan(0)
    assert(DateTimeUtil.TotalSecond > 0)

    -- A single instance; overloads by the number of arguments.
    local analytics = AnalyticsUtil.Instance
    assert(analytics == AnalyticsUtil.Instance)
    analytics:CreateEvent("SampleStarted")
    analytics:SetEventParam("From", "sample")
    analytics:SendEvent()

    -- A function stays the same one on its way through the client, so it can be taken back.
    local heard
    local function listen(seconds) heard = seconds end
    assert(DateTimeUtil.AddSyncCallBack(listen) == listen)
    DateTimeUtil.Sync(1000, 0, 1)
    assert(heard == 1000)
    DateTimeUtil.RemoveSyncCallBack(listen)
    DateTimeUtil.Sync(1577872800, 0, 1)  -- a morning, until the server tells the time
    assert(heard == 1000)

    -- Wrong arguments and failures of the client are errors that name the member.
    local table = VariableTable()
    local ok, message = pcall(table.GetIntegerParameter, table, "nothing")
    assert(not ok and message:find("VariableTable.GetIntegerParameter: invalid parameter: nothing", 1, true), message)
    assert(not pcall(function() table.wrong = 1 end))
end

return Services
