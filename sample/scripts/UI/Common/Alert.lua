-- All alerts look the same: what has happened, and one button.

return function(message, caption, action)
    local alert = {}
    function alert.OnLoaded()
        alert.Text("Message", message)
        alert.Text("Caption", caption)
        alert.Button("ButtonOk", function()
            alert.Widget:Close()
            if action then action() end
        end)
    end
    function alert.OnOpen() print("Alert: " .. message) end
    return alert
end
