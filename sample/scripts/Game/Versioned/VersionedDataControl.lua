-- What the scripts keep of a data version. The client waits for it after its own data.
-- Here these are the tips that the loading screen shows.
local env = {}
local TEXT = 0x2082 -- the field's tag in the table

function env.Init()
    LoadingTips = {}
    ConfigLoader.Instance:LoadConfigData('loadingtexttemplate', function(reader)
        while not reader.ReachedLimit do
            local limit = reader:PushLimit(reader:ReadLength())
            local tag = reader:ReadTag()
            while tag ~= 0 do
                if tag == TEXT then
                    table.insert(LoadingTips, LocalizationManager.Get(reader:ReadString()))
                else
                    reader:SkipLastField()
                end
                tag = reader:ReadTag()
            end
            reader:PopLimit(limit)
        end
    end)
end

function env.IsInited()
    return LoadingTips ~= nil
end

function env.Release()
    LoadingTips = nil
end

return env
