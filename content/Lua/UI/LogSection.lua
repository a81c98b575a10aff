-- The log of all voyages, which opens at the latest.
local Company = require("Game.Company")
local Language = require("Game.Language")
local Tables = require("Framework.Tables")
local widgetsOf = require("Framework.Widgets")
local place = require("UI.MainPage").place

local LogSection = {}

local BESIDES = 62 -- of a row's height, what isn't its tale, and the gap to the next

function LogSection:Init(section)
    place(section)
    self.section, self.widgets = section, section:GetComponentsNeed()
    self.tale = widgetsOf(self.widgets.voyage).tale -- measures those of the rows
    eventManager:AddListener("language", self, function() self:show() end)
    eventManager:AddListener("fleet", self, function()
        local list = self.widgets.list
        local isShort = list.Content.Transform.Rect.Size.y <= list.Viewport.Transform.Rect.Size.y
        if isShort or list.VerticalPosition < 0.01 then self:show() end -- nobody reads further up
    end)
    self:show()
end

function LogSection:show()
    local log = Company.log
    local before = Company.voyages - #log
    self.widgets.noVoyages.Text = #log == 0 and Language.text("noVoyages") or ""
    self.widgets.voyages:SetParam(self.widgets.voyage, #log, 75,
        function(number, row) self:fill(before + number, log[number], row) end,
        function(number)
            self.tale.Text = Language.turn(Tables.Tale, before + number)
            return BESIDES + math.max(32, self.tale.PreferredHeight)
        end)
end

function LogSection:fill(number, voyage, row)
    local ship = Tables.Ship[voyage.ship] or Company.ships[1] -- the game may have lost one
    row.picture.Sprite = self.section:GetAssetSprite(ship.picture)
    row.name.Text = Language.text("voyageOf", number, Language.text(ship.name))
    row.pay.Text = "+" .. voyage.pay
    row.tale.Text = Language.turn(Tables.Tale, number)
end

return LogSection
