-- What the scripts keep of a data version. The client waits for it after its own data.
-- Here these are the tips that the loading screen shows.
local env = {}

function env.Init()
    LoadingTips = {}
    ConfigLoader.Instance:LoadConfigData('loadingtexttemplate', function(reader)
        while not reader.ReachedLimit do
            local tip = GameConfiguration.LoadingTextTemplate()
            reader:ReadConfiguration(tip)
            table.insert(LoadingTips, tip.LocalText)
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
