-- How loud it is, and the way out.
local pages = Quillmark.UI.UIItemManager.Ins

local SettingsPage = {}

local function link(slider, name)
    slider.Value = Engine.Preferences.GetInt(name, 100)
    slider.OnChanged:Add(function(value)
        Engine.Preferences.SetInt(name, math.floor(value))
        SoundManager.Instance:SetMusicRTPCValue(name, value)
    end)
end

function SettingsPage:Init(page, widgets)
    link(widgets.music, "Music_Volume")
    link(widgets.sounds, "Sound_Volume")
    widgets.back.onClick:Add(function() pages:ClosePage(page.Id) end)
    widgets.leave.onClick:Add(function() Quillmark.Vesper.VesperApp.Instance:RestartGame() end)
end

return SettingsPage
