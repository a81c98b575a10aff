-- Which harbour, whose company.
local Account = require("Game.Account")
local Language = require("Game.Language")
local text = Language.text
local pages = Quillmark.UI.UIItemManager.Ins
local CreatePart = Quillmark.UI.UIHelper.CreatePart

local LoginPage = {}

local MEDALS = { "lighthouse", "anchor", "tower", "compass", "shell", "mountain" }
local STATES = { "calm", "busy", "full" }
local LIGHTS = { Engine.Color(0.55, 0.9, 0.6), Engine.Color(1, 0.82, 0.4), Engine.Color(0.93, 0.42, 0.42) }
local SIZES = { 50, 72, 100, 72, 50 } -- of the portraits

function LoginPage:Init(page, widgets)
    self.page, self.widgets, self.servers = page, widgets, {}
    Account.portrait = Engine.Preferences.GetInt("portrait", 1)
    widgets.captain.Text = Engine.Preferences.GetText("captain", "")
    widgets.sail.onClick:Add(function() self:sail() end)
    widgets.openSettings.onClick:Add(function() pages:OpenPage(3, nil, Quillmark.UI.EUILay.PLOT) end)
    eventManager:AddListener("language", self, function() self:show() end)
    self:show()
    self:findServers()
end

function LoginPage:findServers()
    Account.findServers(function(servers)
        if not servers then return self:offerAnother(self.findServers, text("noPlatform"), { text("tryAgain") }) end
        self.servers = servers
        self.chosen = math.min(Engine.Preferences.GetInt("harbour", 1), #servers)
        self:show()
    end)
end

function LoginPage:show()
    Language.write(self.widgets)
    self:showPortraits()
    self.rows = {}
    local regions = self:findRegions()
    CreatePart(self.widgets.region, self.widgets.regions, #regions, function(index, region)
        region.name.Text = text(regions[index].name)
        self:showHarbours(region, regions[index].first, regions[index].last)
    end)
    self:choose(self.chosen)
end

-- The platform tells the servers of each region one after the other.
function LoginPage:findRegions()
    local regions = {}
    for index, server in ipairs(self.servers) do
        local region = regions[#regions]
        if not region or region.name ~= server.region then
            region = { name = server.region, first = index }
            table.insert(regions, region)
        end
        region.last = index
    end
    return regions
end

function LoginPage:showHarbours(region, first, last)
    CreatePart(region.harbour.Owner, region.harbours, last - first + 1, function(place, row)
        local index = first + place - 1
        local server = self.servers[index]
        row.medal.Sprite = self.page:GetAssetSprite("UI/ui.png[" .. MEDALS[(index - 1) % #MEDALS + 1] .. "]")
        row.name.Text = Language.pick(server.name)
        row.about.Text = text(STATES[server.state], server.captains)
        row.light.Color = LIGHTS[server.state]
        row.choose.OnChanged:Add(function() self:choose(index) end)
        self.rows[index] = row
    end)
end

-- The chosen one is in the middle, and largest.
function LoginPage:showPortraits()
    CreatePart(self.widgets.portrait, self.widgets.portraits, #SIZES, function(place, portrait)
        local index = (Account.portrait + place - #SIZES // 2 - 2) % #Account.portraits + 1
        portrait.picture.Sprite = self.page:GetAssetSprite("UI/captains.png[" .. Account.portraits[index] .. "]")
        portrait.rect.SizeDelta = Engine.Vector2(SIZES[place], SIZES[place])
        portrait.choose.onClick:Add(function()
            Account.portrait = index
            Engine.Preferences.SetInt("portrait", index)
            self:showPortraits()
        end)
    end)
end

function LoginPage:choose(index)
    self.chosen = index
    for i, row in ipairs(self.rows) do row.choose:ShowOn(i == index) end
end

function LoginPage:sail()
    local captain = self.widgets.captain.Text
    if captain == "" then return self.widgets.captain:Activate() end
    if not self.chosen then return end -- the servers aren't known yet
    Engine.Preferences.SetText("captain", captain)
    Engine.Preferences.SetInt("harbour", self.chosen)
    self:wait(true)
    Account.enter(self.servers[self.chosen], captain, function(problem)
        self:wait(false)
        if problem then return self:offerAnother(self.sail, problem, { text("tryAgain"), text("notNow") }) end
        pages:ClosePage(self.page.Id)
        pages:OpenPage(2)
    end)
end

function LoginPage:wait(isWaiting)
    self.widgets.sail.IsInteractable = not isWaiting
    self.widgets.setSail.Text = text(isWaiting and "settingSail" or "setSail")
end

-- Says what went wrong. The first button tries it again.
function LoginPage:offerAnother(try, problem, buttons)
    local function onAnswer(button)
        if button == 0 then try(self) end
    end
    HostcodeToLuaFunction.UI_ShowPopup(problem, #buttons, onAnswer, buttons)
end

function LoginPage:DoDestroy()
    eventManager:RemoveListeners(self)
end

return LoginPage
