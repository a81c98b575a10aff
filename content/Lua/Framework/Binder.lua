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

local function show(self, use, value)
    self.known[use] = value or false
    self.notify(self.binder, use // 4, value, use % 4)
end

local function tell(self, name, value)
    local uses = self.uses[name]
    if not uses then return end
    if type(uses) == "number" then return show(self, uses, value) end
    for _, use in ipairs(uses) do show(self, use, value) end
end

-- What is in the data of screens, and which show it: the tables that scripts have stay empty, so that they hear of what
-- is written.
local stores = setmetatable({}, { __mode = "k" })

local function storeOf(data)
    if stores[data] then return stores[data] end
    local values, binders = setmetatable({}, getmetatable(data)), {}
    for name, value in next, data do
        rawset(values, name, value)
        data[name] = nil
    end
    stores[data] = { values = values, binders = binders }
    setmetatable(data, {
        __index = values,
        __newindex = function(_, name, value)
            if values[name] == value then return end
            values[name] = value
            for i = #binders, 1, -1 do tell(binders[i], name, value) end
        end,
        __pairs = function() return next, values end,
    })
    return stores[data]
end

function Binder.new(binder)
    return setmetatable({
        binder = binder, notify = binder.NotifyUpdateBindSource,
        uses = {},  -- what each name is asked for: a source and its kind in one number, or a list of them
        known = {}, -- the data once more, by uses; false for none
        item = {},  -- whose data was asked for last
    }, { __index = Binder })
end

local function leave(self)
    for i, binder in ipairs(self.store.binders) do
        if binder == self then return table.remove(self.store.binders, i) end
    end
end

-- From now on, that is shown, and whatever is written into it.
local function take(self, data)
    if data == nil then data = {} end
    if type(data) ~= "table" then error("the data of a screen has to be a table", 3) end
    if self.store then leave(self) end
    self.inherited.data, self.store = data, storeOf(data)
    self.values = self.store.values
    table.insert(self.store.binders, self)
    for name in pairs(self.uses) do tell(self, name, self.values[name]) end
end

-- Hears when the script takes another table for its data: it inherits that, and has none itself.
function Binder:setLuaLayer(layer)
    self.layer, self.class = layer, getmetatable(layer)
    local meta = {}
    for name, value in pairs(self.class or {}) do meta[name] = value end
    local index, write = meta.__index, meta.__newindex or rawset
    if type(index) == "function" then index = function(_, name) return self.class.__index(layer, name) end end
    self.inherited = setmetatable({}, { __index = index })
    take(self, layer.data)
    layer.data = nil
    meta.__index = self.inherited
    function meta.__newindex(_, name, value)
        if name == "data" then take(self, value) else write(layer, name, value) end
    end
    setmetatable(layer, meta)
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

local function call(self, name, ...)
    local action = self.layer[name]
    if not action then error("the screen's script has no function \"" .. name .. '"', 0) end
    return action(self.layer, ...)
end

-- What `itemData` of the screen gives for an item: asked once each time that the item is filled.
local function dataOf(self, group, item, view, what)
    local last = self.item
    if last.view ~= view or last.group ~= group or last.number ~= item or last.asked[what] then
        local values = call(self, "itemData", group, item) or {}
        last = { view = view, group = group, number = item, asked = {}, values = values }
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

function Binder:callBindFunc(_, id, params)
    call(self, names[id], params)
end

function Binder:callSvBindFunc(_, id, group, item, params)
    call(self, names[id], group, item, params)
end

function Binder:destroy()
    eventManager:RemoveListeners(self)
    if not self.store then return end
    leave(self)
    setmetatable(self.layer, self.class).data = self.inherited.data
end

Binder.recyle = Binder.destroy

return Binder
