-- Ties a screen to its widgets by names: they show what its script puts into `self.data`, and presses call its functions.
-- The template says which widget shows what; docs/binding.md tells how. This is all of Lua/UI/BagPage_Binder.lua:
--
--   return require("Framework.Binder")
local Binder = {}

local BindId, TEXT = Quillmark.Framework.UI.BindId, Quillmark.Framework.UI.EBindType.TEXT

-- The client has a number for each name, and asks by that.
local names = setmetatable({}, { __index = function(names, id)
    local name = BindId.NameOf(id)
    names[id] = name ~= "" and name or id
    return names[id]
end })

-- The client knows sources by their kind and number.
local perKind = { __index = function(all, kind)
    all[kind] = {}
    return all[kind]
end }

function Binder.new(binder)
    return setmetatable({
        binder = binder, notify = binder.NotifyUpdateBindSource,
        names = {}, shown = {}, uses = {}, -- of all data that is shown: its name, what is seen of it, and who shows it
        places = setmetatable({}, perKind), -- in these lists: of the sources that show it,
        placesOfNames = {},                 -- and of names
        item = {},                          -- whose data was asked for last
        layer = {},                         -- the screen's script, once it is there
    }, { __index = Binder })
end

-- The script's own table. It stays as it is, so that all that Lua can do with tables can be done with this one.
local function valuesOf(self)
    local layer = self.layer
    if layer.data == nil then layer.data = {} end
    local data = layer.data
    if rawequal(data, self.data) then return self.values end
    self.data, self.values = data, type(data) == "table" and data or {}
    if self.values ~= data then error("the data of a screen has to be a table, not " .. tostring(data), 0) end
    return self.values
end

function Binder:setLuaLayer(layer)
    self.layer = layer
    valuesOf(self)
    eventManager:AddListener("language", self, function() self.binder:NotifyUpdateLanguage() end)
end

local function show(self, place, value, written)
    self.shown[place] = value
    for _, use in ipairs(self.uses[place]) do
        self.notify(self.binder, use.source, written or value or nil, use.kind)
    end
end

-- Each frame. What is false shows nothing.
function Binder:showChanges()
    local values, names, shown = valuesOf(self), self.names, self.shown
    for place = 1, #names do
        local value = values[names[place]] or false
        if value ~= shown[place] then show(self, place, value) end
    end
end

Binder.enter = Binder.showChanges

local function enlist(self, source, kind)
    local name = names[source]
    local place = self.placesOfNames[name]
    if not place then
        place = #self.names + 1
        self.placesOfNames[name], self.names[place], self.uses[place] = place, name, {}
        local value = valuesOf(self)[name]
        self.shown[place] = value or false
        if value == nil then Engine.Console.Info(self.binder:CallName("data") .. " has no " .. name .. " yet") end
    end
    table.insert(self.uses[place], { source = source, kind = kind })
    self.places[kind][source] = place
    return place
end

function Binder:getBindData(source, kind)
    return self.shown[self.places[kind][source] or enlist(self, source, kind)] or nil
end

-- What players write into a field is the data from then on: whatever the script puts there next is a change, also what
-- was there before. A number stays one, and stays as it is until there is another: who leaves the field, sees it again.
function Binder:setBindData(source, kind, text)
    local values, name, place = valuesOf(self), names[source], self.places[kind][source]
    local value = values[name]
    if not place or text == tostring(value or "") then return end -- it only shows the data
    local new = type(value) ~= "number" and text or tonumber(text) or value
    if new == value then return end
    values[name] = new
    show(self, place, new, text) -- as it is written: "1." may be on its way to 1.5
end

-- The text of that name in the player's language. It is empty until all of its data is there.
local function localize(text, sources, values)
    local args = {}
    for i, source in ipairs(sources or {}) do
        args[i] = values[names[source]]
        if not args[i] then return "" end
    end
    local answer = HostcodeToLuaFunction.UI_FormatText(names[text], args)
    if not answer[1] then error(answer[2], 0) end
    return answer[2]
end

function Binder:getLocalizeBindData(sources, text)
    for _, source in ipairs(sources or {}) do self:getBindData(source, TEXT) end
    return localize(text, sources, valuesOf(self))
end

local function call(self, name, ...)
    local action = self.layer[name]
    if not action then error("the screen's script has no function \"" .. name .. '"', 0) end
    return action(self.layer, ...)
end

-- What `itemData` of the screen gives for an item: asked once each time that the item is filled.
local function dataOf(self, group, item, view, kind, source)
    local last = self.item
    if last.view ~= view or last.group ~= group or last.number ~= item or last.asked[kind][source] then
        local values = call(self, "itemData", group, item) or {}
        last = { view = view, group = group, number = item, values = values, asked = setmetatable({}, perKind) }
        self.item = last
    end
    last.asked[kind][source] = true
    return last.values
end

function Binder:getSvBindData(source, group, item, view, kind)
    return dataOf(self, group, item, view, kind, source)[names[source]] or nil
end

function Binder:getSvLocalizeBindData(sources, text, group, item, view)
    return localize(text, sources, dataOf(self, group, item, view, "localized", text))
end

function Binder:callBindFunc(_, id, params)
    call(self, names[id], params)
end

function Binder:callSvBindFunc(_, id, group, item, params)
    call(self, names[id], group, item, params)
end

function Binder:destroy()
    eventManager:RemoveListeners(self)
end

Binder.recyle = Binder.destroy

return Binder
