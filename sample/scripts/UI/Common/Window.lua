-- All windows have a title, some lines of text and a button that leads back. `lines` gives the text when it opens.

return function(title, lines)
    local window = {}
    function window.OnLoaded()
        window.Text("Title", title)
        window.Widget:AddDefalutBackListener()
    end
    function window.OnOpen() window.Text("Lines", lines()) end
    return window
end
