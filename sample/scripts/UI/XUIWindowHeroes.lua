-- A hero from all sides. A touch on him comes closer; there, he can be turned.

local HEROES = {
    { name = "Aldric", story = "He held the bridge.", cinema = "hero_selection/c_0071_archer.bytes" },
    { name = "Mira", story = "She is first over every wall.", cinema = "hero_selection/mira.bytes" },
    { name = "Tam", story = "He has seen it all before.", cinema = "hero_selection/tam.bytes" },
}
local SOUL = "Resources/Cinema/actors/ghost"
local CURTAIN = Color(0.27, 0.325, 0.447) -- the colour behind a hero, also until he is there

local View = Client.CharacterPreviewCamera.CameraType

local window = {}
local preview, isNear, isDark

local function shade(isOn)
    isDark = isOn
    preview:SetCharacterDarkStyle(isOn)
    window.Caption("ButtonShade", isOn and "In the light" or "In the shade")
end

local function choose(hero)
    window.Text("Name", hero.name)
    window.Text("Story", hero.story)
    preview:Load(hero.cinema)
end

function window.OnLoaded()
    window.Widget:AddDefalutBackListener()
    for _, hero in ipairs(HEROES) do
        local toggle = window.Toggle(hero.name, function() if preview then choose(hero) end end)
        toggle.transform:Find("Words").object:GetComponent("Text").text = hero.name
    end
    window.Button("ButtonView", function() preview:Set(isNear and View.Half or View.Full, true) end)
    window.Button("ButtonShade", function() shade(not isDark) end)
    window.Button("ButtonSoul", function()
        local shell = SoulModelCurveShellContext
        shell.SoulModelPath = shell.SoulModelPath == "" and SOUL or ""
    end)
end

function window.OnOpen()
    preview = Client.CharacterPreviewCamera()
    preview:SetOnChangeCharacterView(function(isHalf)
        isNear = not isHalf
        window.Caption("ButtonView", isNear and "Farther" or "Closer")
    end)
    shade(false)
    local first = window.Widget:GetComponent(HEROES[1].name, "XUI.XUIToggle")
    first.group:SetAllOff()
    first:Set(true)
    choose(HEROES[1])
    preview.PreviewCamera.backgroundColor = CURTAIN
end

function window.OnUpdate() if preview then preview:Update() end end

function window.OnClose()
    preview:Dispose()
    preview = nil
end

return window
