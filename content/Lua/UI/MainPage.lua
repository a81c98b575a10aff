-- The captain's desk: what the company has, and a section for each of the tabs.
local Account = require("Game.Account")
local Company = require("Game.Company")
local Goals = require("Game.Goals")
local Guide = require("Game.Guide")
local Language = require("Game.Language")
local News = require("Game.News")
local Pirates = require("Game.Pirates")
local Ranks = require("Game.Ranks")
local Screen = require("Framework.Screen")
local Tables = require("Framework.Tables")
local meet = require("UI.CaptainPage").open
local tellRank = require("UI.RankPage").tell
local rise = require("Game.Rise")
local fetch = require("Framework.Fetch")
local openPage = require("Framework.Pages").open
local sections = require("Config.uiSectionConfig")
local pages = Quillmark.UI.UIItemManager.Ins
local text = Language.text

local MainPage = {}

local TOP, TABS = 80, 96 -- units of the screen's height that they take
local QUAY, CHART = 4, 5 -- the sections from which nobody sees the bay, in Config/uiSectionConfig.lua
local HEIGHT = 544       -- of the panel on an upright screen
local NOTICE = 688       -- wide, where a notch leaves room for it
local BESIDE = 592       -- of the page's width that the notice leaves to the panel on a lying screen
local GOSSIP = 20        -- seconds until there is other gossip
local INCOME = 0.5       -- and without more coins until it tells how many came in

function MainPage:Init(page, widgets)
    self.page = page
    self.data = {
        portrait = Account.portrait.picture, coins = Language.short(Company.coins),
    }
    self:show()
    Screen.follow(self, function(isUpright)
        Screen.write(widgets.captain, Account.captain, 44)
        local room = isUpright and NOTICE or page.Transform.Rect.Size.x - BESIDE
        widgets.notice.SizeDelta = Engine.Vector2(math.min(NOTICE, room), widgets.notice.SizeDelta.y)
        for _, id in ipairs(page.ShowSections) do MainPage.place(pages:GetUISection(id, page.Id)) end
    end)
    eventManager:AddListener("language", self, function() self:show() end)
    eventManager:AddListener("coins", self, function(coins)
        self.data.coins = Language.short(coins)
        widgets.jump:ResetToBeginning()
        widgets.jump:Play(true, "", true)
    end)
    eventManager:AddListener("goal", self, function() self:showNotice() end)
    eventManager:AddListener("pirates", self, function() self:showNotice() end)
    page:CallLater(function() self:showNotice() end, GOSSIP, GOSSIP)
    self.coins, self.told = Company.coins, Company.coins
    page:CallLater(function() self:showIncome(Screen.isUpright and widgets.notice or widgets.income) end, INCOME, INCOME)
    eventManager:AddListener("news", self, function() News.mark(page) end)
    eventManager:AddListener("guide", self, function()
        local tab = Guide.step and Guide.step.tab
        if tab and tab ~= widgets.tabs:GetCurrentActiveIndex() then widgets.tabs:SetActiveToggleIndex(tab) end
    end)

    widgets.tabs:RegisterActiveToggleChange(function(index) self:showSection(index + 1) end)
    News.mark(page)
    if Guide.begin() then
        openPage("GuidePage")
    else
        tellRank() -- the game may have ended before the chest was opened
    end
    if not self.wanted then widgets.tabs:SetActiveToggleIndex(0) end -- the guide may begin at another
end

function MainPage:show()
    self.data.harbour = Language.pick(Account.server.name)
    self:showNotice()
end

-- The next goal, unless there is more urgent news. Who has reached them all hears the harbour's gossip.
function MainPage:showNotice()
    local goal = Goals.current
    if Goals.praise > 0 then
        self.data.notice = text("wellDone", goal.coins)
    elseif self.key ~= QUAY and self.key ~= CHART and (Pirates.lurk() or Pirates.chest > 0) then
        self.data.notice = text(Pirates.lurk() and "pirateNotice" or "chestNotice")
    elseif goal then
        self.data.notice = text("goal", Language.pick(goal), goal.coins)
    else
        self.data.notice = Language.turn(Tables.Notice, Engine.Time.Now() // GOSSIP)
    end
end

-- Beside the coins; on an upright screen, where the captain's name is there, below the notice.
function MainPage:showIncome(place)
    local isComing = Company.coins ~= self.coins
    self.coins = Company.coins
    if isComing then return end
    local coins = self.coins - self.told
    self.told = self.coins
    if coins > 0 then rise("+" .. Language.short(coins), place) end
end

function MainPage:meet()
    meet(Ranks.captain(0))
end

function MainPage:openSettings()
    openPage("SettingsPage", nil, Quillmark.UI.EUILay.PLOT)
end

-- The one before stays until the new one's pictures are there.
function MainPage:showSection(key)
    self.wanted = key
    fetch(sections[key].needs or {}, function()
        if self.wanted ~= key or self.key == key then return end
        pages:CloseSection(self.section or 0, self.page.Id)
        self.key, self.section = key, pages:OpenSection(key, self.page.Id)
        self:showNotice()
    end)
end

function MainPage:DoDestroy()
    self.wanted = nil
end

-- Sections call it before they fill their lists. Upright, the tabs are as wide as the screen, and sections stand above them.
function MainPage.place(section)
    section.Transform.OffsetMin = Engine.Vector2(0, Screen.isUpright and TABS or 0)
    local panel = section.Transform:Find("Panel")
    if panel then Screen.dock(panel, TOP, TABS, HEIGHT) end
end

return MainPage
