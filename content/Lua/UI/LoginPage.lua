-- Which harbour, whose company.
local Account = require("Game.Account")
local pages = Quillmark.UI.UIItemManager.Ins

local LoginPage = {}

local MEDALS = { "lighthouse", "anchor", "tower", "compass", "shell", "mountain" }
local LIGHTS = { Engine.Color(0.55, 0.9, 0.6), Engine.Color(1, 0.82, 0.4), Engine.Color(0.93, 0.42, 0.42) }

function LoginPage:Init(page, widgets)
    self.page, self.widgets = page, widgets
    widgets.captain.Text = Engine.Preferences.GetText("captain", "")
    widgets.sail.onClick:Add(function() self:sail() end)
    Account.findServers(function(servers) self:show(servers) end)
end

function LoginPage:show(servers)
    self.servers, self.rows = servers, {}
    Quillmark.UI.UIHelper.CreatePart(self.widgets.row, self.widgets.rows, #servers, function(index, row)
        local server = servers[index]
        row.medal.Sprite = self.page:GetAssetSprite("UI/ui.png[" .. MEDALS[(index - 1) % #MEDALS + 1] .. "]")
        row.name.Text, row.about.Text = server.name, server.about
        row.light.Color = LIGHTS[server.state]
        row.choose.OnChanged:Add(function() self:choose(index) end)
        self.rows[index] = row
    end)
    self:choose(math.min(Engine.Preferences.GetInt("harbour", 1), #servers))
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
    Account.enter(self.servers[self.chosen], captain, function()
        pages:ClosePage(self.page.Id)
        pages:OpenPage(2)
    end)
end

return LoginPage
