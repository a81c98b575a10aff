-- The captain's walk on the quay: Game/Quay.lua.
local Language = require("Game.Language")
local Quay = require("Game.Quay")

local UIHelper = Quillmark.UI.UIHelper

local QuaySection = {}

function QuaySection:Init(section)
    self.widgets = section:GetComponentsNeed()
    eventManager:AddListener("language", self, function() self:show() end)
    self:show()
    Quay.open()
    self.widgets.camera.onClick:Add(function() self:takePicture() end)
end

-- Without what is on the screen: its camera rests for a frame. The picture is also kept as a file.
function QuaySection:takePicture()
    local number = Engine.Preferences.GetInt("postcards", 0) + 1
    Engine.Preferences.SetInt("postcards", number)
    local screens = Quillmark.UI.UIProxy.Instance:GetUICamera()
    screens.Enabled = false
    Quillmark.Vesper.VesperApp.Instance:CallLater(function() screens.Enabled = true end, 0) -- also if the quay closes
    local size = Engine.Vector2(Engine.Screen.Width(), Engine.Screen.Height())
    UIHelper.ScreenCapture(Engine.Vector2(0, 0), size, "postcard-" .. number, function(name, picture)
        UIHelper.SaveTexture(name)
        Quillmark.UI.UIItemManager.Ins:OpenPage(9, OCDictionary("luaParam", picture), Quillmark.UI.EUILay.PLOT)
    end)
end

function QuaySection:show()
    Language.write(self.widgets)
end

function QuaySection:DoDestroy()
    eventManager:RemoveListeners(self)
    Quay.close()
end

return QuaySection
