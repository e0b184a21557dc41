-- What has to be ready before the game starts; the client waits until IsInited says so.
return { IsInited = function() return true end }
