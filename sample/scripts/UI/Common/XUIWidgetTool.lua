-- Called around every step of a widget: OnLoaded, OnUnload, OnPrevOpen, OnLateOpen, OnPrevClose and OnLateClose.
-- Here it gives every widget's table short ways to what its view lists.

local CLOSING = { XUIWindow = "ButtonBack", XUIDialog = "ButtonClose" }  -- the button of each kind that closes it

local tool = {}

local function click() XUI.XUIManager.PlayDefaultAudio(XUI.XUIAudioType.ButtonClick) end

function tool.OnLoaded(widget)
    local buttons, toggles = {}, {}
    function widget.Text(name, text) widget.Widget:GetComponent(name, "Text").text = text end
    function widget.Caption(name, text)
        widget.Widget:GetComponent(name, "Button").transform:Find("Words").object:GetComponent("Text").text = text
    end
    function widget.Button(name, action, caption)
        assert(action, name .. " has nothing to do")
        local button = XUI.XUIButton.Create(widget.Widget:GetComponent(name, "Button"))
        if caption then widget.Caption(name, caption) end
        button.onClick:Add(function()
            click()
            action()
        end)
        table.insert(buttons, button)
    end
    function widget.Toggle(name, action)
        local toggle = widget.Widget:GetComponent(name, "XUI.XUIToggle")
        toggle.onValueChanged:Add(function(isOn)
            if not isOn then return end
            click()
            action()
        end)
        table.insert(toggles, toggle)
        return toggle
    end
    function widget.ReleaseButtons()
        for _, button in ipairs(buttons) do XUI.XUIButton.Release(button) end
        for _, toggle in ipairs(toggles) do toggle:Fini() end
        buttons, toggles = {}, {}
    end
    local close = CLOSING[widget.Widget.ResName:sub(1, 9)]
    if close and widget.Widget[close] then widget.Widget[close].onClick:Add(click) end
end

function tool.OnUnload(widget) widget.ReleaseButtons() end

return tool
