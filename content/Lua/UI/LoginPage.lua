-- Which harbour, whose company.
local Account = require("Game.Account")
local Language = require("Game.Language")
local Screen = require("Framework.Screen")
local widgetsOf = require("Framework.Widgets")
local openPage = require("Framework.Pages").open
local text = Language.text
local pages = Quillmark.UI.UIItemManager.Ins

local LoginPage = {}

local MEDALS = { "lighthouse", "anchor", "tower", "compass", "shell", "mountain" }
local STATES = { "calm", "busy", "full" }
local FULL = 3
local LIGHTS = { Engine.Color(0.55, 0.9, 0.6), Engine.Color(1, 0.82, 0.4), Engine.Color(0.93, 0.42, 0.42) }
local HEIGHT = 692  -- of the panel on an upright screen
local BESIDE = -572 -- from the right: what opens the settings stands beside the panel, or over one on an upright screen
local ROUNDS = 1000 -- of portraits, and the game begins in the middle: nobody comes to an end

function LoginPage:Init(page, widgets)
    self.page, self.widgets, self.servers = page, widgets, {}
    widgets.captain.Text = Engine.Preferences.GetText("captain", "")
    widgets.sail.onClick:Add(function() self:sail() end)
    widgets.captain.OnChanged:Add(function()
        if widgets.sail.IsInteractable then widgets.setSail.Text = text("setSail") end
    end)
    widgets.openSettings.onClick:Add(function() openPage("SettingsPage", nil, Quillmark.UI.EUILay.PLOT) end)
    Screen.follow(self, function(isUpright)
        Screen.dock(widgets.panel, 14, 14, HEIGHT)
        widgets.openSettings.Transform.AnchoredPosition = Engine.Vector2(isUpright and -12 or BESIDE, -12)
    end)
    eventManager:AddListener("language", self, function() self:show() end)
    widgets.harbours:SetUpdateFunction(function(heading, place, item)
        self:fillHarbour(self.before[heading] + place + 1, widgetsOf(item))
    end, false)
    widgets.portraits:SetUpdateFunc(function(index, item) self:fillPortrait(index, widgetsOf(item)) end)
    local count, last = #Account.portraits, 1
    for place, portrait in ipairs(Account.portraits) do
        if portrait.id == Engine.Preferences.GetInt("portrait") then last = place end
    end
    widgets.portraits:UpdateItemInfo(ROUNDS * count, ROUNDS // 2 * count + last - 1)
    self:show()
    self:findServers()
end

function LoginPage:findServers()
    Account.findServers(function(servers)
        if self.chosen then return end -- the player has asked twice
        if not servers or #servers == 0 then
            return self:offerAnother(self.findServers, text("noPlatform"), { text("tryAgain") })
        end
        self.servers = servers
        local place = Engine.Preferences.GetInt("harbour", 1) -- of the last time: it may be elsewhere in the list by now
        self.chosen = math.min(place, #servers)
        for index, server in ipairs(servers) do
            if tostring(server.serverID) == Engine.Preferences.GetText("harbour " .. place) then self.chosen = index end
        end
        for _ = 1, #servers do -- to the next one that has room, if there is one
            if servers[self.chosen].state == FULL then self.chosen = self.chosen % #servers + 1 end
        end
        self:show()
    end)
end

function LoginPage:show()
    Language.write(self.widgets)
    self:showHarbours()
    self:showSail()
end

-- The platform tells the harbours of each region one after the other.
function LoginPage:showHarbours()
    local list, regions = self.widgets.harbours, {}
    for index, server in ipairs(self.servers) do
        local region = regions[#regions]
        if not region or region.name ~= server.region then
            region = { name = server.region, before = index - 1, count = 0 }
            table.insert(regions, region)
        end
        region.count = region.count + 1
    end
    list:Clear()
    self.before = {} -- how many harbours there are before each heading
    for _, region in ipairs(regions) do
        local heading = list:CreateSeparator(region.count)
        heading:GetBelow(Engine.Label).Text = text(region.name)
        self.before[heading] = region.before
    end
    list:UpdateItem()
    list.VerticalPosition = 1 - ((self.chosen or 1) - 1) / math.max(1, #self.servers - 1) -- has the chosen one in view
end

function LoginPage:fillHarbour(index, row)
    local server = self.servers[index]
    row.medal.Sprite = self.page:GetAssetSprite("UI/ui.png[" .. MEDALS[(index - 1) % #MEDALS + 1] .. "]")
    row.name.Text = Language.pick(server.name)
    row.about.Text = text(STATES[server.state], server.captains)
    row.light.Color = LIGHTS[server.state]
    row.choose:ShowOn(index == self.chosen)
    row.choose.OnChanged:Add(function()
        self.chosen = index
        self.widgets.harbours:UpdateItem()
        self:showSail()
    end)
end

function LoginPage:fillPortrait(index, portrait)
    local chosen = Account.portraits[index % #Account.portraits + 1]
    portrait.picture.Sprite = self.page:GetAssetSprite(chosen.picture)
    portrait.choose.onClick:Add(function() self.widgets.portraits:ScrollTo(index) end)
end

function LoginPage:sail()
    local captain = self.widgets.captain.Text:match("^%s*(.-)%s*$")
    if captain == "" then
        self.widgets.setSail.Text = text("yourName")
        return self.widgets.captain:Activate()
    end
    if not self.chosen then return self:findServers() end -- the player may have closed the platform's window
    Engine.Preferences.SetText("captain", captain)
    Engine.Preferences.SetInt("harbour", self.chosen) -- all that older versions know
    Engine.Preferences.SetText("harbour " .. self.chosen, self.servers[self.chosen].serverID)
    Account.portrait = Account.portraits[self.widgets.portraits:GetCurShowIndex() % #Account.portraits + 1]
    Engine.Preferences.SetInt("portrait", Account.portrait.id)
    self.isSailing = true
    self:showSail()
    Account.enter(self.servers[self.chosen], captain, function(problem)
        self.isSailing = false
        self:showSail()
        if problem then return self:offerAnother(self.sail, problem, { text("tryAgain"), text("notNow") }) end
        pages:ClosePage(self.page.Id)
        if Account.knows("story") then return openPage("MainPage") end
        Quillmark.Vesper.AppHost.Instance:CallLater(function() openPage("StoryPage") end, 0.5) -- when the harbour is clear
    end)
end

-- The button says why it can't be pressed.
function LoginPage:showSail()
    local server = self.servers[self.chosen]
    local obstacle = self.isSailing and "settingSail" or server and server.state == FULL and "noBerth"
    self.widgets.sail.IsInteractable = not obstacle
    self.widgets.setSail.Text = text(obstacle or "setSail")
end

-- Says what went wrong. The first button tries it again.
function LoginPage:offerAnother(try, problem, buttons)
    local function onAnswer(button)
        if button == 0 then try(self) end
    end
    HostcodeToLuaFunction.UI_ShowPopup(problem, #buttons, onAnswer, buttons)
end

return LoginPage
