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

-- What the data of a screen holds. The table that the screen has stays empty, so that it hears of what is written.
local valuesOf = setmetatable({}, { __mode = "k" })

function Binder.new(binder)
    return setmetatable({
        binder = binder, notify = binder.NotifyUpdateBindSource,
        uses = {},  -- what each name is asked for: a source and its kind in one number, or a list of them
        known = {}, -- the data once more, by uses; false for none
        item = {},  -- whose data was asked for last
    }, { __index = Binder })
end

local function show(self, use, value)
    self.known[use] = value or false
    self.notify(self.binder, use // 4, value, use % 4)
end

local function set(self, name, value)
    if self.values[name] == value then return end
    self.values[name] = value
    local uses = self.uses[name]
    if type(uses) == "number" then return show(self, uses, value) end
    for _, use in ipairs(uses or {}) do show(self, use, value) end
end

-- From now on, what is written into the data is seen at once.
function Binder:setLuaLayer(layer)
    self.layer, layer.data = layer, layer.data or {}
    local data = layer.data
    local values = valuesOf[data]
    if not values then
        values = {}
        for name, value in next, data do values[name], data[name] = value, nil end
    end
    self.values, valuesOf[data] = values, values
    setmetatable(data, {
        __index = values,
        __newindex = function(_, name, value) set(self, name, value) end,
        __pairs = function() return next, values end,
    })
    eventManager:AddListener("language", self, function() self.binder:NotifyUpdateLanguage() end)
end

local function ask(self, use)
    local name = names[use // 4]
    local uses, value = self.uses[name], self.values[name]
    if self.known[use] == nil then -- for the first time
        if not uses then self.uses[name] = use
        elseif type(uses) == "table" then table.insert(uses, use)
        else self.uses[name] = { uses, use } end
    end
    self.known[use] = value or false
    return value
end

function Binder:getBindData(source, kind)
    local use = source * 4 + kind
    return self.known[use] or ask(self, use)
end

-- The text of that name in the player's language. It is empty until all of its data is there.
local function localize(text, sources, values)
    local args = {}
    for i, source in ipairs(sources or {}) do
        args[i] = values[names[source]]
        if args[i] == nil then return "" end
    end
    local answer = HostcodeToLuaFunction.UI_FormatText(names[text], args)
    if not answer[1] then error(answer[2], 0) end
    return answer[2]
end

function Binder:getLocalizeBindData(sources, text)
    for _, source in ipairs(sources or {}) do self:getBindData(source, TEXT) end
    return localize(text, sources, self.values)
end

-- What `itemData` of the screen gives for an item: asked once each time that the item is filled.
local function dataOf(self, group, item, view, what)
    local last = self.item
    if last.view ~= view or last.group ~= group or last.number ~= item or last.asked[what] then
        last = { view = view, group = group, number = item, asked = {}, values = self.layer:itemData(group, item) or {} }
        self.item = last
    end
    last.asked[what] = true
    return last.values
end

function Binder:getSvBindData(source, group, item, view, kind)
    return dataOf(self, group, item, view, source * 4 + kind)[names[source]]
end

function Binder:getSvLocalizeBindData(sources, text, group, item, view)
    return localize(text, sources, dataOf(self, group, item, view, -text))
end

local function call(self, id, ...)
    local name = names[id]
    if not self.layer[name] then error("the screen's script has no function \"" .. name .. '"', 0) end
    self.layer[name](self.layer, ...)
end

function Binder:callBindFunc(_, id, params)
    call(self, id, params)
end

function Binder:callSvBindFunc(_, id, group, item, params)
    call(self, id, group, item, params)
end

function Binder:destroy()
    eventManager:RemoveListeners(self)
end

Binder.recyle = Binder.destroy

return Binder
