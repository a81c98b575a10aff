-- The player's language. Lua/Texts has a file for each, with all that players read.
--
--   local text = require("Game.Language").text
--   label.Text = text("voyage", 25, 6) -- "Brings 25 coins in 6 s"
local Json = require("Framework.Json")
local UIHelper = Quillmark.UI.UIHelper

local Language = { all = { { code = "en", name = "English" }, { code = "zh", name = "中文" } } }

local texts = { en = require("Texts.en"), zh = require("Texts.zh") }

-- Takes the language that was chosen before, or else the device's.
function Language.begin()
    local device = Json.decode(Platform.getLocaleInfoF()).Language
    local code = Engine.Preferences.GetText("language", device)
    UIHelper.currentLocal = texts[code] and code or "en"
end

-- Pictures with a LocalizationAltas follow at once, and pages that listen to "language".
function Language.choose(code)
    Engine.Preferences.SetText("language", code)
    UIHelper.currentLocal = code
    UIHelper.LocalChange()
    eventManager:SendEvent("language")
end

function Language.isChosen(code)
    return code == UIHelper.currentLocal
end

-- In English as long as there is no translation.
function Language.text(name, ...)
    local text = texts[UIHelper.currentLocal][name] or texts.en[name]
    return ... and text:format(...) or text
end

-- Of what a server tells in all languages: { en = "Port Hesper", zh = "晚星港" }
function Language.pick(versions)
    return versions[UIHelper.currentLocal] or versions.en
end

-- Writes the labels on a page whose widgets are named like a text.
function Language.write(widgets)
    for name, widget in pairs(widgets) do
        if texts.en[name] then widget.Text = Language.text(name) end
    end
end

-- For a `FormatText`: whether there is a text of that name, and the text with its arguments; or else why not.
function HostcodeToLuaFunction.UI_FormatText(name, args)
    local text = Language.text(name)
    if not text then return { false, "there is no text \"" .. name .. "\"" } end
    return { true, text:format(table.unpack(args)) }
end

return Language
