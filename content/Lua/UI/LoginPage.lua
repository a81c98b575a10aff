-- Which harbour, whose company.
local Account = require("Game.Account")
local Language = require("Game.Language")
local text = Language.text
local pages = Quillmark.UI.UIItemManager.Ins

local LoginPage = {}

local MEDALS = { "lighthouse", "anchor", "tower", "compass", "shell", "mountain" }
local STATES = { "calm", "busy", "full" }
local LIGHTS = { Engine.Color(0.55, 0.9, 0.6), Engine.Color(1, 0.82, 0.4), Engine.Color(0.93, 0.42, 0.42) }

function LoginPage:Init(page, widgets)
    self.page, self.widgets, self.servers = page, widgets, {}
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
    self.rows = {}
    Quillmark.UI.UIHelper.CreatePart(self.widgets.row, self.widgets.rows, #self.servers, function(index, row)
        local server = self.servers[index]
        row.medal.Sprite = self.page:GetAssetSprite("UI/ui.png[" .. MEDALS[(index - 1) % #MEDALS + 1] .. "]")
        row.name.Text = Language.pick(server.name)
        row.about.Text = text(STATES[server.state], server.captains)
        row.light.Color = LIGHTS[server.state]
        row.choose.OnChanged:Add(function() self:choose(index) end)
        self.rows[index] = row
    end)
    self:choose(self.chosen)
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
