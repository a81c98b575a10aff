-- The player's language. All that players read is in content/tables, with a column for each.
--
--   local text = require("Game.Language").text
--   label.Text = text("voyage", 25, 6) -- "25 coins in 6 s"
local Json = require("Framework.Json")
local Tables = require("Framework.Tables")
local UIHelper = Quillmark.UI.UIHelper

local Language = { all = { { code = "en", name = "English" }, { code = "zh", name = "中文" } } }

local LARGE = { { 1e12, "T" }, { 1e9, "B" }, { 1e6, "M" } }

local PLACE = "%%[-+#0]*[%d.]*[sdiufgxX]" -- of an argument in a text

local missing = {} -- names that the log has told of

-- Takes the language that was chosen before, or else the device's.
function Language.begin()
    local device = Platform.getLocaleInfoF() or "" -- platforms may not know
    local wanted = Engine.Preferences.GetText("language", device ~= "" and Json.decode(device).Language or "en")
    UIHelper.currentLocal = "en"
    for _, language in ipairs(Language.all) do
        if language.code == wanted then UIHelper.currentLocal = wanted end
    end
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

-- Of what is there in all languages, as a server or a table tells it: { en = "Port Hesper", zh = "晚星港" }. In English as
-- long as there is no translation.
function Language.pick(versions)
    local version = versions[UIHelper.currentLocal]
    return version and version ~= "" and version or versions.en
end

-- One of a table's rows: after the last they begin anew.
function Language.turn(rows, number)
    return Language.pick(rows[(number - 1) % #rows + 1])
end

-- Puts the arguments where the text says "%s", "%d", "%.1f" and so on. Any other percent sign is one, as is a doubled one.
-- Without arguments, a text that has room for them stays as it is.
function Language.fill(text, ...)
    if not text:find("%", 1, true) then return text end
    local args, place = { ... }, 0
    if #args == 0 and text:gsub("%%%%", ""):find(PLACE) then return text end
    text = text:gsub("%%%%", "\0"):gsub(PLACE, function(form)
        place = place + 1
        local arg = args[place]
        if arg == nil then return nil end
        if math.type(arg) == "float" then arg = UIHelper.NumberText(arg) end -- of 12 / 3, players read "4"
        local isWell, part = pcall(string.format, form, arg)
        return isWell and part or tostring(arg) -- there may be 2.5 for a "%d"
    end)
    return (text:gsub("\0", "%%"))
end

local function find(name)
    local versions = Tables.Text:find("name", name)[1]
    return versions and Language.pick(versions)
end

-- Where there is no text of that name, players see nothing, and the log says it once.
function Language.text(name, ...)
    local text = find(name)
    if text then return Language.fill(text, ...) end
    name = tostring(name)
    if not missing[name] then Engine.Console.Warn('there is no text "' .. name .. '"') end
    missing[name] = true
    return nil -- which others can hand on, unlike nothing at all
end

-- A number where there is little room: "12.3M" in place of 12345678.
function Language.short(number)
    for _, unit in ipairs(LARGE) do
        if number >= unit[1] then return ("%.1f%s"):format(number // (unit[1] / 10) / 10, unit[2]) end
    end
    return UIHelper.NumberText(number)
end

-- Writes the labels on a page whose widgets are named like a text.
function Language.write(widgets)
    for name, widget in pairs(widgets) do
        local text = find(name)
        if text then widget.Text = Language.fill(text) end
    end
end

-- For a `FormatText`: whether there is a text of that name, and the text with its arguments; or else why not.
function HostcodeToLuaFunction.UI_FormatText(name, args)
    local text = find(name)
    if not text then return { false, "there is no text \"" .. name .. "\"" } end
    return { true, Language.fill(text, table.unpack(args)) }
end

Language.begin()

return Language
