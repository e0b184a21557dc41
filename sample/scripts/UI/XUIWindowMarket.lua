-- Goods for gold, and gems from the phone's store. A picture tells more to whoever touches it.

local Stock = require("Game.Stock")
local note = require("UI.Common.Note")

local GOODS = {
    Banner = { price = 100, words = "So that everybody sees whose valley it is." },
    Tent = { price = 250, words = "Room for six, or for one with a book." },
    Tower = { price = 900, words = "The scouts have asked for one." },
}
local GEMS = {
    Small = { product = "sample.gems.60", name = "A pouch of gems", price = "$0.99" },
    Large = { product = "sample.gems.300", name = "A chest of gems", price = "$4.99" },
}
local SECONDS_OF_A_MARKET = 3600

local market = {}
local store = Client.PurchaseManagerAgent.Instance
local pictures = {}

local function buy(name, goods)
    if Stock.Gold < goods.price then return note("That costs more gold than there is") end
    local question = XUI.XUIManager.GetUI("XUIMessageBoxBuy")
    question.ContextLuaTable = {
        words = "A " .. name:lower() .. " for " .. goods.price .. " gold?",
        yes = function()
            Stock.Gold = Stock.Gold - goods.price
            note("The " .. name:lower() .. " is yours")
        end,
    }
    XUI.XUIManager.OpenUI(question)
end

-- A tip stands above what it explains, where it hides no other goods.
local function explain(picture, words)
    local tips = XUI.XUIManager.GetUI("XUITipsGoods")
    local place = picture.transform
    for name, value in pairs({
        posX = place.position.x, posY = place.position.y, pivotX = place.pivot.x, pivotY = place.pivot.y,
        width = place.rect.width, height = place.rect.height,
    }) do tips.Context:SetStringParameter(name, tostring(value)) end
    tips.Context:SetIntegerParameter("postype", XUI.XUITips.PosType.MT)
    tips.ContextLuaTable = { words = words }
    XUI.XUIManager.OpenUI(tips)
end

local function showTab(name)
    for _, tab in ipairs({ "Goods", "Gems" }) do
        market.Widget:GetComponent(tab, "RectTransform").object.active = tab == name
    end
end

function market.OnLoaded()
    market.Text("Title", "Market")
    market.Widget:AddDefalutBackListener()
    for name, goods in pairs(GOODS) do
        market.Text("Name" .. name, name)
        market.Button("Buy" .. name, function() buy(name, goods) end, goods.price .. " gold")
        local picture = XUI.XUIEventTrigger.Create(market.Widget:GetComponent("Picture" .. name, "EventTrigger"))
        picture:AddPointerClickListener(function() explain(picture, goods.words) end)
        table.insert(pictures, picture)
    end
    for name, gems in pairs(GEMS) do
        market.Text("Name" .. name, gems.name)
        market.Button("Buy" .. name, function() store:BuyProduct(gems.product) end, gems.price)
    end
    for _, tab in ipairs({ "Goods", "Gems" }) do
        market.Toggle(tab .. "Tab", function() showTab(tab) end)
    end
    market.Button("ButtonMerchant", function() XUI.XUIManager.OpenUI("XUIDialogMerchant") end)
end

function market.OnOpen()
    market.Widget:GetComponent("GoodsTab", "XUI.XUIToggle"):Set(true)
    market.Widget:GetComponent("GemsTab", "XUI.XUIToggle"):Set(false)
    showTab("Goods")
end

function market.OnTick()
    local left = SECONDS_OF_A_MARKET - DateTimeUtil.TotalSecond % SECONDS_OF_A_MARKET
    market.Text("Countdown", "New goods in " .. XUI.XUIDateTime.GetTimeBySeconds(left))
end

-- A tip that has loaded late would explain what is gone.
function market.OnClose() XUI.XUIManager.CloseUI("XUITipsGoods") end

function market.OnUnload()
    for _, picture in ipairs(pictures) do XUI.XUIEventTrigger.Release(picture) end
    pictures = {}
end

return market
