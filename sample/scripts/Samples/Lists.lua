-- Records of the client, and the lists and maps in them.

local Lists = {}

function Lists.Run()
    -- This message has fields of most kinds. Records are objects: who holds one sees what others change.
    local realm = Vortel.Realm
    local message = realm.Example()
    message.test5 = 9007199254740993LL
    message.test6 = "text"
    message.test7 = "bytes\0with zeros"
    assert(tostring(message.test5) == "9007199254740993" and #message.test7 == 16)
    message.test9 = realm.GBattleReport()
    assert(message.test9 == message.test9)
    message.test9 = nil
    assert(message.test9 == nil)

    -- Lists are used in place and like tables, counted from 1.
    local record = realm.GDebugCommandEntry()
    record.values = { "one", "three" }
    local values = record.values
    values:Insert(2, "two")
    values[#values + 1] = "four"
    assert(#record.values == 4 and record.values[2] == "two" and values[9] == nil)
    values:Remove("one")
    local joined = ""
    for index, value in ipairs(values) do joined = joined .. index .. value end
    assert(joined == "1two2three3four")
    assert(Framework.LuaHelperUtil.GetListValue(values, 0) == "two")

    -- Maps
    local task = realm.GSandBoxStateTask()
    task.cityList = { [7] = 70, [8] = 80 }
    task.cityList[7] = nil
    task.cityList[9] = 9007199254740993LL
    local keys = 0
    for key in pairs(task.cityList) do keys = keys + key end
    assert(keys == 17 and #task.cityList == 2 and task.cityList:ContainsKey(9))
end

return Lists
